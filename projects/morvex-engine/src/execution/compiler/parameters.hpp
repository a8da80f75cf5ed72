// Calls of a rule: the program stays, and what names a parameter gets its value.
#pragma once

#include <optional>
#include <vector>

#include "morvex-engine/src/execution/compiled_request.hpp"
#include "morvex-engine/src/names.hpp"
#include "morvex-rewriter/src/binder.hpp"

namespace morvex_engine {

class Session;

struct FilledRequest {
  std::vector<morvex_vm::VmConstant> constants;                       // in place of the program's own
  std::vector<execution::ir::ProviderCallDescriptor> provider_calls;  // in place of the request's own
};

// All values at once. Nothing: a domain has no place for a value, and the call stays unevaluated.
Result<std::optional<FilledRequest>> fill_parameters(Session& session, const CompiledRequest& request,
                                                     const morvex_rewriter::BindingMap& values);

}  // namespace morvex_engine
