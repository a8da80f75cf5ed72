/*
 * Carries values between terms and the numbers and matrices of linear algebra. On the way in,
 * `list_shape` fixes rows and columns, `read_entries` walks the entries in row order and pays for
 * them, and a scalar reader turns each into a number. On the way out, entries become numbers or
 * small sums and rows become lists, and the surface mode decides whether a single row or entry
 * keeps its outer braces. A term that can't be read gives nullopt. Exact readings of lists are
 * remembered in the session, apart for each mode. Helpers for exact angles, squares and integer
 * lists follow.
 */
#include "morvex-engine/src/terms/conversions.hpp"

#include <algorithm>
#include <cmath>
#include <concepts>
#include <type_traits>
#include <unordered_map>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/products.hpp"
#include "morvex-engine/src/domains/linear_algebra/price.hpp"
#include "morvex-engine/src/domains/linear_algebra/result.hpp"
#include "morvex-engine/src/prices.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/array.hpp"
#include "morvex-engine/src/terms/outcome.hpp"
#include "morvex-ir/src/budget.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"
#include "morvex-numeric/src/value/complex.hpp"

namespace morvex_engine {

using linear_algebra::ExactComplex;
using linear_algebra::LinearAlgebraValue;
using linear_algebra::MatrixShape;
using linear_algebra::MatrixValue;
using linear_algebra::SolveDisposition;
using linear_algebra::StridedView;
using morvex_ir::TermKind;

std::optional<int64_t> exact_integer(const TermStore& terms, TermId term) {
  const NumericValue* number = terms.number(term);
  return number ? number->as_exact_integer() : std::nullopt;
}

// A machine number or a complex one gives nullopt, so a typed 0.5 is never taken for 1/2. Callers
// that also accept complex entries try this first and fall back to `term_scalar_complex_session`.
std::optional<Rational> term_scalar_rational_session(const TermStore& terms, TermId term) {
  const NumericValue* number = terms.number(term);
  if (!number) return std::nullopt;
  if (const Integer* integer = number->get_if<Integer>()) return Rational(integer->clone());
  if (const Rational* rational = number->get_if<Rational>()) return rational->clone();
  return std::nullopt;
}

// ---- Exact complex numbers

std::string_view imaginary_unit_name(const Session& session) { return session.matrix_surface_mode ? "1i" : "I"; }

bool has_imaginary_unit_name(const Session& session, TermId term) {
  return symbol_name(session, term) == imaginary_unit_name(session);
}

// In the matrix-surface mode i and j pass here but not in `has_imaginary_unit_name`. Which of the
// two a reader is given decides whether these names are numbers to it.
bool is_imaginary_unit(const Session& session, TermId term) {
  const auto name = symbol_name(session, term);
  return name == imaginary_unit_name(session) || (session.matrix_surface_mode && (name == "i" || name == "j"));
}

std::optional<ExactComplex> exact_complex(const NumericValue& number) {
  if (const Integer* integer = number.get_if<Integer>()) return ExactComplex{integer->clone(), {}};
  if (const Rational* rational = number.get_if<Rational>()) return ExactComplex{rational->clone(), {}};
  const auto* complex = number.get_if<morvex_numeric::Complex>();
  if (!complex) return std::nullopt;
  const auto whole = [](const morvex_numeric::Real& part) -> std::optional<Rational> {
    constexpr double limit = 0x1p53;  // larger ones may have been rounded
    const double* machine = std::get_if<double>(&part);
    // NaN fails the comparison with its own truncation, and an infinity fails the limit, so the
    // cast to int64_t below only sees values that fit.
    if (!machine || *machine != std::trunc(*machine) || std::fabs(*machine) > limit) return std::nullopt;
    return Rational(Integer(static_cast<int64_t>(*machine)));
  };
  auto re = whole(complex->re()), im = whole(complex->im());
  if (!re || !im) return std::nullopt;
  return ExactComplex{*std::move(re), *std::move(im)};
}

// Gives nullopt rather than round: 1/3 has no exact double, and neither has 2^53 + 1.
std::optional<NumericValue> machine_complex(const ExactComplex& value) {
  const auto re = value.re.try_to_f64_exact(), im = value.im.try_to_f64_exact();
  if (!re || !im) return std::nullopt;
  return unless_refused(morvex_numeric::Complex::try_new(*re, *im));
}

bool has_whole_parts(const ExactComplex& value) { return value.re.is_integer() && value.im.is_integer(); }

namespace {

// Reads a tree of sums and products from its leaves up. Any part that is no number ends the reading, so what was read
// is never thrown away, and a shared part is read once.
class ComplexReader {
 public:
  using IsUnit = bool (*)(const Session& session, TermId term);
  ComplexReader(const Session& session, IsUnit is_unit) : session_(session), terms_(session.terms), is_unit_(is_unit) {}

  // Walks the tree with a stack of its own, operands before their sum or product. A nullopt can
  // mean that a part is no exact number or that the budget ran out, and only the meter tells
  // which.
  std::optional<ExactComplex> read(TermId term) {
    if (auto atom = read_atom(term)) return atom;
    std::vector<TermId> pending{term};
    while (!pending.empty()) {
      const TermId next = pending.back();
      // A shared part can be on the stack several times. From the second time on its value is
      // there and it is only popped.
      if (done_.contains(next)) {
        pending.pop_back();
        continue;
      }
      // Paid at each visit, also when a term is met again after its operands, and before anything
      // is copied.
      if (!session_.meter().spend(4 + terms_.children(next).size() / 4)) return std::nullopt;
      if (auto atom = read_atom(next)) {
        done_.emplace(next, *std::move(atom));
        continue;
      }
      const auto operation = arithmetic(next);
      if (!operation) return std::nullopt;
      const Children parts = terms_.children(next);
      const size_t open = pending.size();
      for (TermId part : parts)
        if (!done_.contains(part)) pending.push_back(part);
      // Some operand has no value yet. The term stays below its operands and is visited again when
      // they are done.
      if (pending.size() != open) continue;
      auto value = combine(*operation, parts);
      if (!value) return std::nullopt;
      done_.emplace(next, *std::move(value));
    }
    // Cloned because the map keeps its value: `compute` may meet the same term again among its
    // operands.
    return done_.at(term).clone();
  }

  // Applies one operation to operands that are terms. The operation has to be Add, Subtract,
  // Multiply, Divide, Power or Negate, because `combine` takes whatever it doesn't name for a
  // product. Without operands Add gives 0 and Multiply gives 1.
  std::optional<ExactComplex> compute(SemanticOperator operation, Children operands) {
    // A difference with a single operand is a change of sign. This has to come before the count of
    // operands is checked, which asks two of a Subtract.
    if (operation == SemanticOperator::Subtract && operands.size() == 1) operation = SemanticOperator::Negate;
    const bool takes_any = operation == SemanticOperator::Add || operation == SemanticOperator::Multiply;
    if (!takes_any && operands.size() != (operation == SemanticOperator::Negate ? 1 : 2)) return std::nullopt;
    for (TermId operand : operands) {
      auto value = read(operand);
      if (!value) return std::nullopt;
      // `read` returns a lone number without putting it into the map, but `combine` looks all
      // operands up there.
      done_.insert_or_assign(operand, *std::move(value));
    }
    return combine(operation, operands);
  }

 private:
  std::optional<ExactComplex> read_atom(TermId term) const {
    if (const NumericValue* number = terms_.number(term)) {
      // The price goes by the length of the number, so a huge integer is paid for before it is
      // cloned.
      const bool is_paid = session_.meter().spend(pass_steps(limbs_in(*number)));  // it is copied
      return is_paid ? exact_complex(*number) : std::nullopt;
    }
    if (!is_unit_(session_, term)) return std::nullopt;
    return ExactComplex{Rational(), Rational::one()};
  }

  // Which of Add, Subtract, Multiply and Negate the term is, when it has operands for it.
  std::optional<SemanticOperator> arithmetic(TermId term) const {
    const auto head = terms_.head(term);
    if (!head) return std::nullopt;
    const size_t operands = terms_.children(term).size();
    const auto name = session_.extensions.name(*head);
    // The same operation can come as a built-in operator or as an extension head with its name,
    // such as Plus or Times. An extension head with another name ends the reading.
    const auto operation = name ? named(*name) : head->semantic();
    if (!operation) return std::nullopt;
    switch (*operation) {
      case SemanticOperator::Add:
        return operation;
      case SemanticOperator::Subtract:
        return operands == 2 ? operation : std::nullopt;
      case SemanticOperator::Multiply:
        return operands >= 1 ? operation : std::nullopt;
      case SemanticOperator::Negate:
        return operands == 1 ? operation : std::nullopt;
      // Divide and Power end the reading inside a tree. They are computed only as the outermost
      // operation, by way of `compute`.
      default:
        return std::nullopt;
    }
  }
  static std::optional<SemanticOperator> named(std::string_view head) {
    if (head == "Add" || head == "Plus") return SemanticOperator::Add;
    if (head == "Minus") return SemanticOperator::Negate;
    if (head == "Times" || head == "Multiply") return SemanticOperator::Multiply;
    if (head == "Subtract") return SemanticOperator::Subtract;
    return std::nullopt;
  }

  // None when the budget is gone, too.
  std::optional<ExactComplex> combine(SemanticOperator operation, Children parts) const {
    using namespace linear_algebra;
    // An empty value is 0, so this is 0 - x. All operands have to be in the map already, here and
    // below, since `at` throws for one that isn't.
    if (operation == SemanticOperator::Negate) return complex_sub({}, done_.at(parts[0]));
    if (operation == SemanticOperator::Subtract) return complex_sub(done_.at(parts[0]), done_.at(parts[1]));
    if (operation == SemanticOperator::Divide) return quotient(done_.at(parts[0]), done_.at(parts[1]));
    if (operation == SemanticOperator::Power) return power(done_.at(parts[0]), done_.at(parts[1]));
    const bool adds = operation == SemanticOperator::Add;
    ExactComplex result{adds ? Rational() : Rational::one(), Rational()};
    for (TermId part : parts) {
      // The price is taken anew for each step, because the running result can get longer with
      // every operand.
      if (!session_.meter().spend(arithmetic_steps(result, done_.at(part)))) return std::nullopt;
      result = (adds ? complex_add : complex_mul)(result, done_.at(part));
    }
    return result;
  }

  std::optional<ExactComplex> product(const ExactComplex& a, const ExactComplex& b) const {
    if (!session_.meter().spend(linear_algebra::arithmetic_steps(a, b))) return std::nullopt;
    return linear_algebra::complex_mul(a, b);
  }

  std::optional<ExactComplex> quotient(const ExactComplex& dividend, const ExactComplex& divisor) const {
    const ExactComplex conjugate{divisor.re.clone(), Rational::neg(divisor.im)};
    const auto numerator = product(dividend, conjugate), norm = product(divisor, conjugate);
    // The norm is 0 only for a divisor of 0. The test has to stand before the reciprocal below,
    // which is dereferenced without a check.
    if (!numerator || !norm || norm->re.is_zero()) return std::nullopt;
    return product(*numerator, {*Rational::try_div(Rational::one(), norm->re), {}});
  }

  std::optional<ExactComplex> power(const ExactComplex& base, const ExactComplex& exponent) const {
    constexpr int64_t limit = Integer::max_exponent;
    auto whole = exponent.im.is_zero() && exponent.re.is_integer() ? exponent.re.numerator().to_i64() : std::nullopt;
    if (whole && base.re.is_zero() && Rational::abs(base.im) == Rational::one()) *whole %= 4;
    if (!whole || *whole < -limit || *whole > limit) return std::nullopt;
    std::optional<ExactComplex> result{{Rational::one(), {}}}, square = base.clone();
    // Squares and multiplies: for the exponent 5 the result is b, then the square goes to b^2 and
    // b^4, and the result becomes b*b^4. The exponent 0 skips the loop and gives 1, also for the
    // base 0.
    for (int64_t left = std::abs(*whole); left != 0 && result; left /= 2) {
      if (left % 2 != 0) result = product(*result, *square);
      // The last round leaves the square alone, as nobody would use it and it would be the longest
      // product of all.
      if (left > 1) square = product(*square, *square);
      if (!square) return std::nullopt;
    }
    // A negative exponent takes the reciprocal at the end, so a base of 0 ends as nullopt in
    // `quotient`.
    return result && *whole < 0 ? quotient({Rational::one(), {}}, *result) : std::move(result);
  }

  const Session& session_;
  const TermStore& terms_;
  const IsUnit is_unit_;
  // Values found so far, by term. They last as long as the reader, which is a single call of the
  // functions below.
  std::unordered_map<TermId, ExactComplex> done_;
};

}  // namespace

std::optional<ExactComplex> term_scalar_complex_session(const Session& session, TermId term) {
  // Accepts i and j as the unit in the matrix-surface mode, unlike `exact_complex_result`.
  return ComplexReader(session, is_imaginary_unit).read(term);
}

std::optional<ExactComplex> exact_complex_result(const Session& session, SemanticOperator operation,
                                                 Children operands) {
  // In the matrix-surface mode only 1i is the unit here, so an operand i or j gives nullopt.
  return ComplexReader(session, has_imaginary_unit_name).compute(operation, operands);
}

// ---- Matrices from terms

std::optional<MatrixShape> list_shape(const TermStore& terms, TermId term) {
  const Children items = terms.children(term);
  // A term that is no list is a 1 by 1 matrix. An empty list gets that shape as well, but reading
  // it fails later, because the list itself is then taken for the entry and is no number.
  if (!terms.is_kind(term, TermKind::Collection) || items.empty()) return MatrixShape{1, 1};
  // Only the first item is looked at: {1, {2}} gets the shape 1 by 2 and is refused when its
  // second entry is read.
  if (!terms.is_kind(items[0], TermKind::Collection)) return MatrixShape{1, items.size()};
  const size_t cols = terms.children(items[0]).size();
  charge(terms, items.size() / 4);
  const bool fits = std::ranges::all_of(items, [&](TermId row) {
    return terms.is_kind(row, TermKind::Collection) && terms.children(row).size() == cols;
  });
  // Rows of unequal length, or an item that is no list, give nullopt. {{}, {}} is a matrix of 2 by
  // 0.
  return fits ? std::optional(MatrixShape{items.size(), cols}) : std::nullopt;
}

namespace {

// Calls `read` with each entry, row by row, until one is refused. What was read is paid for, also if it is of no use.
template <class Read>
bool read_entries(const TermStore& terms, TermId term, Read take) {
  // Charges before it hands the entry on, at least one step and more for a long number.
  const auto read = [&](TermId entry) {
    const NumericValue* number = terms.number(entry);
    charge(terms, 1 + (number ? pass_steps(limbs_in(*number)) : 0));
    return take(entry);
  };
  const Children items = terms.children(term);
  // These cases have to be the same as in `list_shape`, so that the number of entries taken fits
  // the shape.
  if (!terms.is_kind(term, TermKind::Collection) || items.empty()) return read(term);
  if (!terms.is_kind(items[0], TermKind::Collection)) return std::ranges::all_of(items, read);
  return std::ranges::all_of(items, [&](TermId row) { return std::ranges::all_of(terms.children(row), read); });
}

std::optional<MatrixValue> made(Result<MatrixValue> matrix) {
  return matrix ? std::optional(*std::move(matrix)) : std::nullopt;
}

}  // namespace

std::optional<MatrixValue> term_to_rational_matrix_session(const TermStore& terms, TermId term) {
  const auto shape = list_shape(terms, term);
  // The shape is tested before any entry is read or paid for.
  if (!shape || !linear_algebra::element_count(shape->rows, shape->cols)) return std::nullopt;
  std::vector<Rational> entries;
  const bool is_matrix = read_entries(terms, term, [&](TermId entry) {
    auto value = term_scalar_rational_session(terms, entry);
    if (value) entries.push_back(*std::move(value));
    return value.has_value();
  });
  if (!is_matrix) return std::nullopt;
  return made(MatrixValue::from_rationals_row_major(shape->rows, shape->cols, std::move(entries)));
}

std::optional<MatrixValue> term_to_exact_matrix_session(Session& session, TermId term) {
  const auto shape = list_shape(session.terms, term);
  if (!shape || !linear_algebra::element_count(shape->rows, shape->cols)) return std::nullopt;
  std::vector<Rational> real;
  std::vector<Rational> imaginary;  // as long as `real` once an entry has needed it
  const bool is_matrix = read_entries(session.terms, term, [&](TermId entry) {
    if (auto value = term_scalar_rational_session(session.terms, entry)) {
      real.push_back(*std::move(value));
      // Once there are imaginary parts, each real entry adds a 0 to stay in step.
      if (!imaginary.empty()) imaginary.emplace_back();
      return true;
    }
    auto value = term_scalar_complex_session(session, entry);
    if (!value) return false;
    if (!imaginary.empty() || !value->im.is_zero()) {
      // Fills in zeros for the real entries before this one. In {1, 2, I} both lists meet at
      // length 2: the imaginary parts become 0, 0, 1 and the real ones 1, 2, 0. The real part has
      // to be added after this, or the imaginary one would land a place too far.
      imaginary.resize(real.size());
      imaginary.push_back(std::move(value->im));
    }
    real.push_back(std::move(value->re));
    return true;
  });
  if (!is_matrix) return std::nullopt;
  // Without an imaginary part the matrix is stored as rational, also if an entry was written as a
  // complex number.
  if (imaginary.empty()) return made(MatrixValue::from_rationals_row_major(shape->rows, shape->cols, std::move(real)));
  std::vector<ExactComplex> entries;
  entries.reserve(real.size());
  for (size_t i = 0; i < real.size(); ++i) entries.push_back({std::move(real[i]), std::move(imaginary[i])});
  return made(MatrixValue::from_complex_exact_row_major(shape->rows, shape->cols, std::move(entries)));
}

std::optional<MatrixRef> term_as_matrix(Session& session, TermId term) {
  // Kept apart for each mode, since the same term can read differently: i is a number in one of
  // them and a name in the other.
  auto& known = session.list_matrices[session.matrix_surface_mode];
  if (const auto* found = known.find(term)) return *found;
  std::optional<MatrixRef> ref;
  if (auto matrix = term_to_exact_matrix_session(session, term)) ref = new_matrix(session, *std::move(matrix));
  // That a term is no exact matrix is remembered too, so the failed reading isn't repeated.
  if (ref || !session.meter().gone()) known.insert(term, ref);  // the next request may get further
  return ref;
}

std::optional<MatrixRef> list_as_matrix(Session& session, TermId list) {
  const TermStore& terms = session.terms;
  if (!terms.is_kind(list, TermKind::Collection) || terms.children(list).empty()) return std::nullopt;
  const auto shape = list_shape(terms, list);
  // A matrix without columns is refused here, while `term_as_matrix` doesn't ask for that itself.
  if (!shape || shape->cols == 0 || !linear_algebra::element_count(shape->rows, shape->cols)) return std::nullopt;
  // The exact reading goes first, so doubles are used only when some entry isn't exact: {1, 0.5}
  // fails there and becomes 1.0 and 0.5 below. Such a machine matrix isn't remembered, and each
  // call makes a new one.
  if (const auto exact = term_as_matrix(session, list)) return exact;
  std::vector<double> entries;
  const bool is_matrix = read_entries(terms, list, [&](TermId entry) {
    const NumericValue* number = terms.number(entry);
    const auto value = number ? morvex_numeric::kernel_number::to_f64_lossy(*number) : std::nullopt;
    if (value) entries.push_back(*value);
    return value.has_value();
  });
  auto matrix =
      is_matrix ? made(MatrixValue::from_f64_row_major(shape->rows, shape->cols, std::move(entries))) : std::nullopt;
  return matrix ? std::optional(new_matrix(session, *std::move(matrix))) : std::nullopt;
}

// ---- Terms from numbers and matrices

TermId rational_to_term_session(Session& session, Rational value) {
  spend(session, pass_steps(limbs_in(value)));
  return push_number(session, NumericValue::from_rational_normalized(std::move(value)));
}

TermId complex_exact_to_term_session(Session& session, ExactComplex value) {
  if (value.im.is_zero()) return rational_to_term_session(session, std::move(value.re));
  const auto typed_number = [](const ExactComplex& number) {
    // Fractions are kept out even where a double could hold them, as 1/2: `exact_complex` wouldn't
    // read such a number back.
    return has_whole_parts(number) ? machine_complex(number) : std::nullopt;
  };
  if (auto number = session.matrix_surface_mode ? typed_number(value) : std::nullopt) {
    return push_number(session, *std::move(number));
  }
  TermId imaginary;
  if (auto number = typed_number({{}, value.im.clone()})) {
    imaginary = push_number(session, *std::move(number));
  } else {
    // Reached for a fraction like 1/3, or a whole part that no double holds exactly. It becomes a
    // product with the unit, which is a name in the matrix-surface mode and a complex number
    // otherwise.
    const TermId unit = session.matrix_surface_mode ? push_symbol_name(session, imaginary_unit_name(session))
                                                    : push_number(session, *machine_complex({{}, Rational::one()}));
    const TermId factor = rational_to_term_session(session, std::move(value.im));
    imaginary = push_semantic(session, SemanticOperator::Multiply, {factor, unit});
  }
  if (value.re.is_zero()) return imaginary;
  const TermId real = rational_to_term_session(session, std::move(value.re));
  return push_semantic(session, SemanticOperator::Add, {real, imaginary});
}

namespace {

// One overload for each type of entry that a matrix can hold. The visitors below pick among them,
// so a new type of entry needs its own.
TermId entry_term(Session& session, const Integer& entry) {
  spend(session, pass_steps(limbs_in(entry)));
  return push_number(session, entry.clone());
}
TermId entry_term(Session& session, const Rational& entry) { return rational_to_term_session(session, entry.clone()); }
TermId entry_term(Session& session, double entry) { return push_number(session, entry); }
TermId entry_term(Session& session, const ExactComplex& entry) {
  return complex_exact_to_term_session(session, entry.clone());
}

}  // namespace

Result<TermId> matrix_row_to_list_session(Session& session, const MatrixValue& matrix, uint64_t row) {
  std::vector<TermId> items;
  items.reserve(matrix.cols());
  matrix.visit([&](const auto& entries) {
    // The loop ends early when the budget does, and the shorter list of items shows it afterwards.
    // The row number isn't checked here.
    for (uint64_t col = 0; col < matrix.cols() && spend(session, 1); ++col) {
      items.push_back(entry_term(session, entries(row, col)));
    }
  });
  if (items.size() < matrix.cols()) return budget_exceeded();
  return push_list(session, items);
}

Result<TermId> matrix_entry_to_term_session(Session& session, const MatrixValue& matrix, uint64_t row, uint64_t col) {
  const linear_algebra::MatrixEntry entry = TRY(matrix.get(row, col));
  return std::visit([&](const auto& value) { return entry_term(session, value); }, entry);
}

// Keeps both levels of braces whatever the shape: a single entry 5 comes out as {{5}}.
Result<TermId> matrix_to_nested_list_session(Session& session, const MatrixValue& matrix) {
  std::vector<TermId> rows;
  rows.reserve(matrix.rows());
  for (uint64_t row = 0; row < matrix.rows(); ++row)
    rows.push_back(TRY(matrix_row_to_list_session(session, matrix, row)));
  return new_list(session, rows);
}

Result<TermId> matrix_to_own_surface_list_session(Session& session, const MatrixValue& matrix) {
  // Has to be the first test: a matrix of 1 by 0 would otherwise come out as a plain empty list
  // and lose its shape.
  if (session.matrix_surface_mode && matrix.is_empty()) return empty_array(session, matrix.shape());
  // A column stays nested, as {{1}, {2}}. Only a single row loses its outer braces, and a single
  // entry loses both.
  if (matrix.rows() != 1) return matrix_to_nested_list_session(session, matrix);
  if (matrix.cols() == 1) return matrix_entry_to_term_session(session, matrix, 0, 0);
  return matrix_row_to_list_session(session, matrix, 0);
}

// A stored term is returned as it is, and the other kinds get a new term. An id without a value, a
// matrix that is gone and a kind that has no term here each give their own diagnostic.
Result<TermId> symbolic_term_from_value_id(Session& session, ValueId id) {
  const StoredValue* value = session.values.find(id);
  if (!value) return helpers::diag("value_id_missing");
  if (const TermId* term = std::get_if<TermId>(value)) return *term;
  if (const bool* flag = std::get_if<bool>(value)) return push_bool(session, *flag);
  if (std::holds_alternative<NullValue>(*value)) return push_null(session);
  if (const MatrixRef* ref = std::get_if<MatrixRef>(value)) {
    const auto matrix = session.matrices().resolve_owning(*ref);
    if (!matrix) return helpers::diag("matrix_ref_missing");
    return session.matrix_surface_mode ? matrix_to_own_surface_list_session(session, *matrix)
                                       : matrix_to_nested_list_session(session, *matrix);
  }
  return helpers::diag("value_domain_needs_publish_result");
}

// ---- Terms from answers about matrices

namespace {

// A single row or column as a flat list, a single entry as it is.
Result<TermId> vector_term(Session& session, const MatrixValue& matrix) {
  // Only a column goes on to the next line, where it is turned into a row: 3 by 1 becomes {a, b,
  // c}, while 2 by 2 stays nested.
  if (matrix.rows() == 1 || matrix.cols() != 1) return matrix_to_own_surface_list_session(session, matrix);
  return matrix_row_to_list_session(session, transpose(matrix), 0);
}

std::optional<TermId> count_term(Session& session, uint64_t count) {
  // Integers are pushed as int64_t, so a larger count gives nullopt instead of wrapping to a
  // negative one.
  return count <= INT64_MAX ? std::optional(push_int(session, static_cast<int64_t>(count))) : std::nullopt;
}

Maybe<TermId> value_term(Session& session, const LinearAlgebraValue& value) {
  using Kind = LinearAlgebraValue::Kind;
  const linear_algebra::MatrixResult* result = value.matrix();
  // Dereferences `result`, so it may be called only where the value is known to hold a matrix.
  const auto nested = [&] {
    return (session.matrix_surface_mode ? matrix_to_own_surface_list_session : matrix_to_nested_list_session)(
        session, result->value);
  };
  switch (value.kind) {
    case Kind::Matrix:
      return TRY(nested());
    case Kind::Rank:
    case Kind::NumericalRank:
      return count_term(session, std::get<linear_algebra::RankResult>(value.payload).rank);
    case Kind::ConditionEstimate:
      return push_number(session, std::get<linear_algebra::ConditionNumberResult>(value.payload).condition_number);
    case Kind::Determinant:
    case Kind::Trace:
    case Kind::TwoNorm:
      return rational_to_term_session(session,
                                      std::get<linear_algebra::ExactScalarResult>(value.payload).value.clone());
    case Kind::Array:
      return TRY(session.matrix_surface_mode ? nested() : vector_term(session, result->value));
    case Kind::RowReduced:
      return TRY(nested());
    case Kind::NullBasis:
      // An empty basis has no vectors and is written as {}. In the matrix-surface mode it goes on
      // to keep its shape.
      if (result->value.is_empty() && !session.matrix_surface_mode) return push_list(session, {});
      return TRY(nested());
    case Kind::InverseOutcome:
      // Either there is an inverse matrix, or the payload says why there is none, and that is
      // written as a residual term.
      if (result) return TRY(nested());
      return solve_disposition_residual_term(session, "Inverse",
                                             std::get<linear_algebra::ExactSolveOutcome>(value.payload).disposition);
    case Kind::ExactSolve:
    case Kind::MachineSolve: {
      const auto* exact = std::get_if<linear_algebra::ExactSolveOutcome>(&value.payload);
      const SolveDisposition& disposition =
          exact ? exact->disposition : std::get<linear_algebra::MachineSolveOutcome>(value.payload).disposition;
      // Without a unique solution the answer is the residual term, also if a matrix came along
      // with it.
      if (disposition.kind != SolveDisposition::Kind::Unique) {
        return solve_disposition_residual_term(session, "LinearSolve", disposition);
      }
      if (!result) return std::nullopt;
      return TRY(nested());
    }
  }
  return std::nullopt;
}

}  // namespace

std::optional<TermId> linear_algebra_value_symbolic_term(Session& session, const LinearAlgebraValue& value) {
  const Maybe<TermId> term = value_term(session, value);
  // An error and an answer without a term both end as nullopt here, so the caller can't tell them
  // apart.
  return term ? *term : std::nullopt;
}

std::optional<TermId> solve_disposition_residual_term(Session& session, std::string_view head,
                                                      const SolveDisposition& disposition) {
  // The first argument names the kind of outcome, and the numbers of the free variables follow as
  // they are stored.
  std::vector<TermId> arguments{push_symbol_name(session, as_str(disposition.kind))};
  for (uint64_t variable : disposition.free_vars) {
    const auto term = count_term(session, variable);
    if (!term) return std::nullopt;
    arguments.push_back(*term);
  }
  return push_extension(session, head, arguments);
}

// ---- Exact angles

TermId exact_pi_over(Session& session, int64_t n) {
  const TermId pi = push_constant(session, Constant::Pi);
  // Pi over 1 is Pi itself and no quotient, the form that `normalize_pi_angle_session` recognises.
  // The divisor must not be 0, which isn't checked here.
  return n == 1 ? pi : push_semantic(session, SemanticOperator::Divide, {pi, push_int(session, n)});
}

TermId exact_neg_pi_over(Session& session) {
  return push_semantic(session, SemanticOperator::Multiply, {push_int(session, -1), exact_pi_over(session, 2)});
}

std::optional<TermId> exact_arg(Session& session, const NumericValue& number) {
  // The angle is 0 for a positive number and Pi for a negative one. Zero and NaN fail both
  // comparisons and have no angle.
  const auto of_sign = [&](auto value) -> std::optional<TermId> {
    if (value > 0) return push_int(session, 0);
    if (value < 0) return exact_pi_over(session, 1);
    return std::nullopt;
  };
  if (const auto* complex = number.get_if<morvex_numeric::Complex>()) {
    const double* re = std::get_if<double>(&complex->re());
    const double* im = std::get_if<double>(&complex->im());
    if (!re || !im) return std::nullopt;
    if (*re != 0) return *im == 0 ? of_sign(*re) : std::nullopt;
    if (*im > 0) return exact_pi_over(session, 2);
    if (*im < 0) return exact_neg_pi_over(session);
    return std::nullopt;
  }
  if (const auto integer = number.as_exact_integer()) return of_sign(*integer);
  // Only the sign of a fraction matters, so it is replaced by 1 or -1. An integer too large for
  // int64_t matches none of these lines and gives nullopt.
  if (const Rational* rational = number.get_if<Rational>()) return of_sign(rational->is_negative() ? -1 : 1);
  if (const double* real = number.get_if<double>()) return of_sign(*real);
  return std::nullopt;
}

// Gives k for an angle of k*Pi: 0 for zero, 1 for Pi, 3 for 3*Pi in either order of the factors.
// Pi/2 and numbers other than zero give nullopt.
std::optional<int64_t> normalize_pi_angle_session(const TermStore& terms, TermId term) {
  const auto is_pi = [&](TermId part) {
    return terms.is_kind(part, TermKind::Constant) && terms.node(part).constant() == Constant::Pi;
  };
  if (const NumericValue* number = terms.number(term)) return number->is_zero() ? std::optional(0) : std::nullopt;
  if (is_pi(term)) return 1;
  const Children parts = terms.children(term);
  if (terms.is_application(term, SemanticOperator::Add) && parts.size() == 1 && is_pi(parts[0])) return 1;
  if (!terms.is_application(term, SemanticOperator::Multiply) || parts.size() != 2) return std::nullopt;
  if (is_pi(parts[0])) return exact_integer(terms, parts[1]);
  return is_pi(parts[1]) ? exact_integer(terms, parts[0]) : std::nullopt;
}

// Matches f[x]^2 for the function asked for. Abs and Sqrt exist both as elementary functions and
// as operators of their own, so for them either head will do.
bool is_trig_sq_session(const TermStore& terms, TermId term, ElementaryFunction function) {
  const Children power = terms.children(term);
  if (!terms.is_application(term, SemanticOperator::Power) || power.size() != 2) return false;
  if (exact_integer(terms, power[1]) != 2 || terms.children(power[0]).size() != 1) return false;
  const auto head = terms.head(power[0]);
  if (!head) return false;
  return head->is(function) || (function == ElementaryFunction::Abs && head->is(SemanticOperator::Abs)) ||
         (function == ElementaryFunction::Sqrt && head->is(SemanticOperator::Sqrt));
}

// Takes x out of f[x]^2 on both sides and compares: Sin[x]^2 and Cos[x]^2 agree. Neither the
// functions nor the exponent are looked at, so callers have to test them with
// `is_trig_sq_session`.
bool same_trig_arg_session(const TermStore& terms, TermId left, TermId right) {
  const auto argument = [&](TermId square) -> std::optional<TermId> {
    if (!terms.head(square) || terms.children(square).size() != 2) return std::nullopt;
    const TermId function = terms.children(square)[0];
    if (!terms.head(function) || terms.children(function).size() != 1) return std::nullopt;
    return terms.children(function)[0];
  };
  const auto x = argument(left), y = argument(right);
  return x && y && terms.structural_eq(*x, *y);
}

// ---- Applications and integers

TermId rebuild_application(Session& session, TermId head, Children arguments) {
  const auto own_head = session.terms.head(head);
  // A head without operands is an operator handed over as a function, and it can take the
  // arguments directly. Anything else, such as a name or a function with a body, is wrapped in
  // ApplyHead with the head in front.
  if (own_head && session.terms.children(head).empty()) return session.terms.push_application(*own_head, arguments);
  std::vector<TermId> parts{head};
  parts.insert(parts.end(), arguments.begin(), arguments.end());
  return push_semantic(session, SemanticOperator::ApplyHead, parts);
}

Result<TermId> re_eval_term(Session& session, TermId term) {
  if (session.terms.is_literal(term)) return term;
  return session.evaluate(term);
}

std::optional<std::vector<TermId>> range_int_terms(Session& session, int64_t start, int64_t end, int64_t step) {
  if (step == 0) return std::nullopt;
  std::vector<TermId> values;
  // A range that runs against its step is empty, which is a valid answer, while nullopt means a
  // step of 0, too many items or no budget.
  if (step > 0 ? start > end : start < end) return values;
  // The difference of two int64_t values may not fit in one, hence the wider type. From 1 to 9 by
  // 3 it is 8/3 + 1 = 3 items: 1, 4, 7. From 5 to 1 by -2 it is -4/-2 + 1 = 3: 5, 3, 1.
  const __int128 count = (static_cast<__int128>(end) - start) / step + 1;
  if (count > static_cast<__int128>(max_list_items)) return std::nullopt;
  values.reserve(static_cast<size_t>(count));
  // The value is stepped once more after the last item and may then lie outside int64_t, so it is
  // narrowed only when it is pushed.
  for (__int128 value = start; values.size() < static_cast<size_t>(count); value += step) {
    if (session.meter().gone()) return std::nullopt;
    values.push_back(push_int(session, static_cast<int64_t>(value)));
  }
  return values;
}

// Reads each integer once and sorts pairs of value and id. Ids with equal values keep their order,
// and a single id that is no int64_t integer refuses the whole list.
std::optional<std::vector<TermId>> sort_exact_integer_ids(const TermStore& terms, std::vector<TermId> ids) {
  std::vector<std::pair<int64_t, TermId>> values;
  values.reserve(ids.size());
  for (TermId id : ids) {
    const auto value = exact_integer(terms, id);
    if (!value) return std::nullopt;
    values.emplace_back(*value, id);
  }
  std::ranges::stable_sort(values, {}, &std::pair<int64_t, TermId>::first);
  std::ranges::transform(values, ids.begin(), &std::pair<int64_t, TermId>::second);
  return ids;
}

}  // namespace morvex_engine
