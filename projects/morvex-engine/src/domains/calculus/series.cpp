/*
 * Keeps each distinct series once: a hash narrows the search, and a full comparison decides, as
 * different series may share a fingerprint.
 */
#include "morvex-engine/src/domains/calculus/series.hpp"

#include "base/src/hash.hpp"

namespace morvex_engine::calculus {
namespace {

// Covers every field that equality compares, so equal series meet under one key. The order of the
// terms counts in both.
uint64_t fingerprint(const Series& series) {
  SipHash13 hash;
  hash.u32(series.variable.value).u32(series.point.value).u32(series.order);
  for (const auto& [coefficient, power] : series.terms) hash.u32(coefficient.value).u64(static_cast<uint64_t>(power));
  return hash.u8(static_cast<uint8_t>(series.remainder.kind)).u32(series.remainder.term.value).finish();
}

}  // namespace

SeriesRef SeriesObjectStore::intern(Series series) {
  const uint64_t key = fingerprint(series);
  const auto [from, to] = by_fingerprint_.equal_range(key);
  for (auto entry = from; entry != to; ++entry) {
    if (*get(entry->second) == series) return entry->second;
  }
  entries_.make_room();
  // The size before the push is the index that the series gets, so the first one gets 0.
  const SeriesRef made{size()};
  by_fingerprint_.emplace(key, made);
  entries_.push_back(std::move(series));
  return made;
}

}  // namespace morvex_engine::calculus
