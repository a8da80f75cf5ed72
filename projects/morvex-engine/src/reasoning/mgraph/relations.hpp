// Claims as relations: a predicate between numbers, found again by these.
#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <unordered_map>
#include <utility>
#include <vector>

#include "base/src/stable_vector.hpp"
#include "morvex-engine/src/domains/claim_refs.hpp"
#include "morvex-engine/src/reasoning/mgraph/claim.hpp"

namespace morvex_engine {

// Under which definitions of the session a claim was found, since it may be wrong under others.
struct FoundUnder {
  enum class Kind : uint8_t { Any, Never, Stamp };  // Never: it answers no later question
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

// Where a claim is filed: by what was asked. Terms that it relates beyond that aren't among the arguments.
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

  // All or nothing, when memory runs out.
  FactId append(RelationRecord record);
  // The earliest record that begins with the key's arguments and was found under any definitions or under these.
  std::optional<FactId> find(const RelationKey& key, std::optional<uint64_t> definitions) const;

 private:
  struct Question {
    RelationKey key;
    FoundUnder found_under;
    bool operator==(const Question&) const = default;
  };
  struct Hash {
    size_t operator()(const Question& question) const;
  };

  StableVector<RelationRecord> records_;
  std::unordered_map<Question, FactId, Hash> earliest_;                     // with all arguments of a record
  std::map<std::pair<uint32_t, PredicateId>, StableVector<FactId>> filed_;  // by scope and predicate, in order
};

}  // namespace morvex_engine
