// Lets memory run out in the middle of something, to see what it leaves behind:
//
//   for (size_t left = 0;; ++left) {
//     try {
//       ScarceMemory scarce(left);
//       store.insert(...);
//       break;
//     } catch (const std::bad_alloc&) {
//       EXPECT_EQ(store.size(), 0u);
//     }
//   }
#pragma once

#include <cstddef>

namespace morvex_engine {

// As long as it lives, this thread gets memory `left` times and then no more.
class ScarceMemory {
 public:
  explicit ScarceMemory(size_t left);
  ScarceMemory(const ScarceMemory&) = delete;
  ~ScarceMemory();
};

}  // namespace morvex_engine
