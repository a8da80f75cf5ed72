// The terms that claims of calculus have as their results.
#pragma once

#include <optional>
#include <unordered_map>

#include "morvex-engine/src/names.hpp"
#include "morvex-engine/src/reasoning/mgraph/relations.hpp"

namespace morvex_engine {

class ClaimedTerms {
 public:
  // The first claim with this result, whatever was asked. Reads only the claims that are new since the last call.
  std::optional<FactId> find(const RelationIndex& relations, TermId result);

 private:
  std::unordered_map<TermId, FactId> first_;
  FactId unread_;
};

}  // namespace morvex_engine
