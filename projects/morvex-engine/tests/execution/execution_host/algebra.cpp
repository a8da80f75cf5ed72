/*
 * Checks algebra on polynomials, such as factoring, cancelling and reading coefficients, by the
 * written answer to each expression. Every row is applied in a fresh Session. The operations
 * recognise certain shapes only, so many rows pin down where they stop: the expression then comes
 * back unevaluated, in some cases marked "residual". The last check calls coefficient directly, on
 * a term too large to write out.
 */
#include "morvex-engine/src/terms/algebra.hpp"

#include <gtest/gtest.h>

#include "../../support/operation.hpp"
#include "../../support/term_text.hpp"

namespace morvex_engine {
namespace {

TEST(Algebra, knows_a_few_shapes) {
  // Neighbouring rows mark the border of a shape: the square of x + 1 is expanded, that of x + 2
  // is not. Sin[x] may stand where x does in a difference of squares. Cancel has to know (x^2 - 1)
  // / (x - 1) as a quotient, as a product with a power of -1 and as a sum of two fractions. The
  // resultant is 0 because both polynomials vanish at 1, and the remainder is 0 because x^3 + 1
  // vanishes at -1.
  const std::pair<const char*, const char*> rows[] = {
      {"Expand[Power[Add[x, 1], 2]]", "Add[1, Multiply[2, x], Power[x, 2]]"},
      {"Expand[Power[Add[x, 2], 2]]", "residual Expand[Power[Add[x, 2], 2]]"},
      {"Expand[x, y]", "! apply_semantic_unsupported"},
      {"Factor[Add[Power[x, 2], -1]]", "Multiply[Add[-1, x], Add[1, x]]"},
      {"Factor[Subtract[Power[Sin[x], 2], 1]]", "Multiply[Add[-1, Sin[x]], Add[1, Sin[x]]]"},
      {"Factor[Add[Power[x, 2], -4]]", "residual Factor[Add[Power[x, 2], -4]]"},

      {"Cancel[Divide[Add[Power[x, 2], -1], Add[x, -1]]]", "Add[1, x]"},
      {"Cancel[Multiply[Power[Add[-1, x], -1], Add[Power[x, 2], -1]]]", "Add[1, x]"},
      {"Cancel[Add[Multiply[Power[x, 2], Power[Add[-1, x], -1]], Multiply[-1, Power[Add[-1, x], -1]]]]", "Add[1, x]"},
      {"Cancel[Divide[Add[Power[x, 2], -1], Add[y, -1]]]", "residual Cancel[Divide[Add[Power[x, 2], -1], Add[y, -1]]]"},
      {"Cancel[Add[Multiply[2, x], Multiply[3, x]]]", "residual Cancel[Add[Multiply[2, x], Multiply[3, x]]]"},

      {"PolynomialGCD[Add[-1, x], Add[Power[x, 2], -1]]", "Add[-1, x]"},
      {"PolynomialGCD[Add[Power[x, 2], -1], Add[x, Negate[1]]]", "Add[x, Negate[1]]"},
      {"PolynomialGCD[Add[Power[x, 2], -1], Add[y, -1]]", "residual PolynomialGCD[Add[Power[x, 2], -1], Add[y, -1]]"},
      {"Resultant[Add[Power[x, 2], -1], Add[x, -1], x]", "0"},
      {"Resultant[Add[Power[x, 2], -1], Add[x, -1], 2]", "residual Resultant[Add[Power[x, 2], -1], Add[x, -1], 2]"},
      {"PolynomialRemainder[Add[Power[x, 3], 1], Add[x, 1], x]", "0"},
      {"PolynomialRemainder[Add[Power[x, 3], 1], Add[y, 1], x]",
       "residual PolynomialRemainder[Add[Power[x, 3], 1], Add[y, 1], x]"},

      {"Simplify[Add[Power[Cos[t], 2], Power[Sin[t], 2]]]", "1"},
      {"Simplify[Add[Power[Cos[s], 2], Power[Sin[t], 2]]]", "Add[Power[Cos[s], 2], Power[Sin[t], 2]]"},
  };
  for (const auto& [text, answer] : rows) {
    Session session;
    EXPECT_EQ(apply(session, text), answer) << text;
  }
}

TEST(Algebra, reads_the_powers_of_a_variable) {
  // Powers in a product add up, 3 + 4 = 7, but a sum of exponents beyond 64 bits leaves the
  // expression alone. Coefficient adds only the terms with x to the first power, 3 + 1/2 = 7/2.
  // The discriminant is b^2 - 4ac, so 9 - 8 = 1; it may outgrow 64 bits, but it needs a square
  // term and gives up on a coefficient of 1/2 or b.
  const std::pair<const char*, const char*> rows[] = {
      {"Collect[Add[Multiply[3, Power[x, 2]], x], x]", "Add[Multiply[3, Power[x, 2]], x]"},
      {"Collect[Multiply[Add[x, 1], x], x]", "residual Collect[Multiply[Add[x, 1], x], x]"},
      {"Collect[x, 2]", "residual Collect[x, 2]"},

      {"Exponent[Add[Multiply[a, Power[x, 2]], x, 5], x]", "2"},
      {"Exponent[Multiply[Power[x, 3], Power[x, 4], y], x]", "7"},
      {"Exponent[Power[x, -2], x]", "-2"},
      {"Exponent[Power[x, y], x]", "Exponent[Power[x, y], x]"},
      {"Exponent[Multiply[Power[x, 9223372036854775807], x], x]",
       "Exponent[Multiply[Power[x, 9223372036854775807], x], x]"},

      {"Coefficient[Add[Multiply[3, x], Multiply[1/2, x], Power[x, 2], y, 7], x]", "7/2"},
      {"Coefficient[Power[x, 2], x]", "0"},
      {"Coefficient[Add[Multiply[5, x], Multiply[b, x]], x]", "Coefficient[Add[Multiply[5, x], Multiply[b, x]], x]"},
      // A sum that no number can hold exactly.
      {"Coefficient[Add[Multiply[1/7, x], Multiply[0.5, x]], x]",
       "Coefficient[Add[Multiply[1/7, x], Multiply[0.5, x]], x]"},

      {"Discriminant[Add[Power[x, 2], Multiply[3, x], 2], x]", "1"},
      {"Discriminant[Add[Power[x, 2], Multiply[9000000000000000000, x]], x]", "81000000000000000000000000000000000000"},
      {"Discriminant[Add[Multiply[3, x], 2], x]", "residual Discriminant[Add[Multiply[3, x], 2], x]"},
      {"Discriminant[Add[Power[x, 2], 1/2], x]", "residual Discriminant[Add[Power[x, 2], 1/2], x]"},
      {"Discriminant[Add[Power[x, 2], b], x]", "residual Discriminant[Add[Power[x, 2], b], x]"},
  };
  for (const auto& [text, answer] : rows) {
    Session session;
    EXPECT_EQ(apply(session, text), answer) << text;
  }

  // A sum that holds itself twice at each of 60 levels.
  Session session;
  const TermId x = push_symbol_name(session, "x");
  TermId deep = push_semantic(session, SemanticOperator::Add, {});
  // Each level refers twice to the one below, so some 60 terms stand for 2^60 paths. Code that
  // followed every path would not come back.
  for (int level = 0; level < 60; ++level) deep = push_semantic(session, SemanticOperator::Add, {deep, deep});
  // No answer is what counts as right here, although x occurs nowhere in the sum.
  EXPECT_EQ(coefficient(session, deep, x), std::nullopt);
}

}  // namespace
}  // namespace morvex_engine
