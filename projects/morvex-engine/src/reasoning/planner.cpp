/*
 * Picks one of two constant lists of steps, depending on whether the request is a calculus
 * question about a series. The returned span refers to a static array, so it can stay in a queue
 * after the request is gone.
 */
#include "morvex-engine/src/reasoning/planner.hpp"

#include "morvex-engine/src/domains/calculus/request.hpp"

namespace morvex_engine {
namespace {

using enum PlanStep;

constexpr PlanStep plan[] = {NormalizeRequest, SelectRepresentation, CallDomainProvider, Verify, MaterializeResult};
// The view looks at the series that the provider made.
constexpr PlanStep series_plan[] = {NormalizeRequest, SelectRepresentation, CallDomainProvider, OpenCrossDomainView,
                                    Verify,           MaterializeResult};

}  // namespace

std::span<const PlanStep> plan_domain(const DomainRequest& request) {
  const auto* calculus = std::get_if<std::shared_ptr<const calculus::CalculusRequest>>(&request.value);
  if (calculus && is_series((*calculus)->kind())) return series_plan;
  return plan;
}

}  // namespace morvex_engine
