// The prime factors of an integer, as far as the caller's limits allow. Every prime carries its evidence, and what
// could not be split is handed back, never dropped. The same options always find the same factors.
#pragma once

#include <cstdint>
#include <optional>
#include <variant>
#include <vector>

#include "morvex-engine/src/domains/number_theory/primes.hpp"

namespace morvex_engine::number_theory {

// Every method is off until it is set, and no number is small enough until `max_bits` is.
struct FactorOptions {
  std::optional<uint64_t> seed = {};    // of every pseudo-random choice; 1 when absent
  std::optional<uint64_t> budget = {};  // of attempts to split; what is left of it also bounds the rounds of one
  uint32_t max_bits = 0;                // a longer number isn't looked at
  bool trial = false;
  uint64_t trial_limit = 0;  // the largest odd trial divisor
  bool rho = false;
  bool p_minus_1 = false;
  bool ecm = false;  // elliptic curves, stage one
  bool qs = false;   // Fermat's method, then Dixon's
  uint32_t b1 = 0;   // the bound of p − 1 and of the curves
  uint32_t curves = 0;
  bool operator==(const FactorOptions&) const = default;
};

using FactorStatus = std::variant<PrimeCertificate, ProbablePrime>;  // proven or probable

struct FactorComponent {
  FactorStatus status;
  Integer prime;
  uint32_t multiplicity = 0;

  bool proven() const { return std::holds_alternative<PrimeCertificate>(status); }
  bool operator==(const FactorComponent&) const = default;
};

enum class ResidualKind : uint8_t { None, Composite, Undecided };

// The number is always unit · Π prime^multiplicity · residual.
struct Factorization {
  std::vector<FactorComponent> components = {};  // ascending, each prime once
  Integer unit = 1;
  Integer residual = 1;
  bool too_large = false;                           // longer than `max_bits`
  bool budget_exhausted = false;                    // the attempts or the steps ran out
  ResidualKind residual_kind = ResidualKind::None;  // means nothing under `too_large`, where it is `Composite`
  bool operator==(const Factorization&) const = default;
};

// Refuses 0, and a `b1` that is too large to sieve. When the steps are gone, all the rest is in the residual.
Result<Factorization> factor_integer(const Integer& n, const FactorOptions& options, StepMeter meter = {});

}  // namespace morvex_engine::number_theory
