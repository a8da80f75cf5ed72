// Putting terms in the place of names throughout a request: control forms, patterns, questions to domains and the rules
// that it defines.
#pragma once

#include <optional>
#include <span>
#include <vector>

#include "morvex-engine/src/api/request/control_plan.hpp"
#include "morvex-engine/src/names.hpp"
#include "morvex-rewriter/src/binder.hpp"

namespace morvex_engine {
class Session;
}

namespace morvex_engine::execution::compiler {

using morvex_rewriter::BindingMap;
using Names = std::span<const SymbolId>;

// Those of the names that the request itself writes or counts with; not what the rules write that it defines.
Result<std::vector<SymbolId>> written_names(const Session& session, const MorvexRequest& request, Names names);

// A name that the request writes becomes a variable of its own, with a fresh name and the term as its first value.
Result<MorvexRequest> bind_request(Session& session, const MorvexRequest& request, const BindingMap& bindings);

// Other names, which are written where the request writes. Nothing: one of them already means something else in it.
Result<std::optional<MorvexRequest>> rename_request(Session& session, const MorvexRequest& request,
                                                    const BindingMap& names);

control::TermPattern bind_pattern(Session& session, const control::TermPattern& pattern, const BindingMap& bindings);

// Where only a symbol can stand, another term doesn't fit, and the question says so. The question's terms, which are
// still to be evaluated, take what `in_terms` has for the same names.
DomainQuestion bind_question(Session& session, const DomainQuestion& question, const BindingMap& bindings,
                             const BindingMap& in_terms);

// A new entry of the session, with the terms in its pattern and its request.
Result<CompiledRuleId> bind_rule(Session& session, CompiledRuleId rule, const BindingMap& bindings);

// Whether any of the names stands for something from outside there.
bool mentions(const Session& session, TermId term, Names names);
bool mentions(const Session& session, const control::TermPattern& pattern, Names names);
bool mentions(const Session& session, const DomainQuestion& question, Names names);
Result<bool> mentions(const Session& session, CompiledRuleId rule, Names names);

}  // namespace morvex_engine::execution::compiler
