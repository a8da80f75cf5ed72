// NumberTheoryValue: what a request of number theory can answer.
#pragma once

#include <cstddef>
#include <variant>
#include <vector>

#include "morvex-engine/src/domains/number_theory/factor.hpp"
#include "morvex-engine/src/domains/number_theory/gcd.hpp"
#include "morvex-engine/src/domains/number_theory/reconstruction.hpp"
#include "morvex-engine/src/domains/number_theory/roots.hpp"

namespace morvex_engine::number_theory {

// The x with a·x ≡ b modulo m.
struct LinearCongruenceSolution {
  struct NoSolution {
    Integer gcd, remainder;  // of a and m; what it leaves of b
    bool operator==(const NoSolution&) const = default;
  };
  // Also 0 when m divides a and b, so that every residue is a solution: a family can't have the step 1.
  struct Unique {
    ModularValue value;
    bool operator==(const Unique&) const = default;
  };
  struct Family {  // base + k·step for 0 <= k < count
    Integer base;
    Modulus step, modulus;
    Integer count;
    bool operator==(const Family&) const = default;
  };

  std::variant<NoSolution, Unique, Family> value;
  bool operator==(const LinearCongruenceSolution&) const = default;
};

// What a system of congruences comes to.
struct CongruenceSolution {
  struct Solution {
    ModularValue value;  // with its modulus embedded
    Modulus modulus;
    bool operator==(const Solution&) const = default;
  };
  // Congruence `second` contradicts all before it taken together, for which `first` = 0 stands.
  struct Inconsistent {
    size_t first = 0, second = 0;
    Integer gcd, difference;  // of the two moduli; of the two reduced residues, which the gcd doesn't divide
    bool operator==(const Inconsistent&) const = default;
  };

  std::variant<Solution, Inconsistent> value;
  bool operator==(const CongruenceSolution&) const = default;
};

using ModularBatch = std::vector<ModularValue>;
using Primes = std::vector<Integer>;

struct NumberTheoryValue {
  std::variant<Integer, ExtendedGcd, PrimalityOutcome, Factorization, ModularValue, ModularBatch,
               LinearCongruenceSolution, CongruenceSolution, ReconstructionOutcome, PerfectPower, Primes>
      value;
  bool operator==(const NumberTheoryValue&) const = default;
};

}  // namespace morvex_engine::number_theory
