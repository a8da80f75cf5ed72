#include "morvex-engine/src/reasoning/resolve.hpp"

#include <algorithm>

#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/conversions.hpp"

namespace morvex_engine::linear_algebra {

MatrixLookup matrix_lookup(const Session& session) {
  return [&session](SymbolId name) -> std::optional<MatrixRef> {
    const auto binding = session.find_binding(name);
    if (!binding || binding->kind != LocalBinding::Kind::Matrix) return std::nullopt;
    return binding->matrix;
  };
}

MatrixOperand resolve_matrix_operand(Session& session, const MatrixOperand& operand) {
  const SymbolId* name = std::get_if<SymbolId>(&operand.value);
  if (!name) return operand;
  const auto binding = session.find_binding(*name);
  if (!binding) return operand;
  if (binding->kind == LocalBinding::Kind::Matrix) return binding->matrix;
  // Data from JSON is bound delayed, though nothing in it is left to evaluate.
  const bool is_data = binding->kind == LocalBinding::Kind::Residual && session.terms.is_literal(binding->term) &&
                       session.terms.is_kind(binding->term, morvex_ir::TermKind::Collection);
  if (binding->kind != LocalBinding::Kind::Term && !is_data) return operand;
  auto matrix = term_as_matrix(session, binding->term);
  // Rows that mix exact and machine numbers are bound as a list. For a question all of them are machine numbers.
  const auto rows = session.terms.children(binding->term);
  if (!matrix && !rows.empty() && session.terms.is_kind(rows[0], morvex_ir::TermKind::Collection)) {
    matrix = list_as_matrix(session, binding->term);
  }
  return matrix ? MatrixOperand(*matrix) : operand;
}

LinearAlgebraRequest resolve_own_numeric_bindings(Session& session, const LinearAlgebraRequest& request) {
  LinearAlgebraRequest resolved = request;
  for (MatrixOperand& operand : resolved.used_operands()) operand = resolve_matrix_operand(session, operand);
  return resolved;
}

bool operands_are_matrices(Session& session, const LinearAlgebraRequest& request) {
  return std::ranges::all_of(request.used_operands(), [&](const MatrixOperand& operand) {
    if (const SymbolId* name = std::get_if<SymbolId>(&operand.value)) {
      const auto binding = session.find_binding(*name);
      // A number can be read as a matrix too, but it isn't one.
      if (binding && binding->kind == LocalBinding::Kind::Term &&
          !session.terms.is_kind(binding->term, morvex_ir::TermKind::Collection)) {
        return false;
      }
    }
    return std::holds_alternative<MatrixRef>(resolve_matrix_operand(session, operand).value);
  });
}

}  // namespace morvex_engine::linear_algebra
