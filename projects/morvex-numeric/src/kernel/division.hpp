// Division of bare limb arrays.
#pragma once

#include <cstddef>

#include "morvex-numeric/src/kernel/limb_ops.hpp"

namespace morvex_numeric::limb_ops {

// Division by the same limb again and again: a reciprocal takes the place of the processor's slow division.
class LimbDivisor {
 public:
  explicit LimbDivisor(Limb divisor);  // not 0
  // The quotient goes to the n limbs of `quotient` (which may be `a`), the remainder is returned.
  Limb divide(Limb* quotient, const Limb* a, std::size_t n) const;
  Limb remainder(const Limb* a, std::size_t n) const;

 private:
  Limb divisor_;  // shifted until its top bit is set
  Limb reciprocal_;
  unsigned shift_;
};

// A divisor of n >= 2 limbs with a top limb that isn't 0, made ready for many divisions.
class LongDivisor {
 public:
  LongDivisor(const Limb* divisor, std::size_t n, Limb* storage);  // keeps a shifted copy in n limbs of `storage`

  std::size_t length() const { return n_; }
  unsigned shift() const { return shift_; }

  // Divides the m + n limbs at `a`, which are the dividend shifted left by shift() bits and whose top n limbs are
  // below the shifted divisor. The quotient's m limbs go to `quotient`; the lower n limbs of `a` keep the remainder,
  // still shifted, the others are used up. `scratch` has scratch_limbs(n) limbs.
  void divide_shifted(Limb* quotient, Limb* a, std::size_t m, Limb* scratch) const;
  static std::size_t scratch_limbs(std::size_t n);

 private:
  const Limb* divisor_;
  std::size_t n_;
  Limb reciprocal_;
  unsigned shift_;
};

// One division from start to end: a_length >= n >= 2, top limb of the divisor not 0. The quotient gets
// a_length - n + 1 limbs, the remainder n; neither overlaps an operand. Either may be null when it isn't wanted.
// `scratch` has division_scratch limbs.
std::size_t division_scratch(std::size_t a_length, std::size_t n);
void divide(Limb* quotient, Limb* remainder, const Limb* a, std::size_t a_length, const Limb* divisor, std::size_t n,
            Limb* scratch);

}  // namespace morvex_numeric::limb_ops
