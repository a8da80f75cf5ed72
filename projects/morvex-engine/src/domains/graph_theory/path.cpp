#include "morvex-engine/src/domains/graph_theory/path.hpp"

#include <algorithm>
#include <cassert>

namespace morvex_engine::graph_theory {
namespace {

// A binary heap, the nearest node first. Its order among equal distances decides between equally short paths, and so is
// part of the answer: that is why it isn't left to the standard library.
class Frontier {
 public:
  struct Entry {
    uint64_t distance;
    NodeId node;
  };

  bool empty() const { return entries_.empty(); }

  void push(Entry entry) {
    entries_.emplace_back();
    rise(entries_.size() - 1, entry);
  }

  // The hole at the root sinks to the bottom, to the right on a tie, and the last entry rises from there.
  Entry pop() {
    const Entry nearest = entries_.front(), last = entries_.back();
    entries_.pop_back();
    if (empty()) return nearest;
    size_t hole = 0;
    for (size_t child = 1; child < entries_.size(); child = 2 * hole + 1) {
      if (child + 1 < entries_.size() && entries_[child + 1].distance <= entries_[child].distance) ++child;
      entries_[hole] = entries_[child];
      hole = child;
    }
    rise(hole, last);
    return nearest;
  }

 private:
  void rise(size_t hole, Entry entry) {
    while (hole > 0) {
      const size_t parent = (hole - 1) / 2;
      if (entries_[parent].distance <= entry.distance) break;
      entries_[hole] = entries_[parent];
      hole = parent;
    }
    entries_[hole] = entry;
  }

  std::vector<Entry> entries_;
};

}  // namespace

std::optional<ShortestPathTree> dijkstra(const GraphQuery& query, NodeId source, NodeId target) {
  morvex_graph::ImmutableGraph graph = query.build();
  assert(source < graph.node_count() && target < graph.node_count());
  ShortestPathTree tree{{}, {}, query.graph.edges, "dijkstra", source, target};
  for (Edge& edge : tree.edges) edge.weight = query.weight_of(edge);
  tree.distances.resize(graph.node_count());
  tree.predecessors.resize(graph.node_count());

  tree.distances[source] = 0;
  Frontier frontier;
  frontier.push({0, source});
  while (!frontier.empty()) {
    const auto [distance, node] = frontier.pop();
    if (distance > *tree.distances[node]) continue;  // a shorter way was found after this entry was made
    if (node == target) break;
    for (uint64_t number : graph.out_edges(node)) {
      const Edge& edge = graph.edges()[number];
      uint64_t sum;
      if (__builtin_add_overflow(distance, query.weight_of(edge), &sum)) return std::nullopt;
      ++tree.edges_examined;
      const NodeId next = edge.other_end(node);
      if (tree.distances[next] && *tree.distances[next] <= sum) continue;
      tree.distances[next] = sum;
      tree.predecessors[next] = node;
      frontier.push({sum, next});
    }
  }
  return tree;
}

std::vector<NodeId> path_to_target(const ShortestPathTree& tree) {
  assert(tree.distances[tree.target]);
  std::vector<NodeId> path{tree.target};
  while (path.back() != tree.source) path.push_back(*tree.predecessors[path.back()]);
  std::ranges::reverse(path);
  return path;
}

}  // namespace morvex_engine::graph_theory
