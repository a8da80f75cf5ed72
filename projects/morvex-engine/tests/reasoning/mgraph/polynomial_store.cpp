/*
 * Checks which entry the store of polynomial results gives back for a key. Each test builds
 * Groebner keys from operand lists, inserts entries into a fresh store and reads them back by key,
 * in the first test by request fingerprint as well. Together they require that a later insert
 * under an equal key replaces the earlier one, and that keys differing only in operand order share
 * an answer only when it has a witness.
 */
#include "morvex-engine/src/reasoning/mgraph/polynomial_store.hpp"

#include <gtest/gtest.h>

#include <algorithm>

namespace morvex_engine {
namespace {

using namespace polynomial;

// The operands are kept twice, as given and sorted, so two orders of the same operands make equal
// keys that can still be told apart. The order has to be copied before the sort.
PolynomialCacheKey groebner_of(std::vector<uint64_t> operands) {
  PolynomialCacheKey key{.operation = PolynomialCacheOperation::Groebner, .request_order = operands};
  std::ranges::sort(operands);
  key.input_fingerprints = std::move(operands);
  return key;
}
std::shared_ptr<const PolynomialResult> value() {
  return std::make_shared<PolynomialResult>(PolynomialDomainValue{GroebnerBasisValue{}});
}
std::shared_ptr<const PolynomialResult> failure() {
  return std::make_shared<PolynomialResult>(Diagnostic(DiagnosticCode::DomainError));
}

TEST(PolynomialMGraphStore, TheNewestOutcomeOfAKeyCounts) {
  const auto key = groebner_of({1, 2});
  PolynomialMGraphStore store;
  EXPECT_EQ(store.lookup(key), nullptr);
  EXPECT_EQ(store.get_by_request_fingerprint(request_fingerprint(key)), nullptr);
  // The last round takes the witness away again: the newest entry wins even over a witnessed one.
  for (const bool witnessed : {false, true, false}) {
    const auto outcome = value();
    store.insert({key, outcome, witnessed ? std::optional(ExactWitness{}) : std::nullopt});
    EXPECT_EQ(store.size(), 1u);
    for (const auto* entry : {store.lookup(key), store.get_by_request_fingerprint(request_fingerprint(key))}) {
      ASSERT_NE(entry, nullptr);
      EXPECT_EQ(entry->outcome, outcome);
      EXPECT_EQ(entry->unwitnessed(), !witnessed);
    }
  }
  auto other_limits = key;
  other_limits.limits_fingerprint = 1;
  EXPECT_EQ(store.lookup(other_limits), nullptr);
}

TEST(PolynomialMGraphStore, WhatIsNotProvenAnswersOnlyTheSameOrder) {
  const auto key = groebner_of({1, 2}), swapped = groebner_of({2, 1});
  // The keys are equal, so a refusal below can only come from the order of the operands.
  ASSERT_EQ(key, swapped);
  const std::tuple<PolynomialCacheEntry, bool> cases[]{
      {{key, value(), {}}, false},
      {{key, value(), ExactWitness{}}, true},
      {{key, failure(), {}}, false},
  };
  for (const auto& [entry, answers_swapped] : cases) {
    PolynomialMGraphStore store;
    store.insert(entry);
    EXPECT_NE(store.lookup(key), nullptr);
    EXPECT_EQ(store.lookup(swapped) != nullptr, answers_swapped);
  }
}

}  // namespace
}  // namespace morvex_engine
