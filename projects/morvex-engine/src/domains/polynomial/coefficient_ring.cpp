/*
 * Keeps one entry for each coefficient domain and hands out its identifier. Interning looks the
 * domain up first, and only for a new one validates the field, finds the characteristic and
 * chooses the kernel. `resolve` later leads from the identifier to that kernel.
 */
#include "morvex-engine/src/domains/polynomial/coefficient_ring.hpp"

#include <cassert>
#include <string>

#include "morvex-engine/src/domains/algebra/field_table.hpp"
#include "morvex-engine/src/domains/polynomial/refusal.hpp"

namespace morvex_engine::polynomial {

using Kind = CoefficientDomain::Kind;

Result<std::optional<Integer>> characteristic_of(const CoefficientDomain& domain, const algebra::FieldTable& fields) {
  if (domain.modulus) return std::optional(domain.modulus->value().clone());
  if (!domain.field) return std::optional<Integer>();
  std::optional<Integer> characteristic = fields.characteristic(*domain.field);
  if (!characteristic) return refusal(DiagnosticCode::UnsupportedOperation, "finite_field_characteristic");
  return characteristic;
}

Result<CoefficientRingId> CoefficientRingTable::intern(CoefficientDomain domain, const algebra::FieldTable& fields) {
  assert(domain.kind != Kind::Approximate);
  // A domain without a modulus has 0 in that place.
  InternKey key(domain.kind, domain.field, domain.modulus ? domain.modulus->value().clone() : Integer());
  if (const auto known = ids_.find(key); known != ids_.end()) return known->second;

  if (domain.field) TRY(fields.validate_finite_field(*domain.field));
  std::optional<Integer> characteristic = TRY(characteristic_of(domain, fields));
  std::optional<CoefficientRing> kernel;
  if (domain.kind == Kind::Integer) kernel.emplace(IntegerKernel());
  if (domain.kind == Kind::Rational) kernel.emplace(RationalKernel());
  // A domain given by a modulus gets no kernel, so `resolve` refuses it although its identifier is
  // valid.
  if (domain.field) kernel = CoefficientRing::prime_field(TRY(fields.prime_modulus(*domain.field)));

  // The identifier is the entry's index, which `get` relies on, so entries must never be removed
  // or reordered. The steps that can refuse are over by now, and a refused domain leaves nothing
  // behind.
  const CoefficientRingId id(static_cast<uint32_t>(entries_.size()));
  entries_.make_room();
  ids_.emplace(std::move(key), id);
  entries_.push_back({id, std::move(domain), std::move(characteristic), std::move(kernel)});
  return id;
}

Result<const CoefficientRing*> CoefficientRingTable::resolve(CoefficientRingId id) const {
  const CoefficientRingEntry* entry = get(id);
  if (entry && entry->kernel) return &*entry->kernel;
  // Tells a known ring without a kernel from an identifier that wasn't handed out.
  return refusal(DiagnosticCode::UnsupportedOperation,
                 entry ? "coefficient_domain_unsupported" : "unknown_coefficient_ring")
      .detail("coefficient_ring_id", std::to_string(id.value));
}

}  // namespace morvex_engine::polynomial
