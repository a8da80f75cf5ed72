// The one way up from the lower floors: whoever has to evaluate a term or call a rule asks for a run. The bodies stand
// in execution/run.cpp, which is the road of one request, from the request to its stored result.
#pragma once

#include <memory>
#include <optional>

#include "morvex-engine/src/api/request.hpp"
#include "morvex-engine/src/names.hpp"
#include "morvex-rewriter/src/binder.hpp"

namespace morvex_vm {
class VmHost;
}

namespace morvex_engine {

class Session;
struct CompiledRequest;
struct RequestRule;

// Makes the host of one run. It refers to the session and the compiled request, which must outlive it.
using HostFactory = std::unique_ptr<morvex_vm::VmHost> (*)(Session&, const CompiledRequest&);
std::unique_ptr<morvex_vm::VmHost> make_execution_host(Session& session, const CompiledRequest& request);

// Prepares, compiles and runs a request and stores its outcome. Requests may be open inside one another, up to 1,024.
Result<ResultId> execute_ir_request(Session& session, const MorvexRequest& request);

// What becomes of a request that stops at something open: a condition that isn't decided, a form that can't be
// compiled, a domain that gives no answer. That counts in the request itself, not in what it calls.
enum class WhenOpen : uint8_t { Refuse, Stay };

// Calls a user's function: runs the rule's request with the parameters replaced by their values, all at once. The
// parameters are the keys of the map, the same ones at every call of a rule. Nothing: the call stays unevaluated.
Result<std::optional<ResultId>> execute_rule(Session& session, RequestRule& rule,
                                             const morvex_rewriter::BindingMap& arguments,
                                             WhenOpen when_open = WhenOpen::Refuse);

}  // namespace morvex_engine
