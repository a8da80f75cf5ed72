// Arithmetic on coefficients, on two floors.
//
// CoefficientRing computes on NumericValue, checks its operands, and serves the borders.
//
// Algorithms are templates over the three fields FpWordKernel, FpBigKernel and RationalKernel, and get theirs from
// CoefficientRing::visit_field. Each field has the type `Element`, whose default value is zero, and `one`, `copy`,
// `is_zero`, `is_one`, `add`, `sub`, `neg` and `mul` on it. The prime fields also have `reduce_number` and `inverse`.
// The rationals are `fraction_free`: their elements are integers, and a polynomial keeps one fraction beside them
// (working.hpp).
#pragma once

#include <cstdint>
#include <utility>
#include <variant>

#include "morvex-engine/src/domains/polynomial/cost.hpp"
#include "morvex-engine/src/names.hpp"
#include "morvex-numeric/src/value/modular.hpp"
#include "morvex-numeric/src/value/number.hpp"

namespace morvex_engine::polynomial {

using morvex_numeric::Integer;
using morvex_numeric::Modulus;
using morvex_numeric::NumericValue;
using morvex_numeric::Rational;

// Refuses every other kind, also a fraction with denominator 1.
Result<const Integer*> extract_integer(const NumericValue& number);
// Of an integer or a fraction.
Rational as_rational(const NumericValue& number);

// A prime below 2^64, maybe above 2^63. Elements are in [0, p).
class FpWordKernel {
  using Wide = unsigned __int128;

 public:
  using Element = uint64_t;
  static constexpr bool fraction_free = false;

  explicit FpWordKernel(uint64_t prime) : prime_(prime) {}
  uint64_t prime() const { return prime_; }

  static Element one() { return 1; }
  static Element copy(Element a) { return a; }
  static bool is_zero(Element a) { return a == 0; }
  static bool is_one(Element a) { return a == 1; }
  Element add(Element a, Element b) const { return sub(a, prime_ - b); }
  Element sub(Element a, Element b) const { return a - b + (prime_ & -uint64_t{a < b}); }
  Element neg(Element a) const { return sub(0, a); }
  Element mul(Element a, Element b) const {
    const Wide product = Wide{a} * b;
    return product >> 64 ? static_cast<uint64_t>(product % prime_) : static_cast<uint64_t>(product) % prime_;
  }
  Result<Element> inverse(Element a) const;

  // One factor of many products, which then need no division. The other factor may be any word.
  struct Multiplier {
    Element value;
    uint64_t share;  // of the prime, in units of 2^-64
  };
  Multiplier multiplier(Element a) const { return {a, static_cast<uint64_t>((Wide{a} << 64) / prime_)}; }
  Element mul(Multiplier a, uint64_t b) const {
    const auto quotient = static_cast<uint64_t>(Wide{a.share} * b >> 64);  // right, or 1 too small
    if (prime_ >> 63 == 0) return sub(a.value * b - quotient * prime_, prime_);
    const Wide rest = Wide{a.value} * b - Wide{quotient} * prime_;
    return static_cast<uint64_t>(rest >= prime_ ? rest - prime_ : rest);
  }

  Element reduce(const Integer& number) const;
  Result<Element> reduce_number(const NumericValue& number) const { return reduce(*TRY(extract_integer(number))); }

 private:
  uint64_t prime_;
};

struct IntegerElements {
  using Element = Integer;

  static Element one() { return 1; }
  static Element copy(const Element& a) { return a.clone(); }
  static bool is_zero(const Element& a) { return a.is_zero(); }
  static bool is_one(const Element& a) { return a.is_one(); }
};

// A prime from 2^64 on. Elements are in [0, p).
class FpBigKernel : public IntegerElements {
 public:
  static constexpr bool fraction_free = false;

  explicit FpBigKernel(Modulus prime) : prime_(std::move(prime)) {}
  const Integer& prime() const { return prime_.value(); }

  Element add(const Element& a, const Element& b) const {
    Integer sum = Integer::add(a, b);
    return sum < prime() ? std::move(sum) : Integer::sub(sum, prime());
  }
  Element sub(const Element& a, const Element& b) const {
    Integer difference = Integer::sub(a, b);
    return difference.is_negative() ? Integer::add(difference, prime()) : std::move(difference);
  }
  Element neg(const Element& a) const { return sub(0, a); }
  Element mul(const Element& a, const Element& b) const { return reduce(Integer::mul(a, b)); }
  Result<Element> inverse(const Element& a) const;

  Element reduce(const Integer& number) const { return prime_.reduce(number); }
  Result<Element> reduce_number(const NumericValue& number) const { return reduce(*TRY(extract_integer(number))); }

 private:
  Modulus prime_;
};

struct RationalKernel : IntegerElements {
  static constexpr bool fraction_free = true;

  static Element add(const Element& a, const Element& b) { return Integer::add(a, b); }
  static Element sub(const Element& a, const Element& b) { return Integer::sub(a, b); }
  static Element neg(const Element& a) { return Integer::neg(a); }
  static Element mul(const Element& a, const Element& b) { return Integer::mul(a, b); }
};

// The operations that a product in this field takes beyond the product of the two numbers.
inline uint64_t reduction_cost(const auto&) { return 0; }
inline uint64_t reduction_cost(const FpBigKernel& field) {
  const uint64_t limbs = field.prime().limbs().size();
  return 2 * limbs * limbs + allocation_cost;
}

// Computes as the rationals do, and refuses to divide.
struct IntegerKernel : RationalKernel {};

class CoefficientRing {
 public:
  using Kernel = std::variant<IntegerKernel, RationalKernel, FpWordKernel, FpBigKernel>;

  explicit CoefficientRing(Kernel kernel) : kernel_(std::move(kernel)) {}
  static CoefficientRing prime_field(Modulus prime);

  const Kernel& kernel() const { return kernel_; }
  bool is_field() const { return !std::holds_alternative<IntegerKernel>(kernel_); }

  // Calls `visit` with one of the three fields; the integers compute inside the rationals.
  template <class Visit>
  auto visit_field(Visit visit) const {
    if (const auto* word = std::get_if<FpWordKernel>(&kernel_)) return visit(*word);
    if (const auto* big = std::get_if<FpBigKernel>(&kernel_)) return visit(*big);
    return visit(RationalKernel());
  }

  // Over a prime field the operands are any integers, and the result is one in [0, p).
  Result<NumericValue> add(const NumericValue& a, const NumericValue& b) const;
  Result<NumericValue> mul(const NumericValue& a, const NumericValue& b) const;
  Result<NumericValue> neg(const NumericValue& a) const;
  Result<NumericValue> div(const NumericValue& a, const NumericValue& b) const;
  Result<NumericValue> inv(const NumericValue& a) const { return div(1, a); }

 private:
  Kernel kernel_;
};

}  // namespace morvex_engine::polynomial
