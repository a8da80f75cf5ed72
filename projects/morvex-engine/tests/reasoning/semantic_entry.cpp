/*
 * Checks the way of a question through execute_domain_goal: whether a remembered answer may be
 * used, how often the provider runs, and what the outcome turns into. A question that isn't known
 * runs the scripted provider twice, once to answer and once to confirm, so the run count shows
 * whether memory was used. Scripts exercise this through the evaluator, while the other tests
 * build requests directly and read the outcome back with domain_result_from_semantic_outcome.
 * Answers, claims and pending plans live in the session, so the order of the questions within a
 * test matters.
 */
#include "morvex-engine/src/reasoning/semantic_entry.hpp"

#include <gtest/gtest.h>

#include "../support/script.hpp"
#include "../support/scripted_calculus.hpp"
#include "../support/term_text.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/domains/linear_algebra/request.hpp"
#include "morvex-engine/src/domains/polynomial/request.hpp"
#include "morvex-engine/src/domains/polynomial/value.hpp"
#include "morvex-engine/src/reasoning/mgraph/admission.hpp"
#include "morvex-engine/src/reasoning/state.hpp"

namespace morvex_engine {
namespace {

using calculus::CalculusRequest;

DomainRequest ask_calculus(CalculusRequest request) {
  return {std::make_shared<const CalculusRequest>(std::move(request))};
}

// What a session is asked one after the other, and how often its provider has run by then: twice for each question, not
// at all for one whose answer is known.
TEST(SemanticEntry, a_known_answer_counts_only_under_the_definitions_it_was_found_under) {
  // The counts are running totals for one session. In the first session the repeated question
  // stays at 2, and asking by y instead of x brings 4. Writing b, which the question doesn't
  // mention, still leads from 6 to 8. The two local values of a each need their own runs, up to
  // 12, and after the parentheses the answer found at 8 counts again.
  const std::vector<std::tuple<const char*, const char*, int>> sessions[] = {
      {{"a = 2; ?D Multiply[a, x] x", "Multiply[2, x]", 2},
       {"?D Multiply[a, x] x", "Multiply[2, x]", 2},
       {"?D Multiply[a, x] y", "Multiply[2, x]", 4},
       {"a = 3; ?D Multiply[a, x] x", "Multiply[3, x]", 6},
       {"b = 1; ?D Multiply[a, x] x", "Multiply[3, x]", 8},
       {"(local a = 7; ?D Multiply[a, x] x)", "Multiply[7, x]", 10},
       {"(local a = 8; ?D Multiply[a, x] x)", "Multiply[8, x]", 12},
       {"?D Multiply[a, x] x", "Multiply[3, x]", 12}},
      {{"m = {{1, 2}, {3, 4}}; f[] := (m@1,1); ?D f[] x", "1", 2},
       {"m@1,1 = 5; ?D f[] x", "5", 4},
       {"m@1,1 = 6; ?D f[] x", "6", 6}},
      // the provider's own run changes a definition
      {{"f[] := n = 5; ?D f[] x", "5", 2}, {"?D f[] x", "5", 4}},
  };
  // Each session gets a fresh script and provider, so no answer is carried over and the count
  // starts at zero.
  for (const auto& session : sessions) {
    Script script;
    ScriptedCalculus provider(script.session);
    for (const auto& [text, answer, runs] : session) {
      EXPECT_EQ(script.run(text), answer) << text;
      EXPECT_EQ(provider.runs, runs) << text;
    }
  }

  Script script;
  ScriptedCalculus provider(script.session);
  EXPECT_EQ(script.run("?D Power[0, 0] x"), "Indeterminate[]");
  // The question is the same before and after the switch, and no definition is written in between.
  // An answer found in one mode must therefore not be returned in the other.
  script.session.matlab_numeric_mode = true;
  EXPECT_EQ(script.run("?D Power[0, 0] x"), "1");
}

TEST(SemanticEntry, a_provider_can_ask_further_questions) {
  Script script;
  ScriptedCalculus provider(script.session);
  // The provider's run evaluates g[], which asks for the determinant before the outer question is
  // finished: 1*4 - 2*3 = -2.
  EXPECT_EQ(script.run("m = {{1, 2}, {3, 4}}; g[] := ?Det m; ?D g[] x"), "-2");
  // The inner question yields 1 + 2 = 3 and the outer one adds 1. Both are derivative questions,
  // so one must not disturb the plan of the other.
  EXPECT_EQ(script.run("h[] := ?D Add[1, 2] x; ?D Add[h[], 1] x"), "4");
  EXPECT_TRUE(script.session.domains().plans.empty());
}

TEST(SemanticEntry, a_failed_question_harms_no_later_one) {
  Script script;
  ScriptedCalculus provider(script.session);
  // Gives an empty string for success and the reason of the error otherwise. Each call also checks
  // that no plan is left behind, whichever way the question ended.
  const auto reason = [&](const DomainRequest& request) -> std::string {
    const auto outcome = execute_domain_goal(script.session, request);
    EXPECT_TRUE(script.session.domains().plans.empty());
    return outcome ? "" : outcome.error().details().at("reason").to_string();
  };
  const SymbolId x = script.session.terms.symbols.intern("x");
  const TermId square = read_term(script.session, "Power[x, 2]");
  const auto derivative = [&](TermId term) { return ask_calculus({calculus::request::Derivative{term, x, {}}, {}}); };
  // Term ids count up from zero, so the number of terms is the first id that names no term.
  EXPECT_EQ(reason(derivative(TermId(script.session.terms.size()))), "missing_term_id");
  EXPECT_EQ(reason(derivative(square)), "");

  // The exception leaves the provider in the middle of a run. It has to come back as an ordinary
  // error, and the plan of the interrupted question has to be gone.
  provider.change = [](auto&) { throw std::bad_alloc(); };
  EXPECT_EQ(script.run("?D Power[y, 2] y"),
            "! UNSUPPORTED_OPERATION details={cause=budget_exceeded, reason=vm_backend_failed_no_fallback}");
  EXPECT_TRUE(script.session.domains().plans.empty());
  // The hook stays set until it is replaced. Without this line the next question would throw as
  // well.
  provider.change = [](auto&) {};
  EXPECT_EQ(reason(derivative(read_term(script.session, "Power[x, 3]"))), "");

  // 0/0 is no number, so it is never the same again.
  const auto matrix = [&](std::vector<double> pair) {
    return script.session.matrices().intern(linear_algebra::MatrixValue::from_row_major(1, 2, std::move(pair)).value());
  };
  // The first entry is 0.5 / 1 = 0.5 in both runs and agrees. The second is NaN, which doesn't
  // equal itself, so this one entry refuses the whole matrix.
  EXPECT_EQ(reason({std::make_shared<const linear_algebra::LinearAlgebraRequest>(linear_algebra::LinearAlgebraRequest{
                linear_algebra::MatrixOperation::DotDivide, {matrix({0.5, 0.0}), matrix({1.0, 0.0})}})}),
            "linear_algebra_recompute_mismatch");
  EXPECT_EQ(script.run("?Det {{1, 2}, {3, 4}}"), "-2");
}

TEST(SemanticEntry, the_answer_to_another_question_with_the_same_identity_does_not_count) {
  Session session;
  ScriptedCalculus provider(session);
  const TermId term = read_term(session, "Power[x, 2]"), other = read_term(session, "y");
  const SymbolId x = session.terms.symbols.intern("x");
  // The integrand and both bounds are the same term, so that one changed bound below makes a
  // different question.
  const DomainRequest request = ask_calculus({calculus::request::DefiniteIntegral{term, x, term, term}, {}});
  const FactId fact = fact_of(execute_domain_goal(session, request).value()).value();
  ASSERT_TRUE(std::holds_alternative<AlreadyKnown>(execute_domain_goal(session, request).value()));

  // As if other bounds had led to this fact.
  session.domains().calculus_questions.at(fact.index) = std::make_shared<const CalculusRequest>(
      CalculusRequest{calculus::request::DefiniteIntegral{term, x, term, other}, {}});
  EXPECT_TRUE(std::holds_alternative<Answered>(execute_domain_goal(session, request).value()));
}

TEST(SemanticEntry, only_relations_of_calculus_are_remembered) {
  Session session;
  ScriptedCalculus provider(session);
  const TermId term = read_term(session, "Power[x, 2]");
  const SymbolId x = session.terms.symbols.intern("x");
  const struct {
    CalculusRequest request;
    bool remembered;
  } rows[] = {
      {{calculus::request::Derivative{term, x, {}}, {}}, true},
      {{calculus::request::Derivative{term, x, 2}, {}}, true},
      {{calculus::request::Integral{term, x}, {}}, true},
      {{calculus::request::DefiniteIntegral{term, x, term, term}, {}}, true},
      {{calculus::request::Taylor{term, x, term, 3}, {}}, true},
      {{calculus::request::Limit{term, x, calculus::PositiveInfinity{}}, {}}, false},
      {{calculus::request::Residue{term, x, term}, {}}, false},
      {{calculus::request::Gradient{term, {x}}, {}}, false},
  };
  for (const auto& [request, remembered] : rows) {
    provider.runs = 0;
    // This first call fills the memory if the relation can be remembered, so only the second call
    // below tells the two kinds apart.
    EXPECT_EQ(execute_domain_goal(session, ask_calculus(request))->index(), 1u);
    const SemanticOutcome again = *execute_domain_goal(session, ask_calculus(request));
    EXPECT_EQ(std::holds_alternative<AlreadyKnown>(again), remembered) << provider.runs;
    // The first call accounts for two runs. A remembered relation adds none, and a forgotten one
    // adds two more.
    EXPECT_EQ(provider.runs, remembered ? 2 : 4);
    // A known fact and a fresh answer must lead to the same value, so the caller needn't care
    // which of the two it got.
    const DomainResult answer = *domain_result_from_semantic_outcome(session, again);
    EXPECT_EQ(std::get<std::shared_ptr<const ScriptedCalculus::Answer>>(answer.value)->value.value,
              decltype(calculus::CalculusValue::value)(term));
  }

  // Neither are answers under conditions, series and failures.
  const std::function<void(ScriptedCalculus::Answer&)> changes[] = {
      [](auto& answer) {
        answer.conditions.push_back({morvex_types::ConditionKind::NonZero, 1});
      },
      [&](auto& answer) { answer.value.value = session.domains().series.intern({}); },
      [](auto& answer) { answer.failure = Diagnostic(DiagnosticCode::CalculusUndefined); },
  };
  // The orders 3, 4 and 5 haven't been asked before. Reusing a derivative from the rows above
  // would find the remembered answer, and the change would never reach the provider.
  for (uint32_t order = 3; const auto& change : changes) {
    provider.change = change;
    provider.runs = 0;
    const auto request = ask_calculus({calculus::request::Derivative{term, x, order++}, {}});
    // Both rounds must run the provider. Even the answer that carries a failure comes back as
    // Answered, since the failure is part of the answer and not an error of the call.
    for (int runs : {2, 4}) {
      EXPECT_TRUE(std::holds_alternative<Answered>(*execute_domain_goal(session, request)));
      EXPECT_EQ(provider.runs, runs);
    }
  }
}

TEST(SemanticEntry, polynomials_that_arent_there_cant_be_looked_up) {
  using namespace polynomial;
  Session session;
  Providers providers;
  // Both slots get the same function, so the test fails whichever of them is asked.
  providers[Domain::Polynomial] = providers.remembering_polynomial = [](Session&, const DomainRequest&) {
    ADD_FAILURE() << "asked";
    return DomainResult{};
  };
  session.domains().providers = &providers;
  session.domains().claims.commit({"", proposition::Rewrite{}, evidence::Placeholder{}, 0, {}, Guarantee::ProvenExact});
  // Nothing here has stored polynomials 4 and 5. The call must find that out before it asks a
  // provider, and name the kind of object it lacks.
  const DomainRequest request{std::make_shared<const PolynomialRequest>(PolynomialRequest{request::Add{{4}, {5}}})};
  const SemanticOutcome outcome = *execute_domain_goal(session, request);
  EXPECT_EQ(std::get<NeedObject>(outcome).object_kind, "PolynomialRef");
}

TEST(SemanticEntry, outcomes_without_an_answer_say_why) {
  Session session;
  SemanticCore& claims = session.domains().claims;
  const auto commit = [&](Proposition proposition) {
    VerifiedClaim claim;
    claim.proposition = proposition;
    return AlreadyKnown{claims.commit(std::move(claim))};
  };
  // A braced list is evaluated from left to right, so the rewrite is committed first and becomes
  // relation 0, and the congruence becomes relation 1. Moving these rows changes the numbers in
  // the expected texts. Relation 9 is never committed.
  const std::pair<SemanticOutcome, const char*> rows[] = {
      {AlreadyKnown{{9}}, "args={relation=9} details={domain=semantic_entry, reason=relation_missing}"},
      {commit(proposition::Rewrite{polynomial::PolynomialCacheOperation::Add, 5}),
       "args={relation=0} details={domain=semantic_entry, reason=polynomial_cache_miss}"},
      {commit(proposition::Congruence{7, 1, 8}),
       "args={relation=1} details={domain=semantic_entry, reason=already_known_not_materialized}"},
      {NeedObject{"PolynomialRef"}, "details={domain=semantic_entry, object_kind=PolynomialRef, reason=need_object}"},
      {NeedConversion{"a", "b"}, "details={domain=semantic_entry, reason=need_conversion, source=a, target=b}"},
      {Inconclusive{}, "details={domain=semantic_entry, reason=inconclusive}"},
      {Inconclusive{"solve"}, "details={domain=semantic_entry, missing=solve, reason=inconclusive}"},
  };
  for (const auto& [outcome, text] : rows) {
    EXPECT_EQ(domain_result_from_semantic_outcome(session, outcome).error().to_string(),
              "MORVEX_UNSUPPORTED_OPERATION " + std::string(text));
  }
}

TEST(SemanticEntry, an_outcome_of_polynomials_comes_back_as_it_was_remembered) {
  Session session;
  SemanticCore& claims = session.domains().claims;
  polynomial::PolynomialCacheKey key;
  key.input_fingerprints = key.request_order = {3, 4};
  const auto value = std::make_shared<const polynomial::PolynomialResult>(
      polynomial::PolynomialDomainValue{polynomial::CanonicalPolynomial{}});
  ASSERT_TRUE(commit_polynomial(claims, key, value, session.domains().rings));
  // The commit above is the first in this session, so its fact has index 0.
  const DomainResult answer = *domain_result_from_semantic_outcome(session, AlreadyKnown{{0}});
  // This compares pointers: the remembered object itself comes back, not an equal copy.
  EXPECT_EQ(std::get<std::shared_ptr<const polynomial::PolynomialResult>>(answer.value), value);
}

}  // namespace
}  // namespace morvex_engine
