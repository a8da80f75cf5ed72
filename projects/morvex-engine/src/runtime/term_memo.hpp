// TermMemo: what a session has found out about some of its terms. Terms never change, so it stays right. It is emptied
// when it has grown large.
#pragma once

#include <unordered_map>
#include <utility>

#include "morvex-engine/src/names.hpp"

namespace morvex_engine {

template <class T>
class TermMemo {
 public:
  // Good until the next `insert`.
  const T* find(TermId term) const {
    const auto entry = known_.find(term);
    return entry == known_.end() ? nullptr : &entry->second;
  }
  void insert(TermId term, T value) {
    if (known_.size() >= max_entries) known_.clear();
    known_.insert_or_assign(term, std::move(value));
  }

 private:
  static constexpr size_t max_entries = 4096;

  std::unordered_map<TermId, T> known_;
};

}  // namespace morvex_engine
