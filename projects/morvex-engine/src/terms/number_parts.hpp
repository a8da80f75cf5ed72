// Parts of single numbers: rounded values, numerators, real parts. None for kinds of numbers that an operation doesn't
// know.
#pragma once

#include <optional>

#include "morvex-engine/src/names.hpp"
#include "morvex-numeric/src/value/number.hpp"

namespace morvex_engine {

using morvex_numeric::NumericValue;

std::optional<NumericValue> exact_floor(const NumericValue& number);
std::optional<NumericValue> exact_ceiling(const NumericValue& number);
std::optional<NumericValue> exact_round(const NumericValue& number);  // a half goes to the even neighbour
std::optional<NumericValue> exact_numerator(const NumericValue& number);
std::optional<NumericValue> exact_denominator(const NumericValue& number);
std::optional<NumericValue> exact_unit_step(const NumericValue& number);  // 1 for zero
std::optional<NumericValue> exact_real_part(const NumericValue& number);
std::optional<NumericValue> exact_imaginary_part(const NumericValue& number);
std::optional<NumericValue> exact_conjugate(const NumericValue& number);

}  // namespace morvex_engine
