// From the numbers that hosts and dialects exchange as text to NumericValues. Each text is limited in length.
#pragma once

#include <cstddef>
#include <string_view>

#include "morvex-numeric/src/value/number.hpp"
#include "morvex-types/src/wire/number.hpp"

namespace morvex_numeric {

inline constexpr size_t wire_payload_limit = 1048576;  // bytes of one text

Result<NumericValue> from_wire(const morvex_types::wire::Number& number);
Result<Integer> decode_wire_integer(std::string_view text);

}  // namespace morvex_numeric
