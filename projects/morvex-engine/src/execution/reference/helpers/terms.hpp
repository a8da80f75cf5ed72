// How values pass between terms, numbers and matrices.
#pragma once

#include <optional>

#include "morvex-engine/src/names.hpp"

namespace morvex_ir {
class TermStore;
}

namespace morvex_engine {

class Session;
namespace linear_algebra {
class MatrixValue;
struct LinearAlgebraValue;
}  // namespace linear_algebra

// A matrix becomes a nested list, or stays a matrix value in the matrix-surface mode.
Result<TermId> symbolic_term_from_value_id(Session& session, ValueId value);
std::optional<TermId> linear_algebra_value_symbolic_term(Session& session, const linear_algebra::LinearAlgebraValue& value);

// A nested list, a flat list or a single number as a matrix; nothing for any other term.
std::optional<linear_algebra::MatrixValue> term_to_rational_matrix_session(const morvex_ir::TermStore& terms, TermId term);
std::optional<linear_algebra::MatrixValue> term_to_exact_matrix_session(Session& session, TermId term);

}  // namespace morvex_engine
