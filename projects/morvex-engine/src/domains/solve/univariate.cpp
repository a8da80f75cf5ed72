/*
 * Solves a polynomial equation over the rationals by factoring it and reading a root from each
 * component of degree 1. The equation becomes a zero form, then coefficients by power, then a
 * canonical polynomial, whose factorization is turned into branches. A component of higher degree
 * gives no branch and shows only in the coverage. The ring table has to be the same throughout,
 * since the polynomial's ring is interned there before the factoring reads it.
 */
#include "morvex-engine/src/domains/solve/univariate.hpp"

#include <utility>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/polynomial/builder.hpp"
#include "morvex-engine/src/domains/polynomial/factor.hpp"
#include "morvex-engine/src/domains/solve/coefficients.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace morvex_engine::solve {
namespace {

namespace kernel_number = morvex_numeric::kernel_number;
using polynomial::CanonicalPolynomial;
using Completeness = polynomial::PolynomialFactorizationCompleteness;

constexpr uint32_t max_equation_degree = 64, max_factoring_rounds = 10'000;

Result<CanonicalPolynomial> polynomial_of(CoefficientMap coefficients, SymbolId unknown, polynomial::RingTable& rings,
                                          StepMeter meter) {
  // A map without terms is refused before a ring is interned for it.
  if (coefficients.empty()) return diag("empty_polynomial");
  polynomial::PolynomialBuilder builder(
      TRY(rings.intern(polynomial::CoefficientDomain::rational(), {unknown}, polynomial::MonomialOrder::lex())));
  // The ring has one variable, so each monomial is a list of one exponent: 3x^2 goes in as 3 with
  // {2}.
  for (auto& [power, coefficient] : coefficients) builder.push_term(std::move(coefficient), {power});
  return builder.build(rings, meter);
}

// None unless the degree is 1.
Result<std::optional<NumericValue>> linear_root(const CanonicalPolynomial& component, StepMeter meter) {
  // The constant starts at zero because a component such as 2x has no term of power 0.
  const NumericValue zero, *leading = nullptr, *constant = &zero;
  for (const auto& [coefficient, exponents] : component.terms) {
    if (exponents.size() != 1) return mismatch("adapt_univariate", "expected_univariate");
    if (exponents[0] > 1) return std::nullopt;
    (exponents[0] == 1 ? leading : constant) = &coefficient;
  }
  // A component that is only a constant ends here, so the division below has a leading coefficient
  // to divide by.
  if (!leading) return std::nullopt;
  if (!meter.spend_on_quotient(*constant, *leading)) return budget_exceeded();
  // From ax + b = 0 follows -b/a: 2x - 6 gives 6/2 = 3.
  Result<NumericValue> root = kernel_number::div(kernel_number::neg(*constant), *leading);
  if (!root) return during("linear_root", std::move(root).error());
  return *std::move(root);
}

CoverageStatus coverage_of(const polynomial::PolynomialFactorization& factorization, size_t roots) {
  switch (factorization.completeness()) {
    case Completeness::Complete:
      // Two components with two roots are Complete, with one root a CertifiedSubset, and with none
      // Unsupported.
      if (roots == factorization.components.size()) return CoverageStatus::Complete;
      return roots > 0 ? CoverageStatus::CertifiedSubset : CoverageStatus::Unsupported;
    case Completeness::Probable:
      return CoverageStatus::Probable;
    case Completeness::Partial:
      return CoverageStatus::CertifiedSubset;
    case Completeness::ResourceLimited:
      return CoverageStatus::ResourceLimited;
  }
  // Each case above returns, and getting here would be undefined behaviour, so a new enumerator
  // needs its own case.
  std::unreachable();
}

}  // namespace

Result<SolutionSet> solve_univariate_equation(Workspace& work, const UnivariateEquation& asked,
                                              polynomial::RingTable& rings) {
  const StepMeter meter = work.session().meter();
  CoefficientMap coefficients =
      TRY(collect_coeffs(work, TRY(equation_to_zero_form(work, asked.equation)), asked.unknown));
  const CanonicalPolynomial polynomial = TRY(polynomial_of(std::move(coefficients), asked.unknown, rings, meter));
  const SolveProblem problem = TRY(
      assemble_solve_problem(work.terms(), {&asked.equation, 1}, {asked.unknown}, {}, SolveGoal::PolynomialRootSet));
  return execute_polynomial_root_goal(problem, polynomial, rings, max_equation_degree, max_factoring_rounds, meter);
}

Result<SolutionSet> execute_polynomial_root_goal(const SolveProblem& problem, const CanonicalPolynomial& polynomial,
                                                 const polynomial::RingTable& rings, uint32_t max_degree,
                                                 uint32_t max_rounds, StepMeter meter) {
  TRY(require_goal(problem, SolveGoal::PolynomialRootSet));
  // The adaptation below reads the first unknown without a check of its own.
  if (problem.unknowns.size() != 1) return mismatch("execute_goal", "univariate_expects_one_unknown");
  return adapt_univariate_factorization(TRY(factor_univariate(polynomial, rings, max_degree, max_rounds, meter)),
                                        problem.unknowns[0], meter);
}

Result<SolutionSet> adapt_univariate_factorization(const polynomial::PolynomialFactorization& factorization,
                                                   SymbolId unknown, StepMeter meter) {
  std::vector<SolutionBranch> branches;
  for (const auto& component : factorization.components) {
    // A failure in one component ends the whole adaptation, and the roots found before it are
    // dropped.
    if (auto root = TRY(linear_root(component.polynomial, meter)))
      branches.emplace_back().values.push_back(*std::move(root));
  }
  // Counts the branches, so it has to come before they are moved into the set.
  const CoverageStatus coverage = coverage_of(factorization, branches.size());
  return SolutionSet{{unknown}, std::move(branches), coverage};
}

}  // namespace morvex_engine::solve
