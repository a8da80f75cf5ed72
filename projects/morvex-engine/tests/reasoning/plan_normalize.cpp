/*
 * Checks the two stages that look at a request before it is computed: normalization, which refuses
 * references to objects the session does not hold, and selection, which names the representation
 * for the domain. The tests build requests with some references that exist and some that do not,
 * and compare the error with the first missing one. The matrix test runs both stages on the same
 * requests, because both refuse missing matrices.
 */
#include "morvex-engine/src/reasoning/plan_normalize.hpp"

#include <gtest/gtest.h>

#include "../support/term_text.hpp"
#include "morvex-engine/src/domains/calculus/request.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/domains/linear_algebra/request.hpp"
#include "morvex-engine/src/domains/polynomial/request.hpp"
#include "morvex-engine/src/domains/solve/request.hpp"
#include "morvex-engine/src/reasoning/plan_select.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

// Success becomes an empty string, so passing and failing rows go through the same comparison.
std::string text_of(const auto& outcome) { return outcome ? "" : outcome.error().to_string(); }

// The first term that is missing among those that a request names; 0 when the request passes.
TEST(NormalizeRequest, terms_must_exist) {
  using namespace calculus::request;
  using namespace calculus;
  Session session;
  const TermId here = read_term(session, "x");
  // Only x is read into the session, so ids above 1000 name nothing. The offset comes back in the
  // error: gone(2) is reported as term 1002.
  const auto gone = [](uint32_t number) { return TermId(1000 + number); };
  const SymbolId x(999);  // variables are never tested
  // When several terms are missing, the one named earlier is reported: a limit with both its
  // expression and its point missing gives 1. An initial condition is tested after the equation,
  // its point before its value, and an empty list has nothing to miss.
  const std::pair<decltype(CalculusRequest::value), uint32_t> rows[] = {
      {Derivative{here, x, {}}, 0},
      {Derivative{gone(1), x, {}}, 1},
      {Limit{here, x, PositiveInfinity{}}, 0},
      {Limit{here, x, FinitePoint{gone(2)}}, 2},
      {Limit{gone(1), x, FinitePoint{gone(2)}}, 1},
      {Integral{gone(1), x}, 1},
      {DefiniteIntegral{here, x, gone(1), gone(2)}, 1},
      {DefiniteIntegral{here, x, here, gone(2)}, 2},
      {Taylor{here, x, gone(1), 3}, 1},
      {Laurent{here, x, gone(1), 3}, 1},
      {Asymptotic{gone(1), x, 3}, 1},
      {Residue{gone(1), x, gone(2)}, 1},
      {Gradient{gone(1), {x}}, 1},
      {Jacobian{{here, gone(1)}, {x}}, 1},
      {Jacobian{{}, {x}}, 0},
      {Hessian{gone(1), {x}}, 1},
      {Divergence{{gone(1), gone(2)}, {x}}, 1},
      {Curl{{here, gone(2)}, {x}}, 2},
      {DSolve{here, x, x, std::pair(gone(2), gone(3))}, 2},
      {DSolve{gone(1), x, x, std::pair(gone(2), gone(3))}, 1},
      {DSolve{here, x, x, std::pair(here, gone(3))}, 3},
      {DSolve{here, x, x, {}}, 0},
      {Transform{TransformKind::Laplace, gone(1), x, x}, 1},
  };
  for (const auto& [question, missing] : rows) {
    const auto outcome =
        normalize_domain_request(session, {std::make_shared<const CalculusRequest>(CalculusRequest{question, {}})});
    EXPECT_EQ(text_of(outcome), missing ? "MORVEX_UNSUPPORTED_OPERATION args={term=" + std::to_string(1000 + missing) +
                                              "} details={domain=plan_normalize, reason=missing_term_id}"
                                        : "")
        << "kind " << question.index();
  }
}

TEST(NormalizeRequest, matrices_must_exist_unless_they_are_named) {
  using namespace linear_algebra;
  using enum MatrixOperation;
  Session session;
  // This is the only matrix in the session, so 7 and 8 stay missing.
  const MatrixRef here = session.matrices().intern(MatrixValue::zeros(ElementParentKind::Integers, 1, 1).value());
  const MatrixRef gone(7), gone_too(8);
  // A symbol stands for a matrix without being looked up, which is why a product of a name and a
  // missing matrix fails on the matrix alone.
  const SymbolId name(0);
  // Only the operands that an operation uses are tested. The determinant passes with a missing
  // second operand but fails with a missing first one, while a product with both missing reports
  // 7, its first.
  const std::pair<LinearAlgebraRequest, int> rows[] = {
      {{Det, {here, gone}}, 0},  // it has one operand
      {{Det, {gone, here}}, 7},         {{IndexScalar, {gone, here}}, 7}, {{MatMul, {name, gone}}, 7},
      {{MatMul, {gone, name}}, 7},      {{MatMul, {gone, gone_too}}, 7},  {{KroneckerProduct, {here, gone_too}}, 8},
      {{LinearSolve, {name, name}}, 0},
  };
  for (const auto& [question, missing] : rows) {
    const DomainRequest request{std::make_shared<const LinearAlgebraRequest>(question)};
    // The stages give the same error except for the domain in its details.
    const auto expected = [&](const char* stage) {
      if (!missing) return std::string();
      return "MORVEX_UNSUPPORTED_OPERATION args={ref=" + std::to_string(missing) + "} details={domain=" + stage +
             ", reason=missing_matrix_ref}";
    };
    EXPECT_EQ(text_of(normalize_domain_request(session, request)), expected("plan_normalize"));
    EXPECT_EQ(text_of(select_domain_representation(session, request)), expected("plan_select"));
  }
}

TEST(NormalizeRequest, polynomials_must_exist) {
  using namespace polynomial;
  Session session;
  const auto ask = [](decltype(PolynomialRequest::value) question) {
    return DomainRequest{std::make_shared<const PolynomialRequest>(PolynomialRequest{std::move(question)})};
  };
  const std::string missing =
      "MORVEX_UNSUPPORTED_OPERATION args={ref=4} details={domain=plan_normalize, reason=missing_polynomial_ref}";
  // Nothing has been interned, so both operands are missing and the first is reported.
  EXPECT_EQ(text_of(normalize_domain_request(session, ask(request::Add{{4}, {5}}))), missing);
  // Without generators there is no reference to test, so the request passes until one is added.
  request::Groebner groebner;
  EXPECT_EQ(text_of(normalize_domain_request(session, ask(groebner))), "");
  groebner.generators = {{4}};
  EXPECT_EQ(text_of(normalize_domain_request(session, ask(groebner))), missing);
}

TEST(SelectRepresentation, each_domain_has_its_own) {
  Session session;
  // The rows avoid references to stored objects where selection would refuse them: the determinant
  // takes a symbol, since a missing matrix would end in an error instead of a name.
  const std::pair<DomainRequest, const char*> rows[] = {
      {{std::make_shared<const calculus::CalculusRequest>()}, "term_store"},
      {{std::make_shared<const polynomial::PolynomialRequest>(
           polynomial::PolynomialRequest{polynomial::request::Groebner{}})},
       "canonical_distributed_sparse"},
      {{std::make_shared<const linear_algebra::LinearAlgebraRequest>(
           linear_algebra::LinearAlgebraRequest{linear_algebra::MatrixOperation::Det, {SymbolId(0), {}}})},
       "matrix_object_store"},
      {{std::make_shared<const solve::SolveRequest>()}, "solve_problem"},
  };
  for (const auto& [request, name] : rows) EXPECT_EQ(select_domain_representation(session, request).value(), name);
}

}  // namespace
}  // namespace morvex_engine
