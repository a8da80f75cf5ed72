/*
 * Compares the local frames with a plain model, a vector of maps in which the last map is the
 * innermost frame. Each random step does the same to both, and then depth, lookups and
 * holds_bindings must agree.
 */
#include "morvex-engine/src/runtime/local_frames.hpp"

#include <gtest/gtest.h>

#include <map>

#include "base/src/random.hpp"

namespace morvex_engine {
namespace {

// Random work against frames that are searched one by one.
TEST(LocalFrames, AnswersLikeAStackOfMaps) {
  Random random;
  for (int round = 0; round < 50; ++round) {
    LocalFrames frames;
    std::vector<std::map<uint32_t, LocalBinding>> plain;
    // Searches from the innermost frame outwards, so the latest declaration of a name hides the
    // earlier ones.
    const auto holder = [&](uint32_t name) -> LocalBinding* {
      for (size_t frame = plain.size(); frame-- > 0;) {
        if (const auto found = plain[frame].find(name); found != plain[frame].end()) return &found->second;
      }
      return nullptr;
    };
    for (uint32_t step = 0; step < 300; ++step) {
      const auto name = static_cast<uint32_t>(random.below(5));
      // A cleared binding is still a binding: lookup must find it, and it hides outer ones.
      const LocalBinding binding = random.one_in(4) ? LocalBinding::cleared() : LocalBinding::of(TermId(step));
      switch (random.below(6)) {
        case 0:
          frames.open();
          plain.emplace_back();
          break;
        case 1: {
          const size_t depth = random.below(plain.size() + 2);  // one more than are open changes nothing
          frames.close_to(static_cast<uint32_t>(depth));
          if (depth < plain.size()) plain.resize(depth);
          break;
        }
        // An assignment changes the nearest frame that holds the name. Without a holder it must
        // report false and declare nothing.
        case 2: {
          LocalBinding* held = holder(name);
          if (held) *held = binding;
          EXPECT_EQ(frames.assign(SymbolId(name), binding), held != nullptr);
          break;
        }
        default:
          // A declaration needs an open frame, so the step is skipped without one.
          if (plain.empty()) break;
          frames.declare(SymbolId(name), binding);
          plain.back()[name] = binding;
      }
      ASSERT_EQ(frames.depth(), plain.size());
      bool any = false;
      for (uint32_t asked = 0; asked < 5; ++asked) {
        const LocalBinding* expected = holder(asked);
        const LocalBinding* found = frames.find(SymbolId(asked));
        ASSERT_EQ(found != nullptr, expected != nullptr);
        ASSERT_TRUE(!found || *found == *expected);
        any |= found != nullptr;
      }
      ASSERT_EQ(frames.holds_bindings(), any);
    }
  }
}

}  // namespace
}  // namespace morvex_engine
