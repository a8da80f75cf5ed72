// NumericValue: the one number type of the system, a tagged union of nine kinds. Integers, fractions and machine
// doubles sit inside; every other kind lives behind one pointer. Move-only, `clone()` copies; a moved-from number
// is the integer zero.
//
// Equality is by kind and structure: the integer 1, the fraction 1/1 and the double 1.0 are three values.
// kernel_number::compare orders across kinds.
#pragma once

#include <concepts>
#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <type_traits>
#include <utility>
#include <variant>

#include "morvex-numeric/src/value/rational.hpp"

namespace morvex_numeric {

class Decimal;
class Complex;
class Interval;
struct AlgebraicNumber;
class ModularValue;
struct FiniteFieldValue;
struct PAdicValue;
using Real = std::variant<double, Decimal>;  // value/real.hpp

enum class NumericKind : uint8_t { Integer, Rational, Real, Complex, Interval, Algebraic, Modular, FiniteField, PAdic };

class NumericValue {
 public:
  NumericValue() = default;
  template <std::integral T>
  requires(!std::same_as<T, bool>) NumericValue(T value) : value_(std::in_place_type<Integer>, value) {}
  NumericValue(double value) : value_(value) {}
  NumericValue(Integer&& value) : value_(std::move(value)) {}
  // Kept as a fraction even when it is integral; from_rational_normalized makes that an integer.
  NumericValue(Rational&& value) : value_(std::move(value)) {}
  NumericValue(Decimal&& value);
  NumericValue(Complex&& value);
  NumericValue(Interval&& value);
  NumericValue(AlgebraicNumber&& value);
  NumericValue(ModularValue&& value);
  NumericValue(FiniteFieldValue&& value);
  NumericValue(PAdicValue&& value);

  static NumericValue small_int(int64_t value) { return value; }
  // n/d in lowest terms, an integer when it is one; a zero d is refused.
  static Result<NumericValue> rational_i64(int64_t n, int64_t d);
  static NumericValue from_rational_normalized(Rational&& value) {
    if (value.is_integer()) return std::move(value).numerator();
    return std::move(value);
  }
  static NumericValue from_real(Real&& value);
  // The exact decimal of a finite double, with 53 bits of precision.
  static Result<NumericValue> decimal_from_f64(double value);

  NumericValue(NumericValue&& other) noexcept : value_(std::move(other.value_)) { other.leave_zero(); }
  NumericValue& operator=(NumericValue&& other) noexcept {
    value_ = std::move(other.value_);
    other.leave_zero();
    return *this;
  }
  NumericValue clone() const;
  // A copy that touches no heap, for integers, fractions and doubles whose parts are stored inline.
  std::optional<NumericValue> clone_inline() const;
  Result<NumericValue> try_clone_in(NumericContext& context) const;

  NumericKind kind() const;
  // The payload, when it is a T: Integer, Rational, double, Decimal, Complex, Interval, AlgebraicNumber,
  // ModularValue, FiniteFieldValue or PAdicValue. (A Real is a double or a Decimal.)
  template <class T>
  const T* get_if() const {
    if constexpr (std::is_same_v<T, Integer> || std::is_same_v<T, Rational> || std::is_same_v<T, double>) {
      return std::get_if<T>(&value_);
    } else {
      return boxed_if<T>();
    }
  }
  template <class T>
  T* get_if() {
    return const_cast<T*>(std::as_const(*this).get_if<T>());
  }

  // These know integers, fractions and reals; every other kind answers no, whatever its value.
  bool is_zero() const;
  bool is_one() const;
  bool is_neg_one() const;  // no for every decimal
  // An integer, or a fraction with denominator 1, that fits.
  std::optional<int64_t> as_integer_exp() const;
  std::optional<int64_t> as_exact_integer() const { return as_integer_exp(); }

  std::string to_render_string() const;
  std::string structural_text() const;
  // Tells kinds, moduli, fields and primes apart in fingerprints of terms; the value itself isn't in it.
  uint64_t fingerprint_domain_tag() const;

  friend bool operator==(const NumericValue& a, const NumericValue& b);

 private:
  struct Boxed;
  struct DeleteBoxed {
    void operator()(Boxed* boxed) const noexcept;
  };
  using Box = std::unique_ptr<Boxed, DeleteBoxed>;

  explicit NumericValue(Box box) : value_(std::move(box)) {}
  template <class T>
  const T* boxed_if() const;
  void leave_zero() {
    if (std::holds_alternative<Box>(value_)) value_.emplace<Integer>();
  }

  std::variant<Integer, Rational, double, Box> value_;
};

static_assert(sizeof(NumericValue) == 56);

}  // namespace morvex_numeric
