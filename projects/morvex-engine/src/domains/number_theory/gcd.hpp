// Euclid's algorithm with cofactors, and least common multiples.
#pragma once

#include "morvex-engine/src/domains/number_theory/names.hpp"

namespace morvex_engine::number_theory {

struct ExtendedGcd {
  Integer gcd, x, y;  // a·x + b·y = gcd >= 0
  bool operator==(const ExtendedGcd&) const = default;
};
ExtendedGcd extended_gcd(const Integer& a, const Integer& b);  // (0, 0) gives (0, 1, 0)

Integer lcm(const Integer& a, const Integer& b);  // never negative

}  // namespace morvex_engine::number_theory
