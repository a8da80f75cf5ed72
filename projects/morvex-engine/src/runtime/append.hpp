// Numbers for the entries of a session's stores.
#pragma once

#include <cstddef>
#include <cstdint>
#include <utility>

#include "base/src/stable_vector.hpp"

namespace morvex_engine {

// Appends an entry and gives its number. The entry after the last number takes the place of the one that has it.
template <class T>
uint32_t append(StableVector<T>& entries, T entry, uint32_t last = UINT32_MAX) {
  if (entries.size() <= last) {
    entries.push_back(std::move(entry));
    return static_cast<uint32_t>(entries.size() - 1);
  }
  entries[last] = std::move(entry);
  return last;
}

}  // namespace morvex_engine
