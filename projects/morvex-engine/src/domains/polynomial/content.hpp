// The rationals without fractions: a list of fractions is one factor times integers that have no common divisor.
#pragma once

#include <span>
#include <vector>

#include "morvex-engine/src/domains/polynomial/cost.hpp"

namespace morvex_engine::polynomial {

// The divisor isn't zero and divides.
Result<Integer> exact_quotient(const Integer& multiple, const Integer& divisor, Work& work);

// Divides the integers by their greatest common divisor and returns it. Signs stay; zeros alone give 0.
Result<Integer> remove_content(std::span<Integer> integers, Work& work);

struct PrimitivePart {
  std::vector<Integer> integers;
  Rational scale;  // positive, or 0 when all are zero
};
// Of integers and fractions; null stands for 0.
Result<PrimitivePart> primitive_part(std::span<const NumericValue* const> numbers, Work& work);

// The way back: an integer when the product is one.
Result<NumericValue> scaled(const Integer& integer, const Rational& scale, Work& work);

}  // namespace morvex_engine::polynomial
