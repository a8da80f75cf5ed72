#include "morvex-engine/src/reasoning/mgraph/claimed_values.hpp"

namespace morvex_engine {
namespace {

using polynomial::PolynomialDomainValue;

// Null for a claim about something else.
const PolynomialDomainValue* value_of(const SemanticCore& claims, FactId fact) {
  const auto* rewrite = std::get_if<proposition::Rewrite>(&claims.claim(fact)->proposition);
  const auto* entry = rewrite ? claims.polynomials.get_by_request_fingerprint(rewrite->request) : nullptr;
  return entry && !entry->unwitnessed() && *entry->outcome ? &**entry->outcome : nullptr;
}

}  // namespace

std::optional<FactId> ClaimedValues::claim_of(const SemanticCore& claims, const PolynomialDomainValue& value) {
  for (; claims_read_ < claims.relations.records().size(); ++claims_read_) {
    const FactId fact{claims_read_};
    if (const auto* claimed = value_of(claims, fact)) by_hash_[claimed->hash()].push_back(fact);
  }
  const auto alike = by_hash_.find(value.hash());
  if (alike == by_hash_.end()) return std::nullopt;
  for (FactId fact : alike->second) {
    const auto* claimed = value_of(claims, fact);
    if (claimed && (claimed == &value || *claimed == value)) return fact;
  }
  return std::nullopt;
}

}  // namespace morvex_engine
