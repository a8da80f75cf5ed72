/*
 * Finds the claim whose remembered polynomial outcome equals a value. Each call first hashes the
 * outcomes behind the claims that are new since the last one, then compares values only among
 * claims with the same hash.
 */
#include "morvex-engine/src/reasoning/mgraph/claimed_values.hpp"

namespace morvex_engine {
namespace {

using polynomial::PolynomialDomainValue;

// None for a claim about something else, and several if its fingerprint is that of several questions.
std::vector<const PolynomialDomainValue*> values_of(const SemanticCore& claims, FactId fact) {
  const auto* rewrite = std::get_if<proposition::Rewrite>(&claims.claim(fact)->proposition);
  if (!rewrite) return {};
  std::vector<const PolynomialDomainValue*> values;
  for (const PolynomialCacheEntry* entry : claims.polynomials.all_with(rewrite->request)) {
    // A failure is remembered too, but has no value to compare.
    if (!entry->unwitnessed() && *entry->outcome) values.push_back(&**entry->outcome);
  }
  return values;
}

}  // namespace

std::optional<FactId> ClaimedValues::claim_of(const SemanticCore& claims, const PolynomialDomainValue& value) {
  for (; claims_read_ < claims.relations.records().size(); ++claims_read_) {
    const FactId fact{claims_read_};
    // A claim isn't read twice, so its outcome has to be in the store, with its witness, by the
    // time it is read here.
    for (const auto* claimed : values_of(claims, fact)) by_hash_[claimed->hash()].push_back(fact);
  }
  const auto alike = by_hash_.find(value.hash());
  if (alike == by_hash_.end()) return std::nullopt;
  for (FactId fact : alike->second) {
    // The values are fetched again because an equal hash doesn't prove equal values.
    for (const auto* claimed : values_of(claims, fact)) {
      if (claimed == &value || *claimed == value) return fact;
    }
  }
  return std::nullopt;
}

}  // namespace morvex_engine
