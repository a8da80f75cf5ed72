// The plan of a domain question: the steps from the request to an answer that can be trusted.
#pragma once

#include <cstdint>
#include <span>

#include "morvex-engine/src/domains/dispatch.hpp"

namespace morvex_engine {

enum class PlanStep : uint8_t {
  NormalizeRequest,
  SelectRepresentation,
  OpenCrossDomainView,
  CallDomainProvider,
  Verify,
  MaterializeResult,
  EmitResidual,
};

// One of the two constant plans.
std::span<const PlanStep> plan_domain(const DomainRequest& request);

}  // namespace morvex_engine
