// MatrixResult: a matrix as an answer.
#pragma once

#include <cstdint>
#include <optional>
#include <utility>
#include <vector>

#include "morvex-engine/src/domains/linear_algebra/status.hpp"
#include "morvex-engine/src/domains/linear_algebra/value.hpp"
#include "morvex-engine/src/names.hpp"

namespace morvex_engine::linear_algebra {

struct MatrixResult {
  MatrixValue value;
  AlgorithmGuarantee guarantee;
  // Only the record of an answer fills these two, when it interns the matrix.
  std::optional<MatrixRef> matrix_ref = std::nullopt;
  std::optional<uint64_t> revision = std::nullopt;
  // Only of a machine solve: the largest residual, and how much the matrix may magnify errors.
  std::optional<double> residual_inf = std::nullopt;
  std::optional<double> conditioning = std::nullopt;
  std::vector<Diagnostic> diagnostics = {};

  // Approximate for a machine matrix, exact for every other.
  MatrixResult(MatrixValue matrix)
      : value(std::move(matrix)),
        guarantee(value.is_machine() ? AlgorithmGuarantee::Approximate : AlgorithmGuarantee::Exact) {}
  bool operator==(const MatrixResult&) const = default;

  uint64_t rows() const { return value.rows(); }
  uint64_t cols() const { return value.cols(); }
  ElementParentKind element_domain() const { return value.parent(); }
};

}  // namespace morvex_engine::linear_algebra
