/*
 * Finds the stored matrix for an operand: a name goes through the lookup, a reference is tested
 * against the store, and a miss becomes an UnsupportedOperation diagnostic with the symbol or
 * reference in question.
 */
#include "morvex-engine/src/domains/linear_algebra/operand.hpp"

namespace morvex_engine::linear_algebra {
namespace {

Diagnostic missing(std::string_view reason, std::string_view key, uint64_t id) {
  return Diagnostic(DiagnosticCode::UnsupportedOperation)
      .detail("domain", "linear_algebra")
      .detail("reason", reason)
      .arg(key, id);
}

}  // namespace

Result<MatrixRef> MatrixOperand::resolve_ref(const MatrixObjectStore& store, const MatrixLookup& lookup) const {
  if (const SymbolId* name = std::get_if<SymbolId>(&value)) {
    if (const auto bound = lookup(*name)) return *bound;
    return missing("missing_matrix_binding", "symbol", name->value);
  }
  const MatrixRef ref = std::get<MatrixRef>(value);
  if (!store.contains(ref)) return missing("missing_matrix_ref", "ref", ref.value);
  return ref;
}

Result<MatrixValue> MatrixOperand::resolve_value(const MatrixObjectStore& store, const MatrixLookup& lookup) const {
  const MatrixRef ref = TRY(resolve_ref(store, lookup));
  // This can still fail after resolve_ref, which passes on a reference from the lookup without
  // asking the store.
  if (auto matrix = store.resolve_owning(ref)) return *std::move(matrix);
  return missing("missing_matrix_ref", "ref", ref.value);
}

}  // namespace morvex_engine::linear_algebra
