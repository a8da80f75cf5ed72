// The inner loop computes a tile of 4 x 8 sums at once, so that each number read is used several times. Eight columns
// of b are copied together first, and read in one line from there. The tile is worth it at -O2; -O3 takes it apart.
#include "morvex-engine/src/domains/linear_algebra/ops/machine_product.hpp"

#include <algorithm>
#include <cassert>

namespace morvex_engine::linear_algebra {
namespace {

constexpr size_t tile_rows = 4, tile_cols = 8;

// An unnamed namespace keeps the clones out of the module's symbols.
#if defined(__x86_64__) && !defined(__SANITIZE_ADDRESS__)
__attribute__((target_clones("avx2", "default")))
#endif
void multiply_tile(const double* const (&a)[tile_rows], const double* panel, size_t inner,
                   double (&sums)[tile_rows][tile_cols]) {
  double s[tile_rows][tile_cols] = {};
  for (size_t k = 0; k < inner; ++k, panel += tile_cols) {
#pragma GCC unroll 4
    for (size_t i = 0; i < tile_rows; ++i) {
#pragma GCC unroll 8
      for (size_t j = 0; j < tile_cols; ++j) s[i][j] += a[i][k] * panel[j];
    }
  }
  std::copy_n(&s[0][0], tile_rows * tile_cols, &sums[0][0]);
}

}  // namespace

std::vector<double> machine_product(std::span<const double> a, std::span<const double> b, size_t rows, size_t inner,
                                    size_t cols) {
  assert(a.size() == rows * inner && b.size() == inner * cols);
  std::vector<double> product(rows * cols), panel(inner * tile_cols);
  double sums[tile_rows][tile_cols];
  for (size_t col = 0; col < cols; col += tile_cols) {
    const size_t width = std::min(tile_cols, cols - col);
    for (size_t k = 0; k < inner; ++k) std::copy_n(&b[k * cols + col], width, &panel[k * tile_cols]);
    for (size_t row = 0; row < rows; row += tile_rows) {
      const size_t height = std::min(tile_rows, rows - row);
      const double* lines[tile_rows];  // past the last row the last one again
      for (size_t i = 0; i < tile_rows; ++i) lines[i] = a.data() + (row + std::min(i, height - 1)) * inner;
      multiply_tile(lines, panel.data(), inner, sums);
      for (size_t i = 0; i < height; ++i) std::copy_n(sums[i], width, &product[(row + i) * cols + col]);
    }
  }
  return product;
}

}  // namespace morvex_engine::linear_algebra
