/*
 * Gives names to guarantees and calculus relations, maps calculus questions to relations and
 * predicates, and folds the evidence of a claim into one fingerprint. The fingerprint starts from
 * the claim's origin; the visitor then mixes in a constant for the type of certificate and the
 * certificate's fields. The claim's label, proposition, scope and own guarantee don't enter, so
 * claims that differ only in those share a fingerprint.
 */
#include "morvex-engine/src/reasoning/mgraph/claim.hpp"

#include <array>
#include <initializer_list>

#include "base/src/hash.hpp"

namespace morvex_engine {
namespace {

struct WitnessHash {
  uint64_t hash;

  // Starts from `hash` each time and leaves it unchanged. The numbers go in one after another, so
  // their order is part of the fingerprint.
  uint64_t add(std::initializer_list<uint64_t> numbers) const {
    uint64_t sum = hash;
    for (uint64_t number : numbers) sum = fnv_mix(sum, number);
    return sum;
  }

  uint64_t operator()(const evidence::ExactPolynomial& certificate) const {
    // Here the sum starts from the operation's name, and the seed is mixed in as a number, so the
    // origin still counts.
    uint64_t sum = fnv_mix(fnv1a(as_str(certificate.proven.operation)), add({0x8c18e40da882a5e7}));
    sum = fnv_mix(sum, certificate.proven.request);
    for (uint64_t operand : certificate.operands) sum = fnv_mix(sum, operand);
    // Missing work goes in as 0xffffffff, which keeps it apart from a basis that took 0 steps.
    return fnv_mix(sum, certificate.work.value_or(0xffffffff));
  }
  uint64_t operator()(const evidence::Rejected& certificate) const {
    // Enumerators go in one higher, so ProvenExact counts as 1 and not as 0.
    return add({0xd182d068c109b1a7, static_cast<uint64_t>(certificate.guarantee) + 1});
  }
  uint64_t operator()(const evidence::Placeholder&) const { return add({0xf9e6e6ef197c2b25}); }
  uint64_t operator()(const evidence::CalculusReplay& certificate) const {
    // The names are bound by position and must follow the order of the fields in CalculusRelation.
    const auto& [relation, term, variable, identity, result] = certificate.proven;
    return add(
        {0x4ad59351b842aac1, static_cast<uint64_t>(relation) + 1, term.value, variable.value, identity, result.value});
  }
  uint64_t operator()(const evidence::StructuralEquality& certificate) const {
    return add({0xf88cffedabc37f9a, certificate.proven.lhs.value, certificate.proven.rhs.value});
  }
  uint64_t operator()(const evidence::ModularCongruence& certificate) const {
    return add({0xc37c5e7f0cc3039a, certificate.proven.modulus, certificate.proven.a, certificate.proven.b});
  }
  uint64_t operator()(const evidence::CongruentApplications& certificate) const {
    // The fields are those of a structural equality, but the constant differs: one equation shown
    // in two ways has two kinds of evidence.
    return add({0x1ceec1806d76b73a, certificate.proven.lhs.value, certificate.proven.rhs.value});
  }
  uint64_t operator()(const evidence::TypedRewrite& certificate) const {
    return add({0xb3a346fde0e6d222, certificate.rule, certificate.proven.lhs.value, certificate.proven.rhs.value});
  }
};

}  // namespace

std::string_view as_str(Guarantee guarantee) {
  // Indexed by the enumerator without a check, so the names must keep the order of the enum and
  // grow with it.
  static constexpr std::array<std::string_view, 9> names{"ProvenExact", "ConditionalExact", "CertifiedApproximation",
                                                         "Probable",    "Partial",          "LowerBound",
                                                         "UpperBound",  "Candidate",        "Unknown"};
  return names[static_cast<size_t>(guarantee)];
}

std::string_view as_str(CalculusRelationKind relation) {
  static constexpr std::array<std::string_view, 3> names{"DerivativeOf", "IntegralOf", "SeriesExpansion"};
  return names[static_cast<size_t>(relation)];
}

std::optional<CalculusRelationKind> relation_of(calculus::CalculusKind question) {
  switch (question) {
    case calculus::CalculusKind::Derivative:
      return CalculusRelationKind::DerivativeOf;
    case calculus::CalculusKind::Integral:
    // Both kinds of integral share a relation; the identity in the claim is that of the request
    // itself.
    case calculus::CalculusKind::DefiniteIntegral:
      return CalculusRelationKind::IntegralOf;
    case calculus::CalculusKind::Taylor:
    case calculus::CalculusKind::Laurent:
    case calculus::CalculusKind::Asymptotic:
      return CalculusRelationKind::SeriesExpansion;
    default:
      // `verify_calculus` refuses a question that ends up here, so its answer never becomes a
      // calculus claim.
      return std::nullopt;
  }
}

PredicateId predicate_of(CalculusRelationKind relation) {
  // Follows the order of CalculusRelationKind; a swap would file claims under the wrong predicate.
  static constexpr std::array predicates{PredicateId::DerivativeOf, PredicateId::IntegralOf,
                                         PredicateId::SeriesExpansion};
  return predicates[static_cast<size_t>(relation)];
}

WitnessRef witness_ref_from_evidence(const VerifiedClaim& claim) {
  // The origin goes into the seed, so equal certificates from different origins start from
  // different sums, 10 being mixed in for polynomials and 11 for calculus.
  return {std::visit(WitnessHash{fnv_mix(0xd2a5bc1a622b5366, claim.origin)}, claim.certificate)};
}

}  // namespace morvex_engine
