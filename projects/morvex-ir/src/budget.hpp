// Work on terms is paid for from the budget of the run in progress, if there is one. Nothing fails here: a run whose
// budget is gone ends at its next instruction.
#pragma once

#include <algorithm>
#include <cstdint>

#include "morvex-ir/src/store.hpp"

namespace morvex_ir {

inline void charge(const TermStore& store, uint64_t steps) {
  if (!store.running_budget || !*store.running_budget) return;
  uint64_t& left = **store.running_budget;
  left -= std::min(left, steps);
}

// A walk that remembers each compound that it has seen, for one with so many parts.
inline void charge_visit(const TermStore& store, uint64_t parts) { charge(store, 2 + parts / 2); }

}  // namespace morvex_ir
