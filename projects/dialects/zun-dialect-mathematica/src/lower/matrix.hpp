// Matrices as they are written. Nothing is evaluated; a form that isn't written as a matrix gives nothing.
#pragma once

#include <cstdint>
#include <optional>
#include <utility>

#include "dialects/zun-dialect-mathematica/src/form.hpp"
#include "morvex-engine/src/domains/linear_algebra/operand.hpp"
#include "morvex-engine/src/domains/linear_algebra/value.hpp"

namespace morvex_engine {
class Session;
}

namespace zun_dialect_mathematica {

using morvex_engine::linear_algebra::MatrixOperand;
using morvex_engine::linear_algebra::MatrixValue;

inline bool is_list_form(const WolframForm& form) { return form.is_list() || form.is_call("List"); }
inline bool is_vector_form(const WolframForm& form) {
  return is_list_form(form) && !form.items().empty() && !is_list_form(form.items()[0]);
}

// A list of equal rows or a single row, all exact numbers or all with a machine value. An exact complex number that
// isn't real is a matrix of one entry.
std::optional<MatrixValue> matrix_from_form(const WolframForm& form);
// The same, and Transpose, ConjugateTranspose, IdentityMatrix and Eye of it.
std::optional<MatrixValue> matrix_value_from_form_tree(const WolframForm& form);
// Such a matrix, stored in the session, or any symbol.
std::optional<MatrixOperand> matrix_operand_from_form(morvex_engine::Session& session, const WolframForm& form);
// What a name is bound to as a matrix: a list of rows. A single row stays a list, and so do rows
// with both exact and machine numbers, whose exact ones a matrix would round.
std::optional<MatrixValue> matrix_binding_from_form(const WolframForm& form);

struct MatrixPair {
  MatrixValue left, right;
};
// The factors of a product of two literals, where a vector on the right is a column.
std::optional<MatrixPair> dot_matrices_from_forms(const WolframForm& left, const WolframForm& right);
// A column and a row, whose product is the outer one.
std::optional<MatrixPair> tensor_product_matrices_from_forms(const WolframForm& left, const WolframForm& right);

// {rows, columns}
std::optional<std::pair<uint64_t, uint64_t>> array_reshape_dims(const WolframForm& form);

}  // namespace zun_dialect_mathematica
