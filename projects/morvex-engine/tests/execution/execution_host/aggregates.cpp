/*
 * Checks Sum, Product, Mean and Determinant by their written answers, each table row in a fresh
 * Session. A row that expects its own text back, with or without "residual", demands that the
 * operation leave the expression alone. The later tests switch matrix_surface_mode, which changes
 * what a sum over a list means, and use Script where names have to last from one run to the next.
 */
#include <gtest/gtest.h>

#include "../../support/operation.hpp"
#include "../../support/script.hpp"

namespace morvex_engine {
namespace {

TEST(Aggregates, add_and_multiply) {
  // A single list is added item by item: {1, 2} and {3, 4} give {4, 6}. A range may have a step,
  // as in 1 * 5 * 9 = 45, and an empty range gives 0.
  const std::pair<const char*, const char*> rows[] = {
      {"Sum[{{1, 2}, {3, 4}}]", "{4, 6}"},
      {"Sum[{{1, 2}, {3, 4}}, 2]", "Sum[{{1, 2}, {3, 4}}, 2]"},
      {"Sum[{{1, 2}, {3, 4}}, {2}]", "Sum[{{1, 2}, {3, 4}}, {2}]"},
      {"Sum[{{1, 2, 3}}]", "{1, 2, 3}"},
      {"Sum[{{1}, {2}}]", "{3}"},
      {"Sum[{{1, 2}, {x, 4}}]", "{Add[1, x], 6}"},
      {"Product[{{1, 2}, {3, 4}}]", "{3, 8}"},
      {"Product[{{I}, {I}}]", "{-1}"},
      {"Sum[{x, 2, x}]", "Add[2, Multiply[2, x]]"},
      {"Sum[{}]", "0"},
      {"Product[{}]", "1"},
      {"Sum[]", "Sum[]"},
      {"Sum[a, b, c]", "Sum[a, b, c]"},
      {"Sum[Power[i, 2], {i, 1, 4}]", "30"},
      {"Sum[i, {i, 5, 1}]", "0"},
      {"Product[i, {i, 1, 9, 4}]", "45"},
      {"Sum[x, {3}]", "Multiply[3, x]"},
      {"Sum[x, {2}]", "Sum[x, {2}]"},
      {"Sum[x, 3]", "Sum[x, 3]"},
      {"Sum[x, {i, n}]", "Sum[x, {i, n}]"},
      {"Mean[{1, 2}]", "3/2"},
      {"Mean[{1, 2.5}]", "1.75"},
      {"Mean[{1, x}]", "residual Mean[{1, x}]"},
      {"Mean[{}]", "residual Mean[{}]"},
      {"Mean[{{1, 2}}]", "residual Mean[{{1, 2}}]"},
      {"Mean[]", "! apply_semantic_unsupported"},
      {"Determinant[{{1, 2}, {3, 4}}]", "-2"},
      {"Determinant[x]", "Determinant[x]"},
  };
  for (const auto& [text, answer] : rows) {
    Session session;
    EXPECT_EQ(apply(session, text), answer) << text;
  }
}

TEST(Aggregates, go_along_a_dimension_in_the_matrix_surface_mode) {
  // Along dimension 2 each row is added up, 1 + 2 and 3 + 4. A matrix of one row collapses to its
  // total, 6, where the other mode returns the row.
  const std::pair<const char*, const char*> rows[] = {
      {"Sum[{{1, 2}, {3, 4}}, 2]", "{{3}, {7}}"},
      {"Sum[{{1, 2}, {3, 4}}, 3]", "residual Sum[{{1, 2}, {3, 4}}, 3]"},
      {"Sum[{{1, 2, 3}}]", "6"},
      {"Product[{{i}, {i}}]", "-1"},
  };
  for (const auto& [text, answer] : rows) {
    Session session;
    session.matrix_surface_mode = true;
    EXPECT_EQ(apply(session, text), answer) << text;
  }
}

// Only one mode holds the first operand, so a program that was compiled in the other one won't do.
TEST(Aggregates, a_session_may_change_its_mode) {
  Script script;
  script.run("m = {{1, 2}, {3, 4}}; f = Function[k, Sum[Reverse[{{1}, {2}}], k]]");
  EXPECT_EQ(script.run("Sum[m, 2]"), "Sum[m, 2]");
  EXPECT_EQ(script.run("ApplyHead[f, 2]"), "Sum[Reverse[{{1}, {2}}], 2]");
  // The same texts run again in the same session, so anything kept from the first mode would show.
  // Now Reverse is evaluated first, and {{2}, {1}} has rows of one item to add.
  script.session.matrix_surface_mode = true;
  EXPECT_EQ(script.run("Sum[m, 2]"), "{{3}, {7}}");
  EXPECT_EQ(script.run("ApplyHead[f, 2]"), "{{2}, {1}}");
}

TEST(Aggregates, iterators_hide_values_of_their_names) {
  // The iterator ignores k = 9, but its range reads n = 4: 4 + 9 + 16 = 29.
  EXPECT_EQ(Script().run("k = 9; n = 4; Sum[Power[k, 2], {k, 2, n}]"), "29");
}

}  // namespace
}  // namespace morvex_engine
