/*
 * Labels the nodes of each component by flooding the graph from a sequence of roots. For connected
 * components the roots are the nodes in ascending order, and edges are followed both ways. For
 * strongly connected ones a depth-first search yields a finishing order, whose reverse supplies
 * the roots for a flood against the edges.
 */
#include "morvex-graph/src/primitives/components.hpp"

#include <cassert>
#include <cstddef>
#include <ranges>

namespace morvex_graph {
namespace {

enum class Follow { BothWays, Backwards };

// Each root that has no label yet gives its own to all unlabelled nodes that it reaches.
Components flood(ImmutableGraph& graph, auto&& roots, Follow follow) {
  constexpr uint64_t unlabelled = UINT64_MAX;
  Components found{std::vector(graph.node_count(), unlabelled)};
  std::vector<uint64_t> open;
  for (const uint64_t root : roots) {
    const auto reach = [&](uint64_t node) {
      if (found.labels[node] != unlabelled) return;
      found.labels[node] = root;
      open.push_back(node);
    };
    reach(root);
    // Here open holds one node if the root was unlabelled and none if an earlier flood had reached
    // it, so each component counts once.
    found.count += open.size();
    while (!open.empty()) {
      const uint64_t node = open.back();
      open.pop_back();
      for (uint64_t edge : graph.in_edges(node)) reach(graph.edges()[edge].from);
      if (follow == Follow::Backwards) continue;
      for (uint64_t edge : graph.out_edges(node)) reach(graph.edges()[edge].other_end(node));
    }
  }
  return found;
}

// The nodes in the order in which a depth-first search leaves them.
std::vector<uint64_t> finishing_order(ImmutableGraph& graph) {
  struct Visit {
    uint64_t node;
    size_t next_edge = 0;
  };
  std::vector<uint64_t> order;
  order.reserve(graph.node_count());
  std::vector<bool> seen(graph.node_count());
  std::vector<Visit> trail;
  const auto enter = [&](uint64_t node) {
    if (seen[node]) return;
    seen[node] = true;
    trail.push_back({node});
  };
  for (uint64_t start = 0; start < graph.node_count(); ++start) {
    enter(start);
    while (!trail.empty()) {
      Visit& visit = trail.back();
      if (const auto& edges = graph.out_edges(visit.node); visit.next_edge < edges.size()) {
        // Entering a node may move the trail's memory and leave visit dangling, so next_edge is
        // raised before the call and visit is not used after it.
        enter(graph.edges()[edges[visit.next_edge++]].to);
      } else {
        order.push_back(visit.node);
        trail.pop_back();
      }
    }
  }
  return order;
}

}  // namespace

Components connected_components(ImmutableGraph& graph) {
  return flood(graph, std::views::iota(uint64_t{0}, graph.node_count()), Follow::BothWays);
}

Components strongly_connected_components(ImmutableGraph& graph) {
  // An undirected graph has empty in lists, so a backward flood would make each node a component
  // of its own.
  assert(!graph.options().undirected);
  const std::vector<uint64_t> order = finishing_order(graph);
  return flood(graph, std::views::reverse(order), Follow::Backwards);
}

}  // namespace morvex_graph
