// How far an answer can be trusted.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string_view>

namespace morvex_engine::linear_algebra {

enum class AlgorithmGuarantee : uint8_t { Exact, Probable, Approximate, Partial, Unsupported };

// The enumerator's name.
inline std::string_view as_str(AlgorithmGuarantee guarantee) {
  constexpr std::string_view names[] = {"Exact", "Probable", "Approximate", "Partial", "Unsupported"};
  return names[static_cast<size_t>(guarantee)];
}

}  // namespace morvex_engine::linear_algebra
