/*
 * Tests the gate that turns an answer into a verified claim or a refusal with a reason. Calculus
 * claims are checked by putting the question to a provider again, or by using up an answer noted
 * for it; the fixture swaps in a scripted provider for this. Polynomial outcomes are judged by
 * their own completeness and certainty, then committed, where refused ones are remembered too. The
 * last tests give verify_in ready-made claims and vary the evidence, its context and the required
 * guarantee. text_of reduces each outcome to a string for the tables.
 */
#include "morvex-engine/src/reasoning/mgraph/admission.hpp"

#include <gtest/gtest.h>

#include "../../support/term_text.hpp"
#include "morvex-engine/src/domains/calculus/identity.hpp"
#include "morvex-engine/src/domains/calculus/value.hpp"
#include "morvex-engine/src/reasoning/providers.hpp"
#include "morvex-engine/src/reasoning/state.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

using namespace polynomial;
using calculus::CalculusRequest;
using enum AdmissionRejectReason;
using CalculusAnswer = calculus::CalculusResult<calculus::CalculusValue>;

// The claim's label, or the reason and the guarantee by number.
std::string text_of(const Admission& admission) {
  if (admission) return admission->label;
  // Indexed by the numeric value of the reason, so the names must keep the enum's order, and a
  // reason past the seventh would read beyond the array.
  static constexpr const char* reasons[]{"Placeholder",           "GroebnerIncomplete", "ProbableResult",  "NotExact",
                                         "InsufficientGuarantee", "MalformedRelation",  "EvidenceMismatch"};
  return std::string("! ") + reasons[static_cast<size_t>(admission.error().reason)] + " " +
         std::string(as_str(admission.error().guarantee));
}

std::shared_ptr<const CalculusRequest> asking(CalculusRequest request) {
  return std::make_shared<CalculusRequest>(std::move(request));
}

// A session whose calculus provider always gives `answer` and notes nothing.
struct FixedCalculus {
  Session session;
  CalculusAnswer answer{{TermId(0)}};
  int runs = 0;
  Providers providers;

  // The provider captures this and the session keeps a pointer to the providers member, so the
  // fixture must stay where it was built: a copy or move would leave both pointing at the old
  // object. The answer is copied at each run, which lets a test change it between calls.
  FixedCalculus() {
    providers[Domain::Calculus] = [this](Session&, const DomainRequest&) {
      ++runs;
      return DomainResult{std::make_shared<CalculusAnswer>(answer)};
    };
    session.domains().providers = &providers;
  }
};

TEST(VerifyCalculus, AsksTheProviderAgain) {
  FixedCalculus script;
  const TermId term = read_term(script.session, "f[x]"), result = read_term(script.session, "g[x]");
  const SymbolId x = script.session.terms.symbols.intern("x");
  const auto request = asking({calculus::request::Derivative{term, x, {}}, {}});
  const auto verify = [&] {
    return text_of(verify_calculus(script.session, request, CalculusRelationKind::DerivativeOf, result));
  };
  const std::string label = "calculus:DerivativeOf:" + std::to_string(calculus_request_identity(*request)) +
                            ":TermId(" + std::to_string(result.value) + ")";
  const std::string refused = "! NotExact Unknown";
  // Only the bare expected term is accepted. Another term, the right term under a condition or
  // with a diagnostic, and a series in place of a term all end in the same refusal.
  const std::pair<CalculusAnswer, std::string> cases[]{
      {{{result}}, label},
      {{{term}}, refused},
      {{{result}, {{.kind = morvex_types::ConditionKind::NonZero}}}, refused},
      {{{result}, {}, Diagnostic(DiagnosticCode::DomainError)}, refused},
      {{{calculus::SeriesRef{}}}, refused},
  };
  for (const auto& [answer, expected] : cases) {
    script.answer = answer;
    EXPECT_EQ(verify(), expected);
  }

  script.answer = {{result}};
  const auto claim = verify_calculus(script.session, request, CalculusRelationKind::DerivativeOf, result);
  const proposition::CalculusRelation proven{CalculusRelationKind::DerivativeOf, term, x,
                                             calculus_request_identity(*request), result};
  EXPECT_EQ(claim, (VerifiedClaim{label, proven, evidence::CalculusReplay{proven}, 11, {}, Guarantee::ProvenExact}));
}

TEST(VerifyCalculus, UsesUpTheAnswerThatTheProviderNoted) {
  FixedCalculus script;
  const TermId result = read_term(script.session, "g[x]"), other = read_term(script.session, "h[x]");
  const auto request = asking({calculus::request::Integral{result, {}}, {}});
  script.answer = {{result}};
  auto& noted = script.session.domains().calculus_answers;
  const uint64_t identity = calculus_request_identity(*request);
  // Each row gives the noted answer, the provider runs and the notes left. A matching note is
  // consumed and saves the run; a note that differs is left in place and the provider decides.
  // That row comes last because its leftover note would otherwise still be there in the row that
  // expects none.
  const std::tuple<std::optional<TermId>, int, size_t> cases[]{{result, 0, 0}, {{}, 1, 0}, {other, 1, 1}};
  for (const auto& [answer, runs, left] : cases) {
    script.runs = 0;
    if (answer) noted[identity] = *answer;
    EXPECT_TRUE(verify_calculus(script.session, request, CalculusRelationKind::IntegralOf, result));
    EXPECT_EQ(script.runs, runs);
    EXPECT_EQ(noted.size(), left);
  }
}

TEST(VerifyCalculus, TheRelationMustFitTheQuestion) {
  using namespace calculus::request;
  using enum CalculusRelationKind;
  FixedCalculus script;
  const TermId f = read_term(script.session, "f");
  // The answer equals the claimed result in all rows, so a refusal can come only from pairing a
  // question with the wrong relation.
  script.answer = {{f}};
  const std::tuple<CalculusRequest, CalculusRelationKind, const char*> cases[]{
      {{Limit{f, {}, calculus::FinitePoint{f}}, {}}, DerivativeOf, "! MalformedRelation Unknown"},
      {{Residue{f, {}, f}, {}}, SeriesExpansion, "! MalformedRelation Unknown"},
      {{Integral{f, {}}, {}}, DerivativeOf, "! EvidenceMismatch Unknown"},
      {{Derivative{f, {}, {}}, {}}, SeriesExpansion, "! EvidenceMismatch Unknown"},
      {{Taylor{f, {}, f, 1}, {}}, IntegralOf, "! EvidenceMismatch Unknown"},
  };
  for (const auto& [request, relation, refusal] : cases) {
    EXPECT_EQ(text_of(verify_calculus(script.session, asking(request), relation, f)), refusal);
  }
  // A relation that does not fit is refused before the provider is asked. The two fitting pairs
  // follow this check because they do run it.
  EXPECT_EQ(script.runs, 0);
  EXPECT_TRUE(verify_calculus(script.session, asking({DefiniteIntegral{f, {}, f, f}, {}}), IntegralOf, f));
  EXPECT_TRUE(verify_calculus(script.session, asking({Asymptotic{f, {}, 1}, {}}), SeriesExpansion, f));
}

CanonicalPolynomial with_terms(uint32_t count) {
  CanonicalPolynomial polynomial;
  // Testing before decrementing lets the unsigned counter reach zero safely: a count of 3 adds
  // powers 2, 1 and 0, and a count of 0 adds nothing.
  for (uint32_t power = count; power-- > 0;) polynomial.terms.push_back({1, {power}});
  return polynomial;
}
PolynomialFactorization factors(std::initializer_list<uint8_t> certainties) {
  PolynomialFactorization value;
  for (uint8_t certainty : certainties) value.components.push_back({with_terms(2), 1, certainty});
  return value;
}
GroebnerBasisValue basis(GroebnerStatus status, bool verified) {
  GroebnerBasisValue value;
  value.basis.push_back(with_terms(1));
  value.status = status;
  value.certificate.verified = verified;
  value.certificate.mark_verified();
  return value;
}
template <class... Values>
std::vector<PolynomialResult> results(Values&&... values) {
  std::vector<PolynomialResult> all;
  (all.push_back(PolynomialDomainValue{std::forward<Values>(values)}), ...);
  return all;
}

TEST(CommitPolynomial, RemembersEveryOutcomeAndBelievesTheProvenOnes) {
  // Certainty 0 passes, 1 makes a factorization probable and 2 leaves it incomplete. Where several
  // apply, precedence shows: {0, 1, 2} is reported as ProbableResult, but {1} with a residual as
  // GroebnerIncomplete.
  auto limited = factors({0}), unfactored = factors({1}), open = factors({0, 2});
  limited.round_limited = true;
  unfactored.has_residual = true;
  auto outcomes = results(
      with_terms(3), UnivariateDivisionValue{with_terms(2), {}}, UnivariateDivisionValue{with_terms(2), with_terms(1)},
      factors({0, 0}), factors({0, 1, 2}), std::move(limited), std::move(unfactored), std::move(open),
      basis(GroebnerStatus::StepLimited, true), basis(GroebnerStatus::Complete, false),
      polynomial::ModularImage{with_terms(1), *morvex_numeric::Modulus::make(5), {}, {}}, polynomial::Placeholder{});
  outcomes.push_back(Diagnostic(DiagnosticCode::DomainError));
  // Matched to outcomes by position. The figures count terms or factors: three terms give poly:3,
  // and a two-term quotient without remainder gives q2:r0.
  const char* labels[]{
      "add:poly:3",
      "add:div:q2:r0",
      "! GroebnerIncomplete Partial",
      "add:factor:2:Complete",
      "! ProbableResult Probable",
      "! GroebnerIncomplete Partial",
      "! GroebnerIncomplete Partial",
      "! GroebnerIncomplete Partial",
      "! GroebnerIncomplete Partial",
      "! GroebnerIncomplete Partial",
      "! GroebnerIncomplete Partial",
      "! Placeholder Unknown",
      "! NotExact Unknown",
  };
  const RingTable rings;
  for (size_t index = 0; index < outcomes.size(); ++index) {
    const PolynomialCacheKey key{.input_fingerprints = {1, 2}, .operation = PolynomialCacheOperation::Add};
    const auto outcome = std::make_shared<PolynomialResult>(std::move(outcomes[index]));
    EXPECT_EQ(text_of(verify_polynomial(key, *outcome, {}, &rings)), labels[index]);

    // All outcomes share one key, so each gets a fresh core; otherwise an earlier entry could
    // answer the lookup.
    SemanticCore core;
    ASSERT_TRUE(commit_polynomial(core, key, outcome, rings));
    const bool believed = labels[index][0] != '!';
    ASSERT_NE(core.polynomials.lookup(key), nullptr);
    EXPECT_EQ(core.polynomials.lookup(key)->outcome, outcome);
    // A refused outcome is still found by its key, but is marked as unwitnessed and has no
    // accepted Rewrite fact.
    EXPECT_EQ(core.polynomials.lookup(key)->unwitnessed(), !believed);
    const ClaimArgument asked{request_fingerprint(key), ArgumentSort::Polynomial};
    EXPECT_EQ(core.find_accepted({}, PredicateId::Rewrite, {&asked, 1}).has_value(), believed);
  }
  // Complete and verified, yet refused when no ring table is given.
  const PolynomialResult proven(PolynomialDomainValue{basis(GroebnerStatus::Complete, true)});
  EXPECT_EQ(text_of(verify_polynomial({}, proven, {}, nullptr)), "! EvidenceMismatch Partial");
}

TEST(VerifyIn, EvidenceMustSpeakOfTheClaimAndHold) {
  Session session;
  const auto term = [&](const char* text) { return read_term(session, text); };
  const proposition::Equality same{term("f[a]"), term("f[a]")}, equal{term("f[a]"), term("f[b]")};
  const proposition::Congruence congruence{10, 3, 13};
  const proposition::Rewrite rewrite{PolynomialCacheOperation::Add, 5}, other{PolynomialCacheOperation::Mul, 5};
  Classes<TermId> classes;
  classes.join(term("a"), term("b"));
  const SymbolId x = session.terms.symbols.intern("x");
  const auto pattern = morvex_rewriter::TermPattern::application(*session.terms.head(term("f[a]")),
                                                                 {morvex_rewriter::TermPattern::named(x)});
  // Two rules share number 2. Applied to f[a], the first yields f[b] and the second f[c], and the
  // second must not spoil the claim that f[a] equals f[b]. Rule 1 yields a term headed by g, and
  // number 3 has no rule, so neither can support it.
  const TypedRewriteRule rules[]{{pattern, 1, term("g[x]")}, {pattern, 2, term("f[b]")}, {pattern, 2, term("f[c]")}};
  const EvidenceContext everything{&session.terms, &classes, rules}, nothing;

  // A certificate about another statement is an EvidenceMismatch even if that statement is true:
  // 23 and 3 also agree modulo 10, and f[a] equals itself. One about the right statement that is
  // not confirmed in the given context is NotExact, as when CongruentApplications gets the terms
  // without the classes that join a and b.
  struct {
    Proposition proposition;
    EvidenceCertificate certificate;
    EvidenceContext context;
    const char* outcome;
  } cases[]{
      {rewrite, evidence::ExactPolynomial{{}, {}, rewrite}, nothing, "ok"},
      {rewrite, evidence::ExactPolynomial{{}, {}, other}, nothing, "! EvidenceMismatch ProvenExact"},
      {rewrite, evidence::Rejected{}, nothing, "! EvidenceMismatch ProvenExact"},
      {rewrite, evidence::Placeholder{}, nothing, "! EvidenceMismatch ProvenExact"},
      {congruence, evidence::ModularCongruence{congruence}, everything, "! NotExact ProvenExact"},
      {congruence, evidence::ModularCongruence{{10, 3, 23}}, everything, "! EvidenceMismatch ProvenExact"},
      {same, evidence::StructuralEquality{same}, everything, "ok"},
      {same, evidence::StructuralEquality{same}, nothing, "! NotExact ProvenExact"},
      {equal, evidence::StructuralEquality{equal}, everything, "! NotExact ProvenExact"},
      {equal, evidence::StructuralEquality{same}, everything, "! EvidenceMismatch ProvenExact"},
      {equal, evidence::CongruentApplications{equal}, everything, "ok"},
      {equal, evidence::CongruentApplications{equal}, {&session.terms}, "! NotExact ProvenExact"},
      {equal, evidence::TypedRewrite{2, equal}, everything, "ok"},
      {equal, evidence::TypedRewrite{1, equal}, everything, "! NotExact ProvenExact"},
      {equal, evidence::TypedRewrite{3, equal}, everything, "! NotExact ProvenExact"},
  };
  for (const auto& [proposition, certificate, context, outcome] : cases) {
    const VerifiedClaim claim{"ok", proposition, certificate, 0, {}, Guarantee::ProvenExact};
    EXPECT_EQ(text_of(verify_in(claim, {}, context)), outcome) << proposition.index() << " " << certificate.index();
  }
}

TEST(VerifyIn, TheGuaranteeMustBeAsStrongAsThePolicyAsks) {
  using enum Guarantee;
  const proposition::Rewrite rewrite{};
  // The guarantees do not form one ladder: Candidate falls short of Probable, Probable of Unknown
  // and Unknown of Candidate, though Unknown meets itself. The reason for a refusal follows the
  // claim's guarantee, not the required one.
  const std::tuple<Guarantee, Guarantee, const char*> cases[]{
      {ConditionalExact, ProvenExact, "! InsufficientGuarantee ConditionalExact"},
      {ConditionalExact, ConditionalExact, "ok"},
      {ProvenExact, CertifiedApproximation, "ok"},
      {Partial, LowerBound, "! GroebnerIncomplete Partial"},
      {UpperBound, Partial, "ok"},
      {Candidate, Probable, "! InsufficientGuarantee Candidate"},
      {Partial, Probable, "ok"},
      {Probable, Unknown, "! ProbableResult Probable"},
      {Unknown, Candidate, "! Placeholder Unknown"},
      {Unknown, Unknown, "ok"},
  };
  for (const auto& [guarantee, required, outcome] : cases) {
    // The policy lets the placeholder certificate through, so the guarantee alone decides.
    const VerifiedClaim claim{"ok", rewrite, evidence::Placeholder{}, 0, {}, guarantee};
    EXPECT_EQ(text_of(verify_in(claim, {.allow_placeholder = true, .required = required}, {})), outcome);
  }
}

}  // namespace
}  // namespace morvex_engine
