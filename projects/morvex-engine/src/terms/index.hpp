// Parts of lists, applications and matrices by their position, read and replaced. Positions count from 1, and negative
// ones from the end.
#pragma once

#include <cstdint>
#include <span>
#include <variant>
#include <vector>

#include "morvex-engine/src/domains/linear_algebra/value.hpp"
#include "morvex-engine/src/terms/outcome.hpp"
#include "morvex-types/src/index_spec.hpp"

namespace morvex_engine {

class Session;
using morvex_types::IndexSpec;
using IndexSpecs = std::span<const IndexSpec>;

// ---- Positions that are computed

// Whether the index still names a symbol.
bool is_computed(const IndexSpec& spec);
// Symbols that stand for an integer become that position.
Result<std::vector<IndexSpec>> with_values(const Session& session, IndexSpecs specs);
// The failure of a store by a symbol that doesn't.
Diagnostic index_not_integer();

// ---- Terms

// The number in a spec that is just a position.
std::optional<int64_t> position_of(const IndexSpec& spec);
// The spec as it is written in a term.
TermId spec_term(Session& session, const IndexSpec& spec);
// The part that one spec names. None where it doesn't apply: atoms have no parts.
Maybe<TermId> index_one(Session& session, TermId term, const IndexSpec& spec);
// The part that all specs together name. What has no parts yet, as a name without a value, stays as it was asked.
Result<TermId> index_term(Session& session, TermId term, IndexSpecs specs);

// The list with another item at this place. Zeros fill the gap behind a shorter one.
Result<TermId> store_flat_at_one_based(Session& session, TermId list, int64_t position, TermId value);
// The same in a list of rows. An entry that has to be made first fills up all short rows with zeros.
Result<TermId> store_nested_matrix_cell(Session& session, TermId list, int64_t row, int64_t col, TermId value);

// ---- Matrices. Rows and columns count from 0 here.

namespace matrix_target {
using linear_algebra::MatrixShape;

struct Cell {
  uint64_t row, col;
  MatrixShape shape;  // what the matrix has, or has to get first
};
struct Slice {
  bool is_column;
  uint64_t index;
  MatrixShape shape;
};
struct OutOfRange {
  int64_t index;  // what is reported
};
struct Unsupported {};
}  // namespace matrix_target

using MatrixTarget =
    std::variant<matrix_target::Cell, matrix_target::Slice, matrix_target::OutOfRange, matrix_target::Unsupported>;

// Where a store goes, which may be past the end.
MatrixTarget matrix_axes_to_store_target(linear_algebra::MatrixShape shape, IndexSpecs specs);

struct RowOrEntry {
  uint64_t row;
  std::optional<uint64_t> col;
};
// What is read from a matrix as the list of its rows, where that is a row or an entry that is there.
std::optional<RowOrEntry> row_or_entry(linear_algebra::MatrixShape shape, IndexSpecs specs);

// The number as an entry of a matrix of this kind.
Result<linear_algebra::MatrixEntry> term_to_matrix_entry(const TermStore& terms, TermId term,
                                                         linear_algebra::ElementParentKind parent);

}  // namespace morvex_engine
