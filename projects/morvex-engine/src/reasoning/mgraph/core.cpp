/*
 * Files claims and searches for them across scopes. A commit writes the record and then what
 * follows from it; a search begins in one scope and follows Continue edges until some scope has an
 * answer.
 */
#include "morvex-engine/src/reasoning/mgraph/core.hpp"

#include <algorithm>

namespace morvex_engine {

FactId SemanticCore::commit(VerifiedClaim claim, FoundUnder found_under) {
  // What can fail comes before the update of the derived indexes, which is noexcept. If the append
  // throws, only spare room is left behind, and no index speaks of a claim without a record.
  derived.make_room(claim);
  const WitnessRef witness = witness_ref_from_evidence(claim);
  const FactId fact = relations.append({std::move(claim), witness, found_under});
  derived.apply_verified_claim(relations.records()[fact.index].claim);
  return fact;
}

std::optional<FactId> SemanticCore::find_accepted(ScopeRef start, PredicateId predicate,
                                                  std::span<const ClaimArgument> arguments,
                                                  std::optional<uint64_t> definitions) const {
  const auto is_kept_apart = [&](ScopeRef scope) {
    return std::ranges::any_of(scope_edges, [&](const ScopeEdge& edge) {
      return edge.kind == ScopeEdge::Kind::Separate &&
             ((edge.from == start && edge.to == scope) || (edge.from == scope && edge.to == start));
    });
  };
  RelationKey key{start, predicate, {arguments.begin(), arguments.end()}};
  std::vector<ScopeRef> waiting{start}, visited;
  while (!waiting.empty()) {
    key.scope = waiting.back();
    waiting.pop_back();
    // Continue edges may form a cycle, and without this check the search wouldn't end.
    if (std::ranges::find(visited, key.scope) != visited.end()) continue;
    visited.push_back(key.scope);
    // A scope kept apart is neither searched nor passed through. With Continue edges 1 to 2 and 2
    // to 3 and a Separate edge between 3 and 1, a search from 1 looks in 1 and 2 only.
    if (is_kept_apart(key.scope)) continue;
    if (const auto fact = relations.find(key, definitions)) return fact;
    for (const ScopeEdge& edge : scope_edges) {
      if (edge.kind == ScopeEdge::Kind::Continue && edge.from == key.scope) waiting.push_back(edge.to);
    }
  }
  return std::nullopt;
}

}  // namespace morvex_engine
