/*
 * Turns written matrices into exact or machine values. A bracket literal goes through
 * matrix_of_rows, while ranges, linspace rows and constructed matrices go through generated, which
 * charges their entries to one counter in in.input before building them. A form that a reading
 * doesn't take gives nullopt, so matrix_binding_from_form and matrix_operand_from_form can try one
 * reading after the other. The first hands the value to its caller; the second interns it in the
 * session and returns an operand.
 */
#include "dialects/zun-dialect-matlab/src/lower/matrix.hpp"

#include <algorithm>
#include <cmath>
#include <vector>

#include "dialects/zun-dialect-matlab/src/lower/scalar.hpp"
#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace zun_dialect_matlab {

namespace linear_algebra = morvex_engine::linear_algebra;
using linear_algebra::ElementParentKind;
using linear_algebra::ExactComplex;
using linear_algebra::MatrixShape;
using morvex_numeric::Integer;
using morvex_numeric::Rational;
using Matrix = std::optional<MatrixValue>;

namespace {

Matrix made(morvex_engine::Result<MatrixValue> matrix) { return matrix ? Matrix(*std::move(matrix)) : std::nullopt; }

// Whether the input may have so many more entries; then they are counted.
bool take_entries(Lowering& in, MatrixShape shape) {
  // In 64 bits, 2^32 rows by 2^32 columns would wrap around to 0 and pass the test below.
  const auto count = static_cast<unsigned __int128>(shape.rows) * shape.cols;
  // Comparing with what is left needs generated_entries to stay within max_element_count; this
  // test keeps it there for what is added here. A refused shape isn't counted.
  if (count > linear_algebra::max_element_count - in.input.generated_entries) return false;
  in.input.generated_entries += static_cast<uint64_t>(count);
  return true;
}

template <class Entry>
Matrix generated(Lowering& in, MatrixShape shape, Entry entry) {
  // An empty shape costs nothing and never calls entry, but keeps its sizes: zeros(0, 3) stays 0
  // by 3.
  if (shape.rows == 0 || shape.cols == 0) {
    return made(MatrixValue::zeros(ElementParentKind::Integers, shape.rows, shape.cols));
  }
  return take_entries(in, shape) ? made(linear_algebra::generate(shape, entry)) : std::nullopt;
}

// Second reading of a literal in which matrix_of_rows met an entry without an exact value. It
// starts again from the forms, and one entry that isn't a plain number makes it give up.
Matrix machine_matrix(MatrixShape shape, Forms rows) {
  std::vector<double> values;
  for (const MatlabForm& row : rows) {
    for (const MatlabForm& entry : row.items()) {
      const auto value = machine_value(entry);
      if (!value) return std::nullopt;
      values.push_back(*value);
    }
  }
  return made(MatrixValue::from_f64_row_major(shape.rows, shape.cols, std::move(values)));
}

// Needs at least one row, since the first one sets the number of columns; matrix_from_form turns
// the empty list away before.
Matrix matrix_of_rows(const Names& names, Forms rows) {
  const MatrixShape shape{rows.size(), rows[0].items().size()};
  const auto fits = [&](const MatlabForm& row) { return row.is_list() && row.items().size() == shape.cols; };
  // [[1, 2], [3]] has two columns by its first row, so its second row fails here.
  if (shape.cols == 0 || !std::ranges::all_of(rows, fits)) return std::nullopt;
  std::vector<ExactComplex> values;
  bool is_rational = true, is_real = true;
  for (const MatlabForm& row : rows) {
    for (const MatlabForm& entry : row.items()) {
      auto scalar = form_scalar_complex(names, entry);
      // The exact values read so far are dropped, because the entries of one matrix share one
      // type.
      if (!scalar) return machine_matrix(shape, rows);
      is_rational &= scalar->kind == ExactScalar::Kind::Rational;
      is_real &= scalar->value.im.is_zero();
      values.push_back(std::move(scalar->value));
    }
  }
  // One entry with an imaginary part makes the whole matrix complex: in [1, 2i] the 1 is stored as
  // complex too.
  if (!is_real) return made(MatrixValue::from_complex_exact_row_major(shape.rows, shape.cols, std::move(values)));
  // Reached when the values are real but one was written with an imaginary unit. In [i*i] the
  // entry is -1, yet its kind isn't Rational, so this is no literal.
  if (!is_rational) return std::nullopt;
  std::vector<Rational> reals;
  reals.reserve(values.size());
  for (ExactComplex& value : values) reals.push_back(std::move(value.re));
  return made(MatrixValue::from_rationals_row_major(shape.rows, shape.cols, std::move(reals)));
}

bool is_logspace(const MatlabForm& form) { return form.is_call("logspace", 3) || form.is_call("Logspace", 3); }

Matrix matrix_from_range_form(Lowering& in, const MatlabForm& form) {
  const auto values = range_from_form(in.names, form, exact_integer);
  // An empty range such as 5:1 gives nullopt here, not a matrix without columns.
  if (!values || values->count == 0) return std::nullopt;
  return generated(in, {1, values->count}, [&](uint64_t, uint64_t col) { return Rational(Integer((*values)[col])); });
}

Matrix diagonal_matrix(Lowering& in, const MatlabForm& vector) {
  // A flat list becomes a matrix of one row, which the visit below relies on when it reads
  // entries(0, col). A nested list would give several rows.
  if (!vector.is_list() || vector.items().empty() || vector.items()[0].is_list()) return std::nullopt;
  const auto diagonal = matrix_from_form(in.names, vector);
  if (!diagonal || diagonal->parent() == ElementParentKind::ComplexExact) return std::nullopt;
  return diagonal->visit([&]<class T>(const linear_algebra::StridedView<T>& entries) {
    // What counts against the limit is the full square: a vector of 3 entries asks for 9.
    return generated(in, {entries.cols(), entries.cols()}, [&](uint64_t row, uint64_t col) {
      return row == col ? linear_algebra::copy(entries(0, col)) : T();
    });
  });
}

Matrix constructed_matrix(Lowering& in, const MatlabForm& call) {
  const Forms sizes = call.items();
  if (sizes.empty() || sizes.size() > 2 || !in.names.is_builtin(call)) return std::nullopt;
  if (call.is_call("Diag", 1) || call.is_call("DiagonalMatrix", 1)) return diagonal_matrix(in, sizes[0]);
  // The identity takes exactly one size here, whereas ones and zeros take one or two.
  const bool is_eye = call.is_call("Eye", 1) || call.is_call("IdentityMatrix", 1), is_ones = call.is_call("Ones");
  // With a single argument front and back are the same form, so zeros(3) is 3 by 3 and zeros(2, 3)
  // is 2 by 3.
  const auto rows = exact_integer(sizes.front()), cols = exact_integer(sizes.back());
  // A size that isn't a whole number counts as -1 and is turned away with the negative ones, so
  // the casts below see no negative value. Size 0 passes.
  if (!(is_eye || is_ones || call.is_call("Zeros")) || rows.value_or(-1) < 0 || cols.value_or(-1) < 0) {
    return std::nullopt;
  }
  return generated(in, {static_cast<uint64_t>(*rows), static_cast<uint64_t>(*cols)},
                   [&](uint64_t row, uint64_t col) { return Integer(is_ones || (is_eye && row == col) ? 1 : 0); });
}

}  // namespace

Matrix matrix_from_form(const Names& names, const MatlabForm& form) {
  if (form.is_list()) return form.items().empty() ? std::nullopt : matrix_of_rows(names, rows_of(form));
  auto scalar = form_scalar_complex(names, form);
  // A real number or a bare i gives no matrix; 3i and 2 + 3i become 1 by 1.
  if (!scalar || !is_complex_literal(form, *scalar)) return std::nullopt;
  std::vector<ExactComplex> values;
  values.push_back(std::move(scalar->value));
  return made(MatrixValue::from_complex_exact_row_major(1, 1, std::move(values)));
}

bool is_linspace_or_logspace(const MatlabForm& form) {
  return form.is_call("linspace", 3) || form.is_call("Linspace", 3) || is_logspace(form);
}

Matrix matrix_from_linspace_or_logspace_form(Lowering& in, const MatlabForm& form) {
  if (!is_linspace_or_logspace(form) || !in.names.is_builtin(form)) return std::nullopt;
  const bool are_exponents = is_logspace(form);
  const auto start = signed_machine_value(form.items()[0]), end = signed_machine_value(form.items()[1]);
  // A count that isn't a whole number becomes 0 and is refused below, like a negative one.
  const int64_t count = exact_integer(form.items()[2]).value_or(0);
  if (!start || !end || count <= 0) return std::nullopt;
  // A count of 1 would divide by zero. For linspace(0, 1, 5) the step is 1 / 4 = 0.25.
  const double step = count == 1 ? 0 : (*end - *start) / static_cast<double>(count - 1);
  return generated(in, {1, static_cast<uint64_t>(count)}, [&](uint64_t, uint64_t col) {
    // The last entry is the end itself, free of the rounding in col * step + start. With a count
    // of 1 it is the only entry, so the result is the end and not the start.
    const double value = col + 1 == static_cast<uint64_t>(count) ? *end : static_cast<double>(col) * step + *start;
    return are_exponents ? std::pow(10, value) : value;  // exp10 misses whole powers
  });
}

// constructed_matrix isn't tried here, so A = eye(3) is no matrix binding and assign_name lowers
// it as a term.
Matrix matrix_binding_from_form(Lowering& in, const MatlabForm& form) {
  if (auto matrix = matrix_from_form(in.names, form)) return matrix;
  if (auto matrix = matrix_from_range_form(in, form)) return matrix;
  return matrix_from_linspace_or_logspace_form(in, form);
}

std::optional<MatrixOperand> matrix_operand_from_form(Lowering& in, const MatlabForm& form) {
  Matrix matrix = matrix_from_form(in.names, form);
  if (!matrix) matrix = matrix_from_linspace_or_logspace_form(in, form);
  if (!matrix) matrix = constructed_matrix(in, form);
  // The readings above give nothing for an empty list, so its 0 by 0 matrix is set here, before
  // the intern below.
  if (form.is_empty() || (form.is_list() && form.items().empty())) {
    matrix = made(MatrixValue::zeros(ElementParentKind::Integers, 0, 0));
  }
  if (matrix) return in.session.matrices().intern(*std::move(matrix));
  // The symbol is passed on without asking whether it is bound to a matrix.
  if (form.symbol()) return in.symbol(*form.symbol());
  return std::nullopt;
}

}  // namespace zun_dialect_matlab
