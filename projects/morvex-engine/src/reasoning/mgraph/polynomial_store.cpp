/*
 * Keeps the outcomes of polynomial requests by the fingerprint of their key, and builds the
 * witness for an exact outcome. Different keys may share a fingerprint, so insert and lookup
 * compare whole keys among the entries that have it, while a search by fingerprint alone may meet
 * several. The pointers handed out lead into the map: they stay valid through later inserts, but
 * an insert with an equal key changes the entry behind them.
 */
#include "morvex-engine/src/reasoning/mgraph/polynomial_store.hpp"

#include <algorithm>
#include <ranges>

namespace morvex_engine {
namespace {

using namespace polynomial;

std::string count(const CanonicalPolynomial& polynomial) { return std::to_string(polynomial.terms.size()); }

// A short text for each kind of value, made of sizes and not of contents, so different values may
// share one. A quotient of 3 terms with a remainder of 1 gives "div:q3:r1".
struct WitnessText {
  std::string operator()(const CanonicalPolynomial& value) const { return "poly:" + count(value); }
  std::string operator()(const UnivariateDivisionValue& value) const {
    return "div:q" + count(value.quotient) + ":r" + count(value.remainder);
  }
  std::string operator()(const PolynomialFactorization& value) const {
    return "factor:" + std::to_string(value.components.size()) + ":" + std::string(as_str(value.completeness()));
  }
  std::string operator()(const GroebnerBasisValue& value) const {
    return "gb:" + std::to_string(value.basis.size()) + ":" + std::to_string(value.certificate.step_count);
  }
  std::string operator()(const ModularImage& value) const {
    return "modimg:" + count(value.polynomial) + ":vanished=" + (value.vanished ? "true" : "false");
  }
  std::string operator()(const polynomial::Placeholder&) const { return "placeholder"; }
};

}  // namespace

ExactWitness witness_from_exact(const PolynomialCacheKey& key, const PolynomialDomainValue& value) {
  ExactWitness witness{key.input_fingerprints, std::visit(WitnessText{}, value.value), std::nullopt, key.operation};
  if (const auto* basis = std::get_if<GroebnerBasisValue>(&value.value)) witness.work = basis->certificate.step_count;
  return witness;
}

void PolynomialMGraphStore::insert(PolynomialCacheEntry entry) {
  // Computed before the entry is moved into the map.
  const uint64_t fingerprint = request_fingerprint(entry.key);
  const auto [from, to] = entries_.equal_range(fingerprint);
  const auto old = std::find_if(from, to, [&](const auto& stored) { return stored.second.key == entry.key; });
  if (old != to) {
    // The whole entry is replaced, its witness included, even if the new one has none. A key thus
    // never has two entries.
    old->second = std::move(entry);
  } else {
    entries_.emplace(fingerprint, std::move(entry));
  }
}

const PolynomialCacheEntry* PolynomialMGraphStore::lookup(const PolynomialCacheKey& key) const {
  const auto [from, to] = entries_.equal_range(request_fingerprint(key));
  const auto found = std::find_if(from, to, [&](const auto& stored) { return stored.second.key == key; });
  if (found == to) return nullptr;
  const PolynomialCacheEntry& entry = found->second;
  // A witness marks an outcome that was accepted, which serves any order of the operands. Without
  // one, an entry stored for another order is passed over, and the request is computed again.
  const bool fits = entry.witness || entry.key.request_order == key.request_order;
  return fits ? &entry : nullptr;
}

std::vector<const PolynomialCacheEntry*> PolynomialMGraphStore::all_with(uint64_t fingerprint) const {
  std::vector<const PolynomialCacheEntry*> found;
  for (auto [at, to] = entries_.equal_range(fingerprint); at != to; ++at) found.push_back(&at->second);
  return found;
}

const PolynomialCacheEntry* PolynomialMGraphStore::get_by_request_fingerprint(uint64_t fingerprint) const {
  const auto [from, to] = entries_.equal_range(fingerprint);
  if (from == to) return nullptr;
  const auto witnessed = std::find_if(from, to, [](const auto& stored) { return stored.second.witness.has_value(); });
  // The range isn't empty here, so its first entry can stand in when none has a witness.
  return &(witnessed != to ? witnessed : from)->second;
}

}  // namespace morvex_engine
