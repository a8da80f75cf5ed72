// Decimal: an exact real ±m · 2^e (the exponent is one of two, in spite of the name) that records a precision in
// bits, which bounds the length of m. Values that differ only in precision are unequal, and so are -0 and +0.
#pragma once

#include <cassert>
#include <cstdint>
#include <optional>
#include <string>

#include "morvex-numeric/src/representation/dyadic.hpp"

namespace morvex_numeric {

class Decimal {
 public:
  // For a dyadic in normal form that fits the precision.
  static Decimal from_dyadic_parts(Dyadic dyadic, uint32_t precision_bits) {
    Decimal result(std::move(dyadic), precision_bits);
    assert(result.validate().has_value());
    return result;
  }
  static Result<Decimal> try_from_dyadic(Dyadic dyadic, uint32_t precision_bits);

  Decimal clone() const { return Decimal(dyadic_.clone(), precision_bits_); }
  std::optional<Decimal> clone_inline() const;  // none when the significand is in a heap
  Result<Decimal> try_clone_in(NumericContext& context) const;

  const Dyadic& dyadic() const { return dyadic_; }
  Sign sign() const { return sign_class(significand()); }
  const MagnitudePair& significand() const { return dyadic_.significand(); }
  int64_t exponent() const { return dyadic_.exponent(); }
  uint32_t precision_bits() const { return precision_bits_; }
  bool is_zero() const { return significand().is_zero(); }

  static Decimal neg(const Decimal& value);  // turns the sign bit, of a zero too
  std::optional<double> to_f64_exact() const { return dyadic_.to_f64_exact(); }
  std::optional<double> to_f64_round_nearest_even() const { return dyadic_.to_f64_round_nearest_even(); }
  Result<void> validate() const;
  std::string structural_text() const;

  friend bool operator==(const Decimal& a, const Decimal& b) {
    return a.sign() == b.sign() && a.significand() == b.significand() && a.exponent() == b.exponent() &&
           a.precision_bits_ == b.precision_bits_;
  }

 private:
  Decimal(Dyadic dyadic, uint32_t precision_bits) : dyadic_(std::move(dyadic)), precision_bits_(precision_bits) {}

  Dyadic dyadic_;
  uint32_t precision_bits_;
};

// The refusal of a significand that is longer than its precision.
Diagnostic precision_exceeds(uint64_t significand_bits, uint32_t precision_bits);

}  // namespace morvex_numeric
