/*
 * Runs list calls given as text and compares the printed answers with tables, first for ordinary
 * lists and then in the matrix-surface mode, where a flat list counts as a single row. An expected
 * answer equal to the call means that the call stays unevaluated, and one beginning with an
 * exclamation mark is an error. The last test needs no table: it computes random calls once on a
 * written list and once on a stored matrix row, and lets the two answers check each other.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "../../support/operation.hpp"
#include "../../support/script.hpp"
#include "base/src/random.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"

namespace morvex_engine {

using morvex_numeric::Integer;

namespace {

// Every row gets a session of its own, so no definition or cached result passes from one row to
// the next. The mode has to be set before the call is applied.
void expect_answers(std::initializer_list<std::pair<const char*, const char*>> rows, bool matrix_surface = false) {
  for (const auto& [text, answer] : rows) {
    Session session;
    session.matrix_surface_mode = matrix_surface;
    EXPECT_EQ(apply(session, text), answer) << text;
  }
}

// The Range that ends at 9223372036854775807 stops exactly on the largest signed 64-bit integer,
// so one more step of 2 would overflow. A step of 0 would never arrive and leaves the call as it
// is, as do lengths that are too large. Append and Prepend also work on other heads, such as f[a],
// but not on a bare name.
TEST(Lists, are_made_and_put_together) {
  expect_answers({
      {"Range[5]", "{1, 2, 3, 4, 5}"},
      {"Range[3, 3]", "{3}"},
      {"Range[0]", "{}"},
      {"Range[5, 1, -2]", "{5, 3, 1}"},
      {"Range[9223372036854775805, 9223372036854775807, 2]", "{9223372036854775805, 9223372036854775807}"},
      {"Range[1, 5, 0]", "Range[1, 5, 0]"},
      {"Range[x]", "Range[x]"},
      {"Range[]", "Range[]"},
      {"Range[20000000]", "Range[20000000]"},
      {"Array[f, 0]", "{}"},
      {"Array[f, -1]", "Array[f, -1]"},
      {"Array[f, 10000001]", "Array[f, 10000001]"},
      {"Array[f]", "! apply_semantic_unsupported"},
      {"Join[]", "{}"},
      {"Join[{1, 2}, {}, {3}]", "{1, 2, 3}"},
      {"Join[{1}, x]", "Join[{1}, x]"},
      {"Append[{a}, b]", "{a, b}"},
      {"Prepend[{a}, b]", "{b, a}"},
      {"Append[f[a], b]", "f[a, b]"},
      {"Append[x, 1]", "Append[x, 1]"},
      {"Append[{{1, 2}}, 3]", "{{1, 2}, 3}"},
      {"Append[{{1, 2}, {3, 4}}, {{5, 6}}]", "{{1, 2}, {3, 4}, {{5, 6}}}"},
      {"Append[{{1, 2}, {3, 4}}, {5, 6}]", "{{1, 2}, {3, 4}, {5, 6}}"},
      {"Append[{{1, 2}, {3, 4}}, 5]", "{{1, 2}, {3, 4}, 5}"},
  });
}

// Positions count from 1, so Extract with 0 is left alone. Take and Drop accept a count beyond the
// end: Take gives the whole list and Drop an empty one. A nested {{1, 2, 3}} is a list with one
// element here, so it has no second one to extract. Size needs rows of equal length.
TEST(Lists, are_taken_apart) {
  expect_answers({
      {"Take[{1, 2, 3}, 2]", "{1, 2}"},
      {"Take[{1, 2, 3}, 5]", "{1, 2, 3}"},
      {"Drop[{1, 2, 3}, 5]", "{}"},
      {"Drop[f[a, b], 1]", "f[b]"},
      {"Take[{1, 2, 3}, -1]", "Take[{1, 2, 3}, -1]"},
      {"Take[{{1, 2, 3}}, 2]", "{{1, 2, 3}}"},
      {"Take[{{1, 2}}, 1]", "{{1, 2}}"},
      {"Drop[{{1, 2}, {3, 4}, {5, 6}}, 1]", "{{3, 4}, {5, 6}}"},
      {"Extract[{a, b, c}, 2]", "b"},
      {"Extract[{a}, 0]", "Extract[{a}, 0]"},
      {"Extract[{a}, 2]", "Extract[{a}, 2]"},
      {"Extract[{{1, 2, 3}}, 2]", "Extract[{{1, 2, 3}}, 2]"},
      {"Extract[{{1, 2}, {3, 4}}, 2]", "{3, 4}"},
      {"Size[{1, 2, 3}]", "{3}"},
      {"Size[{{1, 2}, {3, 4}, {5, 6}}]", "{3, 2}"},
      {"Size[{}]", "{0}"},
      {"Size[{{1}, {2, 3}}]", "Size[{{1}, {2, 3}}]"},
      {"Size[1, 2]", "Size[1, 2]"},
      // Nobody knows what these lists hold.
      {"Take[Join[x, y], 1]", "Take[Join[x, y], 1]"},
      {"Append[Range[n], 1]", "Append[Range[n], 1]"},
  });
}

// {1, 2, 3} has size {1, 3} here, and Length of {{1, 2, 3}} counts its three entries instead of
// one row. Exact and complex entries join a row, while 0.5 doesn't and leaves a list that holds
// the row and the number.
TEST(Lists, are_rows_of_matrices_in_the_matrix_surface_mode) {
  expect_answers(
      {
          {"Range[3]", "{1, 2, 3}"},
          {"Size[{1, 2, 3}]", "{1, 3}"},
          {"Join[{1, 2}, {3}]", "{1, 2, 3}"},
          {"Append[{1, 2}, 1/2]", "{1, 2, 1/2}"},
          // A single row grows by an entry or by another row, several rows by whole rows.
          {"Prepend[{{1, 2}}, 10000000000000000000000]", "{10000000000000000000000, 1, 2}"},
          {"Append[{{1, 2}}, i]", "{1, 2, Complex[0, 1]}"},
          {"Append[{{1, 2}}, 0.5]", "{{1, 2}, 0.5}"},
          {"Append[{{1, 2}}, {{3}}]", "{1, 2, 3}"},
          {"Append[{{1, 2}, {3, 4}}, {{5, 6}}]", "{{1, 2}, {3, 4}, {5, 6}}"},
          {"Size[{}]", "{0, 0}"},
          {"Extract[{{1, 2, 3}}, 2]", "2"},
          {"Length[{{1, 2, 3}}]", "3"},
          {"Most[{{}}]", "! most_empty_matrix"},
          {"Riffle[{{1, 2}}, {{3, 1/2}}]", "{1, 3, 2, 1/2}"},
          {"Take[{1, 2, 3}, 2]", "{1, 2}"},
          {"Differences[{1, 4, 9}]", "{3, 5}"},
      },
      true);
}

// Single rows and single entries of matrices are shown with fewer braces.
std::string without_braces(std::string text) {
  // Nesting is lost to the comparison: {{1}, {3}} and {1, 3} both become "1, 3". Order, entries
  // and commas still count.
  std::erase_if(text, [](char c) { return c == '{' || c == '}'; });
  return text;
}

// Every call runs on the same entries in two forms: written out as a list term in a fresh script,
// and as a 1 by count matrix bound to the name l in the matrix-surface mode.
TEST(Lists, answer_the_same_as_terms_and_as_rows_of_matrices) {
  // $ marks the place of the list. The lengths suit the 2 to 6 entries drawn below: Extract always
  // finds a second entry, 7 always pads, 9 always asks for more than there is, and the two-entry
  // first operand of ListConvolve is never the longer one.
  const char* calls[] = {"Take[$, 2]",
                         "Drop[$, 1]",
                         "Take[$, 9]",
                         "Append[$, 3]",
                         "Prepend[$, 1/2]",
                         "Append[$, x]",
                         "Join[$, $]",
                         "Extract[$, 2]",
                         "Riffle[$, Reverse[$]]",
                         "PadLeft[$, 1]",
                         "PadLeft[$, 7]",
                         "Partition[$, 1]",
                         "Partition[$, 2]",
                         "MemberQ[$, 2]",
                         "FreeQ[$, 0]",
                         "Count[$, -1]",
                         "Position[$, 1]",
                         "Select[$, EvenQ[]]",
                         "Nearest[$, 1]",
                         "Sort[$]",
                         "DeleteDuplicates[$]",
                         "Union[$, {2, 5}]",
                         "Union[$, $]",
                         "Intersection[$, $]",
                         "Intersection[$, {0, 1, 2}]",
                         "Accumulate[$]",
                         "Differences[$]",
                         "ListConvolve[{1, 2}, $]",
                         "Sum[$]",
                         "Product[$]",
                         "Mean[$]"};
  Random random;
  for (int round = 0; round < 50; ++round) {
    std::vector<Integer> entries;
    std::string list;
    // Kept apart from entries, because the matrix needs the count in the same call that moves the
    // entries away.
    const uint64_t count = 2 + random.below(5);
    while (entries.size() < count) {
      // So small a range makes repeated entries likely, which the set operations and Count need to
      // be put to the test.
      entries.push_back(random.between(-3, 3));
      // Builds the text alongside the values: 2 and then -1 give "{2, -1", and the brace after the
      // loop closes it.
      list += (list.empty() ? "{" : ", ") + entries.back().to_decimal_string();
    }
    list += "}";
    const auto row = linear_algebra::MatrixValue::from_integers_row_major(1, count, std::move(entries)).value();
    // Taken by copy, since the $ signs in it are overwritten below and the next round needs the
    // pattern again.
    for (std::string call : calls) {
      std::string on_terms = call;
      // The list is longer than the $ it replaces, so each search starts afresh. The loop ends
      // because the list's text holds no $ itself.
      for (size_t at; (at = on_terms.find('$')) != on_terms.npos;) on_terms.replace(at, 1, list);
      std::ranges::replace(call, '$', 'l');
      Script script;
      script.session.matrix_surface_mode = true;
      // Binding the interned matrix directly makes l a stored row from the start, instead of a
      // list term that has first to be converted.
      script.session.definitions.write_matrix_binding(script.session.terms.symbols.intern("l"),
                                                      script.session.matrices().intern(row));
      EXPECT_EQ(without_braces(script.run(call)), without_braces(Script().run(on_terms))) << on_terms;
    }
  }
}

}  // namespace
}  // namespace morvex_engine
