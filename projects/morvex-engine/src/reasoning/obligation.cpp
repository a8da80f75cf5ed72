/*
 * Turns domain requests into the keys under which the claim graph files their answers, and ties
 * plans to the requests they were made for. A binding holds a fingerprint: calculus and polynomial
 * requests are fingerprinted from their own content, those of other domains from their obligation.
 * Before a plan runs, verify_plan_binding works out the binding anew with plan_binding_for_request
 * and compares the two, so both sides depend on the same calculation. The queue gives up its front
 * plan before that check, so a plan that fails it is gone as well.
 */
#include "morvex-engine/src/reasoning/obligation.hpp"

#include "base/src/hash.hpp"
#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/calculus/identity.hpp"
#include "morvex-engine/src/domains/polynomial/cache_key.hpp"
#include "morvex-engine/src/reasoning/mgraph/claim.hpp"
#include "morvex-engine/src/reasoning/plan_exec.hpp"
#include "morvex-engine/src/reasoning/state.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

using calculus::CalculusRequest;
using polynomial::PolynomialRequest;

// A kind of request that has no relation gets None. The inner call is qualified because this
// function hides the outer one of the same name from ordinary lookup.
PredicateId predicate_of(const CalculusRequest& request) {
  const auto relation = relation_of(request.kind());
  return relation ? morvex_engine::predicate_of(*relation) : PredicateId::None;
}

std::optional<uint64_t> fingerprint_of(Session& session, const PolynomialRequest& request) {
  const DomainState& domains = session.domains();
  const auto key = cache_key_for_request(request, domains.rings, domains.polynomials);
  return key ? std::optional(request_fingerprint(*key)) : std::nullopt;
}

std::optional<ProofObligation> calculus_obligation(const CalculusRequest& request) {
  const auto subject = request.subject();
  if (!subject) return std::nullopt;
  constexpr auto sort = ArgumentSort::Calculus;
  const auto& [term, variable] = *subject;
  // Term, variable and identity have to come in the order that RelationKey::of uses for calculus
  // claims, or a search wouldn't find the claim that answers the request.
  return ProofObligation{{{term.value, sort}, {variable.value, sort}, {calculus_request_identity(request), sort}},
                         predicate_of(request)};
}

ProofObligation polynomial_obligation(Session& session, const PolynomialRequest& request) {
  if (const auto fingerprint = fingerprint_of(session, request)) {
    return {{{*fingerprint, ArgumentSort::Polynomial}}, PredicateId::Rewrite};
  }
  // Without a fingerprint the obligation lists references to the request's objects instead. It is
  // still an obligation, though plan_binding_for_request gives no binding for such a request.
  return {object_refs_for(session.domains().polynomials, refs_from_request(request)), PredicateId::Rewrite};
}

std::optional<PlanBinding> bind_calculus(const CalculusRequest& request) {
  const auto subject = request.subject();
  if (!subject) return std::nullopt;
  constexpr uint64_t start = 0xec5a496de8f97823;
  uint64_t fingerprint = fnv_mix(fnv_mix(start, subject->first.value), subject->second.value);
  // The shift by 2 keeps a missing order, mixed in as 1, apart from order 0, mixed in as 2. A
  // third derivative mixes in 5. The predicate isn't part of this fingerprint, as the binding
  // holds it alongside.
  if (const auto* derivative = std::get_if<calculus::request::Derivative>(&request.value)) {
    fingerprint = fnv_mix(fingerprint, derivative->order ? uint64_t{*derivative->order} + 2 : 1);
  }
  return PlanBinding{ArgumentSort::Calculus, predicate_of(request), fingerprint};
}

// Stands in for a fingerprint of the request where its domain has none. Each argument's sort is
// mixed in before its value, so that equal numbers of different sorts count as different input. An
// obligation without arguments couldn't tell requests apart and gets no binding.
std::optional<PlanBinding> bind_obligation(const ProofObligation& obligation) {
  if (obligation.arguments.empty()) return std::nullopt;
  constexpr uint64_t start = 0x30baa3a4ddb07acb;
  uint64_t fingerprint = fnv_mix(fnv_mix(start, static_cast<uint64_t>(obligation.predicate)), obligation.scope.value);
  for (const ClaimArgument& argument : obligation.arguments) {
    fingerprint = fnv_mix(fnv_mix(fingerprint, static_cast<uint64_t>(argument.sort)), argument.value);
  }
  return PlanBinding{obligation.arguments.front().sort, obligation.predicate, fingerprint};
}

}  // namespace

std::optional<ProofObligation> obligation_from_domain_request(Session& session, const DomainRequest& request) {
  switch (request.domain()) {
    case Domain::Calculus:
      return calculus_obligation(*std::get<std::shared_ptr<const CalculusRequest>>(request.value));
    case Domain::Polynomial:
      return polynomial_obligation(session, *std::get<std::shared_ptr<const PolynomialRequest>>(request.value));
    default:
      return std::nullopt;
  }
}

std::optional<PlanBinding> plan_binding_for_request(Session& session, const DomainRequest& request,
                                                    const ProofObligation& obligation) {
  switch (request.domain()) {
    case Domain::Calculus:
      return bind_calculus(*std::get<std::shared_ptr<const CalculusRequest>>(request.value));
    case Domain::Polynomial: {
      const auto& asked = *std::get<std::shared_ptr<const PolynomialRequest>>(request.value);
      const auto fingerprint = fingerprint_of(session, asked);
      // There is no falling back on the obligation here, so a plan that carries a binding is
      // refused for such a request.
      if (!fingerprint) return std::nullopt;
      return PlanBinding{ArgumentSort::Polynomial, PredicateId::Rewrite, *fingerprint};
    }
    default:
      return bind_obligation(obligation);
  }
}

Result<void> verify_plan_binding(Session& session, const std::optional<PlanBinding>& binding,
                                 const ProofObligation& obligation, const DomainRequest& request) {
  const auto mismatch = [](std::string_view what) {
    return stage_failure("pending_plans", "plan_binding_mismatch").detail("detail", what);
  };
  if (!binding) return {};
  // This needs no fingerprint and so comes before the comparison that does.
  if (obligation.predicate != binding->predicate) return mismatch("obligation_predicate");
  const auto expected = plan_binding_for_request(session, request, obligation);
  if (!expected) return mismatch("request_unfingerprintable");
  // Sort, predicate and fingerprint all have to agree. A binding made for a second derivative
  // doesn't fit a request for the third of the same term: 4 was mixed in then, and 5 is now.
  if (expected != binding) return mismatch("request_fingerprint");
  return {};
}

Result<std::optional<Answered>> run_next_queued_plan(Session& session, const DomainRequest& request) {
  std::vector<QueuedPlan>& plans = session.domains().plans;
  if (plans.empty()) return std::nullopt;
  // The plan is moved into a local because erase shifts the others forward, and further questions
  // may change the vector during the run. Its steps are only a span, so their storage has to
  // outlast the run.
  const QueuedPlan plan = std::move(plans.front());
  plans.erase(plans.begin());
  return TRY(execute_queued_plan(session, plan, request));
}

}  // namespace morvex_engine
