// Heights over a regular grid: the data of a surface.
#pragma once

#include <cstdint>
#include <vector>

#include "kestil-types/src/diagnostic.hpp"
#include "kestil-types/src/vec3.hpp"

namespace kestil_data {

struct TriangleMesh {
  std::vector<kestil_types::Vec3> vertices;
  std::vector<std::uint32_t> indices;  // three for each triangle
};

struct GridData {
  std::vector<double> x, y;
  std::vector<double> z;  // row by row: over (x[i], y[j]) it is z[j * x.size() + i]

  [[nodiscard]] kestil_types::Result<void> validate() const;
  // Two triangles for each cell; fails where validate does.
  kestil_types::Result<TriangleMesh> triangulate() const;
};

}  // namespace kestil_data
