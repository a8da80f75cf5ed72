// What the forms of all dialects are held to.
#pragma once

#include <cstddef>
#include <cstdint>

namespace zun_types {

// Larger forms are neither compared nor printed.
inline constexpr uint32_t max_form_parts = 10'000'000;
// Nor is a form printed whose numbers have more digits.
inline constexpr uint32_t max_form_digits = 256 << 20;
// The longest text that a host can take. What is shared in a form is written each time.
inline constexpr size_t longest_text = size_t{1} << 29;

}  // namespace zun_types
