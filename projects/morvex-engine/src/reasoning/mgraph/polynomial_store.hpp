// What polynomial requests came to, failures included. A question that was answered once isn't computed again.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <unordered_map>
#include <vector>

#include "morvex-engine/src/domains/polynomial/cache_key.hpp"
#include "morvex-engine/src/domains/polynomial/value.hpp"

namespace morvex_engine {

struct ExactWitness {
  std::vector<uint64_t> operands;  // their fingerprints
  std::string text;
  std::optional<uint32_t> work;  // steps of a Groebner basis
  polynomial::PolynomialCacheOperation operation = polynomial::PolynomialCacheOperation::Normalize;
  bool operator==(const ExactWitness&) const = default;
};
ExactWitness witness_from_exact(const polynomial::PolynomialCacheKey& key,
                                const polynomial::PolynomialDomainValue& value);

struct PolynomialCacheEntry {
  polynomial::PolynomialCacheKey key;
  std::shared_ptr<const polynomial::PolynomialResult> outcome;
  std::optional<ExactWitness> witness;  // there when the claim graph has accepted the outcome

  bool unwitnessed() const { return !witness; }
};

class PolynomialMGraphStore {
 public:
  size_t size() const { return entries_.size(); }

  // The newest outcome of a key takes the place of the old one.
  void insert(PolynomialCacheEntry entry);

  // What a request with this key would come to; null when it has to be computed. A failure, and what was left at a
  // limit, depend on the order of the operands and count only for the same one.
  const PolynomialCacheEntry* lookup(const polynomial::PolynomialCacheKey& key) const;
  // More than one only where keys collide.
  std::vector<const PolynomialCacheEntry*> all_with(uint64_t fingerprint) const;
  // One of them; an entry with a witness goes first.
  const PolynomialCacheEntry* get_by_request_fingerprint(uint64_t fingerprint) const;

 private:
  std::unordered_multimap<uint64_t, PolynomialCacheEntry> entries_;  // by the fingerprint of their key
};

}  // namespace morvex_engine
