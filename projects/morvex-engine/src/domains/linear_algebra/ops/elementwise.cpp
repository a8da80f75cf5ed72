/*
 * Divides and raises matrices entry by entry. The public functions hand a generic lambda to
 * entry_by_entry, and the entry type selects the overload of divide or power: machine numbers give
 * a plain double, exact ones a Result that can refuse. broadcast_scalar_exponent_matrix fills a
 * matrix of the same kind and shape as its argument, which makes it fit as the right operand of
 * elementwise_power.
 */
#include "morvex-engine/src/domains/linear_algebra/ops/elementwise.hpp"

#include <cmath>

#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/products.hpp"

namespace morvex_engine::linear_algebra {
namespace {

using enum DiagnosticCode;

// A zero divisor gives infinity or NaN here, as IEEE arithmetic has it, and no refusal.
double divide(double x, double y) { return x / y; }
Result<Rational> divide(const Rational& x, const Rational& y) { return Rational::try_div(x, y); }
// Both become fractions over 1 and go to the overload above: 6 and 4 give 3/2.
Result<Rational> divide(const Integer& x, const Integer& y) { return divide(Rational(x.clone()), Rational(y.clone())); }
Result<ExactComplex> divide(const ExactComplex& x, const ExactComplex& y) {
  // Multiplying above and below by the conjugate of y leaves a real divisor, which is zero only
  // when both parts of y are. For (1 + 2i) / (1 + i) the norm is 2 and the numerator 3 + i, so the
  // quotient is 3/2 + 1/2 i.
  const Rational norm = Rational::add(Rational::mul(y.re, y.re), Rational::mul(y.im, y.im));
  if (norm.is_zero()) return refusal(DivideByZero, "complex_elementwise_divide_zero");
  const ExactComplex numerator = complex_mul(x, {y.re.clone(), Rational::neg(y.im)});
  return ExactComplex{TRY(Rational::try_div(numerator.re, norm)), TRY(Rational::try_div(numerator.im, norm))};
}

// A whole exponent from 0 to 2^32 - 1.
Result<uint32_t> exponent_of(const Integer& value) {
  const auto exponent = value.to_i64();
  if (exponent && *exponent < 0) return refusal(UnsupportedOperation, "elementwise_power_neg_exp");
  if (!exponent || *exponent > UINT32_MAX) return refusal(UnsupportedOperation, "elementwise_power_exp_too_large");
  return static_cast<uint32_t>(*exponent);
}

double power(double base, double exponent) { return std::pow(base, exponent); }
Result<Integer> power(const Integer& base, const Integer& exponent) {
  if (auto result = Integer::pow(base, exponent)) return *std::move(result);
  return refusal(UnsupportedOperation, "elementwise_power_integer");
}
Result<Rational> power(const Rational& base, const Rational& exponent) {
  if (!exponent.is_integer()) return refusal(UnsupportedOperation, "elementwise_power_exp_not_int");
  return Rational::pow_u32(base, TRY(exponent_of(exponent.numerator())));
}
Result<ExactComplex> power(const ExactComplex& base, const ExactComplex& exponent) {
  if (!exponent.im.is_zero() || !exponent.re.is_integer()) {
    return refusal(UnsupportedOperation, "complex_elementwise_power_exp_not_nonneg_int");
  }
  uint32_t left = TRY(exponent_of(exponent.re.numerator()));
  // Refused before the loop, whose squares could otherwise grow without a useful bound.
  if (left > Integer::max_exponent) return Diagnostic(ExponentOutOfRange);
  // Starting from 1 makes exponent 0 give 1 for every base, zero included.
  ExactComplex result{Integer(1), {}}, square = base.clone();
  while (true) {
    // The result times square to the power left stays equal to the whole power. Exponent 5, binary
    // 101, multiplies in base and base^4 and skips base^2.
    if (left & 1) result = complex_mul(result, square);
    left >>= 1;
    // Leaving here spares a last squaring, the largest one, that nothing would use.
    if (left == 0) return result;
    square = complex_mul(square, square);
  }
}

}  // namespace

Result<MatrixValue> elementwise_divide(const MatrixValue& lhs, const MatrixValue& rhs) {
  return entry_by_entry(lhs, rhs, [](const auto& x, const auto& y) { return divide(x, y); });
}

Result<MatrixValue> elementwise_power(const MatrixValue& lhs, const MatrixValue& rhs) {
  return entry_by_entry(lhs, rhs, [](const auto& x, const auto& y) { return power(x, y); });
}

std::optional<MatrixValue> broadcast_scalar_exponent_matrix(const MatrixValue& matrix, const Rational& exponent) {
  // Only the entry type T matters here; the entries themselves aren't read.
  return matrix.visit([&]<class T>(const StridedView<T>&) -> std::optional<MatrixValue> {
    std::optional<T> entry;
    if constexpr (std::same_as<T, double>) {
      entry = exponent.to_f64_approximate();
    } else if constexpr (!std::same_as<T, Integer>) {
      entry = widened<T>(exponent);
    } else if (exponent.is_integer()) {
      // Integers have no place for 1/2: entry then stays empty and the answer is none.
      entry = exponent.numerator().clone();
    }
    if (!entry) return std::nullopt;
    auto filled = generate(matrix.shape(), [&](uint64_t, uint64_t) { return copy(*entry); });
    // A refusal by generate also turns into none, and its diagnostic is dropped.
    return filled ? std::optional(*std::move(filled)) : std::nullopt;
  });
}

}  // namespace morvex_engine::linear_algebra
