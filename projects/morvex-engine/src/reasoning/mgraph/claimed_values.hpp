// ClaimedValues: finds the claim that a polynomial value stands in, whatever question led to it.
#pragma once

#include <cstdint>
#include <optional>
#include <unordered_map>
#include <vector>

#include "morvex-engine/src/domains/polynomial/value.hpp"
#include "morvex-engine/src/reasoning/mgraph/core.hpp"

namespace morvex_engine {

// Belongs to one claim graph, and reads each of its claims once.
class ClaimedValues {
 public:
  // The first claim whose remembered outcome is this value.
  std::optional<FactId> claim_of(const SemanticCore& claims, const polynomial::PolynomialDomainValue& value);

 private:
  size_t claims_read_ = 0;
  std::unordered_map<uint64_t, std::vector<FactId>> by_hash_;  // the earliest first
};

}  // namespace morvex_engine
