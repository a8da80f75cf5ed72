// What the domains keep in a session. Made with the first domain question.
#pragma once

#include <deque>

#include "morvex-engine/src/domains/providers.hpp"
#include "morvex-engine/src/reasoning/obligation.hpp"

namespace morvex_engine {

struct DomainState {
  const Providers* providers = &standard_providers();
  std::deque<QueuedPlan> plans;  // empty between two questions
};

}  // namespace morvex_engine
