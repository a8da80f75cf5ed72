// Polynomial questions from the door of the road to their record, with the real provider.
#include <gtest/gtest.h>

#include <set>

#include "../domains/polynomial/groebner/ideals.hpp"
#include "morvex-engine/src/domains/polynomial/provider.hpp"
#include "morvex-engine/src/reasoning/from_domain.hpp"
#include "morvex-engine/src/reasoning/mgraph/admission.hpp"
#include "morvex-engine/src/reasoning/plan_normalize.hpp"
#include "morvex-engine/src/reasoning/state.hpp"
#include "morvex-engine/src/reasoning/verify_replay.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine::polynomial {
namespace {

using namespace request;
using testing::no_limit;
using Question = decltype(PolynomialRequest::value);
using Answer = std::shared_ptr<const PolynomialResult>;

DomainRequest request_of(Question question) {
  return {std::make_shared<const PolynomialRequest>(PolynomialRequest{std::move(question)})};
}

// This is a base class so that the session exists before Ideals, the next base, is constructed
// from its rings.
struct WithSession {
  Session session;
  DomainState& domains = session.domains();
};

// Fixture that sends a question through the whole road with ask and shows the outcome as text.
// Polynomials are put into the store of the session first, since questions hold only references.
// The last outcome, the number of claims and the number of replays stay readable afterwards, so a
// test can tell a remembered answer from one that was worked out again.
struct PolynomialRoad : ::testing::Test, WithSession, testing::Ideals {
  const RingId q = ring("Q", "x"), z = ring("Z", "x");
  Providers providers = standard_providers();
  // Counts the calls that go through the table of providers. A question answered from a claim adds
  // nothing to it.
  int replays = 0;
  // The outcome of the latest question that got one. An error of the road returns before this is
  // set and leaves the previous outcome in place.
  Answer last;

  PolynomialRoad() : Ideals(domains.rings) {
    providers[Domain::Polynomial] = [this](Session&, const DomainRequest& request) {
      // The real provider is taken from a new standard table, because the entry in providers is
      // this function itself and would call itself without end.
      ++replays;
      return standard_providers()[Domain::Polynomial](session, request);
    };
    // The domains keep a pointer to the member, so a test that replaces an entry of providers
    // changes what the road calls.
    domains.providers = &providers;
  }

  PolynomialRef put(CanonicalPolynomial polynomial) { return domains.polynomials.intern(std::move(polynomial), rings); }
  // As it is written, which may not be canonical.
  PolynomialRef put(RingId ring, std::string_view text) { return put(raw(ring, text)); }
  std::vector<PolynomialRef> put(const testing::List& polynomials) {
    std::vector<PolynomialRef> refs;
    // The list is const and the store takes its polynomials by value, so each one is cloned.
    for (const CanonicalPolynomial& each : polynomials) refs.push_back(put(each.clone()));
    return refs;
  }
  const GroebnerBasisValue& last_basis() const { return std::get<GroebnerBasisValue>(last->value().value); }
  size_t remembered() const { return domains.claims.polynomials.size(); }
  // Right only after a question asked with the default budget, because the remainder is subtracted
  // from the full root budget.
  uint64_t steps_used() const { return SharedExecutionControl::root_budget - **session.control->budget; }

  // "x + 1: Exact". A failure that is the answer is shown by its word, one of the road with "! " before it.
  std::string ask(Question question, uint64_t steps = SharedExecutionControl::root_budget) {
    // Each question gets a control of its own, so steps spent on earlier questions do not count
    // against it.
    session.control = SharedExecutionControl::new_root();
    *session.control->budget = steps;
    Result<SemanticOutcome> outcome = execute_domain_goal(session, request_of(std::move(question)));
    // Here the road itself failed and there is no outcome. A failure found by the computation is
    // an outcome, goes into last and is shown below without the mark.
    if (!outcome) return "! " + word(outcome.error());
    const DomainResult result = domain_result_from_semantic_outcome(session, *std::move(outcome)).value();
    last = std::get<Answer>(result.value);
    const ResultStatus status = computation_from_domain(session, result).status;
    if (!*last) return word(last->error());
    return std::visit([&](const auto& value) { return text(value); }, (*last)->value) + ": " +
           std::string(to_string(status));
  }

  std::string text(const CanonicalPolynomial& value) const { return show(value); }
  std::string text(const UnivariateDivisionValue& value) const {
    return show(value.quotient) + ", remainder " + show(value.remainder);
  }
  std::string text(const PolynomialFactorization& value) const {
    std::string components;
    // Each component brings its own comma, so a factorization without components shows only its
    // completeness, as in "Partial".
    for (const auto& component : value.components) components += show(component.polynomial) + ", ";
    return components + std::string(as_str(value.completeness()));
  }
  std::string text(const GroebnerBasisValue& value) const {
    // The step count is part of the text, so comparing two texts also compares how much work was
    // recorded: "x - y^2, y^3 - 1 (3)" is a complete basis after 3 steps.
    return show(value.basis) + (value.status == GroebnerStatus::Complete ? " (" : " (stopped at ") +
           std::to_string(value.certificate.step_count) + ")";
  }
  std::string text(const polynomial::ModularImage& value) const { return show(value.polynomial); }
  std::string text(const Placeholder&) const { return "placeholder"; }
};

TEST_F(PolynomialRoad, Answers) {
  const RingId gf7 = ring("7", "x"), gf101 = ring("101", "x"), gf103 = ring("103", "x");
  // The elimination order puts t before the others, so the Eliminate case below can drop it and
  // keep the relation between x and y.
  const RingId xy = ring("Q", "xy"), txy = ring("Q", "txy", MonomialOrder::elimination(1, MonomialOrder::lex()));
  // The limits are 100 steps and 50 basis elements.
  const Generators ideal{put(list(xy, "x^2 - y, xy - 1")), 100, 50};
  const auto factor = [&](std::string_view text) { return Factor{put(q, text), 64, 64}; };
  // The integer division scales its dividend first: 4x^3 = (2x - 1)(2x^2 + x + 1) + (-x + 1), with
  // 4 the square of the leading 2. The modular cases go both ways: 3/2 becomes 3 * 4 = 5 modulo 7,
  // 50 modulo 101 is read back as -1/2, and 26 modulo 101 with 78 modulo 103 gives 3/4, since 4 *
  // 26 = 3 modulo 101 and 4 * 78 = 3 modulo 103.
  const std::pair<Question, const char*> cases[]{
      {Normalize{put(q, "1 + x + x")}, "2x + 1: Exact"},
      {Add{put(z, "x^2 + 1"), put(z, "x - 1")}, "x^2 + x: Exact"},
      {Mul{put(z, "x + 1"), put(z, "x - 1")}, "x^2 - 1: Exact"},
      {Add{put(z, "x"), put(q, "x")}, "cache_key_ring_mismatch"},
      {Div{put(q, "2x^3 + x - 1"), put(q, "3x^2 + 1"), 1}, "2/3 x, remainder 1/3 x - 1: Candidate"},
      {Div{put(z, "x^3"), put(z, "2x^2 + x + 1"), 2}, "2x - 1, remainder -x + 1: Candidate"},
      {Div{put(q, "x"), put(q, "x"), 4}, "univariate_unsupported_domain"},
      {Div{put(q, "x^4294967295"), put(q, "x + 1"), 1}, "polynomial_too_large"},
      {Gcd{put(gf7, "x^2 + 6"), put(gf7, "x^2 + 3x + 2")}, "x + 1: Candidate"},
      {Gcd{put(z, "x^3 - x"), put(z, "x^4 - 1")}, "x^2 - 1: Exact"},  // the product above says the same
      {Gcd{put(z, "4x + 2"), put(z, "8x + 4")}, "integer"},
      {factor("2x^3 - 3x^2 - 3x + 2"), "x + 1, 2x - 1, x - 2, Complete: Candidate"},
      {factor("3x^2 - 12"), "x + 2, 3x - 6, Complete: Candidate"},
      {factor("x^4 + 4"), "Partial: Candidate"},
      {factor("x^3 - 2x^2"), "x, x - 2, x, Complete: Candidate"},
      {Factor{put(q, "x^3 - x"), 2, 64}, "ResourceLimited: Candidate"},
      {Groebner{ideal}, "x - y^2, y^3 - 1 (3): Exact"},
      {GroebnerF4{ideal}, "-x + y^2, y^3 - 1 (3): Exact"},
      {Groebner{{ideal.generators, 0, 50}}, "x^2 - y, xy - 1 (stopped at 0): Candidate"},
      {Eliminate{{put(list(txy, "x - t^2, y - t^3")), 100, 50}}, "x^3 - y^2 (7): Exact"},
      {request::ModularImage{put(q, "3/2 x + 1"), gf7}, "5x + 1: Candidate"},
      {ReconstructModular{put(gf101, "50x + 98"), q}, "-1/2 x - 3: Exact"},
      {ReconstructModular{put(q, "x"), q}, "reconstruct_image_must_be_finite_field"},
      {CrtCombineModular{{put(gf101, "26x"), put(gf103, "78x")}, z, q}, "3/4 x: Exact"},
  };
  // The second round meets the claims left by the first and must read the same, the status
  // included.
  for (int round = 0; round < 2; ++round) {
    for (const auto& [question, expected] : cases) EXPECT_EQ(ask(question), expected) << round;
  }
}

TEST_F(PolynomialRoad, QuestionsWithOneFingerprintKeepTheirOwnAnswers) {
  const RingId ring = rings.intern(CoefficientDomain::rational(), {SymbolId(7)}, MonomialOrder::lex()).value();
  const std::pair<const char*, uint32_t> monomials[]{
      // The polynomials share one.
      {"15135175020637752977", 2},
      {"6002613680595541519", 2},
      // The requests do.
      {"6985263802949815596", 1},
      {"13787690340110145794", 1},
  };
  std::set<uint64_t> fingerprints;
  // By the second round all four questions have been answered, so a lookup that trusted the
  // fingerprint alone could return the monomial of another question.
  for (int round = 0; round < 2; ++round) {
    for (const auto& [digits, degree] : monomials) {
      CanonicalPolynomial monomial{{}, ring};
      monomial.terms.push_back({*Integer::parse(digits), {degree}});
      const Normalize question{put(monomial.clone())};
      fingerprints.insert(request_fingerprint(cache_key_for_request({question}, rings, domains.polynomials).value()));
      EXPECT_TRUE(ask(question).ends_with(": Exact")) << digits;
      EXPECT_EQ(std::get<CanonicalPolynomial>(last->value().value), monomial) << digits;
    }
  }
  // Three fingerprints for four questions mean that two questions share one. Four claims are kept
  // all the same, and the second round adds none.
  EXPECT_EQ(fingerprints.size(), 3u);
  EXPECT_EQ(remembered(), 4u);
}

TEST_F(PolynomialRoad, WhatIsComputedAgain) {
  const RingId gf7 = ring("7", "x");
  // 1/7 has no image modulo 7, which gives the failing case below.
  const PolynomialRef a = put(q, "x + 1"), b = put(q, "1/7 x");
  // same_outcome asks for the very same object, not just an equal answer. An outcome can be
  // remembered and still be replayed for the second question, so the two expectations are
  // separate.
  const struct {
    Question first, second;
    bool same_outcome;
    int replays;
  } cases[]{
      {Add{a, b}, Add{a, b}, true, 1},                // a claim
      {Mul{a, b}, Mul{put(q, "1 + x"), b}, true, 2},  // the same question once its operands are canonical
      {request::ModularImage{a, gf7}, request::ModularImage{a, gf7}, true, 2},  // no claim
      {request::ModularImage{b, gf7}, request::ModularImage{b, gf7}, true, 2},  // a failure
      {Gcd{a, b}, Gcd{a, b}, false, 2},
  };
  for (const auto& [first, second, same_outcome, expected_replays] : cases) {
    // Claims pile up over the cases, so only the difference is compared. A pair of questions adds
    // at most one claim, because the second finds that of the first.
    const size_t before = remembered();
    replays = 0;
    const std::string said = ask(first);
    const Answer answer = last;
    EXPECT_EQ(ask(second), said);
    EXPECT_EQ(last == answer, same_outcome) << said;
    EXPECT_EQ(remembered() - before, same_outcome ? 1u : 0u) << said;
    EXPECT_EQ(replays, expected_replays) << said;
  }
}

TEST_F(PolynomialRoad, OperandsAreMadeCanonical) {
  const PolynomialRef sorted = put(q, "x + 1"), unsorted = put(q, "1 + x");
  const auto normalized = [&](Question question) { return normalize_domain_request(session, request_of(question)); };
  // The generators and the insertion are both replaced by the canonical reference, while the
  // pending pair and the limit pass through unchanged.
  const DomainRequest request = normalized(ResumeGroebner{{unsorted, sorted}, unsorted, {{0, 1}}, 5}).value();
  EXPECT_EQ(std::get<std::shared_ptr<const PolynomialRequest>>(request.value)->value,
            Question(ResumeGroebner{{sorted, sorted}, sorted, {{0, 1}}, 5}));
  // 1/2 is no integer, so this operand has no canonical form in its ring. The cause is kept as the
  // inner error.
  EXPECT_EQ(normalized(Add{sorted, put(z, "1/2 x")}).error().to_string(),
            "MORVEX_UNSUPPORTED_OPERATION details={domain=plan_normalize, inner=MORVEX_NUMERIC_DOMAIN_MISMATCH, "
            "reason=polynomial_canonicalize_failed}");
}

TEST_F(PolynomialRoad, AQuestionIsKnownByItsKeyAlone) {
  const PolynomialRef a = put(q, "x + 1"), b = put(q, "x - 1");
  const DomainRequest sum = request_of(Add{a, b}), gcd = request_of(Gcd{a, b});
  // The fingerprint of the cache key serves as the argument of the obligation and again as the
  // fingerprint of the binding.
  const uint64_t key = request_fingerprint(cache_key_for_request({Add{a, b}}, rings, domains.polynomials).value());
  const ProofObligation obligation = obligation_from_domain_request(session, sum).value();
  EXPECT_EQ(obligation, (ProofObligation{{{key, ArgumentSort::Polynomial}}, PredicateId::Rewrite}));
  const auto binding = plan_binding_for_request(session, sum, obligation);
  EXPECT_EQ(binding, (PlanBinding{ArgumentSort::Polynomial, PredicateId::Rewrite, key}));
  // The same operands in the other order make another fingerprint, and a gcd has none to compare.
  for (const auto& [other, why] :
       {std::pair(request_of(Add{b, a}), "request_fingerprint"), std::pair(gcd, "request_unfingerprintable")}) {
    EXPECT_EQ(verify_plan_binding(session, binding, obligation, other).error().details().at("detail").to_string(), why);
  }

  // A polynomial can be made to have the fingerprint of an earlier question.
  const proposition::Rewrite earlier{PolynomialCacheOperation::Add, domains.polynomials.entry(a)->fingerprint};
  // The claim is about a sum but carries the fingerprint of the polynomial a. Factoring a must
  // still be answered, although the numbers agree.
  domains.claims.commit({"", earlier, evidence::Placeholder{}, 0, {}, Guarantee::ProvenExact});
  ASSERT_TRUE(std::holds_alternative<Answered>(execute_domain_goal(session, request_of(Factor{a, 9, 9})).value()));
}

TEST_F(PolynomialRoad, LongInputIsAnswered) {
  // The quotient is x^99999 + ... + x + 1, with one term for each of the 100000 powers.
  ask(Div{put(q, "x^100000 - 1"), put(q, "x - 1"), 0}, 2'000'000);
  EXPECT_EQ(std::get<UnivariateDivisionValue>(last->value().value).quotient.terms.size(), 100'000u);

  CanonicalPolynomial product = read(q, "1");
  std::string factors;
  // The product has degree 64 and the constant term 64!, which is far beyond 64 bits. The text is
  // collected in the order of the roots, which is the order expected of the factors.
  for (int root = 1; root <= 64; ++root) {
    const std::string factor = "x - " + std::to_string(root);
    product = mul_polynomial(product, read(q, factor), rings).value();
    factors += factor + ", ";
  }
  EXPECT_EQ(ask(Factor{put(std::move(product)), 64, 64}), factors + "Complete: Candidate");
}

TEST_F(PolynomialRoad, AFullHeapEndsOneRequestAndLeavesNoTrace) {
  const PolynomialRef divisor = put(z, "3x - 1");
  // This goes through the request entry point and not through ask, because the test needs the
  // result record and the error itself.
  const auto run = [&](Question question) { return execute_ir_request(session, DomainQuestion{request_of(question)}); };
  ASSERT_TRUE(run(Mul{divisor, divisor}));
  // Scaling by powers of the leading 3 makes the coefficients grow with the degree. A degree of
  // 1000000 does not fit, while 5000 does further down.
  const Result<ResultId> failed = run(Div{put(z, "x^1000000 + 1"), divisor, 2});
  ASSERT_FALSE(failed);
  EXPECT_TRUE(is_passing_failure(failed.error())) << failed.error().to_string();
  // The failed request leaves no plan behind, and the one claim is that of the product asked
  // before it.
  EXPECT_TRUE(domains.plans.empty());
  EXPECT_EQ(remembered(), 1u);

  // There is room for long numbers again.
  const ResultRecord* record = session.results.get(run(Div{put(z, "x^5000 + 1"), divisor, 2}).value());
  EXPECT_EQ(record->status, ResultStatus::Candidate);
  EXPECT_EQ(ask(Mul{divisor, divisor}), "9x^2 - 6x + 1: Exact");
}

TEST_F(PolynomialRoad, APassingFailureIsNeitherRememberedNorReplayed) {
  EXPECT_EQ(ask(Groebner{{put(cyclic(testing::word_prime, 5)), no_limit, no_limit}}, 1'000'000), "budget_exceeded");
  const GroebnerF4 question{{put(katsura("Q", 6)), no_limit, no_limit}};
  // One step does not even cover normalization, so the road fails. With 100 steps the computation
  // is reached and its failure is the answer.
  EXPECT_EQ(ask(question, 1), "! budget_exceeded");  // while the operands are made canonical
  EXPECT_EQ(ask(question, 100), "budget_exceeded");
  EXPECT_EQ(std::pair(remembered(), replays), std::pair(size_t{0}, 0));
  // The same question succeeds with the full budget, which it could not if the earlier failure had
  // been kept as its answer.
  EXPECT_TRUE(ask(question).ends_with(" (7): Exact"));
  EXPECT_EQ(last_basis().basis.size(), 41u);
}

// In the computation, the second look, the replay and its check. Each limit makes a new question with the same answer.
TEST_F(PolynomialRoad, TheStepsCanRunOutAnywhere) {
  const std::vector<PolynomialRef> generators = put(katsura("Q", 3));
  const std::string answer = ask(GroebnerF4{{generators, no_limit, no_limit}});
  // Measured on a full run of the road, so it also covers the checks after the computation.
  const uint64_t needed = steps_used();
  for (uint32_t part = 1; part < 40; ++part) {
    // A different basis limit makes a different key. With the same key, the claim of the round
    // before would answer and the budget would never run out.
    const GroebnerF4 question{{generators, no_limit, no_limit - part}};
    const size_t before = remembered();
    // The budget grows from 1/40 to 39/40 of what is needed, which moves the point of failure
    // along the road.
    const std::string said = ask(question, needed * part / 40);
    EXPECT_TRUE(said == "budget_exceeded" || said == "! budget_exceeded") << part << ": " << said;
    // Only a failure that is the answer is held to leave the claims as they were; when the road
    // fails, their number is not compared.
    if (said == "budget_exceeded") {
      EXPECT_EQ(remembered(), before) << part;
    }
    EXPECT_EQ(ask(question), answer) << part;
  }
  // Exactly the measured number of steps is enough. The step limit is changed this time, because
  // the loop has already used up the question with a basis limit one lower.
  EXPECT_EQ(ask(GroebnerF4{{generators, no_limit - 1, no_limit}}, needed), answer);
}

TEST_F(PolynomialRoad, AStoppedBasisIsResumed) {
  const std::vector<PolynomialRef> generators = put(cyclic("Q", 4));
  for (const bool is_f4 : {false, true}) {
    const auto begin = [&](uint32_t step_limit, uint32_t basis_limit) {
      const Generators ideal{generators, step_limit, basis_limit};
      return is_f4 ? ask(GroebnerF4{ideal}) : ask(Groebner{ideal});
    };
    // Stopped by its steps, it goes on as if nothing had happened.
    const std::string whole = begin(no_limit, no_limit);
    // One run stops after 2 steps, the other when the basis reaches its limit of 5.
    for (const auto& [step_limit, basis_limit] : {std::pair(2u, no_limit), std::pair(no_limit, 5u)}) {
      ASSERT_TRUE(begin(step_limit, basis_limit).ends_with(": Candidate"));
      // This refers into last, which the next ask replaces, so everything needed must be taken
      // from it before then.
      const GroebnerBasisValue& stopped = last_basis();
      // The limits are lifted, but the counts of generators and steps carry on from the stopped
      // run. Without the step count the resumed text could not equal that of the whole run.
      ResumeGroebner state{put(stopped.basis),
                           {},
                           stopped.pending_pairs,
                           no_limit,
                           no_limit,
                           stopped.certificate.input_generator_count,
                           stopped.certificate.step_count};
      // A run stopped by the basis limit holds an element that found no room. It has to be handed
      // over, or the resumed run would lose it.
      if (stopped.insertion) state.insertion = put(stopped.insertion->clone());
      EXPECT_EQ(stopped.insertion.has_value(), basis_limit == 5);
      const std::string resumed =
          is_f4 ? ask(ResumeGroebnerF4{state, stopped.sugars, stopped.insertion_sugar}) : ask(state);
      // The comparison includes the step count, which is required to match only after a stop by
      // steps. After the other stop the basis must still be proven and have the same size.
      if (step_limit == 2) {
        EXPECT_EQ(resumed, whole);
      }
      EXPECT_TRUE(resumed.ends_with(": Exact")) << resumed;
      EXPECT_EQ(last_basis().basis.size(), 7u);
      // These are the 4 generators of the first question, not the larger number of elements handed
      // to the resumed run.
      EXPECT_EQ(last_basis().certificate.input_generator_count, 4u);
      EXPECT_EQ(last_basis().certificate.algorithm, is_f4 ? GroebnerAlgorithm::F4 : GroebnerAlgorithm::Buchberger);
    }
  }
}

TEST_F(PolynomialRoad, OnlyAProvenBasisAnswersItsGeneratorsInAnotherOrder) {
  const RingId xy = ring("Q", "xy");
  const PolynomialRef a = put(xy, "x^2 - y"), b = put(xy, "xy - 1"), b_unsorted = put(xy, "-1 + xy");
  const std::string proven = ask(Groebner{{{a, b}, 100, 50}});
  // The changed limit forces a new computation, which shows that the order of the generators does
  // affect the answer. The equal answers below must therefore come from the proven one.
  EXPECT_NE(ask(Groebner{{{b, a}, 101, 50}}), proven);
  EXPECT_EQ(ask(Groebner{{{b, a}, 100, 50}}), proven);
  EXPECT_EQ(ask(Groebner{{{b_unsorted, a}, 100, 50}}), proven);

  // With no steps allowed the basis is just the generators in their given order. It is not proven,
  // so the swapped question gets its own answer.
  EXPECT_EQ(ask(Groebner{{{a, b}, 0, 50}}), "x^2 - y, xy - 1 (stopped at 0): Candidate");
  EXPECT_EQ(ask(Groebner{{{b, a}, 0, 50}}), "xy - 1, x^2 - y (stopped at 0): Candidate");
}

TEST_F(PolynomialRoad, ABasisIsNotBelievedOnItsOwnWord) {
  const RingId xy = ring("Q", "xy");
  // The first basis is complete, as its leading terms x and y^3 have no variable in common. In the
  // second, y(x^2 - y) - x(xy - 1) = x - y^2 does not reduce to zero.
  const std::pair<const char*, const char*> cases[]{
      {"x - y^2, y^3 - 1", ""},
      {"x^2 - y, xy - 1", "groebner_basis_not_complete"},
      {"", "groebner_independent_verify_failed"},
  };
  for (const auto& [elements, refusal] : cases) {
    GroebnerBasisValue claimed;
    claimed.basis = list(xy, elements);
    // The certificate says verified in every case, so the verdict has to come from the elements.
    claimed.certificate.verified = true;
    claimed.certificate.mark_verified();
    const Answer answer = std::make_shared<const PolynomialResult>(PolynomialDomainValue{std::move(claimed)});
    // The replay returns the very answer under test and so agrees with it. That leaves the check
    // of the basis as the only ground for a refusal.
    providers[Domain::Polynomial] = [&](Session&, const DomainRequest&) { return DomainResult{answer}; };
    const Result<void> verdict = verify_recompute_domain_result(session, request_of(Groebner{}), {answer});
    EXPECT_EQ(verdict ? "" : word(verdict.error()), refusal);
    // The check on its own, without a replay, must reach the same verdict.
    EXPECT_EQ(verify_polynomial({}, *answer, {}, &rings).has_value(), !*refusal) << elements;
  }
}

}  // namespace
}  // namespace morvex_engine::polynomial
