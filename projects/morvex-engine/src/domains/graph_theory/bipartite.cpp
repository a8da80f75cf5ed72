#include "morvex-engine/src/domains/graph_theory/bipartite.hpp"

#include <algorithm>
#include <utility>

namespace morvex_engine::graph_theory {
namespace {

constexpr std::string_view algorithm = "bfs_2color";

enum class Colour : uint8_t { None, Left, Right };

// A repeated neighbour does no harm: it has its colour by the second time.
std::vector<std::vector<NodeId>> sorted_neighbours(const MemoryGraph& graph, uint64_t nodes) {
  std::vector<std::vector<NodeId>> neighbours(nodes);
  for (const Edge& edge : graph.edges) {
    if (edge.from == edge.to && !graph.allow_self_loops) continue;
    neighbours[edge.from].push_back(edge.to);
    neighbours[edge.to].push_back(edge.from);
  }
  for (auto& list : neighbours) std::ranges::sort(list);
  return neighbours;
}

// Neighbours of one colour are equally deep in the search tree, so they meet when they climb in step. The walk goes up
// from the first, down to the second, and over their edge.
OddCycle cycle_through(NodeId first, NodeId second, const std::vector<NodeId>& parents) {
  std::vector<NodeId> walk{first}, way_back{first};
  while (first != second) {
    way_back.push_back(second);
    first = parents[first];
    second = parents[second];
    walk.push_back(first);
  }
  walk.insert(walk.end(), way_back.rbegin(), way_back.rend());
  return {std::move(walk), algorithm};
}

}  // namespace

std::variant<BipartitionWitness, OddCycle> two_colour(const MemoryGraph& graph, uint64_t nodes) {
  const auto neighbours = sorted_neighbours(graph, nodes);
  std::vector colours(nodes, Colour::None);
  std::vector<NodeId> parents(nodes), queue;
  BipartitionWitness sides{{}, {}, algorithm};
  for (NodeId start = 0; start < nodes; ++start) {
    if (colours[start] != Colour::None) continue;
    colours[start] = Colour::Left;
    queue.assign(1, start);
    for (size_t front = 0; front < queue.size(); ++front) {
      const NodeId node = queue[front];
      const bool is_left = colours[node] == Colour::Left;
      (is_left ? sides.left : sides.right).push_back(node);
      for (NodeId neighbour : neighbours[node]) {
        if (colours[neighbour] == colours[node]) return cycle_through(node, neighbour, parents);
        if (colours[neighbour] != Colour::None) continue;
        colours[neighbour] = is_left ? Colour::Right : Colour::Left;
        parents[neighbour] = node;
        queue.push_back(neighbour);
      }
    }
  }
  return sides;
}

}  // namespace morvex_engine::graph_theory
