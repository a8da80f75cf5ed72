// What the routines of number theory need of an Integer beyond its own operations.
#pragma once

#include <cstdint>

#include "morvex-engine/src/domains/number_theory/names.hpp"
#include "morvex-numeric/src/policy/context.hpp"

namespace morvex_engine::number_theory {

using morvex_numeric::value_or_exhausted;
using morvex_numeric::kernel::LimbVector;

inline Integer from_limbs(LimbVector limbs) {
  return value_or_exhausted(morvex_numeric::Natural::from_limbs(std::move(limbs)));
}
inline LimbVector to_limbs(const Integer& n) { return {n.limbs().begin(), n.limbs().end()}; }  // of the magnitude

// Both rely on a divisor that isn't 0.
inline Integer quotient(const Integer& a, const Integer& b) { return value_or_exhausted(Integer::div(a, b)); }
inline Integer residue_of(const Integer& a, const Integer& b) { return value_or_exhausted(Integer::rem_euclid(a, b)); }

struct OddPart {
  Integer odd;  // positive
  uint64_t twos = 0;
};
OddPart odd_part(const Integer& n);  // |n| = odd · 2^twos; n isn't 0

}  // namespace morvex_engine::number_theory
