// Independent copies of numbers for callers that have no numeric context at hand and can't fail. A full heap throws
// HeapExhausted, which is caught where a request enters from outside.
#pragma once

#include <span>
#include <vector>

#include "morvex-numeric/src/policy/context.hpp"
#include "morvex-numeric/src/value/number.hpp"

namespace morvex_engine {

using morvex_numeric::Integer;
using morvex_numeric::NumericContext;
using morvex_numeric::NumericValue;
using morvex_numeric::Rational;

// The default context: no limits but the heap's, never cancelled.
inline NumericContext portable() { return NumericContext::portable_default(); }

inline NumericValue clone_number(const NumericValue& value) { return value.clone(); }
inline Integer clone_integer(const Integer& value) { return value.clone(); }
inline Integer clone_modulus(const Integer& modulus) { return modulus.clone(); }
inline Rational clone_rational(const Rational& value) { return value.clone(); }

std::vector<NumericValue> clone_numbers(std::span<const NumericValue> values);
std::vector<Integer> clone_integers(std::span<const Integer> values);
std::vector<Rational> clone_rationals(std::span<const Rational> values);

// Shortened, or lengthened by copies of `fill`, which may be one of the values.
void resize_numbers(std::vector<NumericValue>& values, size_t length, const NumericValue& fill);
void resize_integers(std::vector<Integer>& values, size_t length, const Integer& fill);
void resize_rationals(std::vector<Rational>& values, size_t length, const Rational& fill);

}  // namespace morvex_engine
