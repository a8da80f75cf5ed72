// Euclid's algorithm with the one cofactor that inverses, congruences and reconstruction need.
#pragma once

#include "morvex-engine/src/domains/number_theory/names.hpp"

namespace morvex_engine::number_theory {

// A remainder of the sequence that starts with a and b, and the factor with rest ≡ factor · b modulo a.
struct Remainder {
  Integer rest, factor;
};

class RemainderSequence {
 public:
  RemainderSequence(Integer a, Integer b) : previous_{std::move(a), 0}, current_{std::move(b), 1} {}  // not negative

  const Remainder& current() const { return current_; }
  bool ended() const { return current_.rest.is_zero(); }
  void advance();      // unless it has ended
  Remainder gcd() &&;  // the last before the end

 private:
  Remainder previous_, current_;
};

Remainder gcd_with_cofactor(const Integer& a, const Integer& b);  // neither is negative

}  // namespace morvex_engine::number_theory
