/*
 * Grows the graph and keeps its revision in step. An accepted node or edge ends in changed(),
 * which raises the revision at once or, inside a batch, leaves a mark that the outermost end_batch
 * turns into one step. Ignored edges return before that.
 */
#include "morvex-graph/src/identity/graph.hpp"

namespace morvex_graph {

void MutableGraph::add_node() {
  out_edges_.emplace_back();
  in_edges_.emplace_back();
  changed();
}

void MutableGraph::add_edge(uint64_t from, uint64_t to, uint64_t weight) {
  if (from >= node_count() || to >= node_count()) return;
  if (from == to && !options_.allow_self_loops) return;
  const uint64_t edge = edges_.size();
  edges_.push_back({from, to, weight});
  out_edges_[from].push_back(edge);
  if (!options_.undirected) {
    in_edges_[to].push_back(edge);
  } else if (from != to) {
    out_edges_[to].push_back(edge);
  }
  changed();
}

void MutableGraph::end_batch() {
  if (batch_depth_ > 0) --batch_depth_;
  if (batch_depth_ == 0 && pending_change_) {
    pending_change_ = false;
    advance();
  }
}

void MutableGraph::changed() {
  if (batch_depth_ > 0) {
    pending_change_ = true;
  } else {
    advance();
  }
}

void MutableGraph::advance() {
  // Stops at the maximum, as wrapping to 0 would repeat old revisions.
  if (revision_ != UINT64_MAX) ++revision_;
}

}  // namespace morvex_graph
