#include <cmath>
#include <limits>

#include "morvex-numeric/src/arithmetic/kernel_number.hpp"
#include "morvex-numeric/src/policy/context.hpp"
#include "morvex-numeric/src/value/complex.hpp"

namespace morvex_numeric::kernel_number {

using morvex_types::DiagnosticCode;

namespace {

Result<NumericValue> integer_power(const Integer& base, const Integer& exponent) {
  if (base.is_zero()) return NumericValue(0);
  if (exponent > Integer::max_exponent) return Diagnostic(DiagnosticCode::ExponentOutOfRange);
  NumericContext context = NumericContext::portable_default();
  return NumericValue(*TRY(Integer::try_pow_u32(base, static_cast<uint32_t>(*exponent.to_u64()), context)));
}

Result<NumericValue> rational_power(const Rational& base, const Integer& exponent) {
  if (exponent > Integer::max_exponent) return Diagnostic(DiagnosticCode::ExponentOutOfRange);
  return unlift_exact_rat(TRY(Rational::pow_u32(base, static_cast<uint32_t>(*exponent.to_u64()))));
}

// An exact base to the power p/q: the exact q-th root, raised to p.
Result<NumericValue> fractional_power(const NumericValue& base, const Rational& exponent) {
  if (exponent.is_integer() && exponent.numerator().to_i64()) return pow(base, *exponent.numerator().to_i64());
  const auto index = exponent.denominator().to_u64();
  if (!index) return Diagnostic(DiagnosticCode::UnsupportedOperation);
  if (*index > std::numeric_limits<uint32_t>::max()) return Diagnostic(DiagnosticCode::DomainError);
  const auto power = exponent.numerator().to_i64();
  if (!power) return Diagnostic(DiagnosticCode::UnsupportedOperation);
  const auto q = static_cast<uint32_t>(*index);
  NumericValue root;
  if (const auto* integer = base.get_if<Integer>()) {
    root = TRY(integer_rational_root(*integer, q));
  } else {
    const auto& rational = *base.get_if<Rational>();
    NumericValue numerator = TRY(integer_rational_root(rational.numerator(), q));
    root = TRY(div(numerator, TRY(integer_rational_root(rational.denominator(), q))));
  }
  return *power == 1 ? Result<NumericValue>(std::move(root)) : pow(root, *power);
}

// The root of a perfect square, or nothing.
Result<std::optional<Integer>> exact_sqrt(const Integer& value) {
  if (value.is_negative()) return std::optional<Integer>();
  auto [root, exact] = TRY(Integer::int_nth_root(value, 2));
  return exact ? std::optional<Integer>(std::move(root)) : std::nullopt;
}

// from · (from + 1) · … · to, halves against halves, so that long numbers meet numbers of their own length.
Result<Integer> range_product(uint64_t from, uint64_t to, NumericContext& context) {
  if (to - from < 4) {  // four factors up to 10000 fit into one limb
    uint64_t product = from;
    while (from < to) product *= ++from;
    return Integer(product);
  }
  const uint64_t middle = (from + to) / 2;
  const Integer low = TRY(range_product(from, middle, context)), high = TRY(range_product(middle + 1, to, context));
  return Integer::try_mul(low, high, context);
}

Result<NumericValue> integer_factorial(const Integer& value) {
  constexpr int64_t largest = 10000;
  const auto n = value.to_i64();
  if (!n || *n < 0 || *n > largest) return Diagnostic(DiagnosticCode::DomainError);
  NumericContext context = NumericContext::portable_default();
  return NumericValue(TRY(range_product(1, *n == 0 ? 1 : static_cast<uint64_t>(*n), context)));
}

}  // namespace

Result<NumericValue> pow(const NumericValue& base, const NumericValue& exponent) {
  if (exponent.is_zero()) {
    if (base.is_zero()) return Diagnostic(DiagnosticCode::DomainError);
    return NumericValue(1);
  }
  if (exponent.is_one()) {
    NumericContext context = NumericContext::portable_default();
    return base.try_clone_in(context);
  }
  if (exponent.is_neg_one()) return div(1, base);

  const Lifted x = TRY(lift(base)), e = TRY(lift(exponent));
  const auto* machine_base = std::get_if<double>(&x);
  if (const auto* power = std::get_if<double>(&e)) {
    if (!machine_base) return Diagnostic(DiagnosticCode::UnsupportedOperation);
    return NumericValue(std::pow(*machine_base, *power));
  }
  if (const auto* power = std::get_if<Rational>(&e)) {
    if (machine_base) return Diagnostic(DiagnosticCode::UnsupportedOperation);
    return fractional_power(base, *power);
  }
  const Integer& power = std::get<Integer>(e);
  if (machine_base) {
    const auto machine_power = power.try_to_f64_exact();
    if (!machine_power) return Diagnostic(DiagnosticCode::ExponentOutOfRange);
    return NumericValue(std::pow(*machine_base, *machine_power));
  }
  if (power.is_negative()) {
    if (!power.to_i64()) return Diagnostic(DiagnosticCode::UnsupportedOperation);
    return div(1, TRY(pow(base, Integer::neg(power))));
  }
  if (const auto* integer = std::get_if<Integer>(&x)) return integer_power(*integer, power);
  return rational_power(std::get<Rational>(x), power);
}

Result<NumericValue> integer_rational_root(const Integer& value, uint32_t index) {
  if (value.is_negative() && index % 2 == 0) return Diagnostic(DiagnosticCode::UnsupportedOperation);
  NumericContext context = NumericContext::portable_default();
  auto [root, exact] = TRY(Integer::int_nth_root(TRY(Integer::try_abs(value, context)), index));
  if (!exact) return Diagnostic(DiagnosticCode::UnsupportedOperation);
  return NumericValue(Integer::from_mag_sign(Natural(std::move(root).pair()), value.is_negative()));
}

Result<std::optional<NumericValue>> sqrt(const NumericValue& value) {
  using Root = std::optional<NumericValue>;
  const Lifted x = TRY(lift(value));
  if (const auto* machine = std::get_if<double>(&x)) return *machine >= 0 ? Root(std::sqrt(*machine)) : Root();
  if (const auto* integer = std::get_if<Integer>(&x)) {
    auto root = TRY(exact_sqrt(*integer));
    return root ? Root(std::move(*root)) : Root();
  }
  const auto& rational = std::get<Rational>(x);
  auto numerator = TRY(exact_sqrt(rational.numerator()));
  if (!numerator) return Root();
  auto denominator = TRY(exact_sqrt(rational.denominator()));
  if (!denominator) return Root();
  return Root(unlift_exact_rat(TRY(Rational::normalize_pair(std::move(*numerator), std::move(*denominator)))));
}

Result<NumericValue> factorial(const NumericValue& value) {
  const Lifted x = TRY(lift(value));
  if (const auto* integer = std::get_if<Integer>(&x)) return integer_factorial(*integer);
  if (const auto* rational = std::get_if<Rational>(&x); rational && rational->is_integer() && !rational->is_negative()) {
    return integer_factorial(rational->numerator());
  }
  return Diagnostic(DiagnosticCode::TypeMismatch);
}

}  // namespace morvex_numeric::kernel_number
