// Claims as relations: a predicate between numbers, found again by these.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <unordered_map>
#include <vector>

#include "base/src/stable_vector.hpp"
#include "morvex-engine/src/reasoning/mgraph/claim.hpp"
#include "morvex-engine/src/reasoning/mgraph/refs.hpp"

namespace morvex_engine {

// Under which definitions of the session a claim was found, since it may be wrong under others.
struct FoundUnder {
  enum class Kind : uint8_t { Any, Never, Stamp };  // Never: it counts for no later question
  Kind kind = Kind::Any;
  uint64_t stamp = 0;  // the session's, for Stamp

  static FoundUnder any() { return {}; }
  static FoundUnder never() { return {Kind::Never}; }
  static FoundUnder definitions(uint64_t stamp) { return {Kind::Stamp, stamp}; }
  bool operator==(const FoundUnder&) const = default;
};

struct RelationRecord {
  VerifiedClaim claim;
  WitnessRef witness;
  FoundUnder found_under;
};

// Where a claim is filed. The terms that it relates aren't among the arguments, only what was asked.
struct RelationKey {
  ScopeRef scope;
  PredicateId predicate = PredicateId::None;
  std::vector<ClaimArgument> arguments;

  static RelationKey of(const VerifiedClaim& claim);
  bool operator==(const RelationKey&) const = default;
};

class RelationIndex {
 public:
  // By FactId.
  const StableVector<RelationRecord>& records() const { return records_; }

  FactId append(RelationRecord record);
  // The earliest record under the key that was found under any definitions or under these. A key with fewer
  // arguments than a record has stands for every record that begins with them.
  std::optional<FactId> find(const RelationKey& key, std::optional<uint64_t> definitions) const;

 private:
  struct FullKey {
    RelationKey relation;
    FoundUnder found_under;
    bool operator==(const FullKey&) const = default;
  };
  struct Hash {
    size_t operator()(const FullKey& key) const;
  };

  StableVector<RelationRecord> records_;
  std::unordered_map<FullKey, FactId, Hash> earliest_;
};

}  // namespace morvex_engine
