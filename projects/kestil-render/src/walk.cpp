/*
 * Walks the groups of a scene with a stack of its own, so nesting doesn't use up the native one.
 * Calls to `draw` made before a failure aren't undone.
 */
#include "kestil-render/src/walk.hpp"

#include <ranges>

namespace kestil_render {

using kestil_types::Diagnostic;
using kestil_types::ErrorCode;
using kestil_types::NodeId;
using kestil_types::Result;

Result<void> walk_node(const kestil_scene::Scene& scene, NodeId id,
                       const std::function<void(const kestil_scene::NodeKind&)>& draw) {
  struct Step {
    NodeId id;
    std::uint64_t below;  // the id of its group
  };
  // The start has no group; the largest value lets any smaller id pass.
  std::vector<Step> open = {{id, UINT64_MAX}};
  while (!open.empty()) {
    const auto [next, below] = open.back();
    open.pop_back();
    // Ids must fall on the way down, so a group can't contain itself, even through others.
    const kestil_scene::SceneNode* node = next.value < below ? scene.arena.get(next) : nullptr;
    if (!node) {
      const std::string name = std::to_string(next.value);
      return std::unexpected(Diagnostic(ErrorCode::RenderFailed, "缺失场景节点 " + name).with_param("node", name));
    }
    if (const auto* group = std::get_if<kestil_scene::Group>(&node->kind)) {
      // Pushed in reverse, so the first child is drawn first.
      for (const NodeId child : group->children | std::views::reverse) open.push_back({child, next.value});
    } else {
      draw(node->kind);
    }
  }
  return {};
}

}  // namespace kestil_render
