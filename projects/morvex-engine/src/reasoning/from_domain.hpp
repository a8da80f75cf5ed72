// The record of a domain's answer.
#pragma once

#include "morvex-engine/src/domains/claim_refs.hpp"
#include "morvex-engine/src/domains/dispatch.hpp"
#include "morvex-engine/src/runtime/results/store.hpp"

namespace morvex_engine {

class Session;

// How sure and how complete the answer is, the term that shows it, and the evidence. Stores the answer itself among the
// session's values and interns its matrices; the caller completes the record and inserts it. An answer of calculus
// is exact only with the fact that settles its own question.
ResultRecord computation_from_domain(Session& session, DomainResult answer, std::optional<FactId> fact = std::nullopt);

// The term that shows a calculus value. None for a series that isn't there or can't be added up.
std::optional<TermId> calculus_bridge_term(Session& session, const calculus::CalculusValue& value);

}  // namespace morvex_engine
