// Which part of a matrix is meant. Rows and columns count from 0, ranges are half-open.
#pragma once

#include <cstdint>
#include <optional>
#include <variant>

#include "morvex-engine/src/names.hpp"

namespace morvex_engine::linear_algebra {

struct Range {
  uint64_t start = 0, end = 0;
  uint64_t length() const { return end - start; }
  bool operator==(const Range&) const = default;
};

struct AxisRange {
  std::optional<Range> range;  // none: the whole axis
  bool operator==(const AxisRange&) const = default;

  // The indices that are meant on an axis of this length.
  Result<Range> resolve(uint64_t length) const;
};

struct IndexSpec {
  struct Scalar {
    uint64_t row = 0, col = 0;
    bool operator==(const Scalar&) const = default;
  };
  struct Slice {
    AxisRange rows, cols;
    bool operator==(const Slice&) const = default;
  };

  IndexSpec(Scalar scalar) : value(scalar) {}
  IndexSpec(Slice slice) : value(slice) {}
  bool operator==(const IndexSpec&) const = default;

  static Result<void> check_scalar(uint64_t rows, uint64_t cols, uint64_t row, uint64_t col);

  std::variant<Scalar, Slice> value;
};

}  // namespace morvex_engine::linear_algebra
