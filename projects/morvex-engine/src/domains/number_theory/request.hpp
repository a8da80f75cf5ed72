// NumberTheoryRequest: one question about integers. It holds its operands itself.
#pragma once

#include <cstdint>
#include <optional>
#include <variant>
#include <vector>

#include "morvex-engine/src/domains/number_theory/factor.hpp"

namespace morvex_engine::number_theory {

// What is asked, kind by kind.
namespace request {

struct Gcd {
  Integer a, b;
};
struct Lcm {
  Integer a, b;
};
struct ExtendedGcd {
  Integer a, b;
};
struct Primality {
  Integer n;
  // Handed to `primality_test` as it stands, empty or not.
  std::optional<uint32_t> rounds = {};
};
struct Factor {
  Integer n;
  FactorOptions options;
};
struct ModInverse {
  Integer residue;
  Modulus modulus;
};
// `answer` in result.cpp unpacks this and several other kinds by position with structured
// bindings. Members of the same type that swap places would still compile there, with their
// meanings exchanged.
struct ModPow {
  Integer base, exponent;
  Modulus modulus;
};
struct BatchModInverse {
  Modulus modulus;
  std::vector<Integer> residues;
};
struct LinearCongruence {
  Integer a, b;  // a·x ≡ b
  Modulus modulus;
};
// `residues[i]` belongs to `moduli[i]`. The lengths aren't checked here, and the pricing loop runs
// only when they agree.
struct ChineseRemainder {
  std::vector<Integer> residues;
  std::vector<Modulus> moduli;
};
struct RationalReconstruction {
  Integer residue;
  Modulus modulus;
  // An empty bound becomes a null pointer for `rational_reconstruction`, which then puts √(M/2) in
  // its place.
  std::optional<Integer> numerator_bound = {}, denominator_bound = {};
};
struct Isqrt {
  Integer n;
};
struct PerfectPower {
  Integer n;
};
struct Jacobi {
  Integer a, n;
};
struct Kronecker {
  Integer a, n;
};
struct PrimesUpTo {
  uint64_t n = 0;
};
struct Algebraic {  // always refused
};

}  // namespace request

struct NumberTheoryRequest {
  // `std::visit` in `execute_number_theory` needs an `answer` overload for each alternative, so a
  // new kind doesn't compile until it has one.
  std::variant<request::Gcd, request::Lcm, request::ExtendedGcd, request::Primality, request::Factor,
               request::ModInverse, request::ModPow, request::BatchModInverse, request::LinearCongruence,
               request::ChineseRemainder, request::RationalReconstruction, request::Isqrt, request::PerfectPower,
               request::Jacobi, request::Kronecker, request::PrimesUpTo, request::Algebraic>
      value;
};

}  // namespace morvex_engine::number_theory
