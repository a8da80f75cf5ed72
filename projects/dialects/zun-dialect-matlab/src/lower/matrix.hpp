// Matrices as they are written. Nothing is evaluated; a form that isn't written as a matrix gives nothing.
//
// A short text can ask for any number of entries. All such forms of one input together get max_element_count of them;
// beyond that they are no literals, and are left to the engine with its step budget.
#pragma once

#include <optional>

#include "dialects/zun-dialect-matlab/src/lower/lowering.hpp"
#include "morvex-engine/src/domains/linear_algebra/operand.hpp"
#include "morvex-engine/src/domains/linear_algebra/value.hpp"

namespace zun_dialect_matlab {

using morvex_engine::linear_algebra::MatrixOperand;
using morvex_engine::linear_algebra::MatrixValue;

// Brackets around equally long rows of exact numbers, or of any numbers without signs, which then become machine
// numbers. An exact complex number is a matrix of one entry.
std::optional<MatrixValue> matrix_from_form(const Names& names, const MatlabForm& form);
bool is_linspace_or_logspace(const MatlabForm& form);
// A row of machine numbers, when the bounds and the count are written as numbers.
std::optional<MatrixValue> matrix_from_linspace_or_logspace_form(Lowering& in, const MatlabForm& form);
// What a name is bound to as a matrix: a literal, such a row, or a range of whole numbers.
std::optional<MatrixValue> matrix_binding_from_form(Lowering& in, const MatlabForm& form);
// A literal, such a row, [], or eye, ones, zeros or diag of literals, stored in the session; or any symbol.
std::optional<MatrixOperand> matrix_operand_from_form(Lowering& in, const MatlabForm& form);

}  // namespace zun_dialect_matlab
