// The inner loop adds to a tile of 4 x 8 sums at once, so that each number read is used several times. Its part of b is
// copied together first: eight columns, of as many rows as stay in the cache. The tile is fast at -O2; -O3 takes it
// apart.
#include "morvex-engine/src/domains/linear_algebra/ops/machine_product.hpp"

#include <algorithm>
#include <cassert>

namespace morvex_engine::linear_algebra {
namespace {

constexpr size_t tile_rows = 4, tile_cols = 8, panel_rows = 512;

// Four rows of a, whose entries stand `step` apart, times the panel.
// An unnamed namespace keeps the clones out of the module's symbols; the sanitizers can't start with them.
#if defined(__x86_64__) && !defined(__SANITIZE_ADDRESS__) && !defined(__SANITIZE_THREAD__)
__attribute__((target_clones("avx2", "default")))
#endif
void add_tile(const double* const (&a)[tile_rows], size_t step, const double* panel, size_t length,
              double (&sums)[tile_rows][tile_cols]) {
  double s[tile_rows][tile_cols];
  std::copy_n(&sums[0][0], tile_rows * tile_cols, &s[0][0]);
  for (size_t k = 0, at = 0; k < length; ++k, at += step, panel += tile_cols) {
#pragma GCC unroll 4
    for (size_t i = 0; i < tile_rows; ++i) {
#pragma GCC unroll 8
      for (size_t j = 0; j < tile_cols; ++j) s[i][j] += a[i][at] * panel[j];
    }
  }
  std::copy_n(&s[0][0], tile_rows * tile_cols, &sums[0][0]);
}

}  // namespace

std::vector<double> machine_product(const StridedView<double>& a, const StridedView<double>& b) {
  const size_t rows = a.rows(), inner = a.cols(), cols = b.cols();
  assert(b.rows() == inner);
  std::vector<double> product(rows * cols);
  double panel[panel_rows * tile_cols] = {}, sums[tile_rows][tile_cols] = {};
  for (size_t col = 0; col < cols; col += tile_cols) {
    const size_t width = std::min(tile_cols, cols - col);
    for (size_t k = 0; k < inner; k += panel_rows) {
      const size_t length = std::min(panel_rows, inner - k);
      for (size_t i = 0; i < length; ++i) {
        for (size_t j = 0; j < width; ++j) panel[i * tile_cols + j] = b(k + i, col + j);
      }
      for (size_t row = 0; row < rows; row += tile_rows) {
        const size_t height = std::min(tile_rows, rows - row);
        const double* lines[tile_rows];  // past the last row the last one again
        for (size_t i = 0; i < tile_rows; ++i) lines[i] = &a(row + std::min(i, height - 1), k);
        const auto place = [&](size_t i) { return product.begin() + static_cast<ptrdiff_t>((row + i) * cols + col); };
        for (size_t i = 0; i < height; ++i) std::copy_n(place(i), width, sums[i]);
        add_tile(lines, a.col_stride(), panel, length, sums);
        for (size_t i = 0; i < height; ++i) std::copy_n(sums[i], width, place(i));
      }
    }
  }
  return product;
}

}  // namespace morvex_engine::linear_algebra
