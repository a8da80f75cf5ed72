/*
 * Checks a grid of heights and cuts it into triangles. validate makes sure that the sizes fit and
 * the values are finite, and triangulate relies on this when it reads z and counts cells.
 */
#include "kestil-data/src/grid.hpp"

#include <algorithm>
#include <cmath>

namespace kestil_data {

using kestil_types::Diagnostic;
using kestil_types::ErrorCode;
using kestil_types::Result;

Result<void> GridData::validate() const {
  if (x.size() < 2 || y.size() < 2) {
    return std::unexpected(Diagnostic(ErrorCode::ValidationFailed, "GridData 至少需要 2×2 采样"));
  }
  if (const std::size_t expected = x.size() * y.size(); z.size() != expected) {
    return std::unexpected(
        Diagnostic(ErrorCode::ColumnLengthMismatch,
                   "z 长度 " + std::to_string(z.size()) + " 与 nx*ny=" + std::to_string(expected) + " 不一致"));
  }
  const std::pair<const char*, const std::vector<double>&> fields[] = {{"x", x}, {"y", y}, {"z", z}};
  for (const auto& [name, values] : fields) {
    if (std::ranges::all_of(values, [](double value) { return std::isfinite(value); })) continue;
    return std::unexpected(Diagnostic(ErrorCode::ValidationFailed, "GridData." + std::string(name) + " 含非有限值")
                               .with_param("field", name));
  }
  return {};
}

Result<TriangleMesh> GridData::triangulate() const {
  TRY(validate());
  const auto nx = static_cast<std::uint32_t>(x.size()), ny = static_cast<std::uint32_t>(y.size());
  TriangleMesh mesh;
  mesh.vertices.reserve(z.size());
  for (std::uint32_t j = 0; j < ny; ++j) {
    // The number of vertices so far equals j * nx + i, the place of this height in z.
    for (std::uint32_t i = 0; i < nx; ++i) mesh.vertices.push_back({x[i], y[j], z[mesh.vertices.size()]});
  }
  mesh.indices.reserve(std::size_t{6} * (nx - 1) * (ny - 1));
  for (std::uint32_t j = 0; j + 1 < ny; ++j) {
    for (std::uint32_t i = 0; i + 1 < nx; ++i) {
      // Both are the same column, in neighbouring rows. With nx = 3, j = 0 and i = 1 they are 1
      // and 4, giving the triangles 1, 2, 5 and 1, 5, 4, which share a diagonal.
      const std::uint32_t low = j * nx + i, high = low + nx;
      mesh.indices.insert(mesh.indices.end(), {low, low + 1, high + 1, low, high + 1, high});
    }
  }
  return mesh;
}

}  // namespace kestil_data
