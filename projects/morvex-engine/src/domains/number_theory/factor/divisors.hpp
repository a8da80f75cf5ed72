// What the methods of splitting share: which gcd counts as a factor, and how a small prime is divided out.
#pragma once

#include <cstdint>
#include <optional>

#include "morvex-engine/src/domains/number_theory/integers.hpp"
#include "morvex-engine/src/domains/number_theory/prices.hpp"
#include "morvex-numeric/src/kernel/division.hpp"

namespace morvex_engine::number_theory {

using morvex_numeric::limb_ops::LimbDivisor;

inline std::optional<Integer> proper(Integer divisor, const Integer& n) {
  if (divisor.is_one() || divisor == n) return std::nullopt;
  return divisor;
}

inline bool is_one(const LimbVector& n) { return n.size() == 1 && n[0] == 1; }

// Divides as often as it goes, or as the steps allow, and says how often. n has no high zero limb, and keeps none.
inline uint32_t divide_out(LimbVector& n, const LimbDivisor& divisor, StepMeter meter) {
  uint32_t times = 0;
  const auto pay_for_pass = [&] { return pay(meter, price::pass(n.size())); };
  for (; pay_for_pass() && divisor.remainder(n.data(), n.size()) == 0 && pay_for_pass(); ++times) {
    divisor.divide(n.data(), n.data(), n.size());
    if (n.back() == 0) n.pop_back();
  }
  return times;
}

}  // namespace morvex_engine::number_theory
