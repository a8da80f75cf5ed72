// The header in front of every payload of a managed heap.
#pragma once

#include <cstddef>
#include <cstdint>

namespace morvex_gc {

enum class PayloadKind : std::uint8_t { Numeric = 1, GraphBlock = 2 };

enum class Lifecycle : std::uint8_t {
  Temporary = 1,  // its owner releases it; no collection does
  Published = 2,  // reclaimed by the first collection that reaches it from no root
};

// The payload starts right after its header. Released memory keeps a header too, so a segment can be walked.
struct ObjectHeader {
  static constexpr std::uint16_t live = 0;
  static constexpr std::uint16_t dropped = 1;  // its last owner is gone: awaits the next collection, or the next
                                               // allocation that it suits
  static constexpr std::uint16_t released = 0xFFFF;
  static constexpr std::uint32_t numeric_tag = 0xFFFFFFFF;
  static constexpr std::uint16_t many_roots = 0xFFFF;

  std::uint32_t segment;
  std::uint32_t segment_generation;
  std::uint32_t heap_id;
  PayloadKind kind;
  std::uint32_t bytes;  // the payload with what was too short to split off behind it
  std::uint16_t align;
  std::uint8_t mark;  // set and cleared within one collection
  std::uint16_t state;
  std::uint32_t tag;  // a graph block's object slot
  Lifecycle lifecycle;
  bool traced;               // a collection may reclaim it
  std::uint16_t roots;       // how many numeric roots hold it; many_roots: or more
  std::uint32_t first_root;  // the lowest of their entries

  // The header of a payload that is known to exist.
  static ObjectHeader& of(void* payload) { return static_cast<ObjectHeader*>(payload)[-1]; }
  std::byte* payload() { return reinterpret_cast<std::byte*>(this + 1); }
  // Bytes from this header to the next one.
  std::uint64_t extent() const { return sizeof(ObjectHeader) + ((std::uint64_t{bytes} + 7) & ~std::uint64_t{7}); }
};
static_assert(sizeof(ObjectHeader) == 40);

}  // namespace morvex_gc
