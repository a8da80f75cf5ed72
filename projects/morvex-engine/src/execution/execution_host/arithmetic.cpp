// Arithmetic, remainders, and the largest and smallest of numbers.
#include <algorithm>

#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/execution/execution_host/dispatch_arithmetic.hpp"
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "morvex-engine/src/execution/execution_host/matrices.hpp"
#include "morvex-engine/src/execution/execution_host/operands.hpp"
#include "morvex-engine/src/execution/reference/helpers/arithmetic.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace morvex_engine {

using linear_algebra::MatrixValue;
using morvex_ir::TermKind;

Result<TermId> numeric_operand(ExecutionHost& host, SlotValue slot) {
  const Session& session = host.session();
  const TermId term = TRY(host.slot_as_term(slot));
  const auto name = session.terms.symbol(term);
  const auto binding = name ? session.find_binding(*name) : std::nullopt;
  if (!binding || binding->kind != LocalBinding::Kind::Term || !session.terms.number(binding->term)) return term;
  return binding->term;
}

Result<std::vector<TermId>> numeric_operands(ExecutionHost& host, Args slots) {
  std::vector<TermId> terms;
  terms.reserve(slots.size());
  for (SlotValue slot : slots) terms.push_back(TRY(numeric_operand(host, slot)));
  return terms;
}

Outcome apply_arithmetic(ExecutionHost& host, SemanticOperator operation, Args slots) {
  if (operation == SemanticOperator::Multiply && slots.size() == 2) {
    const auto left = TRY(host.matrix_ref_or_intern_numeric(slots[0]));
    const auto right = left ? TRY(host.matrix_ref_or_intern_numeric(slots[1])) : std::nullopt;
    if (right) return host_hadamard(host, *left, *right);
  }
  return answer(TRY(evaluate_arithmetic_terms(host.session(), operation, TRY(numeric_operands(host, slots)))));
}

Outcome apply_mod_quotient(ExecutionHost& host, SemanticOperator operation, Args slots) {
  return answer(TRY(evaluate_mod_quotient_terms(host.session(), operation, TRY(numeric_operands(host, slots)))));
}

namespace {

// The extreme entry of a vector of integers.
Maybe<int64_t> extreme_entry(const MatrixValue& matrix, bool largest) {
  if (matrix.rows() != 1 && matrix.cols() != 1) return std::nullopt;
  std::optional<int64_t> extreme;
  for (uint64_t row = 0; row < matrix.rows(); ++row) {
    for (uint64_t col = 0; col < matrix.cols(); ++col) {
      const auto entry = matrix_entry_exact_i64(TRY(matrix.get(row, col)));
      if (!entry) return std::nullopt;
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
      if (const auto entry = TRY(extreme_entry(*matrix, largest))) return answer(push_int(session, *entry));
    }
  }

  const std::vector<TermId> operands = TRY(numeric_operands(host, slots));
  Terms values = operands;
  if (values.size() == 1 && session.terms.is_kind(values[0], TermKind::Collection)) {
    values = session.terms.children(values[0]);
    if (values.empty()) return helpers::diag("semantic_operator_arity");
  }
  if (!std::ranges::all_of(values, [&](TermId value) { return session.terms.number(value); })) {
    return answer(push_semantic(session, operation, values));
  }
  TermId extreme = values[0];
  for (TermId value : values.subspan(1)) {
    const auto order = morvex_numeric::kernel_number::compare(*session.terms.number(extreme), *session.terms.number(value));
    if (!order) return helpers::diag("compare_failed");
    if (largest ? *order < 0 : *order > 0) extreme = value;
  }
  return answer(extreme);
}

}  // namespace morvex_engine
