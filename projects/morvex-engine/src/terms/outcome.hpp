// What the operations of a run take and give, and how they refuse.
#pragma once

#include <optional>
#include <span>
#include <string_view>

#include "morvex-engine/src/names.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"
#include "morvex-vm/src/host.hpp"

namespace morvex_engine {

using morvex_vm::HostOutcome;
using morvex_vm::SlotValue;

using Args = std::span<const SlotValue>;
using Terms = Children;  // a span of TermId, which as an argument can also be written out: {x, y}
using Outcome = Result<HostOutcome>;
template <class T>
using Maybe = Result<std::optional<T>>;  // none: declines, and the caller goes on another way

inline HostOutcome answer(TermId term) { return HostOutcome::value(SlotValue::term(term)); }
inline HostOutcome answer(bool flag) { return HostOutcome::value(SlotValue::boolean(flag)); }

// UnsupportedOperation with the component "ExecutionHost".
Diagnostic host_diagnostic(std::string_view reason);
// The operation doesn't take these operands: "apply_semantic_unsupported".
Diagnostic unsupported(SemanticOperator operation);

namespace helpers {
// UnsupportedOperation with the component "ReferenceExecutor".
Diagnostic diag(std::string_view reason);
}  // namespace helpers

}  // namespace morvex_engine
