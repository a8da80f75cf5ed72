/*
 * Turns a rectangle into two triangles that share the diagonal from min to max.
 */
#include "kestil-scene/src/node.hpp"

namespace kestil_scene {

MeshNode MeshNode::from_rect(const Rect2& rect, kestil_types::Color color) {
  const auto& [min, max] = rect;
  return {{min, {max.x, min.y}, max, {min.x, max.y}}, {0, 1, 2, 0, 2, 3}, color};
}

}  // namespace kestil_scene
