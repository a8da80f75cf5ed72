// Short ways for dialects to put requests together.
#pragma once

#include <optional>
#include <span>
#include <string_view>
#include <vector>

#include "morvex-engine/src/api/request/control_plan.hpp"

namespace morvex_engine::plans {

MorvexRequest evaluate(TermId term);
MorvexRequest define(SymbolId symbol, TermId value, BindingOrigin origin = BindingOrigin::Ordinary);
MorvexRequest clear(SymbolId symbol, BindingOrigin origin);
MorvexRequest sequence(std::vector<MorvexRequest> items);
MorvexRequest branch(TermId condition, MorvexRequest then, std::optional<MorvexRequest> otherwise = std::nullopt);
// Ends the program when it is reached. The failure names this head, and nothing catches it.
MorvexRequest reject(std::string_view head, std::optional<TermId> statement = std::nullopt);

// Tests the conditions in turn. The first that comes out as `decided` makes that the answer; without one `last` runs.
MorvexRequest short_circuit(morvex_ir::TermStore& terms, std::span<const TermId> conditions, MorvexRequest last,
                            bool decided);

// Positions as they are written, or as the values of local names that are defined first.
struct Positions {
  std::vector<morvex_types::IndexSpec> specs;
  std::vector<MorvexRequest> definitions;

  // The next position is the value of this term.
  void add_computed(morvex_ir::TermStore& terms, TermId position);
  // The plan behind the definitions, in their scope.
  MorvexRequest request(ControlPlan plan) &&;
};

}  // namespace morvex_engine::plans
