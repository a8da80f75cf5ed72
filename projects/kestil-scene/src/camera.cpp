/*
 * Maps a point in space to viewport coordinates and a depth. The kind of camera selects the
 * projection; both real cameras first build their axes from eye, target and up, then express the
 * point along them, and finally share the mapping to the viewport. A failure to build the axes is
 * passed on from each step.
 */
#include "kestil-scene/src/camera.hpp"

#include <cmath>
#include <limits>
#include <numbers>

namespace kestil_scene {

using kestil_types::Diagnostic;
using kestil_types::ErrorCode;
using kestil_types::Result;
using kestil_types::Vec3;

namespace {

constexpr double epsilon = std::numeric_limits<double>::epsilon();

Vec3 operator-(const Vec3& a, const Vec3& b) { return {a.x - b.x, a.y - b.y, a.z - b.z}; }
Vec3 operator*(const Vec3& a, double factor) { return {a.x * factor, a.y * factor, a.z * factor}; }
double dot(const Vec3& a, const Vec3& b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
double length(const Vec3& a) { return std::sqrt(dot(a, a)); }
Vec3 cross(const Vec3& a, const Vec3& b) {
  return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

// A vector of length 1, or the failure for one that has no direction.
Result<Vec3> unit(const Vec3& a, const char* message) {
  const double size = length(a);
  if (size < epsilon) return std::unexpected(Diagnostic(ErrorCode::ValidationFailed, message));
  return a * (1 / size);
}

// Refers to the caller's point without owning it, so it mustn't outlive the call that made it.
struct Projector {
  const Vec3& point;
  double width, height;

  // Without a camera the point counts as on screen already.
  Result<ScreenPoint> operator()(std::monostate) const { return ScreenPoint{point.x, point.y, point.z}; }

  Result<ScreenPoint> operator()(const Perspective& camera) const {
    const Vec3 seen = TRY(from(camera));
    // A point exactly on the near plane is refused too. With near at 0 or above, this also keeps z
    // positive for the divisions below.
    if (camera.near >= seen.z) return std::unexpected(Diagnostic(ErrorCode::RenderFailed, "点在近平面之后"));
    // A field of view of 90 degrees gives 1 / tan(45°) = 1, so a point as far up as away lands on
    // the top edge.
    const double scale = 1 / std::tan(camera.fov_y * (std::numbers::pi / 180) * 0.5);
    return on_screen(scale * seen.x / aspect() / seen.z, scale * seen.y / seen.z, seen.z, camera);
  }

  Result<ScreenPoint> operator()(const Orthographic& camera) const {
    const Vec3 seen = TRY(from(camera));
    // Size doesn't depend on distance here, and points before the near plane aren't refused; their
    // depth is negative.
    return on_screen(seen.x / (aspect() * camera.half_height), seen.y / camera.half_height, seen.z, camera);
  }

 private:
  // The point as the camera has it: to the right, up, and away.
  Result<Vec3> from(const auto& camera) const {
    const CameraBasis basis = TRY(look_basis(camera.eye, camera.target, camera.up));
    const Vec3 way = point - camera.eye;
    return Vec3{dot(basis.right, way), dot(basis.up, way), dot(basis.forward, way)};
  }
  double aspect() const { return width / std::fmax(height, 1e-9); }
  // x and y go from -1 to 1 across the viewport.
  ScreenPoint on_screen(double x, double y, double distance, const auto& camera) const {
    // -1, 0 and 1 become 0, half and the full size. Depth is 0 at near and 1 at far, linear
    // between them, and isn't clamped.
    return {width * (x * 0.5 + 0.5), height * (y * 0.5 + 0.5), (distance - camera.near) / (camera.far - camera.near)};
  }
};

}  // namespace

// `up` needn't be at right angles to the view, just not parallel to it; the third axis replaces
// it. Looking along -z with up +y gives +x as right.
Result<CameraBasis> look_basis(const Vec3& eye, const Vec3& target, const Vec3& up) {
  const Vec3 forward = TRY(unit(target - eye, "相机 eye 与 target 重合"));
  const Vec3 right = TRY(unit(cross(forward, up), "相机 up 与视线平行"));
  return CameraBasis{right, TRY(unit(cross(right, forward), "无法构造相机上方向")), forward};
}

Result<ScreenPoint> project_to_screen(const Camera& camera, const Vec3& point, double width, double height) {
  return std::visit(Projector{point, width, height}, camera);
}

// For callers that just skip such points: the reason for a failure is dropped.
std::optional<ScreenPoint> try_project_to_screen(const Camera& camera, const Vec3& point, double width, double height) {
  const Result<ScreenPoint> projected = project_to_screen(camera, point, width, height);
  return projected ? std::optional(*projected) : std::nullopt;
}

}  // namespace kestil_scene
