// Lists and matrices, and what sums them up, and their rows.
#pragma once

#include "morvex-engine/src/execution/execution_host/dispatch.hpp"

namespace morvex_engine {

// Matrices made from their sizes, and entry by entry.
Outcome apply_matrix_constructor(ExecutionHost&, SemanticOperator, Args);
Outcome apply_diagonal_matrix(ExecutionHost&, SemanticOperator, Args);
Outcome apply_constant_array(ExecutionHost&, SemanticOperator, Args);
Outcome apply_elementwise(ExecutionHost&, SemanticOperator, Args);

constexpr void add_lists(Dispatch& table) {
  using enum SemanticOperator::Kind;
  add(table, {Zeros, Ones, Eye}, {apply_matrix_constructor, -1, true});
  add(table, {DiagonalMatrix}, {apply_diagonal_matrix, -1, true});
  add(table, {ConstantArray}, {apply_constant_array, 2, true});
  add(table, {ElementwiseMultiply, ElementwiseDivide, ElementwisePower, ElementwiseAnd, ElementwiseOr},
      {apply_elementwise, 2, true});
}

}  // namespace morvex_engine
