/*
 * Decides which answers become claims. A calculus answer is compared with what the provider gave
 * earlier or gives now, and a match becomes a claim directly. A polynomial answer gets its
 * guarantee from its value, after a second check if it is a proven Groebner basis, and then passes
 * through `verify_in`, which tests the guarantee, the match of certificate and proposition, and
 * the evidence, in that order. `commit_polynomial` stores the outcome whether or not it was
 * admitted, but commits a claim only if it was, and stores nothing after a passing failure.
 */
#include "morvex-engine/src/reasoning/mgraph/admission.hpp"

#include "morvex-engine/src/domains/calculus/identity.hpp"
#include "morvex-engine/src/domains/calculus/value.hpp"
#include "morvex-engine/src/domains/polynomial/groebner/verify.hpp"
#include "morvex-engine/src/domains/polynomial/provider.hpp"
#include "morvex-engine/src/reasoning/egraph/congruence.hpp"
#include "morvex-engine/src/reasoning/providers.hpp"
#include "morvex-engine/src/reasoning/state.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

using enum AdmissionRejectReason;
using namespace polynomial;
using calculus::CalculusRequest;

std::unexpected<Rejection> reject(AdmissionRejectReason reason, Guarantee guarantee) {
  return std::unexpected(Rejection{reason, guarantee});
}

// Keeps the diagnostic only if the failure is a passing one; `commit_polynomial` takes its
// presence as the sign to store nothing. Of a lasting failure just the reason and the guarantee
// remain.
std::unexpected<Rejection> reject_for(const Diagnostic& failure, AdmissionRejectReason reason, Guarantee guarantee) {
  return std::unexpected(
      Rejection{reason, guarantee, is_passing_failure(failure) ? std::optional(failure) : std::nullopt});
}

// A probable result is worth nothing, but a caller who asks for one asks for more than a candidate.
int rank(Guarantee guarantee) {
  // Only the order of the numbers counts. Lower and upper bounds share 4, so either meets a demand
  // for the other, and 2 is left free for `required_rank`.
  switch (guarantee) {
    case Guarantee::ProvenExact:
      return 7;
    case Guarantee::ConditionalExact:
      return 6;
    case Guarantee::CertifiedApproximation:
      return 5;
    case Guarantee::LowerBound:
    case Guarantee::UpperBound:
      return 4;
    case Guarantee::Partial:
      return 3;
    case Guarantee::Candidate:
      return 1;
    case Guarantee::Probable:
    case Guarantee::Unknown:
      return 0;
  }
  return 0;
}
// No guarantee has rank 2. A policy that requires Probable therefore admits Partial, with 3, and
// turns away Candidate, with 1. With Probable's own rank, 0, even Unknown would be strong enough.
int required_rank(Guarantee guarantee) { return guarantee == Guarantee::Probable ? 2 : rank(guarantee); }

// The reason follows from what the evidence came to, not from what the policy asked for. Each
// Partial result gets GroebnerIncomplete, a division with a remainder or a modular image too.
AdmissionRejectReason too_weak(Guarantee guarantee) {
  if (guarantee == Guarantee::Partial) return GroebnerIncomplete;
  if (guarantee == Guarantee::Unknown) return AdmissionRejectReason::Placeholder;
  return InsufficientGuarantee;
}

struct GuaranteeOf {
  static Guarantee proven_if(bool proven) { return proven ? Guarantee::ProvenExact : Guarantee::Partial; }

  Guarantee operator()(const CanonicalPolynomial&) const { return Guarantee::ProvenExact; }
  // Proven only when the division comes out even: x^2 - 1 by x - 1 leaves no terms and is
  // ProvenExact, while x^2 by x - 1 leaves 1 and is Partial.
  Guarantee operator()(const UnivariateDivisionValue& value) const { return proven_if(value.remainder.terms.empty()); }
  Guarantee operator()(const PolynomialFactorization& value) const {
    // Has to come before `proven_if`, which would turn Probable into Partial. That has rank 3 and
    // can meet a weaker policy, whereas `verify_in` refuses Probable under each policy.
    if (value.completeness() == PolynomialFactorizationCompleteness::Probable) return Guarantee::Probable;
    return proven_if(value.completeness() == PolynomialFactorizationCompleteness::Complete);
  }
  Guarantee operator()(const GroebnerBasisValue& value) const { return proven_if(value.is_proven()); }
  Guarantee operator()(const ModularImage&) const { return Guarantee::Partial; }
  Guarantee operator()(const polynomial::Placeholder&) const { return Guarantee::Unknown; }
};

// Whether evidence that needs a look at terms gets it and passes.
struct Holds {
  const EvidenceContext& context;

  // True means here that there are no terms to look at, not that the claim is admitted. By this
  // point `certificate_replays_proposition` has turned away Rejected, and Placeholder too unless
  // the policy allows it.
  bool operator()(const evidence::ExactPolynomial&) const { return true; }
  bool operator()(const evidence::Rejected&) const { return true; }
  bool operator()(const evidence::Placeholder&) const { return true; }
  // Terms alone can't confirm a replay or a modular congruence, so `verify_in` refuses both.
  // Calculus claims are built by `verify_calculus`, which doesn't come through here.
  bool operator()(const evidence::CalculusReplay&) const { return false; }
  bool operator()(const evidence::ModularCongruence&) const { return false; }
  bool operator()(const evidence::StructuralEquality& certificate) const {
    const auto [lhs, rhs] = certificate.proven;
    return context.terms && context.terms->structural_eq(lhs, rhs);
  }
  bool operator()(const evidence::CongruentApplications& certificate) const {
    const auto [lhs, rhs] = certificate.proven;
    return context.terms && context.equalities && applications_congruent(*context.terms, *context.equalities, lhs, rhs);
  }
  bool operator()(const evidence::TypedRewrite& certificate) const {
    const auto [lhs, rhs] = certificate.proven;
    return context.terms && typed_rewrite_holds(*context.terms, context.rules, certificate.rule, lhs, rhs);
  }
};

// Whether the session still has this answer from a run of the provider. The note is used up.
bool take_noted_answer(Session& session, uint64_t identity, TermId result) {
  auto& answers = session.domains().calculus_answers;
  const auto noted = answers.find(identity);
  // The note is erased only on a match. A different result leaves it in place for a later call,
  // and a second question about the same answer has to go to the provider.
  if (noted == answers.end() || !session.terms.structural_eq(noted->second, result)) return false;
  answers.erase(noted);
  return true;
}

bool provider_answers(Session& session, const std::shared_ptr<const CalculusRequest>& request, TermId result) {
  using Answer = std::shared_ptr<const calculus::CalculusResult<calculus::CalculusValue>>;
  const Answer answer = std::get<Answer>(call_domain_provider(session, {request}).value);
  const TermId* term = std::get_if<TermId>(&answer->value.value);
  // The answer must hold without conditions and be a single term. The comparison is of structure,
  // so a result that is equal in value but built differently doesn't count.
  return answer->is_unconditional() && term && session.terms.structural_eq(*term, result);
}

}  // namespace

Admission verify_calculus(Session& session, const std::shared_ptr<const CalculusRequest>& request,
                          CalculusRelationKind relation, TermId result) {
  const auto subject = request->subject();
  if (!subject) return reject(MalformedRelation, Guarantee::Unknown);
  // Questions such as limits have no relation, and an empty optional equals no relation, so they
  // are refused here as well.
  if (relation != relation_of(request->kind())) return reject(EvidenceMismatch, Guarantee::Unknown);
  const uint64_t identity = calculus_request_identity(*request);
  // The provider runs only if the noted answer is missing or different, which saves doing the
  // calculus twice.
  if (!take_noted_answer(session, identity, result) && !provider_answers(session, request, result)) {
    return reject(NotExact, Guarantee::Unknown);
  }
  // Claim and certificate get the same relation, so they agree by construction.
  const proposition::CalculusRelation proven{relation, subject->first, subject->second, identity, result};
  return VerifiedClaim{
      .label = "calculus:" + std::string(as_str(relation)) + ":" + std::to_string(identity) + ":" + to_string(result),
      .proposition = proven,
      .certificate = evidence::CalculusReplay{proven},
      .origin = VerifiedClaim::from_calculus,
      .guarantee = Guarantee::ProvenExact,
  };
}

Admission verify_polynomial(const PolynomialCacheKey& key, const PolynomialResult& result, AdmissionPolicy policy,
                            const RingTable* rings, StepMeter meter) {
  if (!result) return reject_for(result.error(), NotExact, Guarantee::Unknown);
  // The basis's own word that it is proven isn't enough; it is verified again from the basis and
  // the rings.
  if (const auto* basis = std::get_if<GroebnerBasisValue>(&result->value); basis && basis->is_proven()) {
    if (!rings) return reject(EvidenceMismatch, Guarantee::Partial);
    const auto second_look = verify_groebner_basis(basis->basis, *rings, meter);
    // A check that couldn't finish is kept apart from one that finished and didn't pass. Only the
    // first can carry a passing failure, after which the request may be tried again.
    if (!second_look) return reject_for(second_look.error(), EvidenceMismatch, Guarantee::Partial);
    if (!second_look->passed) return reject(EvidenceMismatch, Guarantee::Partial);
  }
  const Guarantee guarantee = std::visit(GuaranteeOf{}, result->value);
  const proposition::Rewrite proven{key.operation, request_fingerprint(key)};
  // Rejected names no proposition, so `verify_in` refuses the claim even under a policy that is
  // content with Partial. Only ProvenExact swaps in a certificate that can match.
  VerifiedClaim claim{.label = "rejected:" + std::string(as_str(guarantee)),
                      .proposition = proven,
                      .certificate = evidence::Rejected{guarantee},
                      .origin = VerifiedClaim::from_polynomials,
                      .guarantee = guarantee};
  if (guarantee == Guarantee::ProvenExact) {
    ExactWitness witness = witness_from_exact(key, *result);
    claim.label = std::string(as_str(key.operation)) + ":" + witness.text;
    claim.certificate = evidence::ExactPolynomial{std::move(witness.operands), witness.work, proven};
  }
  // An empty context will do, because the certificates made here need no terms.
  return verify_in(std::move(claim), policy, {});
}

Admission verify_in(VerifiedClaim claim, AdmissionPolicy policy, const EvidenceContext& context) {
  const Guarantee guarantee = claim.guarantee;
  if (guarantee == Guarantee::Probable) return reject(ProbableResult, guarantee);
  // Tested before the certificate, so that a weak result is reported as weak and not as a mismatch
  // of evidence.
  if (rank(guarantee) < required_rank(policy.required)) return reject(too_weak(guarantee), guarantee);
  if (!certificate_replays_proposition(claim, policy.allow_placeholder)) return reject(EvidenceMismatch, guarantee);
  if (!std::visit(Holds{context}, claim.certificate)) return reject(NotExact, guarantee);
  return claim;
}

bool certificate_replays_proposition(const VerifiedClaim& claim, bool allow_placeholder) {
  return std::visit(
      [&]<class Certificate>(const Certificate& certificate) {
        // Chosen at compile time for each type of certificate. Wrapping `proven` in a Proposition
        // makes the comparison cover the kind as well as the fields, so an equality never matches
        // a congruence.
        if constexpr (requires { certificate.proven; }) {
          return claim.proposition == Proposition(certificate.proven);
        } else {
          return allow_placeholder && std::is_same_v<Certificate, evidence::Placeholder>;
        }
      },
      claim.certificate);
}

Result<void> commit_polynomial(SemanticCore& core, const PolynomialCacheKey& key,
                               std::shared_ptr<const PolynomialResult> result, const RingTable& rings,
                               AdmissionPolicy policy, StepMeter meter) {
  Admission admission = verify_polynomial(key, *result, policy, &rings, meter);
  // Returns before anything is inserted, so the next request of this kind is computed afresh.
  if (!admission && admission.error().passing_failure) return *admission.error().passing_failure;
  std::optional<ExactWitness> witness;
  // Read before the pointer is moved into the entry below. An admitted result holds a value, so
  // the second dereference is valid.
  if (admission) witness = witness_from_exact(key, **result);
  // Refused outcomes are stored too, without a witness, so that later lookups find them.
  core.polynomials.insert({key, std::move(result), std::move(witness)});
  if (admission) core.commit(*std::move(admission));
  return {};
}

}  // namespace morvex_engine
