/*
 * Checks calls that build matrices and calls that combine them entry by entry, by comparing
 * printed answers. A call that comes back unchanged was declined, because its sizes or operands
 * don't fit or aren't known yet.
 */
#include <gtest/gtest.h>

#include "../../support/operation.hpp"

namespace morvex_engine {
namespace {

// Multiplying 4294967296 by itself gives 2 to the 64th, which wraps to 0 in 64 bits, so a size
// check on the wrapped product would take that matrix for an empty one. Zeros[0, 1000000000000]
// has no entries at all and is still declined, so a single side counts too. DiagonalMatrix takes a
// flat list or a column, and ConstantArray repeats a name along a list but not over a matrix.
TEST(Matrices, are_made_from_their_sizes) {
  const std::pair<const char*, const char*> rows[] = {
      {"Zeros[2, 3]", "{{0, 0, 0}, {0, 0, 0}}"},
      {"Ones[2]", "{{1, 1}, {1, 1}}"},
      {"Eye[2, 3]", "{{1, 0, 0}, {0, 1, 0}}"},
      {"Ones[2, 0]", "{{}, {}}"},
      {"Ones[0, 5]", "{}"},
      {"Zeros[65, 64]", "Zeros[65, 64]"},
      {"Zeros[4294967296, 4294967296]", "Zeros[4294967296, 4294967296]"},
      {"Zeros[0, 1000000000000]", "Zeros[0, 1000000000000]"},
      {"Zeros[-1]", "Zeros[-1]"},
      {"Zeros[1.5]", "Zeros[1.5]"},
      {"Zeros[]", "Zeros[]"},
      {"Eye[1, 2, 3]", "Eye[1, 2, 3]"},
      {"DiagonalMatrix[{1, 1/2}]", "{{1, 0}, {0, 1/2}}"},
      {"DiagonalMatrix[{{1}, {2}}]", "{{1, 0}, {0, 2}}"},
      {"DiagonalMatrix[{1, I}]", "{{1, 0}, {0, Complex[0, 1]}}"},
      {"DiagonalMatrix[{{1, 2}, {3, 4}}]", "DiagonalMatrix[{{1, 2}, {3, 4}}]"},
      {"DiagonalMatrix[{1.5, 2}]", "DiagonalMatrix[{1.5, 2}]"},
      {"DiagonalMatrix[{}]", "DiagonalMatrix[{}]"},
      {"DiagonalMatrix[1, 2]", "DiagonalMatrix[1, 2]"},
      {"ConstantArray[0, 3]", "{0, 0, 0}"},
      {"ConstantArray[1/2, {2, 1}]", "{{1/2}, {1/2}}"},
      {"ConstantArray[1.5, {2}]", "{1.5, 1.5}"},
      {"ConstantArray[Add[1, I], 2]", "{Add[1, Complex[0, 1]], Add[1, Complex[0, 1]]}"},
      {"ConstantArray[x, 3]", "{x, x, x}"},
      {"ConstantArray[x, {2, 2}]", "ConstantArray[x, {2, 2}]"},
      {"ConstantArray[0, {100, 100}]", "ConstantArray[0, {100, 100}]"},
      {"ConstantArray[0, 10000001]", "ConstantArray[0, 10000001]"},
      {"ConstantArray[0]", "! apply_semantic_unsupported"},
  };
  for (const auto& [text, answer] : rows) {
    Session session;
    EXPECT_EQ(apply(session, text), answer) << text;
  }
}

// A single operand is spread over all entries: ElementwiseOr of {{0, 1}} with False gives {{False,
// True}}. Lists of unequal length leave the call as it is, but a zero divisor is an error for the
// whole call, even though 1/3 could be computed. Multiply on two matrices goes by entries too: 1
// times 3 and 2 times 4 give {{3, 8}}.
TEST(Matrices, are_taken_entry_by_entry) {
  const std::pair<const char*, const char*> rows[] = {
      {"ElementwiseMultiply[{{1, 2}, {3, 4}}, {{5, 6}, {7, 8}}]", "{{5, 12}, {21, 32}}"},
      {"ElementwiseDivide[{{1, 2}}, {{3, 4}}]", "{{1/3, 1/2}}"},
      {"ElementwisePower[{{2, 3}}, {{3, 2}}]", "{{8, 9}}"},
      {"ElementwiseDivide[{{1, 2}}, {{3, 0}}]",
       "! MORVEX_DIVIDE_BY_ZERO details={domain=numeric, operation=rational_div}"},
      {"Multiply[{{1, 2}}, {{3, 4}}]", "{{3, 8}}"},
      {"ElementwisePower[{x, 2}, 2]", "{Power[x, 2], 4}"},
      {"ElementwisePower[Take[v, 2], 2]", "ElementwisePower[Take[v, 2], 2]"},  // of a list that isn't known yet
      {"ElementwiseDivide[{1, 2}, {1, 2, 3}]", "ElementwiseDivide[{1, 2}, {1, 2, 3}]"},
      {"ElementwiseOr[{{0, 1}}, False]", "{{False, True}}"},
      {"ElementwiseAnd[{x, 1}, 1]", "ElementwiseAnd[{x, 1}, 1]"},
  };
  for (const auto& [text, answer] : rows) {
    Session session;
    EXPECT_EQ(apply(session, text), answer) << text;
  }
}

}  // namespace
}  // namespace morvex_engine
