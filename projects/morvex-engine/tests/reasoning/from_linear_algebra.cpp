/*
 * Checks how linear algebra answers become result records. The first test flattens each record to
 * one line of status, coverage and evidence, so that a table can compare many kinds of answer;
 * they all pass through one session, where an equal matrix gets the same reference. The second
 * test looks past that text at the label, diagnostics, reference and stored value, and at an
 * answer that is only a refusal.
 */
#include "morvex-engine/src/reasoning/from_linear_algebra.hpp"

#include <gtest/gtest.h>

#include <cmath>

#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/reasoning/from_domain.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

using namespace linear_algebra;
using Kind = LinearAlgebraValue::Kind;

MatrixResult integers() { return MatrixValue::identity(ElementParentKind::Integers, 2).value(); }

// "Exact Full: text; text"
std::string summary(const ResultRecord& record) {
  // The closing colon doubles as a marker: while it is the last character no evidence has been
  // added, so the first summary follows a space and later ones a semicolon. Without evidence the
  // text simply ends at the colon.
  std::string text = std::string(to_string(record.status)) + " " + std::string(to_string(record.coverage)) + ":";
  for (const ResultEvidence& evidence : record.details().evidence) {
    text += (text.back() == ':' ? " " : "; ") + std::get<TrustedKernelSummary>(evidence).summary;
  }
  return text;
}

std::string summary(Session& session, LinearAlgebraResult answer) {
  return summary(computation_from_domain(session, {std::make_shared<LinearAlgebraResult>(std::move(answer))}));
}

TEST(FromLinearAlgebra, claims_what_the_algorithm_guarantees) {
  using enum SolveDisposition::Kind;
  const auto exact = [](SolveDisposition disposition) {
    return ExactSolveOutcome{.solution = std::nullopt, .disposition = std::move(disposition)};
  };
  // Rank 1, tolerance 1e-12 and the empty residual are fixed here and come back as the text in
  // ranks, so the two have to change together.
  const auto machine = [](SolveDisposition::Kind kind) {
    return MachineSolveOutcome{
        .solution = std::nullopt, .residual_inf = {}, .rank = 1, .tolerance = 1e-12, .disposition = {kind}};
  };
  MatrixResult measured = integers();
  measured.residual_inf = 0.5;
  measured.conditioning = 2;
  // The expected text writes 1e30 as a 1 and its zeros, the shortest digits that read back as the
  // same double, not the double's exact value and not with an exponent.
  MatrixResult conditioned = integers();
  conditioned.conditioning = 1e30;
  const std::string stored = "matrix_ref=0 revision=0; shape=2x2 element_domain=Integers guarantee=Exact";
  const std::string ranks = "; numerical_rank=1 pivot_threshold=0.000000000001 residual_inf=none";
  // Kind and disposition decide together: Inconsistent is a Full answer for ExactSolve but a
  // Partial one for InverseOutcome. Counts come from the lists, so pivots {0, 1} give rank=2 and
  // free columns {1, 3} give nullity=2. A plain rank adds no evidence, whatever its guarantee.
  struct {
    LinearAlgebraValue answer;
    std::string summary;
  } rows[] = {
      {{Kind::Matrix, integers()}, "Exact Full: " + stored},
      {{Kind::Array, measured}, "Exact Full: residual_inf=0.5 conditioning=2; " + stored},
      {{Kind::Array, conditioned}, "Exact Full: conditioning=1000000000000000000000000000000; " + stored},
      {{Kind::Rank, RankResult{1}}, "Exact Full:"},
      {{Kind::NumericalRank, RankResult{1, AlgorithmGuarantee::Approximate}}, "Approximate Full:"},
      {{Kind::Rank, RankResult{1, AlgorithmGuarantee::Partial}}, "Partial Partial:"},
      {{Kind::Rank, RankResult{1, AlgorithmGuarantee::Unsupported}}, "Unknown Unsupported:"},
      {{Kind::ConditionEstimate, ConditionNumberResult{INFINITY, 1}},
       "Approximate Full: condition_number=inf numerical_rank=1"},
      {{Kind::RowReduced, RrefResult{integers(), {0, 1}}}, "Exact Full: rank=2 pivot_cols=2; " + stored},
      {{Kind::NullBasis, NullSpaceResult{integers(), {1, 3}}}, "Exact Full: nullity=2 free_cols=[1, 3]; " + stored},
      {{Kind::ExactSolve, ExactSolveOutcome{integers(), {Unique}}}, "Exact Full: disposition=Unique; " + stored},
      {{Kind::ExactSolve, exact({Infinite, {2}})},
       "Exact Partial: disposition=Infinite free_var_count=1 free_vars=[2]"},
      {{Kind::ExactSolve, exact({Inconsistent})}, "Exact Full: disposition=Inconsistent"},
      {{Kind::InverseOutcome, exact({Inconsistent})}, "Exact Partial: disposition=Inconsistent"},
      {{Kind::InverseOutcome, exact({Singular})}, "Partial Partial: disposition=Singular"},
      {{Kind::MachineSolve, machine(Singular)}, "Partial Partial: disposition=Singular" + ranks},
      {{Kind::MachineSolve, machine(ResourceLimited)}, "ResourceLimited Partial: disposition=ResourceLimited" + ranks},
  };
  Session session;  // one matrix all along, so it keeps its reference
  for (auto& row : rows) EXPECT_EQ(summary(session, std::move(row.answer)), row.summary);
}

TEST(FromLinearAlgebra, keeps_the_answer_with_its_reference) {
  Session session;
  MatrixResult matrix = integers();
  matrix.diagnostics.push_back(Diagnostic(DiagnosticCode::PrecisionLoss, Severity::Warning));
  const auto answer = std::make_shared<LinearAlgebraResult>(LinearAlgebraValue{Kind::Matrix, matrix});
  const ResultRecord record = computation_from_domain(session, {answer});
  EXPECT_EQ(record.label, ResultLabel::DomainGoal);
  EXPECT_EQ(record.details().provider, ProviderStamp{ProviderKind::LinearAlgebra});
  EXPECT_EQ(record.details().diagnostics, matrix.diagnostics);
  // Reads the object the caller passed in, so the reference has to reach the shared answer itself.
  // The local matrix is a separate copy.
  EXPECT_EQ((*answer)->matrix()->matrix_ref, MatrixRef(0));
  // The record carries a key; the domain result itself is owned by the session's values.
  EXPECT_TRUE(std::holds_alternative<std::unique_ptr<DomainResult>>(*session.values.find(*record.value())));

  const Diagnostic refusal(DiagnosticCode::ShapeMismatch);
  const ResultRecord failure = computation_from_domain(session, {std::make_shared<LinearAlgebraResult>(refusal)});
  EXPECT_EQ(summary(failure), "Invalid Unsupported:");
  EXPECT_EQ(failure.details().diagnostics, std::vector{refusal});
  EXPECT_FALSE(failure.symbolic());
}

}  // namespace
}  // namespace morvex_engine
