// How values pass between terms, numbers and matrices, and small questions about terms that several operations ask.
//
// A reader gives nothing for a term of another shape, and its caller then works on the term itself.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "morvex-engine/src/domains/linear_algebra/value.hpp"
#include "morvex-engine/src/names.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"

namespace morvex_engine {

class Session;
namespace linear_algebra {
struct LinearAlgebraValue;
struct SolveDisposition;
}  // namespace linear_algebra

// An integer of 64 bits.
std::optional<int64_t> exact_integer(const TermStore& terms, TermId term);
// An integer or a fraction.
std::optional<Rational> term_scalar_rational_session(const TermStore& terms, TermId term);
// What the engine calls the imaginary unit in the terms that it makes: I. In the matrix-surface mode, where I is a name
// like any other, it is 1i, which no variable can have.
std::string_view imaginary_unit_name(const Session& session);
bool has_imaginary_unit_name(const Session& session, TermId term);
// That name, in the matrix-surface mode i and j too.
bool is_imaginary_unit(const Session& session, TermId term);
inline bool is_complex(const NumericValue& number) { return number.kind() == morvex_numeric::NumericKind::Complex; }
// Only these have an order.
inline bool is_real_number(const TermStore& terms, TermId term) {
  const NumericValue* number = terms.number(term);
  return number && !is_complex(*number);
}
// Integers, fractions, and complex numbers with whole parts: though these are machine numbers, 3 + 4i is typed so.
std::optional<linear_algebra::ExactComplex> exact_complex(const NumericValue& number);
// Such a number, and sums, differences and products of such numbers and the imaginary unit.
std::optional<linear_algebra::ExactComplex> term_scalar_complex_session(const Session& session, TermId term);
// The sum, difference, product, quotient or whole power of such terms. Here i and j are variables. None for any other
// operand, for a zero divisor and for exponents beyond those of whole numbers.
std::optional<linear_algebra::ExactComplex> exact_complex_result(const Session& session, SemanticOperator operation,
                                                                 Children operands);
// The same number with machine parts. None where one would be rounded.
std::optional<NumericValue> machine_complex(const linear_algebra::ExactComplex& value);
bool has_whole_parts(const linear_algebra::ExactComplex& value);

// The shape that a list, a list of lists or a single entry has as a matrix. None when rows differ in length.
std::optional<linear_algebra::MatrixShape> list_shape(const TermStore& terms, TermId term);
// A nested list, a flat list or a single number as a matrix.
std::optional<linear_algebra::MatrixValue> term_to_rational_matrix_session(const TermStore& terms, TermId term);
// The same with complex entries; without any it is a matrix of fractions.
std::optional<linear_algebra::MatrixValue> term_to_exact_matrix_session(Session& session, TermId term);
// The same as a stored matrix. The session remembers it for each term.
std::optional<MatrixRef> term_as_matrix(Session& session, TermId term);
// Only a list that has entries, but machine numbers too: as soon as there is one, all entries are taken as such.
std::optional<MatrixRef> list_as_matrix(Session& session, TermId list);

TermId rational_to_term_session(Session& session, Rational value);
// No single number says 2 + 3*I, so it is a sum of two. In the matrix-surface mode whole parts make one, as in the
// typed 2 + 3i.
TermId complex_exact_to_term_session(Session& session, linear_algebra::ExactComplex value);
Result<TermId> matrix_entry_to_term_session(Session& session, const linear_algebra::MatrixValue& matrix, uint64_t row,
                                            uint64_t col);
Result<TermId> matrix_row_to_list_session(Session& session, const linear_algebra::MatrixValue& matrix, uint64_t row);
// One list for each row.
Result<TermId> matrix_to_nested_list_session(Session& session, const linear_algebra::MatrixValue& matrix);
// A flat list for a single row and the bare entry for a single one, else the nested list.
Result<TermId> matrix_to_own_surface_list_session(Session& session, const linear_algebra::MatrixValue& matrix);

// A stored matrix becomes a nested list, in the matrix-surface mode the own surface list.
Result<TermId> symbolic_term_from_value_id(Session& session, ValueId value);
std::optional<TermId> linear_algebra_value_symbolic_term(Session& session,
                                                         const linear_algebra::LinearAlgebraValue& value);
// Why a system has no single solution: LinearSolve[Infinite, 2], Inverse[Singular].
std::optional<TermId> solve_disposition_residual_term(Session& session, std::string_view head,
                                                      const linear_algebra::SolveDisposition& disposition);

// Pi/n and -Pi/2 as unevaluated terms; n is positive.
TermId exact_pi_over(Session& session, int64_t n);
TermId exact_neg_pi_over(Session& session);
// The argument of a number on one of the axes.
std::optional<TermId> exact_arg(Session& session, const NumericValue& number);
// k for a term that is k*Pi as it stands.
std::optional<int64_t> normalize_pi_angle_session(const TermStore& terms, TermId term);
// f[x]^2. For Abs and Sqrt the operators of these names count too.
bool is_trig_sq_session(const TermStore& terms, TermId term, ElementaryFunction function);
// Whether f[x]^2 and g[y]^2 have the same x and y.
bool same_trig_arg_session(const TermStore& terms, TermId left, TermId right);

// f[] as the head gives f[arguments]; any other term is applied with ApplyHead.
TermId rebuild_application(Session& session, TermId head, Children arguments);
// Every nested evaluation of a term. It spends the steps of the running request.
Result<TermId> re_eval_term(Session& session, TermId term);

// start, start + step, ... up to end. None for a step of 0, for more than max_list_items values, and when the budget
// ends.
std::optional<std::vector<TermId>> range_int_terms(Session& session, int64_t start, int64_t end, int64_t step);
// By value; equal ones keep their order. None unless all are integers of 64 bits.
std::optional<std::vector<TermId>> sort_exact_integer_ids(const TermStore& terms, std::vector<TermId> ids);

}  // namespace morvex_engine
