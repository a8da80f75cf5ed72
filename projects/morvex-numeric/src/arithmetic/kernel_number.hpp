// Arithmetic over all kinds of NumericValue. Integers and fractions stay exact; a machine real on either side makes
// the result one, but only when the exact operand converts without error. Complex values are only added, though not to
// fractions, and multiplied; other kinds are refused. Comparison and `to_f64_lossy` round.
#pragma once

#include <compare>
#include <optional>
#include <variant>

#include "morvex-numeric/src/value/number.hpp"

namespace morvex_numeric::kernel_number {

// The working form of an operand: a copy of the exact number, or a double (a decimal is rounded to one).
using Lifted = std::variant<Integer, Rational, double>;

Result<Lifted> lift(const NumericValue& value);
// A fraction with denominator 1 becomes an integer.
NumericValue unlift_exact_rat(Rational&& value);
Result<double> to_f64(const Lifted& value);  // without error, or refused

Result<NumericValue> add(const NumericValue& a, const NumericValue& b);
Result<NumericValue> mul(const NumericValue& a, const NumericValue& b);
Result<NumericValue> div(const NumericValue& a, const NumericValue& b);
// Kinds that have no rule come back unchanged.
NumericValue neg(const NumericValue& value);
NumericValue abs(const NumericValue& value);

// None for NaN, for kinds without an order, and when an exact number is too large for a double.
std::optional<std::strong_ordering> compare(const NumericValue& a, const NumericValue& b);
std::optional<double> to_f64_lossy(const NumericValue& value);
Result<Complex> scale_complex(const Complex& value, const NumericValue& scalar);

// Exact answers are never approximated: a root that isn't exact is refused. Exponents and arguments of exact
// powers and factorials go up to 10000.
Result<NumericValue> pow(const NumericValue& base, const NumericValue& exponent);
// None when there is no exact or real root.
Result<std::optional<NumericValue>> sqrt(const NumericValue& value);
Result<NumericValue> factorial(const NumericValue& value);
Result<NumericValue> integer_rational_root(const Integer& value, uint32_t index);

}  // namespace morvex_numeric::kernel_number
