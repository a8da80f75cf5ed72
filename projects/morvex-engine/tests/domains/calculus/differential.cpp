/*
 * Checks the solver of first-order equations by comparing its printed solution or its refusal
 * code. `equation` turns a short text into a request, with an optional starting point, and each
 * test puts it to an `Asker`. Refusals fall into two kinds: a form that isn't supported, and a
 * candidate that failed its check; the second test looks at the value such refusals carry.
 */
#include "morvex-engine/src/domains/calculus/differential.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/support/calculus_text.hpp"

namespace morvex_engine::calculus {
namespace {

// @ stands for y'.
request::DSolve equation(Asker& asker, std::string text, const char* x0 = nullptr, const char* y0 = nullptr) {
  // Only the first @ is replaced, so an equation may hold y' once.
  if (const size_t at = text.find('@'); at != text.npos) text.replace(at, 1, "Differentiate[y, x]");
  request::DSolve asked{asker.term(text), asker.y, asker.x, {}};
  // Only `x0` is tested, so `y0` has to be given along with it.
  if (x0) asked.initial = {asker.term(x0), asker.term(y0)};
  return asked;
}

TEST(CalculusDifferential, solves_what_it_can_check) {
  constexpr auto unsupported = "! ODE_UNSUPPORTED", unverified = "! ODE_SOLUTION_UNVERIFIED";
  // Without a starting point one solution stands for the family: y' = 3 gives 3 x and y' = 2 y
  // gives Exp[2 x]. With one, the constant is fitted: y(1) = 5 turns 3 x into 3 x + 2. For y' =
  // y^2 the solution -1/x is -1 at 1, so the start (1, -1) passes and (1, 1) is refused.
  const struct {
    const char *equation, *solution, *x0 = nullptr, *y0 = nullptr;
  } rows[] = {
      {"Equal[3, @]", "Multiply[3, x]"},
      {"Equal[@, 3]", "Add[2, Multiply[3, x]]", "1", "5"},
      {"Equal[@, Multiply[y, 2]]", "Exp[Multiply[2, x]]"},
      {"Equal[@, Multiply[2, y]]", "Multiply[7, Exp[Multiply[2, x]]]", "0", "7"},
      {"Equal[@, Multiply[2, y]]", "Multiply[a, Exp[Add[-2, Multiply[2, x]]]]", "1", "a"},
      {"Equal[Add[@, Multiply[2, y]], 0]", "Exp[Multiply[-2, x]]"},
      {"Equal[Add[Multiply[2, y], @], 6]", "3"},
      {"Equal[Add[@, Multiply[2, y]], x]", unsupported},
      {"Equal[Add[@, Multiply[0, y]], Cos[x]]", "Sin[x]"},
      {"Equal[@, Add[Multiply[2, y], 4]]", "-2", "0", "-2"},
      {"Equal[@, Add[Multiply[2, y], 4]]", unverified, "0", "1"},
      {"Equal[@, Add[Multiply[2, y, y], 4]]", unverified},
      {"Equal[@, Add[Multiply[0, y], 4]]", unsupported},
      {"Equal[@, Cos[x]]", "Add[1, Sin[x]]", "0", "1"},
      {"Equal[@, Multiply[x, Sin[x]]]", "Add[Multiply[-1, x, Cos[x]], Sin[x]]"},
      {"Equal[@, Log[x]]", unsupported},
      {"Equal[@, Add[x, Log[x]]]", unverified, "2", "0"},
      {"Equal[@, Power[y, 2]]", "Multiply[-1, Power[x, -1]]", "1", "-1"},
      {"Equal[@, Power[y, 2]]", unverified, "1", "1"},
      {"Equal[@, Multiply[3, Power[y, 2]]]", "Multiply[-1/3, Power[x, -1]]"},
      {"Equal[@, Multiply[3, Power[y, 0]]]", "Multiply[3, x]"},
      {"Equal[@, Power[y, 3]]", unsupported},
      {"Equal[@, Add[Multiply[2, y], Multiply[-4, Power[y, 2]]]]", "1/2"},
      {"Equal[@, Add[Power[y, 2], Multiply[0, y]]]", "Multiply[-1, Power[x, -1]]"},
      {"Equal[@, Multiply[Cos[x], Power[y, 2]]]", "Multiply[-1, Power[Sin[x], -1]]"},
      {"Equal[@, Sin[y]]", unsupported},
      {"Equal[Differentiate[y[x], x], 1]", unsupported},
      {"Add[@, 1]", unsupported},
      // The fold would let these pass.
      {"Equal[@, Power[x, -1]]", unverified, "0", "1"},
      {"Equal[@, Multiply[0, Power[y, 2]]]", unverified},
      {"Equal[@, Multiply[2, y]]", unverified, "0", "y"},
  };
  Asker asker;
  for (const auto& [text, solution, x0, y0] : rows) {
    const std::string answer = asker.ask(equation(asker, text, x0, y0));
    // A refusal is followed by an echo of the question, which is cut off before comparing; an
    // answer without an echo stays whole, as `find` then gives npos. Solutions are listed without
    // the y[x] they are equated to.
    EXPECT_EQ(answer.substr(0, answer.find(" DSolve[")),
              solution[0] == '!' ? solution : "Equal[y[x], " + std::string(solution) + "]")
        << text;
  }
}

TEST(CalculusDifferential, a_refusal_carries_the_equation_and_what_the_check_left) {
  Asker asker;
  for (const auto& [text, residual] :
       {std::pair("Equal[@, Sin[y]]", "Unevaluated"), {"Equal[@, Add[Multiply[2, y], 4]]", "-6"}}) {
    const request::DSolve asked = equation(asker, text, "0", "1");
    // The value is compared as a whole, so the equation, both symbols and the residual must match.
    // The -6 is y' - (2 y + 4) for the constant y = 1, the starting value; an equation of
    // unsupported form has a symbol in that place.
    const DifferentialSolution echo{asker.term(residual), asker.y, asker.x, asked.equation};
    EXPECT_EQ(asker.answer(asked).value, CalculusValue{echo}) << text;
  }
}

}  // namespace
}  // namespace morvex_engine::calculus
