// SemanticCore: the claim graph of a session. It only grows.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

#include "morvex-engine/src/domains/claim_refs.hpp"
#include "morvex-engine/src/reasoning/mgraph/claim.hpp"
#include "morvex-engine/src/reasoning/mgraph/derived.hpp"
#include "morvex-engine/src/reasoning/mgraph/polynomial_store.hpp"
#include "morvex-engine/src/reasoning/mgraph/relations.hpp"

namespace morvex_engine {

struct ScopeEdge {
  enum class Kind : uint8_t { Continue, Separate = 3 };  // others mean nothing to a search
  ScopeRef from, to;
  Kind kind = Kind::Continue;
};

struct SemanticCore {
  std::vector<ScopeEdge> scope_edges;
  RelationIndex relations;
  DerivedIndexes derived;
  PolynomialMGraphStore polynomials;

  // Files the claim; a second one that says the same is filed too.
  FactId commit(VerifiedClaim claim, FoundUnder found_under = FoundUnder::any());

  // The claim that settles a question: the earliest one that was found under any definitions or under those with this
  // stamp of the session.
  std::optional<FactId> find_accepted(ScopeRef start, PredicateId predicate, std::span<const ClaimArgument> arguments,
                                      std::optional<uint64_t> definitions = std::nullopt) const;

  // Null when there is no such fact.
  const VerifiedClaim* claim(FactId fact) const {
    return fact.index < relations.records().size() ? &relations.records()[fact.index].claim : nullptr;
  }
};

}  // namespace morvex_engine
