/*
 * Sorts a NumericValue into one of three forms: a pointer to its integer, a pointer to its
 * fraction, or a double. `look` makes the view, and the conversions then branch on which pointer
 * is set, so with both null the double counts.
 */
#include "morvex-numeric/src/arithmetic/operand.hpp"

#include "morvex-numeric/src/policy/context.hpp"
#include "morvex-numeric/src/representation/decimal.hpp"

namespace morvex_numeric::kernel_number {

using morvex_types::DiagnosticCode;

Result<double> Operand::to_f64() const {
  if (is_machine()) return machine;
  // An integer such as 2^53 + 1, which lies between two doubles, is refused.
  const auto value = integer ? integer->try_to_f64_exact() : rational->try_to_f64_exact();
  if (!value) return Diagnostic(DiagnosticCode::PromotionFailed);
  return *value;
}

std::optional<double> Operand::to_f64_rounded() const {
  if (is_machine()) return machine;
  return integer ? integer->to_f64_approximate() : rational->to_f64_approximate();
}

// Only for exact operands: a double has neither pointer set, and the integer is read without a
// test.
Result<Rational> Operand::to_rational(NumericContext& context) const {
  if (rational) return rational->try_clone_in(context);
  return Rational(TRY(integer->try_clone_in(context)));
}

Result<Operand> look(const NumericValue& value) {
  if (const auto* integer = value.get_if<Integer>()) return Operand{integer, nullptr, 0};
  if (const auto* machine = value.get_if<double>()) return Operand{nullptr, nullptr, *machine};
  if (const auto* rational = value.get_if<Rational>()) return Operand{nullptr, rational, 0};
  const auto* decimal = value.get_if<Decimal>();
  const auto refused = [](DiagnosticCode code) {
    return Diagnostic(code).detail("domain", "numeric").detail("operation", "kernel_lift");
  };
  if (!decimal) return refused(DiagnosticCode::UnsupportedOperation);
  // From here on a decimal is treated as a machine real.
  const auto rounded = decimal->to_f64_round_nearest_even();
  if (!rounded) return refused(DiagnosticCode::PromotionFailed);
  return Operand{nullptr, nullptr, *rounded};
}

}  // namespace morvex_numeric::kernel_number
