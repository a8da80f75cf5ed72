/*
 * Checks a graph and turns its edges from names into positions. links does all the checking, and
 * validate runs it and drops the result, so the two can't disagree. adjacency then builds the
 * neighbour lists from such links.
 */
#include "kestil-data/src/graph.hpp"

namespace kestil_data {

using kestil_types::Diagnostic;
using kestil_types::ErrorCode;
using kestil_types::Result;

Result<void> GraphData::validate() const {
  TRY(links());
  return {};
}

Result<std::vector<Link>> GraphData::links() const {
  if (nodes.empty()) return std::unexpected(Diagnostic(ErrorCode::EmptyData, "图没有节点"));
  NodePositions positions;
  for (const GraphNode& node : nodes) {
    if (node.id.empty()) return std::unexpected(Diagnostic(ErrorCode::ValidationFailed, "图节点 ID 为空"));
    // The size is read before the insertion, so the nodes get 0, 1, 2 in order. The keys are views
    // of the ids in nodes, not copies.
    if (!positions.emplace(node.id, positions.size()).second) {
      return std::unexpected(
          Diagnostic(ErrorCode::ValidationFailed, "图节点 ID 重复：`" + node.id + "`").with_param("node", node.id));
    }
  }
  std::vector<Link> links;
  links.reserve(edges.size());
  for (const auto& [source, target] : edges) {
    const auto from = positions.find(source), to = positions.find(target);
    if (from == positions.end()) {
      return std::unexpected(
          Diagnostic(ErrorCode::UnknownColumn, "边起点 `" + source + "` 不存在").with_param("node", source));
    }
    if (to == positions.end()) {
      return std::unexpected(
          Diagnostic(ErrorCode::UnknownColumn, "边终点 `" + target + "` 不存在").with_param("node", target));
    }
    links.push_back({from->second, to->second});
  }
  return links;
}

// Doesn't check the positions: the links must come from these same nodes. Without a direction, a
// link from 2 to 2 enters 2 twice in its own list.
Neighbours GraphData::adjacency(const std::vector<Link>& links) const {
  Neighbours neighbours(nodes.size());
  for (const auto& [from, to] : links) {
    neighbours[from].push_back(to);
    if (!directed) neighbours[to].push_back(from);
  }
  return neighbours;
}

}  // namespace kestil_data
