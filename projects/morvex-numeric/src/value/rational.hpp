// Rational: an exact fraction in lowest terms with a positive denominator; zero is 0/1. So equal numbers have
// equal parts. Parts below 2^63 are computed in machine words, without a heap or a context.
//
// The `try_` forms return refusals; the plain forms throw HeapExhausted when the thread's heap is full.
#pragma once

#include <cassert>
#include <compare>
#include <optional>
#include <string>
#include <utility>

#include "morvex-numeric/src/value/integer.hpp"

namespace morvex_numeric {

class Rational {
 public:
  Rational() : denom_(1) {}
  Rational(Integer value) : numer_(std::move(value)), denom_(1) {}
  // The fraction of any two integers; a zero denominator is refused.
  static Result<Rational> normalize_pair(Integer numerator, Integer denominator);
  static Result<Rational> try_new(Integer numerator, Integer denominator) {
    return normalize_pair(std::move(numerator), std::move(denominator));
  }
  // For a denominator that the caller knows not to be zero.
  static Rational make(Integer numerator, Integer denominator);
  // For parts that the caller knows to be in lowest terms, with a positive denominator.
  static Rational coprime(Integer numerator, Integer denominator) {
    assert(denominator.is_positive() && Integer::gcd(numerator, denominator).is_one());
    return Rational(std::move(numerator), std::move(denominator));
  }
  static Rational one() { return Integer(1); }

  Rational(Rational&& other) noexcept : numer_(std::move(other.numer_)), denom_(std::exchange(other.denom_, 1)) {}
  Rational& operator=(Rational&& other) noexcept {
    numer_ = std::move(other.numer_);
    denom_ = std::exchange(other.denom_, 1);
    return *this;
  }
  Rational clone() const { return Rational(numer_.clone(), denom_.clone()); }
  Result<Rational> try_clone_in(NumericContext& context) const;

  const Integer& numerator() const& { return numer_; }
  const Integer& denominator() const& { return denom_; }
  // Leaves zero behind.
  Integer numerator() && { return std::exchange(*this, Rational()).numer_; }

  // Both parts below 2^63: sums, products, quotients and comparisons of such numbers touch no heap.
  bool is_short() const {
    return numer_.one_limb() && denom_.one_limb() && ((numer_.pair().low() | denom_.pair().low()) >> 63) == 0;
  }

  bool is_integer() const { return denom_.is_one(); }
  bool is_zero() const { return numer_.is_zero(); }
  bool is_negative() const { return numer_.is_negative(); }

  static Rational add(const Rational& a, const Rational& b);
  static Rational sub(const Rational& a, const Rational& b);
  static Rational mul(const Rational& a, const Rational& b);
  static Rational neg(const Rational& a) { return Rational(Integer::neg(a.numer_), a.denom_.clone()); }
  static Rational abs(const Rational& a) { return Rational(Integer::abs(a.numer_), a.denom_.clone()); }
  static Result<Rational> try_div(const Rational& a, const Rational& b);

  static Result<Rational> try_add(const Rational& a, const Rational& b, NumericContext& context);
  static Result<Rational> try_mul(const Rational& a, const Rational& b, NumericContext& context);
  static Result<Rational> try_div_ctx(const Rational& a, const Rational& b, NumericContext& context);
  static Result<Rational> pow_u32(const Rational& base, uint32_t exponent);

  std::optional<double> try_to_f64_exact() const;
  std::optional<double> to_f64_approximate() const;
  std::string to_wire_string() const;  // "-3/2", "4"
  std::string structural_text() const;

  friend bool operator==(const Rational& a, const Rational& b) = default;
  friend std::strong_ordering operator<=>(const Rational& a, const Rational& b) { return cmp_numeric(a, b); }
  static std::strong_ordering cmp_numeric(const Rational& a, const Rational& b);

 private:
  // Parts that are in lowest terms already.
  Rational(Integer numerator, Integer denominator) : numer_(std::move(numerator)), denom_(std::move(denominator)) {}

  static Rational add_short(const Rational& x, const Rational& y);
  static Rational mul_short(const Integer& a, const Integer& b, const Integer& c, const Integer& d);
  static Result<Rational> mul_long(const Integer& a, const Integer& b, const Integer& c, const Integer& d,
                                   NumericContext& context);

  Integer numer_;
  Integer denom_;
};

static_assert(sizeof(Rational) == 48);

// The product of the fractions a/b and c/d with common factors cancelled across: numerator and denominator, in
// lowest terms when both fractions are.
Result<std::pair<Integer, Integer>> cross_cancel_mul_ctx(Integer a, Integer b, Integer c, Integer d,
                                                         NumericContext& context);

}  // namespace morvex_numeric
