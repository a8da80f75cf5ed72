/*
 * Checks calls that interleave, pad and split lists; where lengths or counts don't fit, the call
 * must come back unchanged.
 */
#include <gtest/gtest.h>

#include "../../support/operation.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

// PadLeft fills with zeros on the left and cuts there too, so {1, 2, 3} at length 2 keeps {2, 3}.
// Partition drops an incomplete last part: five entries in pairs lose the 5. Riffle needs two
// lists of equal length.
TEST(Reshape, interleaves_pads_and_cuts) {
  const std::pair<const char*, const char*> rows[] = {
      {"Riffle[{1, 2, 3}, {x, y}]", "Riffle[{1, 2, 3}, {x, y}]"},
      {"Riffle[{1, 2}, {x, y}]", "{1, x, 2, y}"},
      {"Riffle[{1, 2}, x]", "Riffle[{1, 2}, x]"},
      {"Riffle[{{1, 2}}, {{3, 1/2}}]", "{{1, 2}, {3, 1/2}}"},
      {"PadLeft[{1, 2, 3}, 5]", "{0, 0, 1, 2, 3}"},
      {"PadLeft[{1, 2, 3}, 2]", "{2, 3}"},
      {"PadLeft[{1, 2}, 0]", "{}"},
      {"PadLeft[{1, 2}, -1]", "PadLeft[{1, 2}, -1]"},
      {"PadLeft[{x}, 10000001]", "PadLeft[{x}, 10000001]"},
      {"PadLeft[{{1, 2}}, 1]", "{{1, 2}}"},
      {"PadLeft[{{1, 2}, {3, 4}}, 3]", "{0, {1, 2}, {3, 4}}"},
      {"Partition[{1, 2, 3, 4, 5}, 2]", "{{1, 2}, {3, 4}}"},
      {"Partition[{1, 2}, 3]", "{}"},
      {"Partition[{1, 2}, 0]", "Partition[{1, 2}, 0]"},
      {"Partition[f[a, b], 1]", "Partition[f[a, b], 1]"},
  };
  for (const auto& [text, answer] : rows) {
    Session session;
    EXPECT_EQ(apply(session, text), answer) << text;
  }
}

}  // namespace
}  // namespace morvex_engine
