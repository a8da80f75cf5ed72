// Looking for something anywhere in a term. A shared part is looked at once.
#pragma once

#include <functional>

#include "morvex-engine/src/runtime/values/arena.hpp"
#include "morvex-engine/src/step_meter.hpp"

namespace morvex_engine {

// The term itself counts as a part. A part costs a step, and one more for each operand; when the budget is gone the
// search ends as if it had found something. Of a part that `is_closed` names, the operands aren't looked at.
bool any_part(const TermStore& terms, TermId term, const std::function<bool(TermId)>& is_wanted, StepMeter meter = {},
              const std::function<bool(TermId)>& is_closed = {});

// Somewhere in it stands an unevaluated derivative, integral, limit, series or other question of calculus.
bool has_open_calculus(const TermStore& terms, TermId term, StepMeter meter = {});

}  // namespace morvex_engine
