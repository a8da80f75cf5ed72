// What list operations do with operands that are matrices. A matrix is the list of its rows. Only in the matrix-surface
// mode one with a single row counts as the list of its entries, and only there do these paths get to see one.
//
// Each declines for what it doesn't know, and the operation then takes its operands as terms.
#pragma once

#include <cstdint>
#include <functional>
#include <variant>
#include <vector>

#include "morvex-engine/src/domains/linear_algebra/value.hpp"
#include "morvex-engine/src/terms/outcome.hpp"

namespace morvex_engine {

class ExecutionHost;
class Session;

Maybe<HostOutcome> host_matrix_take_drop(ExecutionHost& host, SemanticOperator operation, SlotValue list,
                                         SlotValue count);
Maybe<HostOutcome> host_matrix_append_prepend(ExecutionHost& host, SemanticOperator operation, SlotValue list,
                                              SlotValue item);
Maybe<HostOutcome> host_matrix_union_intersection(ExecutionHost& host, SemanticOperator operation, Args lists);

// The matrix that matrix_ref_or_intern_numeric finds. Outside the matrix-surface mode none below two rows, and none
// without entries.
Maybe<linear_algebra::MatrixValue> matrix_operand(ExecutionHost& host, SlotValue slot);
// The same, or a flat list of numbers as a row, and even a single number; what wasn't stored isn't stored here.
Maybe<linear_algebra::MatrixValue> numbers_as_matrix(ExecutionHost& host, SlotValue slot);

// The matrix of a slot if it is a row of integers. Lists are read as fractions, so they never are.
Maybe<linear_algebra::MatrixValue> integer_row(ExecutionHost& host, SlotValue slot);
// Where an integer stands in such a row, from 1.
Maybe<std::vector<int64_t>> matrix_1xn_integer_needle(ExecutionHost& host, SlotValue list, SlotValue needle);

// A number as a matrix of its own kind: an integer, a fraction, a machine real or an exact complex number.
std::optional<linear_algebra::MatrixValue> single_entry(Session& session, TermId number);

// The entries of a single row or column; none of them complex unless one has an imaginary part.
using ExactEntries = std::variant<std::vector<Rational>, std::vector<linear_algebra::ExactComplex>>;
std::optional<ExactEntries> vector_entries(const linear_algebra::MatrixValue& matrix);

std::vector<std::reference_wrapper<const linear_algebra::MatrixValue>> references(
    const std::vector<linear_algebra::MatrixValue>& matrices);

}  // namespace morvex_engine
