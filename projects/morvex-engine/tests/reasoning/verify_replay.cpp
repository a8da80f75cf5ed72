/*
 * Checks the comparison of a stored answer with the one a provider gives when it is asked again.
 * Tables pair a stored and a replayed result with the expected refusal, and check installs a
 * provider that returns the replayed one before it calls verify_recompute_domain_result. The
 * tables for calculus, polynomials and linear algebra differ because each domain has its own idea
 * of equal failures, conditions and values. A last test leaves the providers empty to show which
 * answers are refused before any run.
 */
#include "morvex-engine/src/reasoning/verify_replay.hpp"

#include <gtest/gtest.h>

#include <cmath>

#include "../support/term_text.hpp"
#include "morvex-engine/src/domains/calculus/value.hpp"
#include "morvex-engine/src/domains/linear_algebra/result.hpp"
#include "morvex-engine/src/domains/polynomial/request.hpp"
#include "morvex-engine/src/domains/polynomial/value.hpp"
#include "morvex-engine/src/domains/solve/request.hpp"
#include "morvex-engine/src/reasoning/state.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

using namespace calculus;
using linear_algebra::LinearAlgebraResult;
using linear_algebra::MatrixValue;
using polynomial::PolynomialResult;

// One comparison. An empty refusal means that the replay confirms the stored answer; otherwise it
// is the reason expected in the error.
struct Row {
  DomainResult stored, replayed;  // what the provider answered, and what it answers when it is asked again
  const char* refusal;
};

void check(Session& session, const DomainRequest& request, const std::vector<Row>& rows) {
  for (size_t row = 0; row < rows.size(); ++row) {
    Providers providers;
    // The provider ignores its arguments and refers to the loop's row, so it is valid only within
    // this turn of the loop.
    providers[request.domain()] = [&](Session&, const DomainRequest&) { return rows[row].replayed; };
    session.domains().providers = &providers;
    const auto verdict = verify_recompute_domain_result(session, request, rows[row].stored);
    // The session holds only a pointer to the providers, and the local ones end with this turn.
    // Going back to the standard ones keeps that pointer from dangling.
    session.domains().providers = &standard_providers();
    const std::string reason = rows[row].refusal;
    EXPECT_EQ(verdict ? "" : verdict.error().to_string(),
              reason.empty() ? "" : "MORVEX_UNSUPPORTED_OPERATION details={domain=plan_exec, reason=" + reason + "}")
        << "row " << row;
  }
}

Diagnostic failure(std::string_view reason, DiagnosticCode code = DiagnosticCode::DomainError) {
  return Diagnostic(code).detail("reason", reason);
}

TEST(VerifyReplay, calculus) {
  using Answer = CalculusResult<CalculusValue>;
  Session session;
  const TermId one = read_term(session, "1"), x = read_term(session, "x");
  // Stores a series that differs only in its order and point, so rows can compare equal and
  // unequal series through their references.
  const auto series = [&](uint32_t order, TermId point) {
    return session.domains().series.intern({{{one, 2}}, {}, SymbolId(0), point, order});
  };
  const morvex_types::Condition positive{morvex_types::ConditionKind::Positive, 1};
  const morvex_types::Condition real{morvex_types::ConditionKind::Real, 1};
  const auto of = [](Answer answer) { return DomainResult{std::make_shared<const Answer>(std::move(answer))}; };
  // Shape comes first: an answer with conditions never matches one without, nor a failure a
  // success. Two failures agree whatever their reason, code or value. Conditions are compared
  // before values, so the row where both differ reports the conditions. Series 90 and 91 aren't
  // stored here; equal references still agree, and different ones don't. In gradients the order of
  // the components counts.
  const std::vector<Row> rows{
      {of({{one}}), of({{one}}), ""},
      {of({{one}}), of({{x}}), "calculus_recompute_mismatch"},
      {of({{one}, {positive}}), of({{one}, {positive}}), ""},
      {of({{one}, {positive}}), of({{x}, {real}}), "calculus_conditions_mismatch"},
      {of({{one}, {positive}}), of({{one}, {positive, real}}), "calculus_conditions_mismatch"},
      {of({{one}, {positive}}), of({{one}}), "calculus_result_shape_mismatch"},
      {of({{one}}), of({{one}, {}, failure("a")}), "calculus_result_shape_mismatch"},
      {of({{one}, {}, failure("a")}), of({{x}, {}, failure("b", DiagnosticCode::TypeMismatch)}), ""},
      {of({{series(3, x)}}), of({{series(3, x)}}), ""},
      {of({{series(3, x)}}), of({{series(4, x)}}), "calculus_recompute_mismatch"},
      {of({{SeriesRef{90}}}), of({{SeriesRef{90}}}), ""},
      {of({{SeriesRef{90}}}), of({{SeriesRef{91}}}), "calculus_recompute_mismatch"},
      {of({{one}}), of({{series(3, x)}}), "calculus_recompute_mismatch"},
      {of({{value::Gradient{{}, {one, x}, x}}}), of({{value::Gradient{{}, {one, x}, x}}}), ""},
      {of({{value::Gradient{{}, {one, x}, x}}}), of({{value::Gradient{{}, {x, one}, x}}}),
       "calculus_recompute_mismatch"},
      {of({{value::Transform{{one, true}, x, {}, {}}}}), of({{value::Transform{{{}, true}, x, {}, {}}}}),
       "calculus_recompute_mismatch"},
  };
  // An empty request will do, since the provider returns the prepared answer without looking at
  // it.
  check(session, {std::make_shared<const CalculusRequest>()}, rows);
}

TEST(VerifyReplay, polynomials) {
  Session session;
  using namespace polynomial;
  const auto of = [](PolynomialResult answer) {
    return DomainResult{std::make_shared<const PolynomialResult>(std::move(answer))};
  };
  // Builds a basis that has nothing but pending pairs, so the rows differ in just that field.
  const auto basis = [&](std::vector<std::pair<uint64_t, uint64_t>> pairs) {
    GroebnerBasisValue value;
    value.pending_pairs = std::move(pairs);
    return of(PolynomialDomainValue{std::move(value)});
  };
  // Two failures agree even with different reasons, but a failure and a value have different
  // shapes. The pending pairs are compared in order: {0, 1}, {0, 2} doesn't match the same pairs
  // the other way round.
  const std::vector<Row> rows{
      {of(failure("a")), of(failure("b")), ""},
      {of(failure("a")), basis({}), "polynomial_result_shape_mismatch"},
      {basis({}), basis({}), ""},  // complete, but nobody has marked it verified
      {basis({{0, 1}, {0, 2}}), basis({{0, 2}, {0, 1}}), "polynomial_recompute_mismatch"},
      {of(PolynomialDomainValue{Placeholder{}}), basis({}), "polynomial_recompute_mismatch"},
  };
  check(session, {std::make_shared<const PolynomialRequest>()}, rows);
}

TEST(VerifyReplay, linear_algebra) {
  using namespace linear_algebra;
  using enum LinearAlgebraValue::Kind;
  Session session;
  const auto of = [](LinearAlgebraResult answer) {
    return DomainResult{std::make_shared<LinearAlgebraResult>(std::move(answer))};
  };
  // A matrix of one entry, with a kind that can be changed while the entry stays the same.
  const auto matrix = [&](double entry, LinearAlgebraValue::Kind kind = Matrix) {
    return of(LinearAlgebraValue{kind, MatrixResult(MatrixValue::from_row_major(1, 1, std::vector{entry}).value())});
  };
  // This diagnostic has no reason at all, which must be told apart from one whose reason differs.
  const Diagnostic silent(DiagnosticCode::DomainError);
  // Entries are compared as numbers: 0.0 equals -0.0, and NaN doesn't equal itself. The kind
  // counts too, so 1 as a matrix doesn't match 1 as an array. Unlike in the other two domains,
  // failures must agree in their reason, while their codes may differ. Two failures without a
  // reason agree.
  const std::vector<Row> rows{
      {matrix(0.0), matrix(-0.0), ""},
      {matrix(1), matrix(1.5), "linear_algebra_recompute_mismatch"},
      {matrix(NAN), matrix(NAN), "linear_algebra_recompute_mismatch"},
      {matrix(1), matrix(1, Array), "linear_algebra_recompute_mismatch"},
      {matrix(1), of(silent), "linear_algebra_result_shape_mismatch"},
      {of(failure("a")), of(failure("a", DiagnosticCode::TypeMismatch)), ""},
      {of(failure("a")), of(failure("b")), "linear_algebra_error_reason_mismatch"},
      {of(failure("a")), of(silent), "linear_algebra_error_reason_mismatch"},
      {of(silent), of(Diagnostic(DiagnosticCode::TypeMismatch)), ""},
  };
  check(session, {std::make_shared<const LinearAlgebraRequest>()}, rows);
}

TEST(VerifyReplay, an_answer_of_another_domain_is_refused_without_a_run) {
  Session session;
  // No provider is set, so a refusal has to come from the kind of the stored answer alone.
  const Providers nobody;
  session.domains().providers = &nobody;
  const DomainResult matrix{std::make_shared<LinearAlgebraResult>(failure("a"))};
  const DomainResult number{std::make_shared<const CalculusResult<CalculusValue>>()};
  // The first three rows pair a request with an answer of another domain, and the reason names the
  // domain of the request. The solve row expects no refusal, although its stored answer comes from
  // calculus.
  const std::tuple<DomainRequest, DomainResult, const char*> rows[] = {
      {{std::make_shared<const CalculusRequest>()}, matrix, "calculus_result_kind_mismatch"},
      {{std::make_shared<const polynomial::PolynomialRequest>()}, matrix, "polynomial_result_kind_mismatch"},
      {{std::make_shared<const linear_algebra::LinearAlgebraRequest>()}, number, "linear_algebra_result_kind_mismatch"},
      {{std::make_shared<const solve::SolveRequest>()}, number, ""},
  };
  for (const auto& [request, stored, reason] : rows) {
    const auto verdict = verify_recompute_domain_result(session, request, stored);
    EXPECT_EQ(verdict ? "" : verdict.error().details().at("reason").to_string(), reason);
  }
}

}  // namespace
}  // namespace morvex_engine
