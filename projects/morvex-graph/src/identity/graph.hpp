// A graph that grows: nodes numbered from 0, weighted edges in the order they came, and each node's edges by number.
// Parallel edges are welcome.
#pragma once

#include <cstdint>
#include <vector>

#include "morvex-graph/src/identity/semantics.hpp"

namespace morvex_graph {

struct Edge {
  uint64_t from = 0, to = 0;
  uint64_t weight = 0;

  uint64_t other_end(uint64_t node) const { return from == node ? to : from; }
  friend bool operator==(const Edge&, const Edge&) = default;
};

class MutableGraph {
 public:
  struct Options {
    bool undirected = false;
    bool allow_self_loops = false;
    bool passthrough_flag = false;  // kept for the caller; means nothing here
  };

  MutableGraph(uint64_t identity, Options options) : identity_(identity), options_(options) {}

  void add_node();
  // An edge with an end that is no node is ignored, and so is a loop where none are allowed.
  void add_edge(uint64_t from, uint64_t to, uint64_t weight);

  // Inside a batch, all changes together count as one in the revision. Batches nest.
  void begin_batch() { ++batch_depth_; }
  void end_batch();

  uint64_t node_count() const { return out_edges_.size(); }
  const std::vector<Edge>& edges() const { return edges_; }
  // Edge numbers. In an undirected graph the out list holds every edge of the node, a loop once.
  const std::vector<uint64_t>& out_edges(uint64_t node) const { return out_edges_[node]; }
  const std::vector<uint64_t>& in_edges(uint64_t node) const { return in_edges_[node]; }

  uint64_t identity() const { return identity_; }
  uint64_t revision() const { return revision_; }
  const Options& options() const { return options_; }
  GraphSnapshot snapshot() const { return {identity_, revision_, options_.undirected, options_.allow_self_loops}; }

 private:
  void changed();
  void advance();

  uint64_t identity_;
  Options options_;
  std::vector<Edge> edges_;
  std::vector<std::vector<uint64_t>> out_edges_, in_edges_;
  uint64_t revision_ = 0;
  uint32_t batch_depth_ = 0;
  bool pending_change_ = false;
};

// A graph that is done.
using ImmutableGraph = const MutableGraph;

}  // namespace morvex_graph
