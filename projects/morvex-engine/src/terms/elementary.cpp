/*
 * Evaluates an elementary function at a single operand by trying ever less exact ways. A number is
 * first looked up among the points with a known exact value, then come the logarithm of E and
 * whole multiples of Pi, and last the C math library for machine numbers. A step that finds
 * nothing returns an empty optional, which lets the next one try. The order matters: an exact
 * result must be found before a rounded one is computed.
 */
#include "morvex-engine/src/terms/elementary.hpp"

#include <cmath>

#include "morvex-engine/src/prices.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace morvex_engine {

namespace kernel_number = morvex_numeric::kernel_number;

namespace {

// Gamma(n) is (n - 1)!, so 5 gives 4! = 24. The steps are paid before the factorial is computed,
// and without them there is no result. Zero and negative integers fail the first test, so n - 1 is
// never negative where it is used.
std::optional<TermId> exact_gamma(Session& session, const NumericValue& number) {
  if (const auto n = number.as_exact_integer()) {
    const bool is_due = *n >= 1 && spend(session, factorial_steps(*n - 1));
    auto factorial = is_due ? unless_refused(kernel_number::factorial(*n - 1)) : std::nullopt;
    return factorial ? std::optional(push_number(session, *std::move(factorial))) : std::nullopt;
  }
  // Of the fractions only 1/2 has a value here, Sqrt[Pi]; 3/2 gives none.
  const auto* fraction = number.get_if<morvex_numeric::Rational>();
  if (!fraction || !fraction->numerator().is_one() || fraction->denominator() != 2) return std::nullopt;
  return push_semantic(session, SemanticOperator::Sqrt, {push_constant(session, Constant::Pi)});
}

std::optional<TermId> exact_value(Session& session, ElementaryFunction function, const NumericValue& number) {
  using enum ElementaryFunction;
  const bool zero = number.is_zero(), one = number.is_one(), minus_one = number.is_neg_one();
  switch (function) {
    case Exp:
    case Cosh:
      if (zero) return push_int(session, 1);
      break;
    case Log:
      if (one) return push_int(session, 0);
      break;
    case Sinh:
    case Tanh:
    case Erf:
      if (zero) return push_int(session, 0);
      break;
    case ArcSin:
      if (zero) return push_int(session, 0);
      if (one) return exact_pi_over(session, 2);
      if (minus_one) return exact_neg_pi_over(session);
      break;
    case ArcCos:
      if (zero) return exact_pi_over(session, 2);
      if (one) return push_int(session, 0);
      if (minus_one) return exact_pi_over(session, 1);
      break;
    case ArcTan:
      if (zero) return push_int(session, 0);
      if (one) return exact_pi_over(session, 4);
      break;
    case ElementaryFunction::Sign:
      // The comparison is charged by the size of the number. It gives nothing for a number without
      // an order, and then Sign has no value either.
      spend(session, pass_steps(limbs_in(number)));
      if (const auto order = kernel_number::compare(number, 0)) {
        return push_int(session, *order > 0 ? 1 : *order < 0 ? -1 : 0);
      }
      break;
    case Gamma:
      return exact_gamma(session, number);
    default:
      break;
  }
  return std::nullopt;
}

// At a multiple of Pi.
std::optional<int64_t> at_pi(ElementaryFunction function, int64_t multiple) {
  using enum ElementaryFunction;
  if (function == Sin || function == Tan) return 0;
  // The remainder of a negative odd number is -1 in C++, so the test is against 0: for -3 it gives
  // -1, as for 3.
  if (function == Cos) return multiple % 2 == 0 ? 1 : -1;
  return std::nullopt;
}

// None when the result isn't finite.
std::optional<double> machine_value(ElementaryFunction function, double x) {
  using enum ElementaryFunction;
  // NAN stands for the functions that aren't computed here. The check below turns it into none,
  // together with poles, overflow and arguments outside the domain: log(0), exp(1000), log(-1).
  const double value = function == Exp   ? std::exp(x)
                       : function == Log ? std::log(x)
                       : function == Sin ? std::sin(x)
                       : function == Cos ? std::cos(x)
                       : function == Tan ? std::tan(x)
                                         : NAN;
  return std::isfinite(value) ? std::optional(value) : std::nullopt;
}

}  // namespace

std::optional<TermId> elementary_value(Session& session, ElementaryFunction function, TermId operand) {
  const TermStore& terms = session.terms;
  const NumericValue* number = terms.number(operand);
  if (number) {
    // Finding nothing isn't final: a machine number such as 0.5 goes on to the last step.
    if (const auto value = exact_value(session, function, *number)) return value;
  }
  // E is a constant term and not a number, so exact_value never sees it.
  if (function == ElementaryFunction::Log && terms.is_kind(operand, morvex_ir::TermKind::Constant) &&
      terms.node(operand).constant() == Constant::E) {
    return push_int(session, 1);
  }
  // Cos at 3*Pi becomes -1 here; for functions other than Sin, Cos and Tan at_pi gives none.
  if (const auto multiple = normalize_pi_angle_session(terms, operand)) {
    if (const auto value = at_pi(function, *multiple)) return push_int(session, *value);
  }
  // Only an operand that is already a double is computed in floating point. Exp of the fraction
  // 1/2 gets no value, while Exp of 0.5 becomes about 1.6487.
  const double* machine = number ? number->get_if<double>() : nullptr;
  const auto value = machine ? machine_value(function, *machine) : std::nullopt;
  return value ? std::optional(push_number(session, *value)) : std::nullopt;
}

}  // namespace morvex_engine
