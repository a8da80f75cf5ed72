/*
 * Checks running sums, differences of neighbours and convolution on numbers, names and rows, by
 * their printed answers.
 */
#include <gtest/gtest.h>

#include "../../support/operation.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

// Accumulate and Differences go from row to row in a nested list, so a single row stays as it is.
// ListConvolve keeps only full overlaps, with the first list reversed: {1, 2} over {1, 0, 0} gives
// 2*1 + 1*0 = 2 and then 0. The product 12000000000000000000 doesn't fit a signed 64-bit integer
// and must still be exact.
TEST(Running, sums_and_differences_go_along_lists) {
  const std::pair<const char*, const char*> rows[] = {
      {"Accumulate[{1, 2, 3}]", "{1, 3, 6}"},
      {"Accumulate[{a, b, a}]", "{a, Add[a, b], Add[Multiply[2, a], b]}"},
      {"Accumulate[{{1}, {1/2}}]", "{{1}, {3/2}}"},
      {"Accumulate[{{I, 1}}]", "{{I, 1}}"},
      {"Accumulate[{}]", "{}"},
      {"Accumulate[5]", "Accumulate[5]"},
      {"Differences[{1, 4, 9}]", "{3, 5}"},
      {"Differences[{{1}, {4}}]", "{{3}}"},
      {"Differences[{1/2, I}]", "{Add[-1/2, Complex[0, 1]]}"},
      {"Differences[{a, b, 0.5}]", "{Add[b, Multiply[-1, a]], Add[0.5, Multiply[-1, b]]}"},
      {"Differences[{5}]", "{}"},
      {"Differences[7]", "{}"},
      {"Differences[x]", "Differences[x]"},
      {"Differences[{{a, b}, {c, d}}]", "{{Add[c, Multiply[-1, a]], Add[d, Multiply[-1, b]]}}"},
      {"ListConvolve[{1, 2}, {1, 0, 0}]", "{2, 0}"},
      {"ListConvolve[{3000000000}, {4000000000}]", "{12000000000000000000}"},
      {"ListConvolve[{1, 2, 3}, {1, 2}]", "ListConvolve[{1, 2, 3}, {1, 2}]"},
      {"ListConvolve[{}, {1}]", "ListConvolve[{}, {1}]"},
      {"ListConvolve[{x}, {1, 2}]", "ListConvolve[{x}, {1, 2}]"},
  };
  for (const auto& [text, answer] : rows) {
    Session session;
    EXPECT_EQ(apply(session, text), answer) << text;
  }
}

}  // namespace
}  // namespace morvex_engine
