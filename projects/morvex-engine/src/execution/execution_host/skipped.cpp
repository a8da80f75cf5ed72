#include "morvex-engine/src/execution/execution_host/skipped.hpp"

#include <algorithm>

#include "morvex-engine/src/execution/compiler/free_names.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/patterns.hpp"

namespace morvex_engine {

bool runs_held_operand(SemanticOperator operation) {
  using enum SemanticOperator::Kind;
  constexpr SemanticOperator operators[] = {Apply, ApplyHead, Map, MapIndexed, MapThread, MapAt, MapAll,
                                            Array, Select,    Sum, Product,    Timing,    Trace};
  return std::ranges::find(operators, operation) != std::end(operators);
}

Result<bool> skips_assignment(Session& session, TermId term) {
  if (session.matrix_surface_mode || !session.embedded.any_assigns) return false;
  const auto assigns = [&](TermId part) {
    const EmbeddedRequest* request = session.embedded_request(part);
    return request && request->assigns();
  };
  if (!TRY(search_parts(session, term, assigns))) return false;

  // The names in a sum over several variables count as free, but it is never run.
  const bool is_sum = session.terms.is_application(term, SemanticOperator::Sum) ||
                      session.terms.is_application(term, SemanticOperator::Product);
  if (is_sum && session.terms.children(term).size() > 2) return true;

  // What a request writes may also be what its condition waits for.
  const bool is_request = session.embedded_request(term);
  bool writes = false, waits = false;
  execution::compiler::for_free_names(session, term, [&](SymbolId name, NameUse use) {
    const auto binding = session.find_binding(name);
    const bool is_open = !binding || binding->kind == LocalBinding::Kind::Cleared ||
                         (binding->kind == LocalBinding::Kind::Term && has_name(session, binding->term));
    writes |= use == NameUse::Written;
    waits |= is_open && (use == NameUse::Read || (use == NameUse::Written && is_request));
  });
  return writes && !waits;
}

bool is_assigning_function(const Session& session, TermId term) {
  if (!session.embedded.any_assigns || !session.terms.is_application(term, SemanticOperator::Function)) return false;
  bool writes = false;
  const bool defines = execution::compiler::for_free_names(
      session, term, [&](SymbolId, NameUse use) { writes |= use == NameUse::Written; });
  return writes || defines;
}

bool may_skip_call(const Session& session) { return session.embedded.any_function_assigns; }

Result<void> note_assignments(Session& session, const RequestRule& rule) {
  if (session.matrix_surface_mode || may_skip_call(session)) return {};
  const auto free = TRY(execution::compiler::free_names(session, *rule.request));
  const auto is_written = [](FreeName name) { return name.use == NameUse::Written; };
  session.embedded.any_function_assigns = free.defines || std::ranges::any_of(free.names, is_written);
  return {};
}

}  // namespace morvex_engine
