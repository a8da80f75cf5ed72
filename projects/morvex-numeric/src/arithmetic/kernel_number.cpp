#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

#include <cmath>
#include <functional>

#include "morvex-numeric/src/policy/context.hpp"
#include "morvex-numeric/src/value/complex.hpp"

namespace morvex_numeric::kernel_number {

using morvex_types::DiagnosticCode;

namespace {

Diagnostic refusal(DiagnosticCode code, const char* operation) {
  return Diagnostic(code).detail("domain", "numeric").detail("operation", operation);
}

// An operand as it is looked at: the exact number where it lies, or a double.
struct Operand {
  const Integer* integer = nullptr;
  const Rational* rational = nullptr;
  double machine = 0;

  bool is_machine() const { return !integer && !rational; }
  Result<double> to_f64() const {
    if (is_machine()) return machine;
    const auto value = integer ? integer->try_to_f64_exact() : rational->try_to_f64_exact();
    if (!value) return Diagnostic(DiagnosticCode::PromotionFailed);
    return *value;
  }
  std::optional<double> to_f64_rounded() const {
    if (is_machine()) return machine;
    return integer ? integer->to_f64_approximate() : rational->to_f64_approximate();
  }
  Result<Rational> to_rational(NumericContext& context) const {
    if (rational) return rational->try_clone_in(context);
    return Rational(TRY(integer->try_clone_in(context)));
  }
};

Result<Operand> look(const NumericValue& value) {
  if (const auto* integer = value.get_if<Integer>()) return Operand{.integer = integer};
  if (const auto* machine = value.get_if<double>()) return Operand{.machine = *machine};
  if (const auto* rational = value.get_if<Rational>()) return Operand{.rational = rational};
  const auto* decimal = value.get_if<Decimal>();
  if (!decimal) return refusal(DiagnosticCode::UnsupportedOperation, "kernel_lift");
  const auto rounded = decimal->to_f64_round_nearest_even();
  if (!rounded) return refusal(DiagnosticCode::PromotionFailed, "kernel_lift");
  return Operand{.machine = *rounded};
}

// The sum, product or quotient of two numbers that aren't both integers; short fractions need no context.
template <class Plain, class Fallible, class Machine>
Result<NumericValue> combine(const Operand& a, const Operand& b, Plain plain, Fallible fallible, Machine machine) {
  if (a.is_machine() || b.is_machine()) {
    const double left = TRY(a.to_f64()), right = TRY(b.to_f64());
    return NumericValue(machine(left, right));
  }
  if (a.rational && b.rational && a.rational->is_short() && b.rational->is_short()) {
    return unlift_exact_rat(plain(*a.rational, *b.rational));
  }
  NumericContext context = NumericContext::portable_default();
  const Rational left = TRY(a.to_rational(context)), right = TRY(b.to_rational(context));
  if (left.is_short() && right.is_short()) return unlift_exact_rat(plain(left, right));
  return unlift_exact_rat(TRY(fallible(left, right, context)));
}

template <class Fallible>
Result<NumericValue> with_context(const Integer& a, const Integer& b, Fallible fallible) {
  NumericContext context = NumericContext::portable_default();
  return NumericValue(TRY(fallible(a, b, context)));
}

}  // namespace

Result<Lifted> lift(const NumericValue& value) {
  const Operand operand = TRY(look(value));
  if (operand.is_machine()) return Lifted(operand.machine);
  NumericContext context = NumericContext::portable_default();
  if (operand.integer) return Lifted(TRY(operand.integer->try_clone_in(context)));
  return Lifted(TRY(operand.rational->try_clone_in(context)));
}

NumericValue unlift_exact_rat(Rational value) { return NumericValue::from_rational_normalized(std::move(value)); }

Result<double> to_f64(const Lifted& value) {
  if (const auto* integer = std::get_if<Integer>(&value)) return Operand{.integer = integer}.to_f64();
  if (const auto* rational = std::get_if<Rational>(&value)) return Operand{.rational = rational}.to_f64();
  return std::get<double>(value);
}

Result<NumericValue> add(const NumericValue& a, const NumericValue& b) {
  const Operand left = TRY(look(a)), right = TRY(look(b));
  if (left.integer && right.integer) {
    if (left.integer->one_limb() && right.integer->one_limb()) return NumericValue(Integer::add(*left.integer, *right.integer));
    return with_context(*left.integer, *right.integer, Integer::try_add);
  }
  return combine(left, right, Rational::add, Rational::try_add, std::plus<double>());
}

Result<NumericValue> mul(const NumericValue& a, const NumericValue& b) {
  const auto *a_complex = a.get_if<Complex>(), *b_complex = b.get_if<Complex>();
  if (a_complex && b_complex) return NumericValue(TRY(Complex::mul(*a_complex, *b_complex)));
  if (a_complex) return NumericValue(TRY(scale_complex(*a_complex, b)));
  if (b_complex) return NumericValue(TRY(scale_complex(*b_complex, a)));
  const Operand left = TRY(look(a)), right = TRY(look(b));
  if (left.integer && right.integer) {
    if (left.integer->one_limb() && right.integer->one_limb()) return NumericValue(Integer::mul(*left.integer, *right.integer));
    return with_context(*left.integer, *right.integer, Integer::try_mul);
  }
  return combine(left, right, Rational::mul, Rational::try_mul, std::multiplies<double>());
}

Result<NumericValue> div(const NumericValue& a, const NumericValue& b) {
  if (b.is_zero()) return Diagnostic(DiagnosticCode::DivideByZero);
  const Operand left = TRY(look(a)), right = TRY(look(b));
  if (left.integer && right.integer) {
    if (left.integer->one_limb() && right.integer->one_limb()) {
      return unlift_exact_rat(TRY(Rational::normalize_pair(left.integer->clone(), right.integer->clone())));
    }
    NumericContext context = NumericContext::portable_default();
    Integer numerator = TRY(left.integer->try_clone_in(context));
    return unlift_exact_rat(TRY(Rational::normalize_pair(std::move(numerator), TRY(right.integer->try_clone_in(context)))));
  }
  const auto quotient = [](const Rational& x, const Rational& y) { return *Rational::try_div(x, y); };
  return combine(left, right, quotient, Rational::try_div_ctx, std::divides<double>());
}

namespace {

template <class Exact, class Machine>
NumericValue change_sign(const NumericValue& value, Exact exact, Machine machine) {
  const auto operand = look(value);
  if (operand && operand->integer) return exact(*operand->integer);
  if (operand && operand->rational) return unlift_exact_rat(exact(*operand->rational));
  if (operand) return machine(operand->machine);
  return value.clone();
}

double rounded(const Real& part) {
  if (const auto* decimal = std::get_if<Decimal>(&part)) {
    // Without a double near it: too large, or below the normal ones.
    return decimal->to_f64_round_nearest_even().value_or(decimal->exponent() > 0 ? HUGE_VAL : 0.0);
  }
  return std::get<double>(part);
}

}  // namespace

NumericValue neg(const NumericValue& value) {
  if (const auto* complex = value.get_if<Complex>()) {
    return value_or_exhausted(Complex::try_new(-rounded(complex->re()), -rounded(complex->im()), complex->branch()));
  }
  return change_sign(
      value,
      []<class T>(const T& exact) { return T::neg(exact); }, [](double machine) { return -machine; });
}

NumericValue abs(const NumericValue& value) {
  if (const auto* complex = value.get_if<Complex>()) return std::hypot(rounded(complex->re()), rounded(complex->im()));
  return change_sign(
      value,
      []<class T>(const T& exact) { return T::abs(exact); }, [](double machine) { return std::fabs(machine); });
}

std::optional<std::strong_ordering> compare(const NumericValue& a, const NumericValue& b) {
  const auto left = look(a), right = look(b);
  if (!left || !right) return {};
  if (left->integer && right->integer) return *left->integer <=> *right->integer;
  if (left->rational && right->rational) return *left->rational <=> *right->rational;
  if (left->integer && right->rational) return Rational(left->integer->clone()) <=> *right->rational;
  if (left->rational && right->integer) return *left->rational <=> Rational(right->integer->clone());
  const auto x = left->to_f64_rounded(), y = right->to_f64_rounded();
  if (!x || !y || std::isnan(*x) || std::isnan(*y)) return {};
  return *x < *y ? std::strong_ordering::less : *x > *y ? std::strong_ordering::greater : std::strong_ordering::equal;
}

std::optional<double> to_f64_lossy(const NumericValue& value) {
  const auto operand = look(value);
  return operand ? operand->to_f64_rounded() : std::nullopt;
}

Result<Complex> scale_complex(const Complex& value, const NumericValue& scalar) {
  const auto operand = look(scalar);
  if (!operand) return refusal(operand.error().code(), "complex_scale");
  const auto factor = operand->to_f64();
  if (!factor) return refusal(DiagnosticCode::PromotionFailed, "complex_scale");
  const auto *re = std::get_if<double>(&value.re()), *im = std::get_if<double>(&value.im());
  if (!re || !im) return refusal(DiagnosticCode::UnsupportedOperation, "complex_scale");
  return Complex::try_new(*re * *factor, *factor * *im, value.branch());
}

}  // namespace morvex_numeric::kernel_number
