/*
 * Pins the vertices and triangles made from a grid, and the refusals that validate and triangulate
 * share.
 */
#include "kestil-data/src/grid.hpp"

#include <gtest/gtest.h>

#include <cmath>

#include "kestil-types/tests/failure_text.hpp"

namespace kestil_data {
namespace {

TEST(Grid, Triangles) {
  const TriangleMesh mesh = GridData{{0, 1, 2}, {5, 6}, {10, 11, 12, 13, 14, 15}}.triangulate().value();
  EXPECT_EQ(mesh.vertices,
            (std::vector<kestil_types::Vec3>{{0, 5, 10}, {1, 5, 11}, {2, 5, 12}, {0, 6, 13}, {1, 6, 14}, {2, 6, 15}}));
  // Each cell is cut from its lowest corner to the opposite one: corners 0, 1, 4, 3 give 0 1 4 and
  // 0 4 3.
  EXPECT_EQ(mesh.indices, (std::vector<std::uint32_t>{0, 1, 4, 0, 4, 3, 1, 2, 5, 1, 5, 4}));
}

TEST(Grid, RefusesWhatIsNoGrid) {
  // The last grid is bad in y and in z, and y is named.
  const std::pair<GridData, std::string> cases[] = {
      {{{1}, {1, 2}, {}}, "kestil_validation_failed GridData 至少需要 2×2 采样"},
      {{{1, 2}, {1, 2}, {1, 2, 3}}, "kestil_column_length_mismatch z 长度 3 与 nx*ny=4 不一致"},
      {{{1, 2}, {1, INFINITY}, {NAN, 2, 3, 4}}, "kestil_validation_failed GridData.y 含非有限值 field=y"},
  };
  for (const auto& [grid, failure] : cases) {
    EXPECT_EQ(failure_text(grid.validate()), failure);
    EXPECT_EQ(failure_text(grid.triangulate()), failure);
  }
}

}  // namespace
}  // namespace kestil_data
