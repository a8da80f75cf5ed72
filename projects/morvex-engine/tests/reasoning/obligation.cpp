/*
 * Checks how a request is tied to the plan that was made for it. The first two tests compute
 * bindings, made of an argument sort, a predicate and a fingerprint: calculus requests get theirs
 * from their own content, a solve request from its obligation. The last test hands such a binding
 * to verify_plan_binding with altered obligations and requests, and expects the first mismatch to
 * be named.
 */
#include "morvex-engine/src/reasoning/obligation.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/domains/calculus/request.hpp"
#include "morvex-engine/src/domains/solve/request.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

using namespace calculus::request;
using calculus::CalculusRequest;

constexpr TermId term(3);
constexpr SymbolId variable(4);

DomainRequest ask(CalculusRequest request) { return {std::make_shared<const CalculusRequest>(std::move(request))}; }

TEST(PlanBinding, fingerprints_of_calculus_requests) {
  Session session;
  using enum PredicateId;
  // An order of 2 changes the fingerprint of a derivative. The integrals and the series share one
  // fingerprint, so only the predicate tells a series from an integral.
  const std::tuple<CalculusRequest, PredicateId, uint64_t> rows[] = {
      {{Derivative{term, variable, {}}, {}}, DerivativeOf, 0x98e0318e08be8bb7},
      {{Derivative{term, variable, 2}, {}}, DerivativeOf, 0x98e02c8e08be8338},
      {{Integral{term, variable}, {}}, IntegralOf, 0x4aaace2275b8a3ec},
      {{DefiniteIntegral{term, variable, term, term}, {}}, IntegralOf, 0x4aaace2275b8a3ec},
      {{Taylor{term, variable, term, 9}, {}}, SeriesExpansion, 0x4aaace2275b8a3ec},
  };
  for (const auto& [request, predicate, fingerprint] : rows) {
    EXPECT_EQ(plan_binding_for_request(session, ask(request), {}),
              (PlanBinding{ArgumentSort::Calculus, predicate, fingerprint}));
  }
  EXPECT_FALSE(plan_binding_for_request(session, ask({Limit{term, variable, {}}, {}}), {}));
}

TEST(PlanBinding, other_requests_are_bound_by_their_obligation) {
  Session session;
  const DomainRequest solve{std::make_shared<const solve::SolveRequest>()};
  EXPECT_FALSE(plan_binding_for_request(session, solve, {}));
  const ProofObligation obligation{{{5, ArgumentSort::Residue}, {6, ArgumentSort::Term}}, PredicateId::Congruence};
  const auto binding = plan_binding_for_request(session, solve, obligation);
  constexpr uint64_t prime = 0x100000001b3;
  // Each part is mixed in by xor and then multiplied, wrapping at 64 bits, so the order of the
  // parts matters. The argument ids 5 and 6 come fourth and last.
  uint64_t hash = 0x30baa3a4ddb07acb;
  for (uint64_t part : {2, 0, 2, 5, 3, 6}) hash = (hash ^ part) * prime;
  // The sort is that of the first argument of the obligation.
  EXPECT_EQ(binding, (PlanBinding{ArgumentSort::Residue, PredicateId::Congruence, hash}));
}

TEST(PlanBinding, a_plan_runs_only_for_its_request) {
  Session session;
  const DomainRequest derivative = ask({Derivative{term, variable, {}}, {}});
  const ProofObligation obligation = obligation_from_domain_request(session, derivative).value();
  const auto binding = plan_binding_for_request(session, derivative, obligation);
  ProofObligation changed = obligation;
  changed.predicate = PredicateId::IntegralOf;

  // Without a binding even the changed obligation passes. With one, the predicate and the
  // fingerprint must both agree, and a derivative with order 1 written out does not match one
  // whose order is left empty.
  const std::tuple<std::optional<PlanBinding>, ProofObligation, DomainRequest, const char*> rows[] = {
      {binding, obligation, derivative, ""},
      {std::nullopt, changed, derivative, ""},
      {binding, changed, derivative, "obligation_predicate"},
      {binding, obligation, ask({Limit{term, variable, {}}, {}}), "request_unfingerprintable"},
      {binding, obligation, ask({Derivative{term, variable, 1}, {}}), "request_fingerprint"},
      {binding, obligation, ask({Integral{term, variable}, {}}), "request_fingerprint"},
  };
  for (const auto& [bound, asked, request, why] : rows) {
    const auto outcome = verify_plan_binding(session, bound, asked, request);
    EXPECT_EQ(outcome ? "" : outcome.error().to_string(),
              *why ? "MORVEX_UNSUPPORTED_OPERATION details={detail=" + std::string(why) +
                         ", domain=pending_plans, reason=plan_binding_mismatch}"
                   : "");
  }
}

}  // namespace
}  // namespace morvex_engine
