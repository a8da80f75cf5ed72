// Every answer is checked by a second run of its provider: only the same answer counts.
#pragma once

#include "morvex-engine/src/domains/dispatch.hpp"
#include "morvex-engine/src/names.hpp"

namespace morvex_engine {

class Session;

// `request` is the one that the answer was given to. What solves equations is believed unseen.
Result<void> verify_recompute_domain_result(Session& session, const DomainRequest& request, const DomainResult& stored);

}  // namespace morvex_engine
