/*
 * Gives the name of the representation for each domain, and for polynomial and matrix requests
 * first makes sure that the objects they refer to are there. Polynomials go through
 * check_polynomials, matrices through the check shared with the normalizing step; the other
 * domains get their name without a look at the session. The names are string literals, so the
 * returned view stays valid.
 */
#include "morvex-engine/src/reasoning/plan_select.hpp"

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/request.hpp"
#include "morvex-engine/src/domains/polynomial/request.hpp"
#include "morvex-engine/src/reasoning/plan_normalize.hpp"
#include "morvex-engine/src/reasoning/state.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

constexpr std::string_view select_stage = "plan_select";

Result<void> check_polynomials(DomainState& domains, const polynomial::PolynomialRequest& request) {
  for (polynomial::PolynomialRef ref : refs_from_request(request)) {
    const auto* entry = domains.polynomials.entry(ref);
    if (!entry) return stage_failure(select_stage, "missing_polynomial_ref").arg("ref", ref.value);
    const auto ring = entry->polynomial.ring;
    // The entry holds only a reference to its ring, so the ring is looked up separately and has a
    // failure of its own.
    if (!domains.rings.get(ring))
      return stage_failure(select_stage, "missing_ring_for_polynomial").arg("ring", ring.value);
  }
  return {};
}

}  // namespace

Result<std::string_view> select_domain_representation(Session& session, const DomainRequest& request) {
  switch (request.domain()) {
    case Domain::Calculus:
      return "term_store";
    case Domain::Polynomial:
      TRY(check_polynomials(session.domains(),
                            *std::get<std::shared_ptr<const polynomial::PolynomialRequest>>(request.value)));
      return "canonical_distributed_sparse";
    case Domain::LinearAlgebra:
      TRY(check_matrix_operands(session,
                                *std::get<std::shared_ptr<const linear_algebra::LinearAlgebraRequest>>(request.value),
                                select_stage));
      // The same check as in the normalizing step, but a failure here carries this step's name.
      return "matrix_object_store";
    case Domain::Solve:
      return "solve_problem";
    case Domain::NumberTheory:
      return "integer_numeric";
    case Domain::Group:
      return "permutation_presentation";
    case Domain::Field:
      return "field_presentation";
    case Domain::Galois:
      return "extension_presentation";
    case Domain::GraphTheory:
      return "graph_object";
    case Domain::Optimization:
      return "optimization_problem";
  }
  // Without a default the compiler can warn about a domain that has no case. Getting here with a
  // value outside the enum is undefined behaviour.
  __builtin_unreachable();
}

}  // namespace morvex_engine
