/*
 * Turns answers from the calculus, solving and polynomial domains into result records and checks
 * what each record claims. A table in each test pairs answers with the status and coverage that
 * computation_from_domain must give them. What raises an answer to Exact here is an admitted fact:
 * the calculus test passes it in, while the polynomial test commits answers to the session first
 * and leaves the conversion to find the match.
 */
#include "morvex-engine/src/reasoning/from_domain.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/domains/calculus/value.hpp"
#include "morvex-engine/src/domains/polynomial/value.hpp"
#include "morvex-engine/src/domains/solve/solution.hpp"
#include "morvex-engine/src/reasoning/mgraph/admission.hpp"
#include "morvex-engine/src/reasoning/state.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/tests/support/term_text.hpp"

namespace morvex_engine {
namespace {

using enum ResultStatus;
using Coverage = ResultCoverage;

// Reads just the first piece of evidence. No evidence gives nullopt, but a first piece of another
// kind makes std::get throw, which fails the test.
std::optional<uint64_t> admitted(const ResultRecord& record) {
  const auto& evidence = record.details().evidence;
  return evidence.empty() ? std::nullopt : std::optional(std::get<AdmittedRelation>(evidence.at(0)).fact);
}

TEST(ResultsFromDomains, calculus) {
  using namespace calculus;
  using Answer = CalculusResult<CalculusValue>;
  Session session;
  const TermId known = read_term(session, "x"), other = read_term(session, "y");
  const SeriesRef empty = session.domains().series.intern({});

  const morvex_types::Condition real{morvex_types::ConditionKind::Real, 1};
  // The first two rows are both plain terms: the one passed with a fact is Exact and Full, the one
  // without is Candidate and Partial. A condition gives Conditional, and a diagnostic gives
  // Unknown even where the term is still reported. The empty series reads as the integer 0, but
  // not when the answer carries a failure.
  const struct {
    Answer answer;
    ResultStatus status;
    Coverage coverage;
    std::optional<TermId> term;
    std::optional<uint64_t> evidence = std::nullopt;
  } rows[] = {
      {{{known}}, Exact, Coverage::Full, known, 1},
      {{{other}}, Candidate, Coverage::Partial, other},
      {{{known}, {real}}, Conditional, Coverage::Partial, known},
      {{{known}, {}, Diagnostic(DiagnosticCode::DomainError)}, Unknown, Coverage::Unsupported, known},
      {{{empty}}, Candidate, Coverage::Partial, push_int(session, 0)},
      {{{empty}, {}, Diagnostic(DiagnosticCode::DomainError)}, Unknown, Coverage::Unsupported, std::nullopt},
      {{{SeriesRef{7}}}, Candidate, Coverage::Partial, std::nullopt},
  };
  for (const auto& [answer, status, coverage, term, evidence] : rows) {
    const auto fact = evidence ? std::optional(FactId{*evidence}) : std::nullopt;
    const ResultRecord record = computation_from_domain(session, {std::make_shared<const Answer>(answer)}, fact);
    EXPECT_EQ(std::tuple(record.status, record.coverage, record.symbolic(), admitted(record)),
              std::tuple(status, coverage, term, evidence));
    EXPECT_EQ(record.details().provider, ProviderStamp{ProviderKind::Calculus});
    EXPECT_EQ(record.details().conditions, answer.conditions);
    EXPECT_EQ(record.details().diagnostics.size(), answer.failure ? 1u : 0u);
    EXPECT_TRUE(record.value());
  }
}

TEST(ResultsFromDomains, solutions) {
  const std::tuple<const char*, ResultStatus, Coverage> rows[] = {
      {"Complete", Candidate, Coverage::Full},
      {"CompleteUnderAssumptions", Candidate, Coverage::Full},
      {"CertifiedSubset", Candidate, Coverage::Partial},
      {"CertifiedSuperset", Candidate, Coverage::Partial},
      {"LocalOnly", Candidate, Coverage::Partial},
      {"Probable", Candidate, Coverage::Partial},
      {"ResourceLimited", ResourceLimited, Coverage::Partial},
      {"Unsupported", Unknown, Coverage::Unsupported},
      {"Invalid", Invalid, Coverage::Unsupported},
  };
  Session session;
  // Counts through the coverage codes from 0, so the rows must stand in the order of those codes:
  // the ninth row, Invalid, is tested with code 8.
  uint8_t code = 0;
  for (const auto& [name, status, coverage] : rows) {
    const solve::SolveOutcome answer{read_term(session, "{}"), solve::CoverageStatus{code++}};
    const ResultRecord record = computation_from_domain(session, {std::make_shared<const solve::SolveOutcome>(answer)});
    EXPECT_EQ(std::tuple(record.status, record.coverage, record.symbolic()), std::tuple(status, coverage, answer.term));
    EXPECT_EQ(std::get<TrustedKernelSummary>(record.details().evidence.at(0)).summary,
              std::string("solution_rules coverage=") + name);
  }
}

TEST(ResultsFromDomains, polynomials) {
  using namespace polynomial;
  Session session;
  // Builds a new object on each call, so a result in the table below can match a committed one by
  // content but not by address.
  const auto answer = [](RingId ring) {
    CanonicalPolynomial zero;
    zero.ring = ring;
    return std::make_shared<const PolynomialResult>(PolynomialDomainValue{std::move(zero)});
  };
  // Operands 1, 2 and 3 give three distinct keys with answers in rings 0, 1 and 1. Facts count
  // from 0, so the ring 1 answer belongs to facts 1 and 2, and the table expects the earlier. Ring
  // 2 is not committed, so its answer stays a Candidate.
  for (uint64_t operand : {1, 2, 3}) {
    PolynomialCacheKey key;
    key.input_fingerprints = key.request_order = {operand};
    ASSERT_TRUE(commit_polynomial(session.domains().claims, key, answer(RingId(operand > 1)), session.domains().rings));
  }
  const std::tuple<std::shared_ptr<const PolynomialResult>, ResultStatus, Coverage, std::optional<uint64_t>> rows[] = {
      {answer(RingId(1)), Exact, Coverage::Full, 1},
      {answer(RingId(2)), Candidate, Coverage::Partial, std::nullopt},
      {std::make_shared<const PolynomialResult>(Diagnostic(DiagnosticCode::DomainError)), Unknown,
       Coverage::Unsupported, std::nullopt},
  };
  for (const auto& [result, status, coverage, evidence] : rows) {
    const ResultRecord record = computation_from_domain(session, {result});
    EXPECT_EQ(std::tuple(record.status, record.coverage, admitted(record)), std::tuple(status, coverage, evidence));
    EXPECT_EQ(record.details().provider, ProviderStamp{ProviderKind::Polynomial});
    EXPECT_FALSE(record.symbolic());
  }
}

}  // namespace
}  // namespace morvex_engine
