// Answers questions about matrices directly, until the domains have their own way in. Every other domain is refused.
#include <array>

#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/domains/linear_algebra/resolve.hpp"
#include "morvex-engine/src/domains/linear_algebra/result.hpp"
#include "morvex-engine/src/execution/execution_host/outcome.hpp"
#include "morvex-engine/src/reasoning/semantic_entry.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {

// For another domain the outcome carries only its name, which domain_result_from_semantic_outcome
// then turns into an error.
Result<SemanticOutcome> execute_domain_goal(Session& session, const DomainRequest& request) {
  using namespace std::string_view_literals;
  // Looked up by the index of the alternative that request.value holds, so the order here must
  // follow that variant, with an entry for each alternative.
  static constexpr std::array names{"calculus"sv, "numbertheory"sv, "polynomial"sv,    "group"sv,        "field"sv,
                                    "galois"sv,   "graphtheory"sv,  "linearalgebra"sv, "optimization"sv, "solve"sv};
  if (request.domain() != Domain::LinearAlgebra) return Inconclusive{names[request.value.index()]};
  const auto& matrices = std::get<std::shared_ptr<const linear_algebra::LinearAlgebraRequest>>(request.value);
  // Numeric bindings are resolved before the run; names of matrices are found during it through
  // the lookup.
  const auto resolved = resolve_own_numeric_bindings(session, *matrices);
  return Answered{{std::make_shared<linear_algebra::LinearAlgebraResult>(
      execute_linear_algebra_with_bindings(resolved, session.matrices(), linear_algebra::matrix_lookup(session)))}};
}

// Takes the outcome by value so that the result can be moved out. The error for an unanswered
// question isn't always final: call_provider falls back to ordinary evaluation where the question
// has such a form.
Result<DomainResult> domain_result_from_semantic_outcome(const Session&, SemanticOutcome outcome) {
  if (auto* answered = std::get_if<Answered>(&outcome)) return std::move(answered->result);
  return Diagnostic(DiagnosticCode::UnsupportedOperation)
      .detail("component", "ExecutionHost")
      .detail("missing", std::get<Inconclusive>(outcome).missing);
}

}  // namespace morvex_engine
