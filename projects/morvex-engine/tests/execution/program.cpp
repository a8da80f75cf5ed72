/*
 * Follows requests through the chain from request to program to plan and checks that the three are
 * accepted only when they belong together. A program made without a session carries no payload,
 * which the chain refuses for every kind but plain terms; one prepared with a session passes.
 * Further tests show what the fingerprints tell apart and that domain requests are stored in the
 * session.
 */
#include "morvex-engine/src/execution/program.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/api/request/control_plan.hpp"
#include "morvex-engine/src/domains/calculus/request.hpp"
#include "morvex-engine/src/domains/solve/request.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

// The question holds its request through a shared pointer to const, so copies of the question
// share one request.
MorvexRequest derivative(TermId term) {
  return DomainQuestion{{std::make_shared<const calculus::CalculusRequest>(
      calculus::CalculusRequest{calculus::request::Derivative{term, SymbolId(0), {}}, {}})}};
}

// One request of each kind. The tests go by position: without_payload below has the same order,
// and the domain request has to stay at 3.
const MorvexRequest requests[] = {
    EvaluateTerm{TermId(5)},
    SessionCommand{command::ClearDefinition{SymbolId(3)}},
    ControlPlan{control::DynamicScope{EvaluateTerm{TermId(5)}}},
    derivative(TermId(5)),
};

std::string failure(const Result<void>& outcome) { return outcome ? "" : outcome.error().to_string(); }

// Builds the full text of the error. Empty parts are left out, and "program" shows only together
// with "request".
std::string mismatch(std::string reason, std::string expected = "", std::string request = "",
                     std::string program = "") {
  if (!expected.empty()) expected = ", expected=" + expected;
  if (!request.empty()) request = ", request=" + request + ", request_prog=" + program;
  // Keys stand in byte order.
  return "MORVEX_UNSUPPORTED_OPERATION details={component=ExecutionCompiler" + expected + ", reason=" + reason +
         request + "}";
}

TEST(RequestProgram, EveryKindPassesTheChainOnceItsPayloadIsThere) {
  const std::string without_payload[] = {"", mismatch("request_command_payload_missing"),
                                         mismatch("request_control_payload_missing"),
                                         mismatch("request_domain_payload_missing")};
  Session session;
  for (size_t kind = 0; kind < std::size(requests); ++kind) {
    const RequestProgram bare = canonicalize_request(requests[kind]);
    // The plan comes from the same program, so the missing payload is the only thing to complain
    // about. A term needs none and passes even so.
    EXPECT_EQ(failure(verify_request_plan_chain(requests[kind], bare, plan_from_request(bare))), without_payload[kind]);
    const RequestProgram program = prepare_request_program(session, requests[kind]);
    const RequestPlan plan = plan_from_request(program);
    EXPECT_EQ(failure(verify_request_plan_chain(requests[kind], program, plan)), "");
    // Adding the payload must not change the fingerprint, or the bare and the prepared program
    // would count as different requests.
    EXPECT_EQ(program.request_fingerprint, bare.request_fingerprint);
    EXPECT_EQ(plan.provider_required, kind == 3);
  }
}

TEST(RequestProgram, WhatDoesNotBelongTogetherIsRefused) {
  Session session;
  const RequestProgram term = prepare_request_program(session, requests[0]);
  const RequestProgram command = prepare_request_program(session, requests[1]);
  // Here request and program fit, and only the plan stems from another request.
  EXPECT_EQ(failure(verify_request_plan_chain(requests[0], term, plan_from_request(command))),
            mismatch("plan_request_fingerprint_mismatch"));
  // Program and plan agree with each other this time, so the check gets as far as comparing their
  // kind with that of the request.
  EXPECT_EQ(failure(verify_request_plan_chain(requests[2], command, plan_from_request(command))),
            mismatch("plan_intent_kind_mismatch", "Command", "Control", "Command"));
  // Kind and fingerprints agree, as the plan was made from this very program. Only the term
  // differs, 6 in the request against 5 in the program.
  EXPECT_EQ(failure(verify_request_plan_chain(EvaluateTerm{TermId(6)}, term, plan_from_request(term))),
            mismatch("request_term_index_payload_mismatch"));
}

TEST(RequestProgram, FingerprintsTellKindsAndTermsApartButNoPayloads) {
  // Compares both fingerprints as a pair, so EXPECT_NE holds as soon as one of them differs.
  const auto fingerprint = [](const MorvexRequest& request) {
    const RequestPlan plan = plan_from_request(canonicalize_request(request));
    return std::pair(plan.request_fingerprint, plan.plan_fingerprint);
  };
  EXPECT_EQ(fingerprint(EvaluateTerm{TermId(5)}), fingerprint(requests[0]));
  EXPECT_NE(fingerprint(EvaluateTerm{TermId(6)}), fingerprint(requests[0]));
  // The derivative of another term gets the same fingerprints: the content of a domain request
  // isn't covered, while its domain is, as the solve request shows.
  EXPECT_EQ(fingerprint(derivative(TermId(9))), fingerprint(requests[3]));
  const MorvexRequest solve = DomainQuestion{{std::make_shared<const solve::SolveRequest>()}};
  EXPECT_NE(fingerprint(solve), fingerprint(requests[3]));
  const MorvexRequest scope = ControlPlan{control::LocalScope{EvaluateTerm{TermId(5)}}};
  // Both scopes wrap the same term, so it is the sort of control plan that makes the difference.
  EXPECT_NE(fingerprint(scope), fingerprint(requests[2]));
}

TEST(RequestProgram, ADomainRequestIsKeptEachTimeItIsPrepared) {
  Session session;
  // The same request is stored anew without a look for an equal one, so the numbers go up from 0
  // to 1.
  EXPECT_EQ(prepare_request_program(session, requests[3]).domain, 0u);
  EXPECT_EQ(prepare_request_program(session, requests[3]).domain, 1u);
  EXPECT_EQ(session.questions.size(), 2u);
}

}  // namespace
}  // namespace morvex_engine
