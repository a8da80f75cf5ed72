/*
 * Interns polynomial rings: equal coefficients, variables and order give the same id. An id is the
 * position of its descriptor, so lookups are plain indexing, and a map from the three parts finds
 * rings already known. Coefficient rings are interned first, in a table of their own, because
 * their id is part of the key.
 */
#include "morvex-engine/src/domains/polynomial/ring.hpp"

#include <algorithm>
#include <map>
#include <tuple>

#include "base/src/stable_vector.hpp"
#include "morvex-engine/src/domains/algebra/field_table.hpp"
#include "morvex-engine/src/domains/polynomial/coefficient_ring.hpp"
#include "morvex-engine/src/domains/polynomial/fingerprint.hpp"

namespace morvex_engine::polynomial {
namespace {

using RingInternKey = std::tuple<CoefficientRingId, std::vector<SymbolId>, MonomialOrder>;

// Takes a copy, since sorting the caller's list would change the order of the ring's variables.
bool has_duplicate(std::vector<SymbolId> variables) {
  std::ranges::sort(variables);
  return std::ranges::adjacent_find(variables) != variables.end();
}

}  // namespace

struct RingTable::Tables {
  algebra::FieldTable fields;
  CoefficientRingTable coefficient_rings;
  StableVector<RingDescriptor> descriptors;
  std::map<RingInternKey, RingId> ids;
};

RingTable::RingTable() : tables_(std::make_unique<Tables>()) {}
RingTable::~RingTable() = default;

Result<RingId> RingTable::intern(CoefficientDomain domain, std::vector<SymbolId> variables, MonomialOrder order) {
  if (domain.field) TRY(fields().validate_finite_field(*domain.field));
  if (domain.kind == CoefficientDomain::Kind::Approximate) {
    return refusal(DiagnosticCode::NumericConversionForbidden, "approximate_coefficient_domain");
  }
  if (has_duplicate(variables)) return refusal(DiagnosticCode::PolynomialVariableMismatch, "duplicate_variable");
  // Done before anything is interned, so an order that doesn't fit the variables leaves no entry
  // behind.
  MonomialLayout layout = TRY(MonomialLayout::compile(order, variables.size()));

  // The domain is moved away here; from now on it is read from the interned entry.
  const CoefficientRingId coefficient_ring = TRY(tables_->coefficient_rings.intern(std::move(domain), fields()));
  // Copies the variables and the order, which the fingerprint and the descriptor still need.
  RingInternKey key(coefficient_ring, variables, order);
  if (const auto known = tables_->ids.find(key); known != tables_->ids.end()) return known->second;

  const CoefficientRingEntry& coefficients = *tables_->coefficient_rings.get(coefficient_ring);
  const uint64_t fingerprint = RingFingerprint::from_parts(coefficients.domain, variables, order, fields());
  std::optional<Integer> characteristic;
  if (coefficients.characteristic) characteristic = coefficients.characteristic->clone();

  const RingId id(static_cast<uint32_t>(tables_->descriptors.size()));
  // Room is made before the map learns the id, so that the id isn't recorded and then left without
  // a descriptor because memory ran out.
  tables_->descriptors.make_room();
  tables_->ids.emplace(std::move(key), id);
  tables_->descriptors.push_back({id, coefficient_ring, coefficients.domain.field, std::move(variables),
                                  std::move(order), std::move(layout), std::move(characteristic), fingerprint});
  return id;
}

// Null for an id that isn't in the table; with three rings the ids are 0 to 2.
const RingDescriptor* RingTable::get(RingId ring) const {
  return ring.value < tables_->descriptors.size() ? &tables_->descriptors[ring.value] : nullptr;
}

Result<const RingDescriptor*> RingTable::require(RingId ring) const {
  if (const RingDescriptor* descriptor = get(ring)) return descriptor;
  return ring_unknown(ring);
}

Result<const CoefficientRing*> RingTable::coefficient_kernel(RingId ring) const {
  return tables_->coefficient_rings.resolve(TRY(require(ring))->coefficient_ring);
}

// The descriptor must come from this table: its coefficient ring is looked up and dereferenced
// without a test.
const CoefficientDomain& RingTable::coefficient_domain_for_descriptor(const RingDescriptor& descriptor) const {
  return tables_->coefficient_rings.get(descriptor.coefficient_ring)->domain;
}

algebra::FieldTable& RingTable::fields() { return tables_->fields; }
const algebra::FieldTable& RingTable::fields() const { return tables_->fields; }

}  // namespace morvex_engine::polynomial
