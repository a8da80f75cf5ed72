// A number for everything that a calculus request asks besides its term and its single variable.
#pragma once

#include <cstdint>

#include "morvex-engine/src/domains/calculus/request.hpp"

namespace morvex_engine::calculus {

// The same in every run. Lists enter without their length, so requests with several lists can share a number.
uint64_t calculus_request_identity(const CalculusRequest& request);

}  // namespace morvex_engine::calculus
