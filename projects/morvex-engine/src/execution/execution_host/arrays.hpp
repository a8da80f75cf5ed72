// What operations mean in the matrix-surface mode, where that isn't what they mean for lists.
#pragma once

#include <optional>

#include "morvex-engine/src/terms/array.hpp"

namespace morvex_engine {

class ExecutionHost;

// None: the operation is the same as for lists.
Maybe<HostOutcome> apply_to_arrays(ExecutionHost& host, SemanticOperator operation, Args operands);
// The number of entries. None unless the call is that of "NumElements" with an array.
Maybe<HostOutcome> apply_num_elements(ExecutionHost& host, ExtensionOperatorId head, Args operands);

// A stored matrix isn't turned into a list for this.
Maybe<ArrayView> array_operand(ExecutionHost& host, SlotValue slot);

}  // namespace morvex_engine
