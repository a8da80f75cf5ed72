// Failures that several parts of the engine report.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "morvex-engine/src/names.hpp"

namespace morvex_engine {

Diagnostic invalid_index_diagnostic(int64_t index, std::optional<uint64_t> length = std::nullopt);

// How a run ended that gave no result, in one word.
Diagnostic run_diagnostic(std::string_view reason);
// The work was too much: steps, size of a program, memory.
Diagnostic budget_exceeded();
// Too many runs inside one another, or a term of too many levels.
Diagnostic too_deep();
// The program reached a statement with this head, which can't be run.
Diagnostic rejected_statement(std::string_view head);

// A domain question got no further than this stage of its road.
Diagnostic stage_failure(std::string_view stage, std::string_view reason);

}  // namespace morvex_engine
