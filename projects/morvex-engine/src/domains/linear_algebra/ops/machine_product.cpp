// The inner loop computes a tile of 4 x 8 sums at once, so that each number read is used several times. Eight columns
// of b are copied together first, and read in one line from there. The tile is fast at -O2; -O3 takes it apart.
#include "morvex-engine/src/domains/linear_algebra/ops/machine_product.hpp"

#include <algorithm>
#include <cassert>

namespace morvex_engine::linear_algebra {
namespace {

constexpr size_t tile_rows = 4, tile_cols = 8;

// Four rows of a, whose entries stand `step` apart, times the columns in the panel.
// An unnamed namespace keeps the clones out of the module's symbols; the sanitizer can't start with them.
#if defined(__x86_64__) && !defined(__SANITIZE_ADDRESS__)
__attribute__((target_clones("avx2", "default")))
#endif
void multiply_tile(const double* const (&rows)[tile_rows], size_t step, const double* panel, size_t inner,
                   double (&sums)[tile_rows][tile_cols]) {
  double s[tile_rows][tile_cols] = {};
  for (size_t k = 0, at = 0; k < inner; ++k, at += step, panel += tile_cols) {
#pragma GCC unroll 4
    for (size_t i = 0; i < tile_rows; ++i) {
#pragma GCC unroll 8
      for (size_t j = 0; j < tile_cols; ++j) s[i][j] += rows[i][at] * panel[j];
    }
  }
  std::copy_n(&s[0][0], tile_rows * tile_cols, &sums[0][0]);
}

}  // namespace

std::vector<double> machine_product(const StridedView<double>& a, const StridedView<double>& b) {
  const size_t rows = a.rows(), inner = a.cols(), cols = b.cols();
  assert(b.rows() == inner);
  std::vector<double> product(rows * cols);
  if (inner == 0) return product;
  std::vector<double> panel(inner * tile_cols);
  double sums[tile_rows][tile_cols];
  for (size_t col = 0; col < cols; col += tile_cols) {
    const size_t width = std::min(tile_cols, cols - col);
    for (size_t k = 0; k < inner; ++k) {
      for (size_t j = 0; j < width; ++j) panel[k * tile_cols + j] = b(k, col + j);
    }
    for (size_t row = 0; row < rows; row += tile_rows) {
      const size_t height = std::min(tile_rows, rows - row);
      const double* lines[tile_rows];  // past the last row the last one again
      for (size_t i = 0; i < tile_rows; ++i) lines[i] = &a(row + std::min(i, height - 1), 0);
      multiply_tile(lines, a.col_stride(), panel.data(), inner, sums);
      for (size_t i = 0; i < height; ++i) std::copy_n(sums[i], width, &product[(row + i) * cols + col]);
    }
  }
  return product;
}

}  // namespace morvex_engine::linear_algebra
