// One operation of the evaluation host, called directly, so that its operands aren't evaluated and a refusal shows its
// reason.
//
//   apply(session, "Max[1, x]")      gives "Max[1, x]"
//   apply(session, "Max[]")          gives "! semantic_operator_arity"
//   apply(session, "Less[1, 2]")     gives "true", as a flag; a term would be "True"
//   apply(session, "And[x, True]")   gives "residual And[x, True]"
//
// Names and truth values go in as such, all other operands as terms.
#pragma once

#include <string>
#include <string_view>

#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {

std::string apply(Session& session, std::string_view call);
// The same text for what another operation answered.
std::string write_outcome(ExecutionHost& host, const Outcome& outcome);

}  // namespace morvex_engine
