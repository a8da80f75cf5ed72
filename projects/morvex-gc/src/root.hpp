// The roots of one heap. A payload with a root survives every collection. It may have several; each is an entry of
// its own with an id of its own, and ids are never used again.
#pragma once

#include <algorithm>
#include <cstdint>
#include <vector>

#include "morvex-gc/src/heap/header.hpp"
#include "morvex-gc/src/trace.hpp"

namespace morvex_gc {

struct GcRoot {
  std::uint64_t* ptr;     // null in a vacant entry
  std::uint64_t root_id;  // in a vacant entry the next vacant one
  std::uint8_t kind;      // chosen by the caller
};

struct ObjectRoot {
  GcObjectId object;
  std::uint64_t root_id;
  std::uint8_t kind;
};

class RootRegistry {
 public:
  // Both answer whether there was a root of that sort with that id.
  bool unregister(std::uint64_t root_id);  // of an object
  bool unregister_numeric(std::uint64_t root_id);

  std::vector<ObjectRoot> object_roots;

 private:
  friend class GcHeap;
  static constexpr std::uint32_t none = 0xFFFFFFFF;

  std::uint64_t add(std::uint64_t* payload, std::uint8_t kind) {  // returns the new id
    std::uint32_t entry = last_vacant_;
    if (entry == none) {
      entry = static_cast<std::uint32_t>(numeric_.size());
      numeric_.emplace_back();
    } else {
      last_vacant_ = static_cast<std::uint32_t>(numeric_[entry].root_id);
    }
    numeric_[entry] = {payload, next_root_id_, kind};
    ObjectHeader& header = ObjectHeader::of(payload);
    header.first_root = header.roots == 0 ? entry : std::min(header.first_root, entry);
    if (header.roots < ObjectHeader::many_roots) ++header.roots;
    return next_root_id_++;
  }
  void remove(std::uint32_t entry) noexcept {
    std::uint64_t* const payload = numeric_[entry].ptr;
    numeric_[entry] = {nullptr, last_vacant_, 0};
    last_vacant_ = entry;
    if (ObjectHeader& header = ObjectHeader::of(payload); header.roots == 1)
      header.roots = 0;
    else
      find_lowest(payload);
  }
  void find_lowest(std::uint64_t* payload) noexcept;  // after one of several roots has gone

  std::vector<GcRoot> numeric_;
  std::uint32_t last_vacant_ = none;
  std::uint64_t next_root_id_ = 0;
};

}  // namespace morvex_gc
