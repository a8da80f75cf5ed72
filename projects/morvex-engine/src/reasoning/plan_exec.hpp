// Carries out the plan of a domain question. Each step needs what the steps before it did; a plan in another order is
// refused and never repaired.
#pragma once

#include "morvex-engine/src/domains/dispatch.hpp"
#include "morvex-engine/src/names.hpp"
#include "morvex-engine/src/reasoning/obligation.hpp"

namespace morvex_engine {

class Session;

// Runs the provider once and checks its answer. What it says in exact terms about calculus becomes a fact of the claim
// graph. A failure of the provider itself is an answer.
Result<Answered> execute_queued_plan(Session& session, const QueuedPlan& plan, const DomainRequest& request);

// The step after the provider of a series: the series that the answer refers to must exist.
Result<void> open_cross_domain_view(Session& session, const DomainResult& answer);

}  // namespace morvex_engine
