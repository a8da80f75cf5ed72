// Arithmetic, remainders, and the largest and smallest of numbers.
#include "morvex-engine/src/terms/arithmetic.hpp"

#include <algorithm>
#include <cmath>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/elementwise.hpp"
#include "morvex-engine/src/execution/execution_host/dispatch_arithmetic.hpp"
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "morvex-engine/src/execution/execution_host/matrices.hpp"
#include "morvex-engine/src/execution/execution_host/matrix_heads.hpp"
#include "morvex-engine/src/execution/execution_host/operands.hpp"
#include "morvex-engine/src/prices.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-engine/src/terms/structure.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace morvex_engine {

using linear_algebra::MatrixOperation;
using linear_algebra::MatrixShape;
using linear_algebra::MatrixValue;
using morvex_ir::TermKind;
namespace kernel_number = morvex_numeric::kernel_number;

Result<TermId> numeric_operand(ExecutionHost& host, SlotValue slot) {
  const Session& session = host.session();
  const TermId term = TRY(host.slot_as_term(slot));
  // A name is replaced only when it is bound to a term that is itself a number. Other names stay
  // as they are, and so do all names in the matrix-surface mode.
  const auto name = session.matrix_surface_mode ? std::nullopt : session.terms.symbol(term);
  const auto binding = name ? session.find_binding(*name) : std::nullopt;
  if (!binding || binding->kind != LocalBinding::Kind::Term || !session.terms.number(binding->term)) return term;
  return binding->term;
}

Result<std::vector<TermId>> numeric_operands(ExecutionHost& host, Args slots) {
  std::vector<TermId> terms;
  terms.reserve(slots.size());
  // The first slot that fails ends the conversion, and its failure is returned in place of the
  // terms.
  for (SlotValue slot : slots) terms.push_back(TRY(numeric_operand(host, slot)));
  return terms;
}

namespace {

struct NumberList {
  MatrixRef matrix;
  // Whether it was written as {1, 2} and not {{1, 2}}. The matrix alone can't tell, and results
  // must come back in the same form.
  bool is_flat;
};

Maybe<NumberList> number_list(ExecutionHost& host, SlotValue slot) {
  // What is already a matrix counts as not flat. Only a term that is turned into one here is
  // looked at for its form.
  if (const auto rows = TRY(host.matrix_ref_or_intern_numeric(slot))) return NumberList{*rows, false};
  const TermId list = TRY(host.slot_as_term(slot));
  const auto entries = list_as_matrix(host.session(), list);
  return entries ? std::optional(NumberList{*entries, is_flat_list(host.session(), list)}) : std::nullopt;
}

// The list of exponents that a single one stands for.
std::optional<NumberList> exponents(Session& session, const NumberList& bases, TermId exponent) {
  const auto number = term_scalar_rational_session(session.terms, exponent);
  const MatrixValue matrix = *session.matrices().resolve_owning(bases.matrix);
  // Repeats the exponent in the shape of the bases: for {3, 4, 5} to the power 2 it is {2, 2, 2},
  // flat like the bases. None if the exponent isn't rational.
  auto filled = number ? broadcast_scalar_exponent_matrix(matrix, *number) : std::nullopt;
  return filled ? std::optional(NumberList{new_matrix(session, *std::move(filled)), bases.is_flat}) : std::nullopt;
}

// Two lists of numbers entry by entry, and a list to the power of a number. What the matrix algorithms refuse or can't
// say, such as whole numbers times machine numbers or 1/0, is left to the arithmetic of numbers.
Maybe<HostOutcome> by_entries(ExecutionHost& host, SemanticOperator operation, SlotValue a, SlotValue b) {
  Session& session = host.session();
  const auto left = TRY(number_list(host, a));
  if (!left) return std::nullopt;
  std::optional<TermId> exponent;  // for all entries
  if (operation == SemanticOperator::Power) exponent = TRY(host.slot_as_term(b));
  // A power whose exponent isn't a single number goes on like the other operations, with a list
  // expected on the right.
  if (exponent && !session.terms.number(*exponent)) exponent.reset();
  const auto right = exponent ? exponents(session, *left, *exponent) : TRY(number_list(host, b));
  const auto shape = [&](const NumberList& list) { return session.matrices().resolve_owning(list.matrix)->shape(); };
  // Both lists must agree in form and shape, otherwise nothing is combined. With a single exponent
  // this test is skipped, even if no list could be made of it, since the arithmetic of numbers at
  // the end can still answer.
  if (!exponent && (!right || left->is_flat != right->is_flat || shape(*left) != shape(*right))) return std::nullopt;

  const MatrixOperation kernel = operation == SemanticOperator::Multiply ? MatrixOperation::DotTimes
                                 : operation == SemanticOperator::Divide ? MatrixOperation::DotDivide
                                                                         : MatrixOperation::DotPower;
  auto value = right ? TRY(answer_about_matrices(session, {kernel, {left->matrix, right->matrix}})) : std::nullopt;
  // One infinite or undefined machine entry discards the whole result, and the entries are
  // computed again from the original slots below.
  if (value && all_machine_entries(value->matrix()->value, [](double entry) { return std::isfinite(entry); })) {
    MatrixValue& matrix = value->matrix()->value;
    // The result takes the form of the left operand: a flat list becomes a row, anything else a
    // matrix.
    return left->is_flat ? TRY(host.row_outcome(std::move(matrix))) : TRY(host.matrix_value(std::move(matrix)));
  }
  const auto list = TRY(elementwise_zip(session, operation, TRY(host.slot_as_term(a)), TRY(host.slot_as_term(b))));
  return list ? std::optional(answer(*list)) : std::nullopt;
}

// In the matrix-surface mode * and / are those of matrices. A single number isn't one.
Maybe<HostOutcome> on_matrices(ExecutionHost& host, SemanticOperator operation, SlotValue a, SlotValue b) {
  const auto left = TRY(number_list(host, a));
  // The right operand is converted only if the left one is a list, which spares the work for
  // nothing.
  const auto right = left ? TRY(number_list(host, b)) : std::nullopt;
  const auto is_number = [&](const NumberList& list) {
    return host.session().matrices().resolve_owning(list.matrix)->shape() == MatrixShape{1, 1};
  };
  // None sends a power, or a product with a 1 by 1 operand, on to the ordinary arithmetic.
  if (!right || operation == SemanticOperator::Power || is_number(*left) || is_number(*right)) return std::nullopt;
  const bool multiplies = operation == SemanticOperator::Multiply;
  return matrix_outcome(
      host, {multiplies ? MatrixOperation::MatMul : MatrixOperation::Mrdivide, {left->matrix, right->matrix}});
}

// None as soon as one operand isn't a list of numbers.
Maybe<HostOutcome> apply_to_lists(ExecutionHost& host, SemanticOperator operation, Args slots) {
  const bool multiplies = operation == SemanticOperator::Multiply;
  const bool is_binary = operation == SemanticOperator::Divide || operation == SemanticOperator::Power;
  // A product may have any number of operands from two up, a quotient or power exactly two. Other
  // operations, such as sums, never take this way.
  if (slots.size() < 2 || !(multiplies || (is_binary && slots.size() == 2))) return std::nullopt;
  // Nearly all operands are numbers, and this is what programs do most.
  if (slots[0].is(SlotValue::Kind::Term) && host.session().terms.number(slots[0].as_term())) return std::nullopt;
  // The result so far is the left operand of the next step, so A * B * C is (A * B) * C. The order
  // of operands must be kept, since products of matrices don't commute.
  HostOutcome result = HostOutcome::value(slots[0]);
  for (SlotValue slot : slots.subspan(1)) {
    const auto combine = host.session().matrix_surface_mode ? on_matrices : by_entries;
    auto next = TRY(combine(host, operation, result.slot(), slot));
    // Partial results are dropped, and the caller starts over with the original slots.
    if (!next) return std::nullopt;
    result = *std::move(next);
  }
  return result;
}

}  // namespace

Outcome apply_arithmetic(ExecutionHost& host, SemanticOperator operation, Args slots) {
  // Lists are tried first because the numeric path works on terms one by one. Having none isn't a
  // failure, but a real failure inside ends the operation here.
  if (auto lists = TRY(apply_to_lists(host, operation, slots))) return *std::move(lists);
  return answer(TRY(evaluate_arithmetic_terms(host.session(), operation, TRY(numeric_operands(host, slots)))));
}

Outcome apply_mod_quotient(ExecutionHost& host, SemanticOperator operation, Args slots) {
  return answer(TRY(evaluate_mod_quotient_terms(host.session(), operation, TRY(numeric_operands(host, slots)))));
}

namespace {

// The extreme entry of a vector of integers.
Maybe<int64_t> extreme_entry(const MatrixValue& matrix, bool largest) {
  // None for a matrix with several rows and columns, for an entry that isn't an exact 64-bit
  // integer and for one without entries. The caller then compares the entries as terms.
  if (matrix.rows() != 1 && matrix.cols() != 1) return std::nullopt;
  std::optional<int64_t> extreme;
  for (uint64_t row = 0; row < matrix.rows(); ++row) {
    for (uint64_t col = 0; col < matrix.cols(); ++col) {
      const auto entry = matrix_entry_exact_i64(TRY(matrix.get(row, col)));
      if (!entry) return std::nullopt;
      // The first entry is taken as it is. For the largest of {3, 7, 5} the extreme goes from 3 to
      // 7 and stays there.
      if (!extreme || (largest ? *entry > *extreme : *entry < *extreme)) extreme = entry;
    }
  }
  return extreme;
}

}  // namespace

Outcome apply_min_max(ExecutionHost& host, SemanticOperator operation, Args slots) {
  Session& session = host.session();
  const bool largest = operation == SemanticOperator::Max;
  if (slots.empty()) return helpers::diag("semantic_operator_arity");
  if (slots.size() == 1) {
    const auto ref = TRY(host.matrix_ref_or_intern_numeric(slots[0]));
    if (const auto matrix = ref ? session.matrices().resolve_owning(*ref) : std::nullopt) {
      // The whole matrix is paid for before its entries are looked at, even if an early one ends
      // the search.
      if (!spend(session, matrix->rows() * matrix->cols())) return budget_exceeded();
      if (const auto entry = TRY(extreme_entry(*matrix, largest))) return answer(push_int(session, *entry));
    }
  }

  const std::vector<TermId> operands = TRY(numeric_operands(host, slots));
  // A view, not a copy: it points into operands until a list takes its place, so operands must
  // live as long as it does.
  Terms values = operands;
  if (values.size() == 1 && session.terms.is_kind(values[0], TermKind::Collection)) {
    // The items of a single list become the operands, so {3, 7} is treated like 3 and 7. An empty
    // list fails just as having no operands does.
    values = session.terms.children(values[0]);
    if (values.empty()) return helpers::diag("semantic_operator_arity");
  }
  if (!spend(session, values.size())) return budget_exceeded();
  if (values.size() == 1 && session.terms.number(values[0])) return answer(values[0]);  // it may be complex
  if (!std::ranges::all_of(values, [&](TermId value) { return is_real_number(session.terms, value); })) {
    // One operand that isn't a real number keeps the whole operation unevaluated. It is rebuilt
    // from the values, so a list given as the only operand is spread out in it.
    return answer(push_semantic(session, operation, values));
  }
  TermId extreme = values[0];
  for (TermId value : values.subspan(1)) {
    const NumericValue &best = *session.terms.number(extreme), &next = *session.terms.number(value);
    if (!spend(session, comparison_steps(best, next))) return budget_exceeded();
    const auto order = kernel_number::compare(best, next);
    // Numbers that can't be ordered are a failure here, not an unevaluated result.
    if (!order) return helpers::diag("compare_failed");
    // Equal values don't replace the extreme, so on a tie the earlier operand is given back in its
    // own form.
    if (largest ? *order < 0 : *order > 0) extreme = value;
  }
  return answer(extreme);
}

}  // namespace morvex_engine
