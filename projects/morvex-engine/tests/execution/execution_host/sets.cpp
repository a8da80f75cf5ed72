/*
 * Checks searching, sorting and set operations, first on ordinary lists and then on a stored row
 * of integers in the matrix-surface mode. Both tests compare printed answers, and a call whose
 * list or criterion can't be used is expected back unchanged.
 */
#include <gtest/gtest.h>

#include "../../support/operation.hpp"
#include "../../support/script.hpp"

namespace morvex_engine {
namespace {

// MemberQ looks only at the direct elements, while FreeQ searches all levels and heads too.
// Nearest keeps ties in list order: 5 and 3 are both 1 away from 4. From -9223372036854775808 to 1
// the distance exceeds a signed 64-bit integer, so a wrapped difference could pick the wrong end.
// DeleteDuplicates keeps first occurrences in place, whereas Union and Intersection sort.
TEST(Sets, are_searched_sorted_and_combined) {
  const std::pair<const char*, const char*> rows[] = {
      {"MemberQ[f[x, y], y]", "True"},
      {"MemberQ[{f[x]}, x]", "False"},
      {"MemberQ[x, x]", "MemberQ[x, x]"},
      {"FreeQ[Add[x, Multiply[y, z]], z]", "False"},
      {"FreeQ[{a, f[b]}, c]", "True"},
      {"FreeQ[{a, f[b]}, f]", "False"},
      {"FreeQ[Power[Sin[x], 2], Sin]", "False"},
      {"FreeQ[Join[x, y], 1]", "FreeQ[Join[x, y], 1]"},
      {"Count[{1, 2, 1}, 1]", "2"},
      {"Count[{{1, 2}}, 1]", "0"},
      {"Count[x, 1]", "Count[x, 1]"},
      {"Position[{a, b, a}, a]", "{{1}, {3}}"},
      {"Position[f[a], a]", "Position[f[a], a]"},
      {"Select[{1, 2, 3, 4}, EvenQ[]]", "{2, 4}"},
      {"Select[{-2, x}, EvenQ[]]", "Select[{-2, x}, EvenQ[]]"},
      {"Select[{1, 2}, OddQ]", "Select[{1, 2}, OddQ]"},
      {"Nearest[{1, 5, 3}, 4]", "{5, 3}"},
      {"Nearest[{-9223372036854775808, 9223372036854775807}, 1]", "{9223372036854775807}"},
      {"Nearest[{}, 4]", "{}"},
      {"Nearest[{1, 2}, x]", "Nearest[{1, 2}, x]"},
      {"Sort[{3, 1, 2}]", "{1, 2, 3}"},
      {"Sort[{}]", "{}"},
      {"Sort[{1/2, 1}]", "Sort[{1/2, 1}]"},
      {"DeleteDuplicates[{b, a, b}]", "{b, a}"},
      {"DeleteDuplicates[{{2, 2}}]", "{{2, 2}}"},
      {"Union[{3, 1}, {2, 1}]", "{1, 2, 3}"},
      {"Union[{b, a}, {a, c}]", "{a, b, c}"},
      {"Union[]", "{}"},
      {"Union[{1}, x]", "Union[{1}, x]"},
      {"Intersection[{3, 1, 2, 1}, {1, 3}]", "{1, 3}"},
      {"Intersection[{c, b, a, c}, {a, c}, {c, d, a}]", "{a, c}"},
      {"Intersection[{a, b}, {}]", "{}"},
      {"Intersection[{2, 1, 2}]", "{1, 2}"},
  };
  for (const auto& [text, answer] : rows) {
    Session session;
    EXPECT_EQ(apply(session, text), answer) << text;
  }
}

// Constructors make such rows, and in the matrix-surface mode Range does.
TEST(Sets, of_a_row_of_integers_are_such_rows) {
  const std::pair<const char*, const char*> rows[] = {
      {"MemberQ[row, 3]", "True"},
      {"FreeQ[row, 3]", "False"},
      {"Count[row, 7]", "0"},
      {"Position[row, 2]", "{{2}}"},
      {"Sort[row]", "{1, 2, 3}"},
      {"DeleteDuplicates[Zeros[1, 3]]", "0"},
      {"Union[row, Ones[1, 2]]", "{1, 2, 3}"},
      {"Intersection[row, Ones[1, 2]]", "1"},
      {"Partition[row, 2]", "{3, 2}"},
      {"Partition[row, 4]", "{}"},
  };
  for (const auto& [text, answer] : rows) {
    Script script;
    // The mode must be on before Range runs, or row would be an ordinary list. It holds 3, 2, 1,
    // so 2 is at position 2, and Partition by 2 gives {3, 2} and drops the 1. A result with a
    // single entry is printed bare, as 0 or 1.
    script.session.matrix_surface_mode = true;
    script.run("row = Range[3, 1, -1]");
    EXPECT_EQ(script.run(text), answer) << text;
  }
}

}  // namespace
}  // namespace morvex_engine
