// Memory of dropped payloads is marked for the address sanitizer, so that it catches whoever still looks at the limbs
// of a number that is gone. Does nothing in other builds. Headers and the first limb, where lists have their links,
// stay readable.
#pragma once

#include "morvex-gc/src/heap/header.hpp"

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/asan_interface.h>
#endif

namespace morvex_gc {

inline void forbid_limbs([[maybe_unused]] ObjectHeader& header) {
#ifdef __SANITIZE_ADDRESS__
  __asan_poison_memory_region(header.payload() + 8, header.extent() - sizeof(ObjectHeader) - 8);
#endif
}

inline void allow([[maybe_unused]] void* start, [[maybe_unused]] std::uint64_t bytes) {
#ifdef __SANITIZE_ADDRESS__
  __asan_unpoison_memory_region(start, bytes);
#endif
}

}  // namespace morvex_gc
