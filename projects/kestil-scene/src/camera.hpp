// From a point in space to its place in the viewport.
#pragma once

#include <optional>
#include <variant>

#include "kestil-types/src/diagnostic.hpp"
#include "kestil-types/src/vec3.hpp"

namespace kestil_scene {

struct Perspective {
  kestil_types::Vec3 eye, target, up;
  double fov_y;  // the vertical angle of view, in degrees
  double near, far;
};

struct Orthographic {
  kestil_types::Vec3 eye, target, up;
  double half_height;  // of what is seen, in the scene's units
  double near, far;
};

// Without one, x and y are those of the viewport.
using Camera = std::variant<std::monostate, Perspective, Orthographic>;

struct ScreenPoint {
  double x, y;   // y grows upward
  double depth;  // larger is farther away
};

// Unit vectors at right angles.
struct CameraBasis {
  kestil_types::Vec3 right, up, forward;
};

kestil_types::Result<CameraBasis> look_basis(const kestil_types::Vec3& eye, const kestil_types::Vec3& target,
                                             const kestil_types::Vec3& up);

// Fails where the camera has no direction, and for a point that isn't beyond the near plane of a perspective one.
kestil_types::Result<ScreenPoint> project_to_screen(const Camera& camera, const kestil_types::Vec3& point, double width,
                                                    double height);
std::optional<ScreenPoint> try_project_to_screen(const Camera& camera, const kestil_types::Vec3& point, double width,
                                                 double height);

}  // namespace kestil_scene
