// Which graph, in which state, a result was computed for.
#pragma once

#include <cstdint>

namespace morvex_graph {

struct GraphSnapshot {
  uint64_t identity = 0;
  uint64_t revision = 0;
  bool undirected = false;
  bool allow_self_loops = false;

  friend bool operator==(const GraphSnapshot&, const GraphSnapshot&) = default;
};

}  // namespace morvex_graph
