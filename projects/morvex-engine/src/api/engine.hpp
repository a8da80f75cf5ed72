// The public entry of the engine.
#pragma once

#include "morvex-engine/src/api/request.hpp"
#include "morvex-engine/src/names.hpp"

namespace morvex_engine {

class Session;

struct MorvexEngine {
  static Result<ResultId> execute_request(Session& session, const MorvexRequest& request);
};

}  // namespace morvex_engine
