// Failures that several parts of the engine report.
#pragma once

#include <cstdint>
#include <optional>

#include "morvex-engine/src/names.hpp"

namespace morvex_engine {

Diagnostic invalid_index_diagnostic(int64_t index, std::optional<uint64_t> length = std::nullopt);

}  // namespace morvex_engine
