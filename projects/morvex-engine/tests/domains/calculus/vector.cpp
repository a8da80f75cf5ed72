/*
 * Asks for Jacobians, Hessians, gradients, divergences and curls, and compares each answer as one
 * text. That text includes the conditions under which the parts hold, or the refusal after an
 * exclamation mark.
 */
#include "morvex-engine/src/domains/calculus/vector.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/support/calculus_text.hpp"

namespace morvex_engine::calculus {
namespace {

TEST(CalculusVector, answers_have_their_shape_and_the_conditions_of_their_parts) {
  Asker asker;
  const SymbolId x = asker.x, y = asker.y;
  const TermId f = asker.term("Multiply[Power[x, 2], y]"), root = asker.term("Sqrt[y]"), size = asker.term("Abs[x]");
  // The curl of (y, Abs[x]) is the x slope of Abs[x] minus the y slope of y, so Abs[x]/x - 1, and
  // it keeps the condition NonZero x from its part. Without variables the rows stay but are empty,
  // while a curl of one component is refused.
  const std::pair<Asker::Question, const char*> rows[] = {
      {request::Jacobian{{f, asker.term("y")}, {x, y}}, "{{Multiply[2, x, y], Power[x, 2]}, {0, 1}}"},
      {request::Hessian{f, {x, y}}, "{{Multiply[2, y], Multiply[2, x]}, {Multiply[2, x], 0}}"},
      {request::Jacobian{{root, size}, {x, y}},
       "{{0, Multiply[1/2, Power[Sqrt[y], -1]]}, {Multiply[Power[x, -1], Abs[x]], 0}} if NonNegative y if NonZero x"},
      {request::Curl{{asker.term("y"), size}, {x, y}}, "Add[-1, Multiply[Power[x, -1], Abs[x]]] if NonZero x"},
      {request::Jacobian{{f, f}, {}}, "{{}, {}}"},
      {request::Hessian{f, {}}, "{}"},
      {request::Gradient{f, {}}, "{}"},
      {request::Divergence{{}, {}}, "0"},
      {request::Curl{{root}, {x}}, "! UNSUPPORTED_OPERATION Curl[{Sqrt[y]}, {x}]"},
      // The evaluation of a part fails.
      {request::Hessian{asker.term("g[x, First[{}]]"), {x}}, "! UNSUPPORTED_OPERATION Hessian[g[x, First[{}]], {x}]"},
  };
  for (const auto& [question, answer] : rows) EXPECT_EQ(asker.ask(question), answer);
}

}  // namespace
}  // namespace morvex_engine::calculus
