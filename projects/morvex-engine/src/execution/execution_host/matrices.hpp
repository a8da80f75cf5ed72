// Operations that make matrices or take them entry by entry.
#pragma once

#include <cstdint>
#include <optional>

#include "morvex-engine/src/domains/linear_algebra/value.hpp"
#include "morvex-engine/src/terms/outcome.hpp"

namespace morvex_engine {

class ExecutionHost;

// Entry by entry, as matrix values.
Outcome host_hadamard(ExecutionHost& host, MatrixRef left, MatrixRef right);
Outcome host_elementwise_divide(ExecutionHost& host, MatrixRef left, MatrixRef right);
Outcome host_elementwise_power(ExecutionHost& host, MatrixRef left, MatrixRef right);

// An integer of 64 bits; a fraction counts when it is one.
std::optional<int64_t> matrix_entry_exact_i64(const linear_algebra::MatrixEntry& entry);

}  // namespace morvex_engine
