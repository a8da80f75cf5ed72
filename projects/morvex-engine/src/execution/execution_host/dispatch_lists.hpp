// Lists and matrices, and what sums them up, and their rows.
#pragma once

#include "morvex-engine/src/execution/execution_host/dispatch.hpp"

namespace morvex_engine {

Outcome apply_range(ExecutionHost&, SemanticOperator, Args);
Outcome apply_array(ExecutionHost&, SemanticOperator, Args);
Outcome apply_join(ExecutionHost&, SemanticOperator, Args);
Outcome apply_append_prepend(ExecutionHost&, SemanticOperator, Args);
Outcome apply_take_drop(ExecutionHost&, SemanticOperator, Args);
Outcome apply_extract(ExecutionHost&, SemanticOperator, Args);
Outcome apply_size(ExecutionHost&, SemanticOperator, Args);

Outcome apply_riffle(ExecutionHost&, SemanticOperator, Args);
Outcome apply_pad_left(ExecutionHost&, SemanticOperator, Args);
Outcome apply_partition(ExecutionHost&, SemanticOperator, Args);

Outcome apply_search(ExecutionHost&, SemanticOperator, Args);
Outcome apply_select(ExecutionHost&, SemanticOperator, Args);
Outcome apply_nearest(ExecutionHost&, SemanticOperator, Args);
Outcome apply_sort(ExecutionHost&, SemanticOperator, Args);
Outcome apply_delete_duplicates(ExecutionHost&, SemanticOperator, Args);
Outcome apply_union_intersection(ExecutionHost&, SemanticOperator, Args);

Outcome apply_accumulate(ExecutionHost&, SemanticOperator, Args);
Outcome apply_differences(ExecutionHost&, SemanticOperator, Args);
Outcome apply_list_convolve(ExecutionHost&, SemanticOperator, Args);

Outcome apply_sum_product(ExecutionHost&, SemanticOperator, Args);
Outcome apply_mean(ExecutionHost&, SemanticOperator, Args);
Outcome apply_determinant(ExecutionHost&, SemanticOperator, Args);

Outcome apply_matrix_constructor(ExecutionHost&, SemanticOperator, Args);
Outcome apply_diagonal_matrix(ExecutionHost&, SemanticOperator, Args);
Outcome apply_constant_array(ExecutionHost&, SemanticOperator, Args);
Outcome apply_elementwise(ExecutionHost&, SemanticOperator, Args);

// These are the routines for flat lists. In the matrix-surface mode apply_to_arrays may answer for
// some of the same operators, and along_lines takes the routines for Sort, Accumulate, Sum and
// Product from here to run them on single rows or columns.
constexpr void add_lists(Dispatch& table) {
  using enum SemanticOperator::Kind;
  add(table, {Range}, {apply_range});
  add(table, {Array}, {apply_array, 2});
  // No count, since any number of lists may be joined. For arrays a Join of one operand is handled
  // by join_blocks, and one of several comes back to this routine.
  add(table, {Join}, {apply_join});
  add(table, {Append, Prepend}, {apply_append_prepend, 2});
  add(table, {Take, Drop}, {apply_take_drop, 2});
  add(table, {Extract}, {apply_extract, 2});
  // Left open because a dimension may follow the array, as size_of shows for the matrix-surface
  // mode.
  add(table, {Size}, {apply_size});

  add(table, {Riffle}, {apply_riffle, 2});
  add(table, {PadLeft}, {apply_pad_left, 2});
  add(table, {Partition}, {apply_partition, 2});

  add(table, {MemberQ, FreeQ, Count, Position}, {apply_search, 2});
  add(table, {Select}, {apply_select, 2});
  add(table, {Nearest}, {apply_nearest, 2});
  // One operand, which is also how along_lines calls it: with one list for each line. A result of
  // another length than the list would break the array that is put together from the lines.
  add(table, {Sort}, {apply_sort, 1});
  add(table, {DeleteDuplicates}, {apply_delete_duplicates, 1});
  add(table, {Union, Intersection}, {apply_union_intersection});

  add(table, {Accumulate}, {apply_accumulate, 1});
  add(table, {Differences}, {apply_differences, 1});
  add(table, {ListConvolve}, {apply_list_convolve, 2});

  // No count here, so apply_sum_product has to test its operands. It must go on accepting a single
  // list, since along_lines passes just that.
  add(table, {Sum, Product}, {apply_sum_product});
  add(table, {Mean}, {apply_mean, 1});
  add(table, {Determinant}, {apply_determinant, 1});

  // The number of operands is left to the routine for these constructors and for DiagonalMatrix,
  // while ConstantArray is held to two.
  add(table, {Zeros, Ones, Eye}, {apply_matrix_constructor});
  add(table, {DiagonalMatrix}, {apply_diagonal_matrix});
  add(table, {ConstantArray}, {apply_constant_array, 2});
  // Both elementwise rows lead to the same routine with the same count; the split is only for
  // reading.
  add(table, {ElementwiseMultiply, ElementwiseDivide, ElementwisePower}, {apply_elementwise, 2});
  add(table, {ElementwiseAnd, ElementwiseOr}, {apply_elementwise, 2});
}

}  // namespace morvex_engine
