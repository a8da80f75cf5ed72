/*
 * Files verified claims as numbered records and finds them again by scope, predicate and
 * arguments. An append enters the fact in two indexes: earliest_ answers questions that give all
 * arguments, and filed_ lists the facts of a scope and predicate in order, for questions that give
 * only the first few. A record found under Never gets a number but enters neither, so find doesn't
 * return it.
 */
#include "morvex-engine/src/reasoning/mgraph/relations.hpp"

#include <algorithm>
#include <ranges>
#include <type_traits>

#include "base/src/hash.hpp"

namespace morvex_engine {
namespace {

// An append ends with a move into room made beforehand. If that move could throw, the indexes
// would hold a fact without a record.
static_assert(std::is_nothrow_move_constructible_v<RelationRecord>);

struct KeyOf {
  ScopeRef scope;

  RelationKey operator()(const proposition::Rewrite& claim) const {
    return {scope, PredicateId::Rewrite, {{claim.request, ArgumentSort::Polynomial}}};
  }
  RelationKey operator()(const proposition::Congruence& claim) const {
    constexpr auto sort = ArgumentSort::Residue;
    return {scope, PredicateId::Congruence, {{claim.a, sort}, {claim.b, sort}, {claim.modulus, sort}}};
  }
  RelationKey operator()(const proposition::CalculusRelation& claim) const {
    constexpr auto sort = ArgumentSort::Calculus;
    return {scope,
            predicate_of(claim.relation),
            {{claim.term.value, sort}, {claim.variable.value, sort}, {claim.identity, sort}}};
  }
  // Equalities have no arguments, so all those of one scope share a key, and find gives the
  // earliest that the definitions allow.
  RelationKey operator()(const proposition::Equality&) const { return {scope, PredicateId::Equality, {}}; }
};

}  // namespace

RelationKey RelationKey::of(const VerifiedClaim& claim) {
  // Scopes are shifted by one to leave 0 for claims without a scope: scope 0 is filed as 1, scope
  // 4 as 5.
  return std::visit(KeyOf{ScopeRef{claim.scope ? *claim.scope + 1 : 0}}, claim.proposition);
}

size_t RelationIndex::Hash::operator()(const Question& question) const {
  SipHash13 hash;
  hash.u32(question.key.scope.value).u32(static_cast<uint32_t>(question.key.predicate));
  for (const ClaimArgument& argument : question.key.arguments) {
    hash.u64(argument.value).u32(static_cast<uint32_t>(argument.sort));
  }
  return hash.u8(static_cast<uint8_t>(question.found_under.kind)).u64(question.found_under.stamp).finish();
}

FactId RelationIndex::append(RelationRecord record) {
  const FactId fact{records_.size()};
  // All that may throw comes before the first push_back, with try_emplace last. A failure before
  // that leaves at most spare room or an empty list.
  records_.make_room();
  if (record.found_under.kind != FoundUnder::Kind::Never) {
    RelationKey key = RelationKey::of(record.claim);
    StableVector<FactId>& filed = filed_[{key.scope.value, key.predicate}];
    filed.make_room();
    // When the same question was filed before, the older fact stays.
    earliest_.try_emplace({std::move(key), record.found_under}, fact);
    filed.push_back(fact);
  }
  records_.push_back(std::move(record));
  return fact;
}

std::optional<FactId> RelationIndex::find(const RelationKey& key, std::optional<uint64_t> definitions) const {
  const auto filed = filed_.find({key.scope.value, key.predicate});
  // An append that ran out of memory may have left an empty list, and the code below reads the
  // first fact of the list.
  if (filed == filed_.end() || filed->second.empty()) return std::nullopt;
  const FoundUnder now = definitions ? FoundUnder::definitions(*definitions) : FoundUnder::any();

  // All records of a predicate have equally many arguments. Few questions leave some out, so these may take longer.
  const auto arguments_of = [&](FactId fact) { return RelationKey::of(records_[fact.index].claim).arguments; };
  // The hash needs all arguments, so a shorter key is compared with the facts one by one. A
  // calculus key with only a term and a variable has two of three arguments and gets the first
  // fact that begins with both, whatever its identity.
  if (key.arguments.size() < arguments_of(filed->second[0]).size()) {
    for (FactId fact : filed->second) {
      const FoundUnder found_under = records_[fact.index].found_under;
      if (found_under != FoundUnder::any() && found_under != now) continue;
      if (std::ranges::equal(key.arguments, arguments_of(fact) | std::views::take(key.arguments.size()))) return fact;
    }
    return std::nullopt;
  }

  std::optional<FactId> earliest;
  // Claims found under any definitions and those found under a stamp are separate entries, so both
  // are looked up and the lower index wins: fact 2 under the stamp comes before fact 4 under any.
  // Without definitions both rounds ask the same.
  for (FoundUnder found_under : {FoundUnder::any(), now}) {
    const auto found = earliest_.find({key, found_under});
    if (found != earliest_.end() && (!earliest || found->second.index < earliest->index)) earliest = found->second;
  }
  return earliest;
}

}  // namespace morvex_engine
