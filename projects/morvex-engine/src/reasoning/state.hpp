// What the domains keep in a session. Made with the first domain question.
#pragma once

#include <cstdint>
#include <memory>
#include <unordered_map>
#include <vector>

#include "morvex-engine/src/domains/algebra/group_table.hpp"
#include "morvex-engine/src/domains/calculus/series.hpp"
#include "morvex-engine/src/domains/polynomial/object.hpp"
#include "morvex-engine/src/domains/polynomial/ring.hpp"
#include "morvex-engine/src/reasoning/mgraph/claimed_values.hpp"
#include "morvex-engine/src/reasoning/mgraph/core.hpp"
#include "morvex-engine/src/reasoning/obligation.hpp"
#include "morvex-engine/src/reasoning/providers.hpp"

namespace morvex_engine {

struct DomainState {
  const Providers* providers = &standard_providers();
  std::vector<QueuedPlan> plans;  // empty between two questions

  SemanticCore claims;
  ClaimedValues claimed_values;
  std::unordered_map<uint64_t, TermId> calculus_answers;  // by identity of the request; a provider notes them here
  // What was asked, by the index of the fact that answers it.
  std::unordered_map<uint64_t, std::shared_ptr<const calculus::CalculusRequest>> calculus_questions;
  calculus::SeriesObjectStore series;
  polynomial::PolynomialObjectStore polynomials;
  polynomial::RingTable rings;  // with the fields
  algebra::GroupTable groups;
};

}  // namespace morvex_engine
