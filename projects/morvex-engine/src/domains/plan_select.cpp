/*
 * Picks the name of the representation for a request by its domain alone. Only linear algebra
 * looks at the request's content, and its operands must pass their check before the name is
 * returned.
 */
#include "morvex-engine/src/domains/plan_select.hpp"

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/request.hpp"
#include "morvex-engine/src/domains/plan_normalize.hpp"

namespace morvex_engine {

Result<std::string_view> select_domain_representation(Session& session, const DomainRequest& request) {
  constexpr std::string_view stage = "plan_select";
  switch (request.domain()) {
    case Domain::Calculus:
      return "term_store";
    case Domain::LinearAlgebra:
      TRY(check_matrix_operands(
          session, *std::get<std::shared_ptr<const linear_algebra::LinearAlgebraRequest>>(request.value), stage));
      return "matrix_object_store";
    case Domain::Solve:
      return "solve_problem";
    // A domain without its own case above is refused here.
    default:
      return stage_failure(stage, "representation_missing");
  }
}

}  // namespace morvex_engine
