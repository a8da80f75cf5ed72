// Truncated expansions, and the session's store of them.
#pragma once

#include <cstdint>
#include <unordered_map>
#include <utility>
#include <vector>

#include "base/src/stable_vector.hpp"
#include "morvex-engine/src/names.hpp"

namespace morvex_engine::calculus {

struct SeriesRef {  // a series in the session's store
  uint64_t value = 0;
  bool operator==(const SeriesRef&) const = default;
};

struct SeriesRemainder {
  enum class Kind : uint8_t { None, BigO, Term, Unknown };  // None: the expansion is exact
  Kind kind = Kind::None;
  TermId term = {};  // of BigO and Term
  bool operator==(const SeriesRemainder&) const = default;
};

struct Series {
  std::vector<std::pair<TermId, int64_t>> terms;  // coefficient and power, in the order in which they were found
  SeriesRemainder remainder;
  SymbolId variable;
  TermId point;  // the constant Infinity for an asymptotic series
  uint32_t order = 0;
  bool operator==(const Series&) const = default;
};

class SeriesObjectStore {
 public:
  uint64_t size() const { return entries_.size(); }
  // Null past the end.
  const Series* get(SeriesRef series) const { return series.value < size() ? &entries_[series.value] : nullptr; }
  // Equal series share one entry.
  SeriesRef intern(Series series);

 private:
  StableVector<Series> entries_;
  std::unordered_multimap<uint64_t, SeriesRef> by_fingerprint_;
};

}  // namespace morvex_engine::calculus
