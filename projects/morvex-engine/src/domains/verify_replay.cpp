/*
 * Checks a stored linear algebra result by asking the provider the same question again and
 * comparing both answers. They agree when both are equal values, or both are failures with the
 * same reason.
 */
#include "morvex-engine/src/domains/verify_replay.hpp"

#include <optional>
#include <string>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/result.hpp"
#include "morvex-engine/src/domains/providers.hpp"

namespace morvex_engine {
namespace {

using linear_algebra::LinearAlgebraResult;

Diagnostic mismatch(std::string_view reason) { return stage_failure("plan_exec", reason); }

// Nothing when the failure gives no reason, so two failures without one count as equal.
std::optional<std::string> reason_of(const Diagnostic& failure) {
  const auto reason = failure.details().find("reason");
  if (reason == failure.details().end()) return std::nullopt;
  return reason->second.to_string();
}

Result<void> compare(const LinearAlgebraResult& replayed, const LinearAlgebraResult& stored) {
  if (replayed.has_value() != stored.has_value()) return mismatch("linear_algebra_result_shape_mismatch");
  if (!stored) {
    // Only the reasons have to agree; other details of the two failures may differ.
    if (reason_of(replayed.error()) != reason_of(stored.error()))
      return mismatch("linear_algebra_error_reason_mismatch");
  } else if (*replayed != *stored) {
    return mismatch("linear_algebra_recompute_mismatch");
  }
  return {};
}

}  // namespace

Result<void> verify_recompute_domain_result(Session& session, const DomainRequest& request,
                                            const DomainResult& stored) {
  // Kept as a function so that the provider is called only where a replay is needed.
  const auto replay = [&] { return call_domain_provider(session, request); };
  switch (request.domain()) {
    case Domain::LinearAlgebra: {
      const auto* answer = std::get_if<std::shared_ptr<LinearAlgebraResult>>(&stored.value);
      // Tested before the replay, so a stored answer of the wrong kind costs no call.
      if (!answer) return mismatch("linear_algebra_result_kind_mismatch");
      return compare(*std::get<std::shared_ptr<LinearAlgebraResult>>(replay().value), **answer);
    }
    case Domain::Solve:
      return {};
    default:
      return mismatch("result_kind_unknown");
  }
}

}  // namespace morvex_engine
