// Operands that count as numbers: a name with a numeric value stands for that value.
#pragma once

#include <vector>

#include "morvex-engine/src/terms/outcome.hpp"

namespace morvex_engine {

class ExecutionHost;

// The slot as a term. A name stays a name unless its value is a number, and in the matrix-surface mode always.
Result<TermId> numeric_operand(ExecutionHost& host, SlotValue slot);
Result<std::vector<TermId>> numeric_operands(ExecutionHost& host, Args slots);

}  // namespace morvex_engine
