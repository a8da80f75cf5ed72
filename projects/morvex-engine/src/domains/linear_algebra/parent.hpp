// What the entries of a matrix are.
#pragma once

#include <cstdint>
#include <string_view>

namespace morvex_engine::linear_algebra {

enum class ElementParentKind : uint8_t { Integers, Rationals, MachineReal, ComplexExact };

// The enumerator's name, as diagnostics and records show it.
std::string_view as_str(ElementParentKind parent);

}  // namespace morvex_engine::linear_algebra
