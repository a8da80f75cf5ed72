/*
 * Checks limits at poles from below, from above and from both sides, and then the form in which an
 * unanswered limit is handed back. Questions go through an `Asker` as text, and the printed answer
 * is compared after cutting off the echo that follows a refusal.
 */
#include "morvex-engine/src/domains/calculus/limit.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/support/calculus_text.hpp"

namespace morvex_engine::calculus {
namespace {

TEST(CalculusLimit, each_side_of_a_pole_has_its_own_sign) {
  constexpr auto up = "Infinity", down = "Multiply[-1, Infinity]", none = "! LIMIT_DOES_NOT_EXIST",
                 unknown = "! UNSUPPORTED_OPERATION";
  // For 1/(x (x - 1/2)) the second factor is near -1/2 at 0, so the quotient is positive below and
  // negative above. A two-sided limit is refused at each pole here, even where both sides agree,
  // as for -2/x^2. With `a` in the numerator the sign is open and the answer is unknown.
  const struct {
    const char *term, *point, *below, *above, *both;
  } rows[] = {
      {"Divide[1, x]", "0", down, up, none},
      {"Power[Subtract[x, 3], -1]", "3", down, up, none},
      {"Divide[-2, Power[x, 2]]", "0", down, down, none},
      {"Divide[Cos[x], Sin[x]]", "Pi", down, up, none},
      {"Divide[1, Multiply[x, Subtract[x, 1/2]]]", "0", up, down, none},  // the sign changes again nearby
      {"Divide[1, Power[x, 8]]", "0", up, up, none},
      {"Divide[1, Power[x, 9]]", "0", none, none, none},
      {"Divide[1, Multiply[a, x]]", "0", none, none, none},
      {"Divide[a, x]", "0", unknown, unknown, unknown},
      {"Divide[Add[Sign[x], 1/2], x]", "0", none, none, none},
      {"Divide[1, Abs[x]]", "0", none, none, none},
      {"Divide[Power[x, 2], Power[x, 3]]", "0", none, none, none},
      {"Sign[x]", "0", unknown, unknown, unknown},
      {"Divide[Log[x], Subtract[x, 1]]", "1", "1", "1", "1"},
  };
  Asker asker;
  for (const auto& [term, point, below, above, both] : rows) {
    using enum LimitDirection;
    for (const auto& [direction, expected] : {std::pair(FromBelow, below), {FromAbove, above}, {TwoSided, both}}) {
      const std::string answer =
          asker.ask(request::Limit{asker.term(term), asker.x, FinitePoint{asker.term(point)}, direction});
      // The direction is printed as a number to tell which of the three questions on a term
      // failed.
      EXPECT_EQ(answer.substr(0, answer.find(" Limit[")), expected) << term << " " << static_cast<int>(direction);
    }
  }
}

TEST(CalculusLimit, the_echo_names_a_side_at_finite_points_only) {
  Asker asker;
  const auto echo = [&](LimitPoint point) {
    // The limit of Sign[x] at 0 has no answer, so the question itself comes back as the value. The
    // direction is set in both calls, yet must vanish from the echo at infinity.
    const request::Limit asked{asker.term("Sign[x]"), asker.x, point, LimitDirection::FromAbove};
    return asker.text(std::get<TermId>(asker.answer(asked).value.value));
  };
  EXPECT_EQ(echo(FinitePoint{asker.term("0")}), "Limit[Sign[x], {x, 0}, FromAbove]");
  EXPECT_EQ(echo(NegativeInfinity{}), "Limit[Sign[x], {x, Multiply[-1, Infinity]}]");
}

}  // namespace
}  // namespace morvex_engine::calculus
