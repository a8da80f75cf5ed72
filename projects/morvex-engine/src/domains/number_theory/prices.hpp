// What the work of number theory costs, in steps of about 50 ns. Lengths are in limbs.
//
// Prices are computed in doubles, so that no sum or product of them wraps around.
#pragma once

#include <algorithm>
#include <cmath>
#include <cstdint>

#include "morvex-engine/src/domains/number_theory/names.hpp"
#include "morvex-engine/src/step_meter.hpp"

namespace morvex_engine::number_theory {

// False: the steps are gone, so don't begin.
inline bool pay(StepMeter meter, double steps) {
  return meter.spend(steps < 0x1p64 ? static_cast<uint64_t>(steps) : UINT64_MAX);
}

inline double length(const Integer& n) { return static_cast<double>(n.limbs().size()); }

namespace price {

// One walk over a number: a sum, a shift, a trial divisor.
inline double pass(double limbs) { return 1 + limbs / 16; }
inline double quotient(double dividend, double divisor) {
  return pass(dividend) + std::max(dividend - divisor + 1, 0.) * divisor / 25;
}

inline double modular_product(double limbs) { return 2 + limbs * limbs / 50; }
// Outside a power. Up to two limbs it stays in registers; every longer one is a number of its own in the heap.
inline double single_product(double limbs) { return limbs <= 2 ? 1. / 3 : modular_product(limbs) + 3; }
inline double modular_power(double exponent_bits, double limbs) { return exponent_bits * modular_product(limbs); }

// Both take some dozens of rounds for each limb, which is most of the time while the numbers are short.
inline double gcd(double a, double b) { return a * b / 25 + pass(a + b) + 4 * std::min(a, b); }
inline double euclid(double a, double b) { return 2 * a * b + 64 * std::min(a, b); }  // with a cofactor

// A root of any index with the power that checks it; also a balanced product of this length.
inline double root(double limbs) { return 16 + limbs * std::sqrt(limbs); }

// A step for eight flags and one for each prime.
inline double sieve(double bound) { return bound / 8 + 1.26 * bound / std::log(bound + 2); }

}  // namespace price
}  // namespace morvex_engine::number_theory
