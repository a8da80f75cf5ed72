/*
 * Checks where points land in the viewport and which cameras and points are refused. One table
 * runs the same projection without a camera, in perspective and orthographically; the refusals are
 * compared as text, code and message together.
 */
#include "kestil-scene/src/camera.hpp"

#include <gtest/gtest.h>

#include "kestil-types/tests/failure_text.hpp"

namespace kestil_scene {
namespace {

using kestil_types::Vec3;

constexpr Vec3 origin{0, 0, 0}, ahead{0, 0, -1}, up{0, 1, 0};

TEST(Camera, Projects) {
  // Near 1 and far 101 make depth (distance - 1) / 100, so a point 51 ahead has depth 0.5.
  const Perspective perspective{origin, ahead, up, 90, 1, 101};
  const Orthographic flat{origin, ahead, up, 2, 1, 101};
  const struct {
    Camera camera;
    Vec3 point;
    double width, height, x, y, depth;
  } cases[] = {
      {{}, {7, -8, 9}, 640, 480, 7, -8, 9},
      {perspective, {0, 0, -51}, 100, 100, 50, 50, 0.5},
      {perspective, {1, 1, -2}, 100, 100, 75, 75, 0.01},   // half way from the centre at 45 degrees
      {perspective, {1, 1, -2}, 200, 100, 125, 75, 0.01},  // a wide viewport shows more at its sides
      {flat, {1, 1, -51}, 100, 100, 75, 75, 0.5},
      {flat, {1, 1, 4}, 200, 100, 125, 75, -0.05},  // no near plane
      {flat, {1, 0, -1}, 100, 0, 50, 0, 0},
  };
  for (const auto& [camera, point, width, height, x, y, depth] : cases) {
    const auto seen = project_to_screen(camera, point, width, height);
    ASSERT_TRUE(seen);
    EXPECT_NEAR(seen->x, x, 1e-9);
    EXPECT_NEAR(seen->y, y, 1e-9);
    EXPECT_NEAR(seen->depth, depth, 1e-12);
  }
  // A point exactly on the near plane, at distance 1, is already refused; the next line takes one
  // just beyond it.
  EXPECT_EQ(failure_text(project_to_screen(perspective, {0, 0, -1}, 100, 100)), "kestil_render_failed 点在近平面之后");
  EXPECT_TRUE(try_project_to_screen(perspective, {0, 0, -1.000001}, 100, 100));
}

TEST(Camera, RefusesWithoutDirection) {
  EXPECT_EQ(failure_text(look_basis(up, up, up)), "kestil_validation_failed 相机 eye 与 target 重合");
  EXPECT_EQ(failure_text(look_basis(origin, up, up)), "kestil_validation_failed 相机 up 与视线平行");
  // Eye and target coincide here too, and the optional form reports that as an empty result.
  EXPECT_FALSE(try_project_to_screen(Orthographic{up, up, up, 1, 0, 1}, ahead, 100, 100));
}

}  // namespace
}  // namespace kestil_scene
