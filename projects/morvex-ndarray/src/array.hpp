// ChunkedArray: a dense array of any shape over an element storage that the caller brings. The order of the elements
// in the storage is the caller's; `layout` is carried along for him.
#pragma once

#include <array>
#include <cstdint>
#include <expected>
#include <utility>
#include <variant>
#include <vector>

namespace morvex_ndarray {

template <class Storage>
struct ChunkedArray {
  std::vector<uint64_t> shape;
  uint64_t len = 0;  // the product of the extents
  Storage storage;
  std::array<uint64_t, 4> layout{};
  std::array<uint64_t, 5> reserved{};
};

struct ShapeOverflow {
  uint64_t rows;
  friend bool operator==(ShapeOverflow, ShapeOverflow) = default;
};
struct LengthMismatch {
  uint64_t expected, actual;
  friend bool operator==(LengthMismatch, LengthMismatch) = default;
};
using ArrayError = std::variant<ShapeOverflow, LengthMismatch>;

// Takes the storage, which has a `size()`, also when it fails.
template <class Storage>
std::expected<ChunkedArray<Storage>, ArrayError> array2d_from_storage(uint64_t rows, uint64_t cols, Storage storage,
                                                                      const std::array<uint64_t, 4>& layout) {
  uint64_t len;
  if (__builtin_mul_overflow(rows, cols, &len)) return std::unexpected(ShapeOverflow{rows});
  if (storage.size() != len) return std::unexpected(LengthMismatch{len, storage.size()});
  return ChunkedArray<Storage>{{rows, cols}, len, std::move(storage), layout, {}};
}

}  // namespace morvex_ndarray
