// VerifiedClaim: what the session holds to be true about a question to a domain, and the evidence for it.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "morvex-engine/src/domains/calculus/request.hpp"
#include "morvex-engine/src/domains/claim_refs.hpp"
#include "morvex-engine/src/domains/polynomial/cache_key.hpp"
#include "morvex-engine/src/names.hpp"

namespace morvex_engine {

enum class Guarantee : uint8_t {
  ProvenExact,
  ConditionalExact,
  CertifiedApproximation,
  Probable,
  Partial,
  LowerBound,
  UpperBound,
  Candidate,
  Unknown,
};
std::string_view as_str(Guarantee guarantee);  // "ProvenExact"

enum class CalculusRelationKind : uint8_t { DerivativeOf, IntegralOf, SeriesExpansion };
std::string_view as_str(CalculusRelationKind relation);  // "DerivativeOf"
// The relation between a question and its answer. Limits, residues and the like have none.
std::optional<CalculusRelationKind> relation_of(calculus::CalculusKind question);
PredicateId predicate_of(CalculusRelationKind relation);

// What is claimed.
namespace proposition {

struct Rewrite {  // a polynomial request has an outcome, which the store of outcomes holds
  polynomial::PolynomialCacheOperation operation;
  uint64_t request;  // its fingerprint
  bool operator==(const Rewrite&) const = default;
};
struct Congruence {
  uint64_t modulus, a, b;
  bool operator==(const Congruence&) const = default;
};
struct CalculusRelation {  // `result` is the derivative, integral or series that was asked for
  CalculusRelationKind relation;
  TermId term;
  SymbolId variable;
  uint64_t identity;  // of the calculus request
  TermId result;
  bool operator==(const CalculusRelation&) const = default;
};
struct Equality {
  TermId lhs, rhs;
  bool operator==(const Equality&) const = default;
};

}  // namespace proposition
using Proposition =
    std::variant<proposition::Rewrite, proposition::Congruence, proposition::CalculusRelation, proposition::Equality>;

// Why it is believed. Evidence repeats what it proves, so that it can be held against the proposition.
namespace evidence {

struct ExactPolynomial {
  std::vector<uint64_t> operands;  // their fingerprints
  std::optional<uint32_t> work;    // steps of a Groebner basis
  proposition::Rewrite proven;
  bool operator==(const ExactPolynomial&) const = default;
};
struct Rejected {
  Guarantee guarantee;
  bool operator==(const Rejected&) const = default;
};
struct Placeholder {
  bool operator==(const Placeholder&) const = default;
};
struct CalculusReplay {
  proposition::CalculusRelation proven;
  bool operator==(const CalculusReplay&) const = default;
};
struct StructuralEquality {
  proposition::Equality proven;
  bool operator==(const StructuralEquality&) const = default;
};
struct ModularCongruence {
  proposition::Congruence proven;
  bool operator==(const ModularCongruence&) const = default;
};
struct CongruentApplications {
  proposition::Equality proven;
  bool operator==(const CongruentApplications&) const = default;
};
struct TypedRewrite {
  uint32_t rule;
  proposition::Equality proven;
  bool operator==(const TypedRewrite&) const = default;
};

}  // namespace evidence
using EvidenceCertificate =
    std::variant<evidence::ExactPolynomial, evidence::Rejected, evidence::Placeholder, evidence::CalculusReplay,
                 evidence::StructuralEquality, evidence::ModularCongruence, evidence::CongruentApplications,
                 evidence::TypedRewrite>;

struct VerifiedClaim {
  static constexpr uint32_t from_polynomials = 10, from_calculus = 11;

  std::string label = {};
  Proposition proposition = {};
  EvidenceCertificate certificate = {};
  uint32_t origin = 0;
  std::optional<uint32_t> scope = {};  // none: it holds everywhere
  Guarantee guarantee = Guarantee::Unknown;
  bool operator==(const VerifiedClaim&) const = default;
};

// The fingerprint of a claim's evidence.
struct WitnessRef {
  uint64_t value = 0;
  bool operator==(const WitnessRef&) const = default;
};
WitnessRef witness_ref_from_evidence(const VerifiedClaim& claim);

}  // namespace morvex_engine
