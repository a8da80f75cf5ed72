/*
 * Checks a flat list of nodes that name their parents and turns it into index pairs from parent to
 * child. All the checks sit in edges(), and validate() runs it and drops the pairs. They go from
 * single nodes to the whole: ids and root first, then the names of parents, then cycles, so the
 * cycle search gets only indices that exist.
 */
#include "kestil-data/src/tree.hpp"

#include <algorithm>

namespace kestil_data {

using kestil_types::Diagnostic;
using kestil_types::ErrorCode;
using kestil_types::Result;

namespace {

// The first node whose way up meets a node twice. Each walk leaves its number on the nodes it passes, so that a later
// one can stop there: that way is known to reach the root.
std::optional<std::size_t> find_cycle(const std::vector<std::optional<std::uint32_t>>& parents) {
  // 0 means not yet passed, hence walks are numbered start + 1.
  std::vector<std::size_t> walk(parents.size(), 0);
  for (std::size_t start = 0; start < parents.size(); ++start) {
    std::optional<std::uint32_t> at = static_cast<std::uint32_t>(start);
    // Ends past the root, or at a node already numbered. With parents {none, 2, 1}, start 1 writes
    // 2 on nodes 1 and 2, then meets its own 2 at node 1 and returns 1. A node is numbered once,
    // so the work stays linear.
    for (; at && walk[*at] == 0; at = parents[*at]) walk[*at] = start + 1;
    if (at && walk[*at] == start + 1) return start;
  }
  return std::nullopt;
}

}  // namespace

Result<void> TreeData::validate() const {
  TRY(edges());
  return {};
}

Result<std::vector<Link>> TreeData::edges() const {
  if (nodes.empty()) return std::unexpected(Diagnostic(ErrorCode::EmptyData, "树没有节点"));
  NodePositions positions;
  for (const TreeNode& node : nodes) {
    if (node.id.empty()) return std::unexpected(Diagnostic(ErrorCode::ValidationFailed, "树节点 ID 为空"));
    // The size is taken before the insertion, and every earlier node added one entry, so the
    // number is the node's index.
    if (!positions.emplace(node.id, positions.size()).second) {
      return std::unexpected(
          Diagnostic(ErrorCode::ValidationFailed, "树节点 ID 重复：`" + node.id + "`").with_param("node", node.id));
    }
    if (node.id == root && node.parent) {
      return std::unexpected(Diagnostic(ErrorCode::ValidationFailed, "声明的根不能有 parent").with_param("root", root));
    }
  }
  if (!positions.contains(root)) {
    return std::unexpected(
        Diagnostic(ErrorCode::ValidationFailed, "根 `" + root + "` 不在节点列表中").with_param("root", root));
  }
  const auto has_parent = [](const TreeNode& node) { return node.parent.has_value(); };
  // The declared root is present and has no parent by now, so a count of one means that it is the
  // root.
  if (const auto roots = std::ranges::count(nodes, false, has_parent); roots != 1) {
    return std::unexpected(Diagnostic(ErrorCode::ValidationFailed, "树必须恰好一个根，当前 " + std::to_string(roots) +
                                                                       " 个（森林请用显式 ForestData，禁止静默选根）"));
  }
  std::vector<Link> edges;
  std::vector<std::optional<std::uint32_t>> parents(nodes.size());
  for (std::uint32_t child = 0; child < nodes.size(); ++child) {
    const std::optional<std::string>& name = nodes[child].parent;
    if (!name) continue;
    const auto parent = positions.find(*name);
    if (parent == positions.end()) {
      return std::unexpected(
          Diagnostic(ErrorCode::UnknownColumn, "父节点 `" + *name + "` 不存在").with_param("node", *name));
    }
    parents[child] = parent->second;
    edges.push_back({parent->second, child});
  }
  if (const auto start = find_cycle(parents)) {
    return std::unexpected(Diagnostic(ErrorCode::ValidationFailed, "树存在环").with_param("node", nodes[*start].id));
  }
  return edges;
}

// The edges must come from this tree, since their indices aren't checked. A leaf keeps an empty
// list.
Neighbours TreeData::children_map(const std::vector<Link>& edges) const {
  Neighbours children(nodes.size());
  for (const auto& [parent, child] : edges) children[parent].push_back(child);
  return children;
}

}  // namespace kestil_data
