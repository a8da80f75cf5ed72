// Whether a number is prime, with the evidence, and the list of primes up to a bound.
//
// Up to 64 bits every answer is proven. A wider number is proven composite, or is never more than a probable prime.
#pragma once

#include <cstdint>
#include <optional>
#include <variant>
#include <vector>

#include "morvex-engine/src/domains/number_theory/names.hpp"
#include "morvex-engine/src/step_meter.hpp"

namespace morvex_engine::number_theory {

namespace certificate {

struct TrialDivision {
  uint64_t bound = 0;  // every possible divisor up to it was tried
  bool operator==(const TrialDivision&) const = default;
};
struct DeterministicMillerRabin {
  std::vector<uint32_t> bases;
  uint32_t bits = 0;  // no composite of this width passes them all
  bool operator==(const DeterministicMillerRabin&) const = default;
};
struct SmallPrime {  // 2 or 3
  bool operator==(const SmallPrime&) const = default;
};

}  // namespace certificate

using PrimeCertificate =
    std::variant<certificate::TrialDivision, certificate::DeterministicMillerRabin, certificate::SmallPrime>;

namespace witness {

struct NotAboveOne {
  bool operator==(const NotAboveOne&) const = default;
};
struct Even {
  bool operator==(const Even&) const = default;
};
struct Divisor {
  Integer divisor;  // neither 1 nor the number itself
  bool operator==(const Divisor&) const = default;
};
struct MillerRabinBase {
  uint32_t base = 0;
  bool operator==(const MillerRabinBase&) const = default;
};

}  // namespace witness

using CompositeWitness = std::variant<witness::NotAboveOne, witness::Even, witness::Divisor, witness::MillerRabinBase>;

struct ProbablePrime {
  std::vector<uint32_t> bases;  // those that were passed, in order
  uint32_t rounds = 0;          // their number
  bool operator==(const ProbablePrime&) const = default;
};

// The alternatives of an outcome, by their index. 0, 1 and negative numbers count as `Composite`.
enum class PrimalityVerdict : uint8_t { Prime, Composite, ProbablePrime, Inconclusive };

struct PrimalityOutcome {
  std::variant<PrimeCertificate, CompositeWitness, ProbablePrime, std::monostate> value;

  PrimalityVerdict verdict() const { return static_cast<PrimalityVerdict>(value.index()); }
  bool operator==(const PrimalityOutcome&) const = default;
};

// `rounds` is the number of bases for a number of more than 64 bits: at most twelve, and all of them when it is absent.
// `Inconclusive` when it is 0 and no prime below 100 divides, and when the steps are gone.
PrimalityOutcome primality_test(const Integer& n, std::optional<uint32_t> rounds = {}, StepMeter meter = {});

// Relies on n <= max_sieve_bound (sieve.hpp).
std::vector<Integer> primes_up_to(uint64_t n);

}  // namespace morvex_engine::number_theory
