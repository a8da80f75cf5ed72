/*
 * Checks arithmetic on numbers, symbols and lists by the written answers. Exact numbers are
 * computed, what can't be computed is folded or left as it stands, and a wrong number of operands
 * may be an error. The second test applies each expression in both surface modes, because
 * products, quotients and powers of lists mean different things in them.
 */
#include <gtest/gtest.h>

#include "../../support/operation.hpp"
#include "../../support/script.hpp"

namespace morvex_engine {
namespace {

TEST(Arithmetic, computes_on_numbers_and_folds_the_rest) {
  // Integers outgrow 64 bits instead of wrapping, also in the quotient of the smallest 64-bit
  // value by -1. Mod takes the sign of the divisor and Quotient rounds down: -7 is 3 * -3 + 2, and
  // -7 / 2 becomes -4. The product of 1e300 and 1e300 is infinite as a double, so multiplying it
  // by 0.0 has no definite value.
  const std::pair<const char*, const char*> rows[] = {
      {"Add[1, 2, 3]", "6"},
      {"Add[]", "0"},
      {"Add[9223372036854775807, 1]", "9223372036854775808"},
      {"Subtract[5, 7]", "-2"},
      {"Subtract[3]", "-3"},
      {"Divide[6, 4]", "3/2"},
      {"Divide[x, y]", "Multiply[x, Power[y, -1]]"},
      {"Power[2, 10]", "1024"},
      {"Power[2, 1/2]", "Power[2, 1/2]"},
      {"Power[-2.5, 0.5]", "Power[-2.5, 0.5]"},
      {"Divide[1, 0]", "Divide[1, 0]"},
      {"Divide[0, 0]", "Indeterminate[]"},
      {"Multiply[1e300, 1e300, 0.0]", "Indeterminate[]"},
      // How many operands there are counts for numbers only.
      {"Divide[1, 2, 3]", "! semantic_operator_arity"},
      {"Divide[x, y, z]", "Divide[x, y, z]"},
      {"Negate[x, y]", "Negate[x, y]"},
      {"Add[{1, 2}, {3, 4}]", "{4, 6}"},
      {"Mod[-7, 3]", "2"},
      {"Quotient[-7, 2]", "-4"},
      {"Quotient[-9223372036854775808, -1]", "9223372036854775808"},
      {"Mod[-9223372036854775808, -1]", "0"},
      {"Mod[7, 0]", "Indeterminate[]"},
      {"Mod[7/2, 2]", "Mod[7/2, 2]"},
      {"Mod[9223372036854775808, 3]", "Mod[9223372036854775808, 3]"},
      {"Mod[1]", "! semantic_operator_arity"},
      {"Max[1, 5, 3]", "5"},
      {"Min[{4, 2, 9}]", "2"},
      {"Max[2, 2.0]", "2"},
      {"Max[{x, 1}]", "Max[x, 1]"},
      {"Max[{1, 2}, 3]", "Max[{1, 2}, 3]"},
      {"Max[{}]", "! semantic_operator_arity"},
  };
  for (const auto& [text, answer] : rows) {
    Session session;
    EXPECT_EQ(apply(session, text), answer) << text;
  }

  // The numbers are added to each item of the list: 2 + 3 + 1 = 6.
  EXPECT_EQ(Script().run("x = 2; y = {1}; Add[x, 3, y]"), "{6}");
  // More operands than the machine passes at once.
  EXPECT_EQ(Script().run("Add[x1, x2, x3, x4, x5, x6, x7, x8, x9, x10, x11, x12, x13, x14, x15, x16, x1, 1]"),
            "Add[1, Multiply[2, x1], x2, x3, x4, x5, x6, x7, x8, x9, x10, x11, x12, x13, x14, x15, x16]");
}

TEST(Arithmetic, works_on_lists_of_numbers) {
  const struct {
    // by_entry is the answer before the mode is switched, of_matrices the one after. In the first
    // row they are 1 * 0, 2 * 1 and so on, against the matrix product, which swaps the columns.
    // Dividing by that same matrix undoes the swap, and a singular divisor may leave a system
    // without a solution.
    const char *text, *by_entry, *of_matrices;
  } rows[] = {
      {"Multiply[{{1, 2}, {3, 4}}, {{0, 1}, {1, 0}}]", "{{0, 2}, {3, 0}}", "{{2, 1}, {4, 3}}"},
      {"Divide[{{2, 1}, {4, 3}}, {{0, 1}, {1, 0}}]", "{{Divide[2, 0], 1}, {4, Divide[3, 0]}}", "{{1, 2}, {3, 4}}"},
      {"Divide[{{1, 2}}, {{1, 1}, {1, 1}}]", "Divide[{{1, 2}}, {{1, 1}, {1, 1}}]",
       "residual LinearSolve[Inconsistent]"},
      {"Multiply[{1, 2}, {3, 4}, {5, 6}]", "{15, 48}",
       "! MORVEX_SHAPE_MISMATCH details={lhs_cols=2, op=matmul, rhs_rows=1}"},
      {"Multiply[{2}, {3, 4}]", "Multiply[{2}, {3, 4}]", "Multiply[{2}, {3, 4}]"},
      {"Multiply[{1, x}, {3, 4}]", "{3, Multiply[4, x]}", "Multiply[{1, x}, {3, 4}]"},
      {"Multiply[2, {3, 4}]", "{6, 8}", "{6, 8}"},
      {"Divide[{3, 4}, 2]", "{3/2, 2}", "{3/2, 2}"},
      {"Divide[2, {4, 1}]", "{1/2, 2}", "Divide[2, {4, 1}]"},
      {"Subtract[{{1, 2}}, {{5, 3}}]", "{{-4, -1}}", "{{-4, -1}}"},
      {"Add[{1, 2}, {{3}, {4}}]", "{{4}, {6}}", "Add[{1, 2}, {{3}, {4}}]"},
      {"Power[{4, 9}, 1/2]", "{2, 3}", "Power[{4, 9}, 1/2]"},
      {"Power[{{1.5, 2}}, 2]", "{{2.25, 4}}", "Power[{{1.5, 2}}, 2]"},
      {"Power[2, {1, 2}]", "Power[2, {1, 2}]", "Power[2, {1, 2}]"},
  };
  for (const auto& [text, by_entry, of_matrices] : rows) {
    Session session;
    EXPECT_EQ(apply(session, text), by_entry) << text;
    // The same session is used again, so the second answer must not come from work done for the
    // first mode.
    session.matrix_surface_mode = true;
    EXPECT_EQ(apply(session, text), of_matrices) << text;
  }
}

}  // namespace
}  // namespace morvex_engine
