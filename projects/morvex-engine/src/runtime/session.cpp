/*
 * Ties the parts of a session together: it makes matrix storage and machines when they are first
 * needed, resolves names through frames and definitions, and hands evaluation to the request
 * runner. The engine's public entry goes the same way as a nested evaluation.
 */
#include "morvex-engine/src/runtime/session.hpp"

#include <string_view>

#include "morvex-engine/src/api/engine.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-vm/src/interpreter.hpp"

namespace morvex_engine {

SharedExecutionControl SharedExecutionControl::new_root() {
  return {std::make_shared<bool>(false), std::make_shared<std::optional<uint64_t>>(root_budget)};
}

Session::Session() : heap(morvex_gc::GcHeap::new_shared()) {
  heap->controller().mode = morvex_gc::GcController::session_heap;
}

Session::~Session() = default;

linear_algebra::MatrixObjectStore& Session::matrices() {
  if (!matrices_) matrices_ = std::make_shared<linear_algebra::MatrixObjectStore>();
  return *matrices_;
}

// Needs at least one open request, since the level is the index plus one. Machines are held by
// pointer, so a deeper request that lengthens the vector doesn't move those in use further out.
morvex_vm::Interpreter& Session::machine() {
  while (machines_.size() < open_requests) machines_.push_back(std::make_unique<morvex_vm::Interpreter>());
  return *machines_[open_requests - 1];
}

std::optional<LocalBinding> Session::find_binding(SymbolId name) const {
  const LocalBinding* local = frames.find(name);
  if (!local) return definitions.find(name);
  // A cleared local still hides the definition behind it, so the search ends here without a value.
  return local->kind == LocalBinding::Kind::Cleared ? std::nullopt : std::optional(*local);
}

std::optional<uint64_t> Session::definition_stamp() const {
  if (frames.holds_bindings()) return std::nullopt;
  // The two modes take the low bits: revision 5 with only matlab_numeric_mode on gives 20 + 2 =
  // 22.
  return definitions.revision() << 2 | uint64_t{matlab_numeric_mode} << 1 | uint64_t{matrix_surface_mode};
}

void Session::clear_definitions() { definitions.clear(); }

void Session::clear_definition(SymbolId name) {
  definitions.clear_symbol(name);
  if (const auto head = extensions.find(terms.symbols.name(name))) definitions.clear_extension(*head);
}

Result<TermId> Session::evaluate(TermId term) {
  // A request that succeeds can still lack a term, for instance when its result is only a value;
  // then the next line returns the error.
  const ResultId result = TRY(execute_ir_request(*this, EvaluateTerm{term}));
  return results.require_symbolic_term(result);
}

Result<ResultId> MorvexEngine::execute_request(Session& session, const MorvexRequest& request) {
  return execute_ir_request(session, request);
}

}  // namespace morvex_engine
