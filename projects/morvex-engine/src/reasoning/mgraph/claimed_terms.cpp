/*
 * Finds the earliest calculus claim with a given result, through a map that each call first brings
 * up to date with the records appended since the last one.
 */
#include "morvex-engine/src/reasoning/mgraph/claimed_terms.hpp"

namespace morvex_engine {

std::optional<FactId> ClaimedTerms::find(const RelationIndex& relations, TermId result) {
  for (; unread_.index < relations.records().size(); ++unread_.index) {
    const VerifiedClaim& claim = relations.records()[unread_.index].claim;
    const auto* relation = std::get_if<proposition::CalculusRelation>(&claim.proposition);
    // try_emplace leaves an entry that is already there, so a later claim with the same result
    // doesn't displace the first.
    if (relation) first_.try_emplace(relation->result, unread_);
  }
  const auto found = first_.find(result);
  return found == first_.end() ? std::nullopt : std::optional(found->second);
}

}  // namespace morvex_engine
