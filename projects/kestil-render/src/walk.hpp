#pragma once

#include <functional>

#include "kestil-scene/src/scene.hpp"
#include "kestil-types/src/diagnostic.hpp"

namespace kestil_render {

// Calls `draw` with the node and, when it is a group, with everything below it instead, depth-first in drawing order.
// Fails at the first id without a node; so is one that isn't lower than its group's, or the walk might never end.
kestil_types::Result<void> walk_node(const kestil_scene::Scene& scene, kestil_types::NodeId id,
                                     const std::function<void(const kestil_scene::NodeKind&)>& draw);

}  // namespace kestil_render
