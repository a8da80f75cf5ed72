// Tells recursive code when the native stack runs out. Ask at each level of a recursion whose depth
// comes from input: if (StackGuard::low()) return a refusal. The question costs one comparison.
//
// Each thread's stack has its own bounds (threads of Node.js have smaller ones than its main thread),
// and the last 512 KiB are kept for what runs below the refusal.
#pragma once

#include <cstddef>
#include <cstdint>

class StackGuard {
 public:
  static constexpr std::size_t reserve = 512 * 1024;

  static bool low() {
    const auto here = reinterpret_cast<std::uintptr_t>(__builtin_frame_address(0));
    return here < lowest_ && low_at(here);
  }

 private:
  static bool low_at(std::uintptr_t here);

  // The largest address until the thread has asked once, so that its first question reads the bounds.
  static inline constinit thread_local std::uintptr_t lowest_ = UINTPTR_MAX;
};

// Levels of a parsed form or of a result's term. What can't fail (copying, printing) relies on it.
inline constexpr std::uint32_t max_form_levels = 5000;
// Engine requests that are open inside one another.
inline constexpr std::uint32_t max_open_requests = 1024;
