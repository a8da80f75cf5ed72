// How far an answer can be trusted.
#pragma once

#include <cstdint>
#include <string_view>

namespace morvex_engine::linear_algebra {

enum class AlgorithmGuarantee : uint8_t { Exact, Probable, Approximate, Partial, Unsupported };

std::string_view as_str(AlgorithmGuarantee guarantee);  // the enumerator's name

}  // namespace morvex_engine::linear_algebra
