// The roots of one heap. A payload with a root survives every collection. It may have several; each is an entry of
// its own with an id of its own, and ids are never used again.
#pragma once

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

  std::uint64_t add(std::uint64_t* payload, std::uint8_t kind);  // returns the new id
  void remove(std::uint32_t entry) noexcept;

  std::vector<GcRoot> numeric_;
  std::uint32_t last_vacant_ = none;
  std::uint64_t next_root_id_ = 0;
};

}  // namespace morvex_gc
