// What all dialects have in common where numbers are typed and printed.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "morvex-numeric/src/value/number.hpp"

namespace morvex_numeric {

// An integer, "6/4" or a decimal, which is a machine double; nothing for any other text.
std::optional<NumericValue> parse_number_literal(std::string_view text);

struct MachineComplex {
  double re, im;
};
// The parts to print: one that is only rounding beside the other is 0. Nothing unless the number is complex and both
// of its parts are doubles.
std::optional<MachineComplex> machine_complex(const NumericValue& value);

// What a computation with doubles leaves of a whole number counts as that number when such a part is printed.
// Nothing is near 0, since a small part may be all there is.
bool is_near(double part, double whole);
std::string part_text(double part);

}  // namespace morvex_numeric
