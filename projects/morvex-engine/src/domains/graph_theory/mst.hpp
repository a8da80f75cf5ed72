// The lightest forest that joins all that a graph joins, by Kruskal's method.
#pragma once

#include <cstdint>
#include <optional>

#include "morvex-engine/src/domains/graph_theory/property.hpp"
#include "morvex-engine/src/domains/graph_theory/request.hpp"

namespace morvex_engine::graph_theory {

// Edges are tried and listed by weight, then by their smaller and their larger end. `nodes` covers the ends of all
// edges. None: the total doesn't fit in 64 bits.
std::optional<SpanningForest> minimum_spanning_forest_l1(const GraphQuery& query, uint64_t nodes);

}  // namespace morvex_engine::graph_theory
