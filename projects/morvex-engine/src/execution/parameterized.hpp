// ParameterizedTermPlan: a term compiled once and run as often as needed, each time with other values for some names.
#pragma once

#include <memory>
#include <span>
#include <utility>

#include "morvex-engine/src/names.hpp"

namespace morvex_engine {

class Session;
struct CompiledRequest;

class ParameterizedTermPlan {
 public:
  using Local = std::pair<SymbolId, TermId>;

  static Result<ParameterizedTermPlan> compile(Session& session, TermId term);

  // Runs in the session that compiled the plan. Of two values for one name the later counts. Inside a request the run
  // spends that request's budget; outside it has no limit.
  Result<ResultId> execute_with_locals(Session& session, std::span<const Local> locals) const;

 private:
  explicit ParameterizedTermPlan(std::shared_ptr<const CompiledRequest> request) : request_(std::move(request)) {}
  std::shared_ptr<const CompiledRequest> request_;
};

}  // namespace morvex_engine
