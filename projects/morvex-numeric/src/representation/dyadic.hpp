// Dyadic: an exact real of the form ±m · 2^e. In normal form m is odd, or zero with e = 0; a zero may carry the
// sign of the negative zero.
#pragma once

#include <cstdint>
#include <optional>

#include "morvex-numeric/src/value/integer.hpp"

namespace morvex_numeric {

class Dyadic {
 public:
  static Result<Dyadic> try_new(Sign sign, Natural magnitude, int64_t exponent);
  // The exact value of a finite double.
  static Result<Dyadic> from_f64(double value);
  // As given, without checks; the cell's sign is the sign.
  Dyadic(MagnitudePair significand, int64_t exponent) : significand_(std::move(significand)), exponent_(exponent) {}

  Dyadic clone() const { return Dyadic(significand_.clone(), exponent_); }

  Result<void> normalize();
  Result<void> validate() const;

  const MagnitudePair& significand() const& { return significand_; }
  MagnitudePair significand() && { return std::move(significand_); }
  int64_t exponent() const { return exponent_; }

  std::optional<double> to_f64_exact() const;
  // Ties to even; none beyond the largest double, and none when a value that needs rounding ends below the
  // smallest normal one.
  std::optional<double> to_f64_round_nearest_even() const;

 private:
  MagnitudePair significand_;
  int64_t exponent_ = 0;
};

// Negative when the sign is set, a zero included.
Sign sign_class(const MagnitudePair& significand);

namespace ieee {
// The double that equals ±magnitude · 2^exponent, if there is one.
std::optional<double> encode_finite(Sign sign, Limbs magnitude, int64_t exponent);
}  // namespace ieee

}  // namespace morvex_numeric
