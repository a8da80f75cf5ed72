/*
 * Looks up what the operation table says about a request: how many operands count and under which
 * head it is shown. The table and MatrixOperation are made from the same list, so an enumerator is
 * the index of its row.
 */
#include "morvex-engine/src/domains/linear_algebra/request.hpp"

#include <utility>

namespace morvex_engine::linear_algebra {
namespace {

struct Operation {
  uint8_t operands;
  std::string_view head;
};
constexpr Operation operations[] = {
#define X(name, operands, head) {operands, head},
    LINEAR_ALGEBRA_OPERATIONS(X)
#undef X
};
// A new operation has to raise this number, too.
static_assert(std::size(operations) == 30);

const Operation& entry(MatrixOperation operation) { return operations[static_cast<size_t>(operation)]; }

}  // namespace

std::span<const MatrixOperand> LinearAlgebraRequest::used_operands() const {
  return std::span(operands).first(entry(operation).operands);
}
std::span<MatrixOperand> LinearAlgebraRequest::used_operands() {
  return std::span(operands).first(entry(operation).operands);
}

std::optional<std::string_view> LinearAlgebraRequest::residual_head() const {
  if (operation == MatrixOperation::IndexScalar) return std::nullopt;
  // These two operations have a second head for their flag; a flag on others, such as Eigenvalues,
  // doesn't show in the head.
  if (flag && operation == MatrixOperation::IsTriangular) return "IsLowerTriangular";
  if (flag && operation == MatrixOperation::Reshape) return "ReshapeColumnMajor";
  return entry(operation).head;
}

}  // namespace morvex_engine::linear_algebra
