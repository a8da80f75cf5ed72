/*
 * Computes a term bottom-up in doubles and carries beside each value a size that tells how much of
 * it may be rounding. Numbers, constants and names are answered directly; for other terms the
 * operands come first, then the operation, then an estimate of how far it magnifies their doubt.
 * One operand without a value leaves the whole term without one. Results of compound terms are
 * kept by their id, so the function that gives values to names has to answer the same for as long
 * as one object is used.
 */
#include "morvex-engine/src/terms/machine_value.hpp"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <numeric>
#include <span>
#include <vector>

#include "base/src/stack_guard.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace morvex_engine {
namespace {

using morvex_ir::TermKind;

// Arguments outside the domain come back as NaN and poles as infinities, such as Log of -1 and of
// 0. Neither is caught here: if_finite turns both into no value.
double compute(ElementaryFunction function, double x) {
  switch (function) {
    case ElementaryFunction::Exp:
      return std::exp(x);
    case ElementaryFunction::Log:
      return std::log(x);
    case ElementaryFunction::Sin:
      return std::sin(x);
    case ElementaryFunction::Cos:
      return std::cos(x);
    case ElementaryFunction::Tan:
      return std::tan(x);
    case ElementaryFunction::Sinh:
      return std::sinh(x);
    case ElementaryFunction::Cosh:
      return std::cosh(x);
    case ElementaryFunction::Tanh:
      return std::tanh(x);
    case ElementaryFunction::ArcSin:
      return std::asin(x);
    case ElementaryFunction::ArcCos:
      return std::acos(x);
    case ElementaryFunction::ArcTan:
      return std::atan(x);
    case ElementaryFunction::Sqrt:
      return std::sqrt(x);
    case ElementaryFunction::Abs:
      return std::fabs(x);
    case ElementaryFunction::Sign:
      return x > 0 ? 1 : x < 0 ? -1 : 0;
    case ElementaryFunction::Gamma:
      return std::tgamma(x);
    case ElementaryFunction::Erf:
      return std::erf(x);
  }
  return NAN;
}

// Nothing for what isn't one of the operations, NaN for what has no real value.
std::optional<double> compute(SemanticOperator operation, std::span<const double> x) {
  // Sums and products take any number of operands, also none, which gives 0 and 1. The other
  // operations depend on the count, so they are sorted out below.
  switch (operation) {
    case SemanticOperator::Add:
      return std::accumulate(x.begin(), x.end(), 0.0);
    case SemanticOperator::Multiply:
      return std::accumulate(x.begin(), x.end(), 1.0, std::multiplies());
    default:
      break;
  }
  if (x.size() == 1) {
    if (const auto function = operation.elementary()) return compute(*function, x[0]);
    switch (operation) {
      case SemanticOperator::Negate:
        return -x[0];
      case SemanticOperator::Sqrt:
        return std::sqrt(x[0]);
      case SemanticOperator::Abs:
        return std::fabs(x[0]);
      default:
        return std::nullopt;
    }
  }
  if (x.size() != 2) return std::nullopt;
  switch (operation) {
    case SemanticOperator::Subtract:
      return x[0] - x[1];
    case SemanticOperator::Divide:
      return x[0] / x[1];
    case SemanticOperator::Power:
      // std::pow gives 1 for 0 to the power 0, which would pass for a value, so this case is made
      // NaN.
      return x[0] == 0 && x[1] == 0 ? NAN : std::pow(x[0], x[1]);
    default:
      return std::nullopt;
  }
}

// The size whose rounding is as large as what the operation makes of that of its operands. A root, a sign or a large
// factor turns the noise in Cos[Pi/2] into something that would pass for a value.
double magnified_size(SemanticOperator operation, std::span<const MachineValue> operands, std::span<double> x,
                      double value) {
  double size = 0, product = 1;
  // A sum doesn't magnify rounding, and the caller already takes the largest size among the
  // operands.
  if (operation == SemanticOperator::Add) return size;
  for (size_t at = 0; at < x.size(); ++at) {
    const MachineValue& operand = operands[at];
    if (operation == SemanticOperator::Multiply) {
      // Keeps the largest product of one operand's size with the absolute values of the others.
      // For 2 of size 2 and 3 of size 1000, the first step gives 2 and the second max(2 * 3, 2 *
      // 1000) = 2000.
      size = std::fmax(size * std::fabs(operand.value), product * operand.largest);
      product *= std::fabs(operand.value);
      continue;
    }
    // Moves one operand by its doubt to both sides and converts the change of the result back into
    // a size. For a square root of 0 with size 1, the doubt 1e-9 gives a root of about 3.2e-5, so
    // the size becomes about 3.2e4. The other side gives NaN, which std::fmax ignores.
    for (const double side : {-1, 1}) {
      x[at] = operand.value + side * operand.doubt();
      size = std::fmax(size, std::fabs(*compute(operation, x) - value) / MachineValue::doubtful_share);
    }
    // The next operand has to be moved alone, and the span belongs to the caller, so the value is
    // put back.
    x[at] = operand.value;
  }
  return size;
}

// The size is never below the value itself, so a plain number starts with its own absolute value
// as its size.
std::optional<MachineValue> if_finite(double value, double largest = 0) {
  if (!std::isfinite(value)) return std::nullopt;
  return MachineValue{value, std::max(largest, std::fabs(value))};
}

// The exponent of a power, if it is a fraction with an odd denominator.
const morvex_numeric::Rational* odd_root_exponent(const TermStore& terms, TermId term) {
  const Children parts = terms.children(term);
  if (!terms.is_application(term, SemanticOperator::Power) || parts.size() != 2) return nullptr;
  const NumericValue* exponent = terms.number(parts[1]);
  const auto* fraction = exponent ? exponent->get_if<morvex_numeric::Rational>() : nullptr;
  return fraction && fraction->denominator().is_odd() ? fraction : nullptr;
}

}  // namespace

bool MachineValues::computes(SemanticOperator operation, size_t operand_count) {
  // Whether there is a result depends on the operation and the count alone, not on the operands,
  // so ones will do for the test.
  return compute(operation, std::vector(operand_count, 1.0)).has_value();
}

std::optional<MachineValue> MachineValues::of(TermId term) {
  if (const NumericValue* number = terms_.number(term)) {
    return if_finite(morvex_numeric::kernel_number::to_f64_lossy(*number).value_or(NAN));
  }
  if (terms_.is_kind(term, TermKind::Constant)) {
    const Constant constant = terms_.node(term).constant();
    return if_finite(constant == Constant::Pi ? std::numbers::pi : constant == Constant::E ? std::numbers::e : NAN);
  }
  // Names aren't kept in the table, but compound terms that contain them are.
  if (terms_.symbol(term)) return if_finite(of_name_ ? of_name_(term) : NAN);
  if (const auto known = known_.find(term); known != known_.end()) return known->second;

  // The depth of a term is limited, but not by every stack.
  const auto head = terms_.head(term);
  if (!head || !head->semantic() || StackGuard::low()) return std::nullopt;
  std::vector<MachineValue> operands;
  std::vector<double> arguments;
  double largest = 0;
  for (const TermId argument : terms_.children(term)) {
    const auto each = of(argument);
    if (!each) return known_[term] = std::nullopt;  // and so has the whole term
    operands.push_back(*each);
    arguments.push_back(each->value);
    largest = std::max(largest, each->largest);
  }
  double sign = 1;
  const auto* exponent = odd_roots_ == OddRoots::Real ? odd_root_exponent(terms_, term) : nullptr;
  // The power is taken of the absolute value and the sign is put back after it: -8 to 1/3 becomes
  // 8 to 1/3 = 2 and then -2, while 2/3 has an even numerator and gives 4. Both copies of the base
  // change, because the size estimate moves one and compares with a value computed from the other.
  if (exponent && arguments[0] < 0) {
    operands[0].value = arguments[0] = -arguments[0];
    if (exponent->numerator().is_odd()) sign = -1;
  }
  const double value = compute(*head->semantic(), arguments).value_or(NAN);
  if (std::isfinite(value)) largest = std::max(largest, magnified_size(*head->semantic(), operands, arguments, value));
  return known_[term] = if_finite(sign * value, largest);
}

}  // namespace morvex_engine
