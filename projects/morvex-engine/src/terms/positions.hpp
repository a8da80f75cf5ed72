// Where terms stand in something that is built up in order: like summands, like bases, members of a set. Equal terms
// share their id, so the id is all that is looked at.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <vector>

#include "morvex-engine/src/names.hpp"

namespace morvex_engine {

class TermPositions {
 public:
  // The position of the term. One that has none yet takes the position given here.
  uint32_t insert(TermId term, uint32_t position) {
    if (table_.empty()) {
      for (uint32_t at = 0; at < count_; ++at)
        if (few_[at].term == term) return few_[at].position;
      if (count_ < few_.size()) {
        few_[count_++] = {term, position};
        return position;
      }
      grow(64);
    } else if (2 * count_ >= table_.size()) {
      grow(4 * table_.size());
    }
    Entry& entry = place(term);
    if (entry.position == none) {
      entry = {term, position};
      ++count_;
    }
    return entry.position;
  }

  std::optional<uint32_t> find(TermId term) const {
    if (table_.empty()) {
      for (uint32_t at = 0; at < count_; ++at)
        if (few_[at].term == term) return few_[at].position;
      return std::nullopt;
    }
    const uint32_t position = const_cast<TermPositions*>(this)->place(term).position;
    return position == none ? std::nullopt : std::optional(position);
  }

 private:
  static constexpr uint32_t none = UINT32_MAX;
  struct Entry {
    TermId term;
    uint32_t position = none;
  };

  // The term's entry in the hash table, or the free one where it belongs.
  Entry& place(TermId term) {
    const size_t mask = table_.size() - 1;
    size_t at = (term.value * uint64_t{0x9e3779b97f4a7c15} >> 32) & mask;
    while (table_[at].position != none && table_[at].term != term) at = (at + 1) & mask;
    return table_[at];
  }
  void grow(size_t size) {
    std::vector<Entry> old(size);
    old.swap(table_);
    if (old.empty()) old.assign(few_.begin(), few_.end());
    for (const Entry& entry : old)
      if (entry.position != none) place(entry.term) = entry;
  }

  uint32_t count_ = 0;
  std::array<Entry, 8> few_;  // in use until there is a table
  std::vector<Entry> table_;  // a power of two long
};

}  // namespace morvex_engine
