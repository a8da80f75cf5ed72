/*
 * Answers a domain question from an accepted claim where one fits, and otherwise by queueing a
 * plan and running it. execute_domain_goal turns the request into an obligation and searches the
 * claims for it before it plans anything. domain_result_from_semantic_outcome then turns the
 * outcome into a result: a computed one is taken as it is, a known one is rebuilt from its claim,
 * and the rest become failures.
 */
#include "morvex-engine/src/reasoning/semantic_entry.hpp"

#include <algorithm>
#include <array>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/calculus/value.hpp"
#include "morvex-engine/src/reasoning/planner.hpp"
#include "morvex-engine/src/reasoning/state.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

// Indexed by the position of the payload in the request's variant, so the order must follow that
// of the alternatives. A new alternative needs a name at the same place and a larger array size.
constexpr std::array<std::string_view, 10> domain_names{
    "calculus", "numbertheory", "polynomial",    "group",        "field",
    "galois",   "graphtheory",  "linearalgebra", "optimization", "solve",
};

Diagnostic entry_failure(std::string_view reason) { return stage_failure("semantic_entry", reason); }

// Facts are found by a fingerprint, which two questions can be made to share.
bool is_about(const DomainState& domains, FactId fact, const DomainRequest& request) {
  if (const auto* asked = std::get_if<std::shared_ptr<const calculus::CalculusRequest>>(&request.value)) {
    const auto answered = domains.calculus_questions.find(fact.index);
    return answered != domains.calculus_questions.end() && *answered->second == **asked;
  }
  // Takes every request that isn't calculus for a polynomial one; std::get throws for another
  // domain. The entry is found by the fingerprint of the request's key, and then the whole key is
  // compared. A request without a key counts as not answered.
  const auto& asked = *std::get<std::shared_ptr<const polynomial::PolynomialRequest>>(request.value);
  const auto key = cache_key_for_request(asked, domains.rings, domains.polynomials);
  const auto* entry = key ? domains.claims.polynomials.get_by_request_fingerprint(request_fingerprint(*key)) : nullptr;
  return entry && entry->key == *key;
}

// The fact that answers the question. What calculus says depends on the session's definitions, so it counts only under
// those it was found under.
std::optional<FactId> known_answer(Session& session, const DomainRequest& request, const ProofObligation& obligation) {
  const auto definitions = session.definition_stamp();
  // Without a stamp no calculus fact can be tied to the present definitions, so the question is
  // computed again.
  if (request.domain() == Domain::Calculus && !definitions) return std::nullopt;
  const DomainState& domains = session.domains();
  const auto fact =
      domains.claims.find_accepted(obligation.scope, obligation.predicate, obligation.arguments, definitions);
  // A fact that turns out to be about another question is treated as unknown, which costs a
  // computation but doesn't give a wrong answer.
  return fact && is_about(domains, *fact, request) ? fact : std::nullopt;
}

Result<DomainResult> answer_from_fact(Session& session, FactId fact) {
  const auto failure = [&](std::string_view reason) { return entry_failure(reason).arg("relation", fact.index); };
  const SemanticCore& claims = session.domains().claims;
  const VerifiedClaim* claim = claims.claim(fact);
  if (!claim) return failure("relation_missing");
  if (const auto* rewrite = std::get_if<proposition::Rewrite>(&claim->proposition)) {
    // Uses the fingerprint kept in the claim, as the request isn't at hand here. known_answer has
    // already compared the entry's key with the request.
    const auto* entry = claims.polynomials.get_by_request_fingerprint(rewrite->request);
    if (!entry) return failure("polynomial_cache_miss");
    return DomainResult{entry->outcome};
  }
  if (const auto* relation = std::get_if<proposition::CalculusRelation>(&claim->proposition)) {
    using namespace calculus;
    return DomainResult{std::make_shared<const CalculusResult<CalculusValue>>(CalculusValue{relation->result})};
  }
  return failure("already_known_not_materialized");
}

}  // namespace

Result<SemanticOutcome> execute_domain_goal(Session& session, const DomainRequest& request) {
  // Tested before anything is queued, because call_domain_provider requires the slot to be filled.
  if (!(*session.domains().providers)[request.domain()]) return Inconclusive{domain_names[request.value.index()]};

  // Empty for a question that has no obligation. Such a question skips the search for a known fact
  // and is planned with an empty obligation.
  const std::optional<ProofObligation> asked = obligation_from_domain_request(session, request);
  if (asked) {
    if (asked->arguments.empty()) return NeedObject{"PolynomialRef"};
    if (const auto fact = known_answer(session, request, *asked)) return AlreadyKnown{*fact};
  }

  const auto steps = plan_domain(request);
  // Both present plans contain the step; the test guards against a plan without it, which would
  // yield no answer.
  if (std::ranges::find(steps, PlanStep::CallDomainProvider) == steps.end()) {
    return entry_failure("plan missing CallDomainProvider");
  }
  ProofObligation obligation = asked.value_or(ProofObligation{});
  // Must come before the push, which moves the obligation away.
  const auto binding = plan_binding_for_request(session, request, obligation);
  session.domains().plans.push_back({steps, std::move(obligation), binding});
  std::optional<Answered> answer = TRY(run_next_queued_plan(session, request));
  // A plan was queued just above, so an empty answer is a failure and not a normal outcome.
  if (!answer) return entry_failure("queued_plan_vanished");
  return *std::move(answer);
}

std::optional<FactId> fact_of(const SemanticOutcome& outcome) {
  if (const auto* known = std::get_if<AlreadyKnown>(&outcome)) return known->fact;
  const auto* answered = std::get_if<Answered>(&outcome);
  // An answer may come without a fact. The outcomes that are neither known nor answered have none.
  return answered ? answered->fact : std::nullopt;
}

Result<DomainResult> domain_result_from_semantic_outcome(Session& session, SemanticOutcome outcome) {
  if (auto* answered = std::get_if<Answered>(&outcome)) return std::move(answered->result);
  if (const auto* known = std::get_if<AlreadyKnown>(&outcome)) return answer_from_fact(session, known->fact);
  if (const auto* needed = std::get_if<NeedObject>(&outcome)) {
    return entry_failure("need_object").detail("object_kind", needed->object_kind);
  }
  if (const auto* needed = std::get_if<NeedConversion>(&outcome)) {
    return entry_failure("need_conversion").detail("source", needed->source).detail("target", needed->target);
  }
  Diagnostic failure = entry_failure("inconclusive");
  // Inconclusive is the one alternative left after the tests above. Another one added to
  // SemanticOutcome needs its own test before this line, or std::get throws.
  const std::string_view missing = std::get<Inconclusive>(outcome).missing;
  return missing.empty() ? failure : std::move(failure).detail("missing", missing);
}

}  // namespace morvex_engine
