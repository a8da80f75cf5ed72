// A table by identifiers that are handed out from 0 upwards: an array as far as they lie close together, a hash table
// for the strays.
#pragma once

#include <algorithm>
#include <cstdint>
#include <optional>
#include <unordered_map>
#include <vector>

namespace morvex_engine::execution::ir {

template <class T>
class IdTable {
 public:
  // False when the identifier has an entry, which stays.
  bool insert(uint32_t id, T entry) {
    if (find(id) != nullptr) return false;
    if (id < near_.size() + near_.size() / 2 + 64) {
      if (id >= near_.size()) near_.resize(std::max<size_t>(id + 1, near_.size() * 2 + 16));
      near_[id] = entry;
    } else {
      far_.emplace(id, entry);
    }
    return true;
  }
  const T* find(uint32_t id) const {
    if (id < near_.size() && near_[id]) return &*near_[id];
    if (far_.empty()) return nullptr;
    const auto found = far_.find(id);
    return found == far_.end() ? nullptr : &found->second;
  }
  bool contains(uint32_t id) const { return find(id) != nullptr; }

 private:
  std::vector<std::optional<T>> near_;
  std::unordered_map<uint32_t, T> far_;
};

}  // namespace morvex_engine::execution::ir
