/*
 * Checks comparisons, logical operations and their threading over lists. The first test compares
 * written answers, each row in a fresh Session: a question is decided only if its operands allow
 * it, and otherwise stays as it is. The second calls the zip functions directly, where an empty
 * result means that the two sides can't be combined.
 */
#include <gtest/gtest.h>

#include "../../support/operation.hpp"
#include "../../support/script.hpp"
#include "../../support/term_text.hpp"
#include "morvex-engine/src/terms/structure.hpp"

namespace morvex_engine {
namespace {

TEST(Compare, decides_between_numbers_and_leaves_the_rest) {
  // A chain is decided as a whole: Less[1, 3, 2] fails at 3 < 2, while Less[1, 3, x] stays,
  // although 1 < 3 holds. Equal computes its direct operands, so Mod[7, 3] equals Abs[-1] and
  // First[{}] is an error, but it doesn't look inside f. Identical also tells 2 from 2.0. Logical
  // operations take the integers 0 and 1 as truth values but not 1.0, and And[False, x] isn't cut
  // short.
  const std::pair<const char*, const char*> rows[] = {
      {"Less[1, 2]", "true"},
      {"LessEqual[2, 2]", "true"},
      {"GreaterEqual[1/2, 0.75]", "false"},
      {"Less[1, 2, 3]", "true"},
      {"Less[1, 3, 2]", "false"},
      {"Less[1, 3, x]", "Less[1, 3, x]"},
      {"Greater[x, 1]", "Greater[x, 1]"},
      {"Less[1]", "! semantic_operator_arity"},
      // Lists are compared item by item, however deep.
      {"Less[{1, 2}, {2, 1}]", "{True, False}"},
      {"Less[x, {1, {2}}]", "{Less[x, 1], {Less[x, 2]}}"},
      {"Less[{1, 2, 3}, {1, 2}]", "Less[{1, 2, 3}, {1, 2}]"},
      {"Less[{}, {}]", "{}"},

      {"Equal[2, 2.0]", "true"},
      {"Unequal[2, 3]", "true"},
      {"Equal[x, x]", "true"},
      {"Equal[x, y]", "residual Equal[x, y]"},  // y may get the value of x
      {"Equal[{1, 2}, {1, 3}]", "false"},
      {"Equal[{1, 2}, {1, 2}]", "true"},
      {"Equal[True, True]", "true"},
      {"Equal[Mod[7, 3], Abs[-1]]", "true"},
      {"Equal[Cos[z], 1]", "residual Equal[Cos[z], 1]"},
      {"Equal[First[{}], 1]", "! first_empty"},
      {"Equal[f[First[{}]], 1]", "residual Equal[f[First[{}]], 1]"},
      {"Equal[1, 2, 3]", "! apply_semantic_unsupported"},

      {"Identical[2, 2.0]", "false"},
      {"Identical[x, y]", "false"},
      {"Identical[{1, Mod[7, 3]}, {1, 1}]", "residual Identical[{1, Mod[7, 3]}, {1, 1}]"},
      {"Unidentical[Length[{1, 1}], 2]", "false"},

      {"And[True, 1]", "true"},
      {"And[]", "true"},
      {"Or[]", "false"},
      {"Or[0, True]", "true"},
      {"And[False, x]", "residual And[False, x]"},
      {"And[True, 1.0]", "residual And[True, 1]"},
      {"Not[0]", "true"},
      {"TrueQ[True]", "true"},
      {"TrueQ[True, True]", "! apply_semantic_unsupported"},
  };
  for (const auto& [text, answer] : rows) {
    Session session;
    EXPECT_EQ(apply(session, text), answer) << text;
  }
  Session of_matrices;
  of_matrices.matrix_surface_mode = true;
  // In this mode lists are compared item by item, where the table above expects a single false.
  EXPECT_EQ(apply(of_matrices, "Equal[{1, 2}, {1, 3}]"), "{True, False}");
  EXPECT_EQ(Script().run("p = 3; And[Less[p, 4], Equal[p, 3], Unequal[p, 4]]"), "True");
}

TEST(Compare, threads_operations_over_lists) {
  Session session;
  // Writes an empty result as "none", so that a refusal can be compared like any answer.
  const auto zipped = [&](auto zip, SemanticOperator operation, const char* left, const char* right) -> std::string {
    const std::optional<TermId> result = zip(session, operation, read_term(session, left), read_term(session, right));
    return result ? write_term(session, *result) : "none";
  };
  // The value() takes off the error layer and leaves the optional that zipped expects.
  const auto arithmetic = [](auto&&... arguments) { return elementwise_zip(arguments...).value(); };
  EXPECT_EQ(zipped(arithmetic, SemanticOperator::Multiply, "{1, {2, x}}", "{3, 4}"), "{3, {8, Multiply[4, x]}}");
  EXPECT_EQ(zipped(arithmetic, SemanticOperator::Power, "{1, 2}", "3"), "{1, 8}");
  // One pair of inner lists with different lengths is enough to refuse the whole, although the
  // second items would fit.
  EXPECT_EQ(zipped(arithmetic, SemanticOperator::Multiply, "{{1, 2}, 1}", "{{1, 2, 3}, 1}"), "none");
  const auto logical = [](auto&&... arguments) { return elementwise_logical_zip(arguments...).value(); };
  EXPECT_EQ(zipped(logical, SemanticOperator::ElementwiseOr, "{True, False}", "{0, False}"), "{True, False}");
  // x has no truth value, so the whole list is refused, even though its first item could be
  // decided.
  EXPECT_EQ(zipped(logical, SemanticOperator::ElementwiseAnd, "{True, x}", "{True, True}"), "none");

  // A list that holds itself twice at each of 60 levels takes 60 steps.
  TermId deep = push_int(session, 2);
  // The finished list has 2^60 numbers but only 60 different lists, so a result has to be reused
  // wherever the same pair comes up again.
  for (int level = 0; level < 60; ++level) deep = push_list(session, {deep, deep});
  const auto squares = elementwise_zip(session, SemanticOperator::Multiply, deep, deep);
  // 60 levels of lists and the number at the bottom make a depth of 61.
  EXPECT_EQ(session.terms.depth(squares.value().value()), 61u);
}

}  // namespace
}  // namespace morvex_engine
