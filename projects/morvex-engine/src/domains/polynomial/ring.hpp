// The polynomial rings that a session knows. Equal rings share one identifier, and descriptors keep their addresses.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "morvex-engine/src/domains/algebra/field_table.hpp"
#include "morvex-engine/src/domains/polynomial/coefficient_domain.hpp"
#include "morvex-engine/src/domains/polynomial/monomial_layout.hpp"
#include "morvex-engine/src/domains/polynomial/order.hpp"
#include "morvex-engine/src/domains/polynomial/refusal.hpp"

namespace morvex_engine::polynomial {

class CoefficientRing;  // coefficient_kernel.hpp

struct RingDescriptor {
  RingId id;
  morvex_types::CoefficientRingId coefficient_ring;
  std::optional<morvex_types::FieldId> field;  // of a ring over a finite field
  std::vector<SymbolId> variables;             // in the order of a term's exponents
  MonomialOrder order;
  MonomialLayout layout;
  std::optional<morvex_numeric::Integer> characteristic;  // none for 0
  uint64_t fingerprint;
};

class RingTable {
 public:
  RingTable();
  ~RingTable();

  // A refusal leaves the table as it was.
  Result<RingId> intern(CoefficientDomain domain, std::vector<SymbolId> variables, MonomialOrder order);

  // Null for a ring that nobody made.
  const RingDescriptor* get(RingId ring) const;
  // Never null: fails with ring_unknown.
  Result<const RingDescriptor*> require(RingId ring) const;
  // Never null. A ring over a modulus has no kernel.
  Result<const CoefficientRing*> coefficient_kernel(RingId ring) const;
  // The descriptor is one of this table.
  const CoefficientDomain& coefficient_domain_for_descriptor(const RingDescriptor& descriptor) const;

  // The session's one table of fields, in which the domains of these rings name theirs.
  algebra::FieldTable& fields();
  const algebra::FieldTable& fields() const;

 private:
  struct Tables;
  std::unique_ptr<Tables> tables_;
};

}  // namespace morvex_engine::polynomial
