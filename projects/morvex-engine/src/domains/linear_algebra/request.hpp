// LinearAlgebraRequest: one of thirty questions about one or two matrices.
#pragma once

#include <array>
#include <cstdint>
#include <optional>
#include <span>
#include <string_view>

#include "morvex-engine/src/domains/linear_algebra/operand.hpp"

namespace morvex_engine::linear_algebra {

// Operation, number of operands, and the head under which it is shown when it stays unevaluated.
#define LINEAR_ALGEBRA_OPERATIONS(X)             \
  X(Transpose, 1, "Transpose")                   \
  X(ConjugateTranspose, 1, "ConjugateTranspose") \
  X(IndexScalar, 1, "")                          \
  X(MatMul, 2, "Dot")                            \
  X(DotTimes, 2, "DotTimes")                     \
  X(DotDivide, 2, "DotDivide")                   \
  X(DotPower, 2, "DotPower")                     \
  X(MatrixRank, 1, "MatrixRank")                 \
  X(Det, 1, "Det")                               \
  X(RowReduce, 1, "RowReduce")                   \
  X(LinearSolve, 2, "LinearSolve")               \
  X(Mrdivide, 2, "Mrdivide")                     \
  X(Inverse, 1, "Inverse")                       \
  X(Tr, 1, "Tr")                                 \
  X(Eigenvalues, 1, "Eigenvalues")               \
  X(Eigenvectors, 1, "Eigenvectors")             \
  X(Dot, 2, "Dot")                               \
  X(Cross, 2, "Cross")                           \
  X(NullSpace, 1, "NullSpace")                   \
  X(Norm, 1, "Norm")                             \
  X(ConditionNumber, 1, "ConditionNumber")       \
  X(LowerTriangularize, 1, "LowerTriangularize") \
  X(UpperTriangularize, 1, "UpperTriangularize") \
  X(KroneckerProduct, 2, "KroneckerProduct")     \
  X(IsDiagonalMatrix, 1, "IsDiagonalMatrix")     \
  X(IsTriangular, 1, "IsUpperTriangular")        \
  X(IsSymmetricMatrix, 1, "IsSymmetricMatrix")   \
  X(Reshape, 1, "ReshapeRowMajor")               \
  X(NumElements, 1, "NumElements")               \
  X(MatrixExp, 1, "MatrixExp")

enum class MatrixOperation : uint8_t {
#define X(name, operands, head) name,
  LINEAR_ALGEBRA_OPERATIONS(X)
#undef X
};

struct LinearAlgebraRequest {
  MatrixOperation operation;
  std::array<MatrixOperand, 2> operands;  // IndexScalar takes no name
  // Eigenvalues, Eigenvectors, NullSpace: give the answer transposed. IsTriangular: below the diagonal, not above.
  // Reshape: column by column.
  bool flag = false;
  uint64_t rows = 0, cols = 0;  // of the result of Reshape; the position that IndexScalar reads
  bool operator==(const LinearAlgebraRequest&) const = default;

  // Those that the operation has.
  std::span<const MatrixOperand> used_operands() const;
  std::span<MatrixOperand> used_operands();
  // None for IndexScalar, which is never shown unevaluated.
  std::optional<std::string_view> residual_head() const;
};

}  // namespace morvex_engine::linear_algebra
