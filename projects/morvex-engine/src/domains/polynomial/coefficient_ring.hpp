// The coefficient rings of a session: each domain once, with its characteristic and its kernel.
#pragma once

#include <map>
#include <optional>
#include <tuple>

#include "base/src/stable_vector.hpp"
#include "morvex-engine/src/domains/polynomial/coefficient_domain.hpp"
#include "morvex-engine/src/domains/polynomial/coefficient_kernel.hpp"

namespace morvex_engine::algebra {
class FieldTable;
}

namespace morvex_engine::polynomial {

using morvex_types::CoefficientRingId;

struct CoefficientRingEntry {
  CoefficientRingId id;
  CoefficientDomain domain;
  std::optional<Integer> characteristic;  // none for 0
  std::optional<CoefficientRing> kernel;  // none for a modulus that isn't known to be prime
};

// None for the integers and the rationals.
Result<std::optional<Integer>> characteristic_of(const CoefficientDomain& domain, const algebra::FieldTable& fields);

class CoefficientRingTable {
 public:
  // The domain isn't approximate.
  Result<CoefficientRingId> intern(CoefficientDomain domain, const algebra::FieldTable& fields);
  // Null for an identifier that wasn't handed out.
  const CoefficientRingEntry* get(CoefficientRingId id) const {
    return id.value < entries_.size() ? &entries_[id.value] : nullptr;
  }
  Result<const CoefficientRing*> resolve(CoefficientRingId id) const;

 private:
  using InternKey = std::tuple<CoefficientDomain::Kind, std::optional<morvex_types::FieldId>, Integer>;  // the modulus

  StableVector<CoefficientRingEntry> entries_;
  std::map<InternKey, CoefficientRingId> ids_;
};

}  // namespace morvex_engine::polynomial
