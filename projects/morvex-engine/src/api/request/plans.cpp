/*
 * Wraps ids and smaller requests into MorvexRequest values; nothing is evaluated here. Larger
 * plans are built from the small makers: short_circuit nests branches, and Positions gathers
 * definitions that its request puts before the plan in one local scope.
 */
#include "morvex-engine/src/api/request/plans.hpp"

#include <ranges>
#include <string>

namespace morvex_engine::plans {

MorvexRequest evaluate(TermId term) { return EvaluateTerm{term}; }

MorvexRequest define(SymbolId symbol, TermId value, BindingOrigin origin) {
  return SessionCommand{command::Define{.symbol = symbol, .value = value, .origin = origin}};
}

MorvexRequest clear(SymbolId symbol, BindingOrigin origin) {
  return SessionCommand{command::ClearDefinition{symbol, origin}};
}

MorvexRequest sequence(std::vector<MorvexRequest> items) { return ControlPlan{control::Sequence{std::move(items)}}; }

MorvexRequest branch(TermId condition, MorvexRequest then, std::optional<MorvexRequest> otherwise) {
  return ControlPlan{control::Branch{condition, std::move(then), std::move(otherwise)}};
}

MorvexRequest reject(std::string_view head, std::optional<TermId> statement) {
  return ControlPlan{control::Reject{std::string(head), statement}};
}

MorvexRequest short_circuit(morvex_ir::TermStore& terms, std::span<const TermId> conditions, MorvexRequest last,
                            bool decided) {
  const MorvexRequest answer = evaluate(terms.push(decided));
  // Built from the inside out, so the first condition ends up outermost. With conditions a, b and
  // decided true the result is branch(a, true, branch(b, true, last)). Without conditions `last`
  // comes back unchanged.
  for (const TermId condition : std::views::reverse(conditions)) {
    last = decided ? branch(condition, answer, std::move(last)) : branch(condition, std::move(last), answer);
  }
  return last;
}

void Positions::add_computed(morvex_ir::TermStore& terms, TermId position) {
  // The number counts written positions too: after two of them the name is $index3. It must be
  // read before `specs` grows below.
  const SymbolId name = terms.symbols.intern("$index" + std::to_string(specs.size() + 1));
  definitions.push_back(define(name, position, BindingOrigin::Module));
  specs.push_back({morvex_types::IndexSpec::Reference{name.value}});
}

MorvexRequest Positions::request(ControlPlan plan) && {
  if (definitions.empty()) return plan;
  // The plan goes last in the sequence, so that the names are defined when it runs.
  definitions.emplace_back(std::move(plan));
  return ControlPlan{control::LocalScope{sequence(std::move(definitions))}};
}

}  // namespace morvex_engine::plans
