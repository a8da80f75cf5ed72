// A calculus provider for tests. It answers every question with the value of the term that is asked about, and counts
// its runs. A test can change its answers.
#pragma once

#include <functional>

#include "morvex-engine/src/domains/calculus/value.hpp"
#include "morvex-engine/src/reasoning/providers.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {

class ScriptedCalculus {
 public:
  using Answer = calculus::CalculusResult<calculus::CalculusValue>;

  // Must live as long as the session is asked.
  explicit ScriptedCalculus(Session& session);
  ScriptedCalculus(const ScriptedCalculus&) = delete;

  int runs = 0;
  std::function<void(Answer&)> change = [](Answer&) {};

 private:
  Providers providers_ = standard_providers();
};

}  // namespace morvex_engine
