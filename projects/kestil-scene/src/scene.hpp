// A compiled plot: what a renderer draws. It depends on no device and owns all it needs.
#pragma once

#include <optional>
#include <string>

#include "kestil-scene/src/arena.hpp"
#include "kestil-scene/src/camera.hpp"

namespace kestil_scene {

struct Size {
  double width, height;
};

struct Scene {
  Camera camera = {};
  SceneArena arena = {};
  std::optional<std::string> label = {};  // carried, not drawn
  kestil_types::NodeId root = {};
  Size size;
};

}  // namespace kestil_scene
