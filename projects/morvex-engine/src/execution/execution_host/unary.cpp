// Operations of one operand. Those on lists work on matrices too.
#include "morvex-engine/src/terms/unary.hpp"

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/access.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/structure.hpp"
#include "morvex-engine/src/execution/execution_host/dispatch_arithmetic.hpp"
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "morvex-engine/src/execution/execution_host/matrix_paths.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/conversions.hpp"

namespace morvex_engine {

using Slice = linear_algebra::IndexSpec::Slice;
using linear_algebra::MatrixValue;

namespace {

Diagnostic refusal(std::string_view reason) {
  return Diagnostic(DiagnosticCode::UnsupportedOperation).detail("reason", reason);
}

// A single row, which only the matrix-surface mode brings here, counts as the list of its entries.
Outcome apply_to_matrix(ExecutionHost& host, SemanticOperator operation, const MatrixValue& matrix) {
  const bool flat = matrix.rows() == 1;
  const uint64_t length = flat ? matrix.cols() : matrix.rows();
  const auto items = [&](linear_algebra::Range range) -> Outcome {
    const Slice slice = flat ? Slice{{}, {range}} : Slice{{range}, {}};
    return host.host_outcome_from_structure_matrix(TRY(slice_matrix(matrix, slice)));
  };
  switch (operation) {
    case SemanticOperator::Length:
      return answer(push_int(host.session(), static_cast<int64_t>(length)));
    case SemanticOperator::First:
      if (matrix.is_empty()) return refusal("first_empty_matrix");
      if (!flat) return host.row_outcome(TRY(slice_matrix(matrix, Slice{{linear_algebra::Range{0, 1}}, {}})));
      if (const auto first = TRY(matrix.get(0, 0));
          const auto* integer = std::get_if<morvex_numeric::Integer>(&first)) {
        if (!integer->to_i64()) return refusal("first_integer_too_large");
      }
      return answer(TRY(matrix_entry_to_term_session(host.session(), matrix, 0, 0)));
    case SemanticOperator::Rest:
      if (matrix.is_empty()) return refusal("rest_empty_matrix");
      return items({1, length});
    case SemanticOperator::Most:
      if (matrix.is_empty()) return refusal("most_empty_matrix");
      return items({0, length - 1});
    case SemanticOperator::Reverse:
      return host.host_outcome_from_structure_matrix(TRY(reverse_matrix(matrix)));
    default:
      return host.row_outcome(TRY(flatten_row_major(matrix)));
  }
}

}  // namespace

Outcome apply_unary(ExecutionHost& host, SemanticOperator operation, Args slots) {
  Session& session = host.session();
  switch (operation) {
    case SemanticOperator::Length:
    case SemanticOperator::First:
    case SemanticOperator::Rest:
    case SemanticOperator::Most:
    case SemanticOperator::Reverse:
    case SemanticOperator::Flatten:
      if (const auto matrix = TRY(matrix_operand(host, slots[0]))) return apply_to_matrix(host, operation, *matrix);
      break;
    default:
      break;
  }
  TermId operand = TRY(host.slot_as_term(slots[0]));
  if (operation == SemanticOperator::Reverse || operation == SemanticOperator::IntegerDigits) {
    operand = TRY(evaluate_compare_operand(session, operand));
  }
  return answer(TRY(evaluate_unary_term(session, operation, operand)));
}

}  // namespace morvex_engine
