// What the entries of a matrix are.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

namespace morvex_engine::linear_algebra {

enum class ElementParentKind : uint8_t { Integers, Rationals, MachineReal, ComplexExact };

// The enumerator's name, as diagnostics and records show it.
inline std::string_view as_str(ElementParentKind parent) {
  constexpr std::string_view names[] = {"Integers", "Rationals", "MachineReal", "ComplexExact"};
  return names[static_cast<size_t>(parent)];
}

}  // namespace morvex_engine::linear_algebra
