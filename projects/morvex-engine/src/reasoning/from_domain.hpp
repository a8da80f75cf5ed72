// The record of a domain's answer.
#pragma once

#include "morvex-engine/src/domains/dispatch.hpp"
#include "morvex-engine/src/runtime/results/store.hpp"

namespace morvex_engine {

class Session;

// How sure and how complete the answer is, the term that shows it, and the evidence. Stores the answer itself among the
// session's values and interns its matrices; the caller completes the record and inserts it.
ResultRecord computation_from_domain(Session& session, DomainResult answer);

// The term that shows a calculus value. Only values that are terms have one so far.
std::optional<TermId> calculus_bridge_term(const calculus::CalculusValue& value);

}  // namespace morvex_engine
