// The strategies only guess, from the shape of the right side. It is the check that makes an answer true.
#include "morvex-engine/src/domains/calculus/differential.hpp"

#include <vector>

#include "morvex-engine/src/domains/calculus/derivative.hpp"
#include "morvex-engine/src/domains/calculus/integral.hpp"
#include "morvex-engine/src/domains/calculus/point.hpp"
#include "morvex-engine/src/terms/outcome.hpp"

namespace morvex_engine::calculus {
namespace {

using OdeAnswer = CalculusResult<DifferentialSolution>;

// coefficient * y^exponent; the coefficient is a number.
struct ScaledPower {
  TermId coefficient;
  int64_t exponent;
};

// Answers one question, from the equation to a checked solution. right_side brings the equation to
// y' = slope, candidate guesses from the shape of that slope, fitted bends the guess to the
// initial condition, and residual_of puts the result back into the equation. Workspace and
// question are held by reference, so both must outlive the object.
class Equation {
 public:
  Equation(Workspace& work, const request::DSolve& asked)
      : work_(work), asked_(asked), x_(work.symbol(asked.variable)), y_(work.symbol(asked.function)) {}

  Result<OdeAnswer> solve() {
    const auto slope = TRY(right_side());
    const auto guess = slope ? TRY(candidate(*slope)) : std::nullopt;
    if (!guess) return refusal(DiagnosticCode::OdeUnsupported, work_.symbol("Unevaluated"));
    const TermId solution = asked_.initial ? TRY(fitted(*guess, *slope)) : *guess;
    // The check comes after the fitting, because fitted may replace the guess by a term that no
    // longer solves the equation.
    const TermId residual = TRY(residual_of(solution, *slope));
    // The tests stop at the first that fails, so the initial condition is looked at last. The
    // diagnostic is the same for each of them, and the residual may well be 0, as when just the
    // initial condition isn't met.
    if (!work_.is_zero_term(residual) || !is_finite(work_, solution) || holds_y(solution) ||
        !TRY(meets_initial_condition(solution))) {
      return refusal(DiagnosticCode::OdeSolutionUnverified, residual);
    }
    return OdeAnswer{{std::nullopt, asked_.function, asked_.variable, solution}};
  }

 private:
  OdeAnswer refusal(DiagnosticCode code, TermId residual) const {
    return {{residual, asked_.function, asked_.variable, asked_.equation}, {}, Diagnostic(code)};
  }

  // ---- Reading

  bool holds_y(TermId term) const { return contains_symbol(work_, term, asked_.function); }
  // Compares both operands by id, so a derivative of another term, or by another variable, isn't
  // taken for y'.
  bool is_d_of(TermId term) const {
    const auto parts = work_.operands(term, SemanticOperator::Differentiate, 2);
    return parts && (*parts)[0] == y_ && (*parts)[1] == x_;
  }

  // The number c of c*y.
  std::optional<TermId> match_times_const_y(TermId term) const {
    const auto scaled = work_.split_numeric_factor(term);
    return scaled && scaled->rest == y_ ? std::optional(scaled->number) : std::nullopt;
  }

  // Only the outermost factor may be another number than 1.
  std::optional<ScaledPower> match_scaled_power_of_y(TermId term) const {
    // Numbers are peeled off from the outside. In 3*(1*y^2) the 3 is kept and the 1 passed over,
    // which gives {3, 2}; 3*(2*y^2) gives nothing. If no number splits off, the coefficient is 1.
    std::optional<TermId> coefficient;
    while (const auto scaled = work_.split_numeric_factor(term)) {
      if (coefficient && !work_.number_of(scaled->number)->is_one()) return std::nullopt;
      coefficient = coefficient.value_or(scaled->number);
      term = scaled->rest;
    }
    const auto exponent = work_.exponent_of(term, asked_.function);
    return exponent ? std::optional(ScaledPower{coefficient.value_or(work_.integer(1)), *exponent}) : std::nullopt;
  }

  // The f of y' = f, f = y' and y' + c*y = r.
  Maybe<TermId> right_side() {
    const auto sides = work_.operands(asked_.equation, SemanticOperator::Equal, 2);
    // With one name for both, y' would be the derivative of x by itself.
    if (!sides || x_ == y_) return std::nullopt;
    const TermId left = (*sides)[0], right = (*sides)[1];
    if (is_d_of(left)) return right;
    if (is_d_of(right)) return left;
    const auto summands = work_.operands(left, SemanticOperator::Add, 2);
    if (!summands) return std::nullopt;
    // y' may be either summand. y' + 2*y = 6 becomes y' = 6 - 2*y.
    for (size_t first : {0, 1}) {
      const auto c = match_times_const_y((*summands)[1 - first]);
      if (c && is_d_of((*summands)[first])) return TRY(work_.fold(work_.difference(right, work_.times({*c, y_}))));
    }
    return std::nullopt;
  }

  // ---- Guessing

  Maybe<TermId> candidate(TermId slope) {
    if (work_.number_of(slope)) return TRY(work_.fold(work_.times({slope, x_})));
    // Exp[a*x] is the solution that is 1 at x = 0; another start is left to fitted.
    if (const auto a = match_times_const_y(slope)) {
      return work_.apply(ElementaryFunction::Exp, {TRY(work_.fold(work_.times({*a, x_})))});
    }
    // The first strategy with a candidate decides. If its guess then fails the check in solve, the
    // later ones aren't asked.
    for (const auto strategy :
         {&Equation::try_linear_with_constant, &Equation::try_rhs_independent_of_y, &Equation::try_power_of_y,
          &Equation::try_bernoulli_const, &Equation::try_separable_g_y_power}) {
      if (const auto found = TRY((this->*strategy)(slope))) return found;
    }
    return std::nullopt;
  }

  // a*y + b rests at -b/a.
  Maybe<TermId> try_linear_with_constant(TermId slope) {
    const auto summands = work_.operands(slope, SemanticOperator::Add, 2);
    if (!summands) return std::nullopt;
    // When the first summand isn't a number, the second is taken for the constant, and the test of
    // b below settles whether it is one.
    const size_t constant = work_.number_of((*summands)[0]) ? 0 : 1;
    const TermId b = (*summands)[constant], linear = (*summands)[1 - constant];
    const auto factors = work_.operands(linear, SemanticOperator::Multiply);
    if (!work_.number_of(b) || !factors || !holds_y(linear)) return std::nullopt;
    // Starting from -1 makes the product -a at once. For 6 + (-2)*y the numbers are -1 and -2, so
    // minus_a is 2 and the guess is 6/2 = 3, where the slope is 0.
    std::vector<TermId> numbers{work_.integer(-1)};
    for (TermId factor : *factors) {
      if (factor != y_ && !work_.number_of(factor)) return std::nullopt;
      if (factor != y_) numbers.push_back(factor);
    }
    const TermId minus_a = TRY(work_.fold(work_.times(numbers)));
    // With a = 0 there is no resting value, and the division would be by 0.
    if (!work_.number_of(minus_a) || work_.is_zero_term(minus_a)) return std::nullopt;
    return TRY(work_.fold(work_.divide(b, minus_a)));
  }

  // Also integrates the g of try_separable_g_y_power, where the first test turns away a g that
  // holds y. An integral that stayed open counts as no candidate.
  Maybe<TermId> try_rhs_independent_of_y(TermId slope) {
    if (holds_y(slope)) return std::nullopt;
    const TermId integral = TRY(integrate_symbol(work_, slope, asked_.variable));
    return is_integrate_residual(work_, integral) ? std::nullopt : std::optional(integral);
  }

  Maybe<TermId> try_power_of_y(TermId slope) {
    const auto power = match_scaled_power_of_y(slope);
    if (!power) return std::nullopt;
    if (power->exponent == 0) return TRY(work_.fold(work_.times({work_.integer(1), power->coefficient, x_})));
    // y' = 3*y^2 gets the guess -1/(3*x). Higher powers such as y^3 have no guess here.
    if (power->exponent != 2) return std::nullopt;
    return TRY(minus_reciprocal(TRY(work_.fold(work_.times({power->coefficient, x_})))));
  }

  // a*y + c*y^2 rests at -a/c.
  Maybe<TermId> try_bernoulli_const(TermId slope) {
    const auto summands = work_.operands(slope, SemanticOperator::Add, 2);
    if (!summands) return std::nullopt;
    std::optional<TermId> a, c;
    for (TermId summand : *summands) {
      const auto linear = match_times_const_y(summand);
      const auto power = linear ? ScaledPower{*linear, 1} : match_scaled_power_of_y(summand);
      if (power && power->exponent == 1) a = power->coefficient;
      if (power && power->exponent == 2) c = power->coefficient;
    }
    if (!a || !c) return std::nullopt;
    // With a = 0 the resting value would be just 0, so what is left, c*y^2, goes to the strategy
    // for powers.
    if (work_.is_zero_term(*a)) return try_power_of_y(TRY(work_.fold(work_.times({*c, work_.power(y_, 2)}))));
    if (work_.is_zero_term(*c)) return std::nullopt;
    // For 6*y + (-2)*y^2 this is -(6/-2) = 3, and the slope there is 18 - 18 = 0.
    return TRY(work_.fold(work_.negative(work_.divide(*a, *c))));
  }

  // g(x)*y^2
  Maybe<TermId> try_separable_g_y_power(TermId slope) {
    const auto factors = work_.operands(slope, SemanticOperator::Multiply, 2);
    if (!factors) return std::nullopt;
    // Either factor may be the power. For x*y^2, g is x, its integral x^2/2 and the guess
    // -1/(x^2/2).
    for (size_t first : {0, 1}) {
      const auto power = match_scaled_power_of_y((*factors)[first]);
      const TermId g = (*factors)[1 - first];
      if (!power || power->exponent != 2 || !work_.number_of(power->coefficient)->is_one()) continue;
      if (!contains_symbol(work_, g, asked_.variable)) continue;
      if (const auto integral = TRY(try_rhs_independent_of_y(g))) return TRY(minus_reciprocal(*integral));
    }
    return std::nullopt;
  }

  Result<TermId> minus_reciprocal(TermId term) { return work_.fold(work_.negative(work_.power(term, -1))); }

  // By the shape of the right side, whichever strategy made the guess.
  Result<TermId> fitted(TermId guess, TermId slope) {
    const auto [x0, y0] = *asked_.initial;
    if (const auto a = match_times_const_y(slope)) {
      // The guess is dropped and built anew around x0, where the exponent is 0 and the value
      // therefore y0. y' = 3*y with y(1) = 2 gives 2*Exp[3*(x - 1)].
      const TermId exponent = work_.times({*a, TRY(work_.fold(work_.difference(x_, x0)))});
      return work_.fold(work_.times({y0, work_.apply(ElementaryFunction::Exp, {exponent})}));
    }
    // A constant guess gives way to the constant y0, which passes the check where the slope is 0:
    // for 6 - 2*y, y0 = 3 leaves 0, but y0 = 5 leaves 4. Other guesses stay unshifted, since
    // adding a number would break an equation that holds y; -1/x for y' = y^2 passes with y(1) =
    // -1.
    if (holds_y(slope)) return work_.number_of(guess) ? y0 : guess;
    // Without y in the slope, a shift keeps the derivative. y' = 2*x with y(1) = 5 has the guess
    // x^2, so the shift is 5 - 1 = 4.
    const TermId shift = TRY(work_.fold(work_.difference(y0, TRY(value_at(work_, guess, asked_.variable, x0)))));
    return work_.fold(work_.add({guess, shift}));
  }

  // ---- Checking

  Result<TermId> residual_of(TermId solution, TermId slope) {
    const TermId derivative = TRY(work_.fold(TRY(differentiate_symbol(work_, solution, asked_.variable))));
    return work_.fold(work_.difference(derivative, TRY(value_at(work_, slope, asked_.function, solution))));
  }

  Result<bool> meets_initial_condition(TermId solution) {
    if (!asked_.initial) return true;
    const auto [x0, y0] = *asked_.initial;
    // Asked before the value is taken, so that a solution with a pole at x0, such as -1/x at 0, is
    // turned down without putting x0 in.
    if (!TRY(is_regular_at(work_, solution, {{asked_.variable, x0}}, Regularity::Continuous))) return false;
    const TermId value = TRY(value_at(work_, solution, asked_.variable, x0));
    return work_.is_zero_term(TRY(work_.fold(work_.difference(value, y0))));
  }

  Workspace& work_;
  const request::DSolve& asked_;
  const TermId x_, y_;
};

}  // namespace

Result<CalculusResult<DifferentialSolution>> solve_ode_checked(Workspace& work, const request::DSolve& asked) {
  return Equation(work, asked).solve();
}

}  // namespace morvex_engine::calculus
