/*
 * Turns lists as they are written into matrix values. matrix_of_list settles the shape and
 * collects pointers to the entries, which stay owned by the form; matrix_of then picks the kind of
 * element: rational, exact complex once an entry has an imaginary part, or doubles once an entry
 * isn't exact. The public functions build on matrix_from_form: they add transposes and identities,
 * store the result in the session, restrict what a name is bound to, or fit two factors to each
 * other.
 */
#include "dialects/zun-dialect-mathematica/src/lower/matrix.hpp"

#include <algorithm>
#include <new>
#include <span>
#include <vector>

#include "base/src/stack_guard.hpp"
#include "dialects/zun-dialect-mathematica/src/lower/literal.hpp"
#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/access.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace zun_dialect_mathematica {

using morvex_engine::Session;
using morvex_engine::linear_algebra::ElementParentKind;
using morvex_engine::linear_algebra::ExactComplex;
using morvex_engine::linear_algebra::MatrixShape;
using morvex_numeric::Integer;
using morvex_numeric::NumericValue;
using morvex_numeric::Rational;

namespace {

using Entries = std::span<const WolframForm* const>;

// A matrix that the engine refuses to build is treated like a form that isn't one: the error is
// dropped and the caller gets nothing.
template <class T>
std::optional<T> value_of(morvex_engine::Result<T> result) {
  if (!result) return std::nullopt;
  return *std::move(result);
}

// Reads the entries anew as literals, so {1, 2.5} becomes 1.0 and 2.5. A sum isn't a literal:
// {Plus[1, 2], 2.5} gives nothing, although Plus[1, 2] by itself is an exact scalar.
std::optional<MatrixValue> machine_matrix(MatrixShape shape, Entries entries) {
  std::vector<double> values;
  for (const WolframForm* entry : entries) {
    const auto number = literal_number(*entry);
    const auto value = number ? morvex_numeric::kernel_number::to_f64_lossy(*number) : std::nullopt;
    if (!value) return std::nullopt;
    values.push_back(*value);
  }
  return value_of(MatrixValue::from_f64_row_major(shape.rows, shape.cols, std::move(values)));
}

std::optional<MatrixValue> matrix_of(MatrixShape shape, Entries entries) {
  std::vector<ExactComplex> values;
  bool rational = true, real = true;
  for (const WolframForm* entry : entries) {
    auto scalar = form_scalar_complex(*entry);
    // One inexact entry sends all of them to machine numbers, also the exact ones already read.
    if (!scalar) return machine_matrix(shape, entries);
    rational &= scalar->is_rational;
    real &= scalar->value.im.is_zero();
    values.push_back(std::move(scalar->value));
  }
  if (!real) return value_of(MatrixValue::from_complex_exact_row_major(shape.rows, shape.cols, std::move(values)));
  if (!rational) return std::nullopt;
  std::vector<Rational> reals;
  for (ExactComplex& value : values) reals.push_back(std::move(value.re));
  return value_of(MatrixValue::from_rationals_row_major(shape.rows, shape.cols, std::move(reals)));
}

std::optional<MatrixValue> matrix_of_list(std::span<const WolframForm> items) {
  if (items.empty()) return std::nullopt;
  std::vector<const WolframForm*> entries;
  const auto append = [&](const WolframForm& entry) { entries.push_back(&entry); };
  // The first item decides how the list is read. {1, {2}} is taken for a row and fails because {2}
  // is no scalar; {{1}, 2} is taken for rows and fails because 2 is no list.
  if (!is_list_form(items[0])) {
    std::ranges::for_each(items, append);
    return matrix_of({1, items.size()}, entries);
  }
  const size_t columns = items[0].items().size();
  if (columns == 0) return std::nullopt;
  for (const WolframForm& row : items) {
    if (!is_list_form(row) || row.items().size() != columns) return std::nullopt;
    std::ranges::for_each(row.items(), append);
  }
  return matrix_of({items.size(), columns}, entries);
}

}  // namespace

std::optional<MatrixValue> matrix_from_form(const WolframForm& form) {
  if (is_list_form(form)) return matrix_of_list(form.items());
  const auto scalar = form_scalar_complex(form);
  if (!scalar || scalar->value.im.is_zero()) return std::nullopt;
  const WolframForm* entry = &form;
  return matrix_of({1, 1}, {&entry, 1});
}

std::optional<MatrixValue> matrix_value_from_form_tree(const WolframForm& form) {
  if (StackGuard::low()) throw std::bad_alloc();
  // The plain reading goes first, so the recursion ends at a written matrix. Transpose[{1, 2}]
  // finds the 1 by 2 row inside and turns it into a 2 by 1 column.
  if (auto matrix = matrix_from_form(form)) return matrix;
  if (form.is_call("Transpose", 1)) {
    const auto matrix = matrix_value_from_form_tree(form.items()[0]);
    return matrix ? std::optional(transpose(*matrix)) : std::nullopt;
  }
  if (form.is_call("ConjugateTranspose", 1)) {
    const auto matrix = matrix_value_from_form_tree(form.items()[0]);
    return matrix ? std::optional(conjugate_transpose(*matrix)) : std::nullopt;
  }
  if (form.is_call("IdentityMatrix", 1) || form.is_call("Eye", 1)) {
    const auto size = literal_integer(form.items()[0]);
    // A negative size has to be stopped before the cast, which would make a huge unsigned number
    // of it. Zero is passed on.
    if (!size || *size < 0) return std::nullopt;
    return value_of(MatrixValue::identity(ElementParentKind::Integers, static_cast<uint64_t>(*size)));
  }
  return std::nullopt;
}

std::optional<MatrixOperand> matrix_operand_from_form(Session& session, const WolframForm& form) {
  if (auto matrix = matrix_value_from_form_tree(form)) return session.matrices().intern(*std::move(matrix));
  if (const std::string* name = form.symbol()) return session.terms.symbols.intern(*name);
  return std::nullopt;
}

std::optional<MatrixValue> matrix_binding_from_form(const WolframForm& form) {
  if (!is_list_form(form) || form.items().empty() || !is_list_form(form.items()[0])) return std::nullopt;
  auto matrix = matrix_from_form(form);
  const auto is_exact = [](const WolframForm& entry) { return form_scalar_complex(entry).has_value(); };
  const auto has_exact = [&](const WolframForm& row) { return std::ranges::any_of(row.items(), is_exact); };
  // {{1, 2.5}} was read as doubles although 1 is exact, so it is declined here; {{1.0, 2.5}} has
  // no exact entry and stays a matrix.
  if (matrix && matrix->is_machine() && std::ranges::any_of(form.items(), has_exact)) return std::nullopt;
  return matrix;
}

std::optional<MatrixPair> dot_matrices_from_forms(const WolframForm& left, const WolframForm& right) {
  auto lhs = matrix_from_form(left);
  if (!lhs) return std::nullopt;
  auto rhs = matrix_from_form(right);
  if (!rhs) return std::nullopt;
  // A vector is read as a single row. For {{1, 2}, {3, 4}} and {5, 6} the right side is 1 by 2,
  // and turning it to 2 by 1 makes the inner sizes agree.
  if (is_vector_form(right) && rhs->cols() == lhs->cols()) rhs = transpose(*rhs);
  if (lhs->cols() != rhs->rows()) return std::nullopt;
  return MatrixPair{*std::move(lhs), *std::move(rhs)};
}

std::optional<MatrixPair> tensor_product_matrices_from_forms(const WolframForm& left, const WolframForm& right) {
  if (!is_vector_form(left) || !is_vector_form(right)) return std::nullopt;
  const auto column = matrix_from_form(left);
  if (!column) return std::nullopt;
  auto row = matrix_from_form(right);
  if (!row) return std::nullopt;
  // Both vectors are read as rows, so {1, 2} and {3, 4, 5} give a 2 by 1 and a 1 by 3 factor. The
  // inner size is 1 on both sides and needs no check.
  return MatrixPair{transpose(*column), *std::move(row)};
}

std::optional<std::pair<uint64_t, uint64_t>> array_reshape_dims(const WolframForm& form) {
  if (!form.is_list() || form.items().size() != 2) return std::nullopt;
  const auto rows = literal_integer(form.items()[0]), columns = literal_integer(form.items()[1]);
  if (!rows || !columns || *rows < 0 || *columns < 0) return std::nullopt;
  return std::pair<uint64_t, uint64_t>(*rows, *columns);
}

}  // namespace zun_dialect_mathematica
