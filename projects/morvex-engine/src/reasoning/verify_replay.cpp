#include "morvex-engine/src/reasoning/verify_replay.hpp"

#include <optional>
#include <string>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/calculus/value.hpp"
#include "morvex-engine/src/domains/linear_algebra/result.hpp"
#include "morvex-engine/src/domains/polynomial/groebner/verify.hpp"
#include "morvex-engine/src/domains/polynomial/value.hpp"
#include "morvex-engine/src/reasoning/providers.hpp"
#include "morvex-engine/src/reasoning/state.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

using calculus::CalculusValue;
using linear_algebra::LinearAlgebraResult;
using polynomial::PolynomialResult;
using CalculusResult = calculus::CalculusResult<CalculusValue>;

Diagnostic mismatch(std::string_view reason) { return stage_failure("plan_exec", reason); }

bool values_match(Session& session, const CalculusValue& replayed, const CalculusValue& stored) {
  const auto *term = std::get_if<TermId>(&replayed.value), *stored_term = std::get_if<TermId>(&stored.value);
  if (term && stored_term) return session.terms.structural_eq(*term, *stored_term);
  const auto *series = std::get_if<calculus::SeriesRef>(&replayed.value),
             *stored_series = std::get_if<calculus::SeriesRef>(&stored.value);
  if (series && stored_series && *series != *stored_series) {
    const auto *found = session.domains().series.get(*series),
               *stored_found = session.domains().series.get(*stored_series);
    return found && stored_found && *found == *stored_found;
  }
  return replayed == stored;
}

Result<void> compare(Session& session, const CalculusResult& replayed, const CalculusResult& stored) {
  if (session.meter().gone()) return budget_exceeded();  // which is why they would differ
  if (replayed.failure.has_value() != stored.failure.has_value() ||
      replayed.is_unconditional() != stored.is_unconditional()) {
    return mismatch("calculus_result_shape_mismatch");
  }
  if (stored.failure) return {};
  if (replayed.conditions != stored.conditions) return mismatch("calculus_conditions_mismatch");
  if (!values_match(session, replayed.value, stored.value)) return mismatch("calculus_recompute_mismatch");
  return {};
}

Result<void> compare(Session& session, const PolynomialResult& replayed, const PolynomialResult& stored) {
  if (replayed.has_value() != stored.has_value()) return mismatch("polynomial_result_shape_mismatch");
  if (!stored) return {};
  if (*replayed != *stored) return mismatch("polynomial_recompute_mismatch");
  const auto* basis = std::get_if<polynomial::GroebnerBasisValue>(&stored->value);
  if (!basis || !basis->is_proven()) return {};
  const auto checked = verify_groebner_basis(basis->basis, session.domains().rings);
  if (!checked) return mismatch("groebner_independent_verify_failed");
  if (!checked->passed) return mismatch("groebner_basis_not_complete");
  return {};
}

std::optional<std::string> reason_of(const Diagnostic& failure) {
  const auto reason = failure.details().find("reason");
  if (reason == failure.details().end()) return std::nullopt;
  return reason->second.to_string();
}

Result<void> compare(Session&, const LinearAlgebraResult& replayed, const LinearAlgebraResult& stored) {
  if (replayed.has_value() != stored.has_value()) return mismatch("linear_algebra_result_shape_mismatch");
  if (!stored) {
    if (reason_of(replayed.error()) == reason_of(stored.error())) return {};
    return mismatch("linear_algebra_error_reason_mismatch");
  }
  if (*replayed != *stored) return mismatch("linear_algebra_recompute_mismatch");
  return {};
}

// Answer is the payload of this domain's results.
template <class Answer>
Result<void> replay(Session& session, const DomainRequest& request, const DomainResult& stored,
                    std::string_view kind_mismatch) {
  const auto* answer = std::get_if<std::shared_ptr<Answer>>(&stored.value);
  if (!answer) return mismatch(kind_mismatch);
  const DomainResult replayed = call_domain_provider(session, request);
  return compare(session, *std::get<std::shared_ptr<Answer>>(replayed.value), **answer);
}

}  // namespace

Result<void> verify_recompute_domain_result(Session& session, const DomainRequest& request,
                                            const DomainResult& stored) {
  switch (request.domain()) {
    case Domain::Calculus:
      return replay<const CalculusResult>(session, request, stored, "calculus_result_kind_mismatch");
    case Domain::Polynomial:
      return replay<const PolynomialResult>(session, request, stored, "polynomial_result_kind_mismatch");
    case Domain::LinearAlgebra:
      return replay<LinearAlgebraResult>(session, request, stored, "linear_algebra_result_kind_mismatch");
    case Domain::Solve:
      return {};
    default:
      return mismatch("result_without_comparison");
  }
}

}  // namespace morvex_engine
