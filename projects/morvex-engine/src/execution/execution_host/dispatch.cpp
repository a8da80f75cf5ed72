#include "morvex-engine/src/execution/execution_host/dispatch.hpp"

#include "morvex-engine/src/execution/execution_host/dispatch_arithmetic.hpp"
#include "morvex-engine/src/execution/execution_host/dispatch_functions.hpp"
#include "morvex-engine/src/execution/execution_host/dispatch_lists.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

constexpr Dispatch dispatch = [] {
  Dispatch table;
  add_arithmetic(table);
  add_lists(table);
  add_functions(table);
  return table;
}();

}  // namespace

const Operation& operation_of(SemanticOperator operation) { return dispatch[operation.discriminant()]; }

bool is_unknown_list(const Session& session, TermId term) {
  if (session.embedded_request(term)) return true;
  const auto head = session.terms.head(term);
  const auto operation = head ? head->semantic() : std::nullopt;
  return operation && operation_of(*operation).list_answer && !session.terms.children(term).empty();
}

std::optional<Terms> container_items(const Session& session, TermId term) {
  const morvex_ir::TermStore& terms = session.terms;
  if (!terms.contains(term) || terms.node(term).is_atom() || is_unknown_list(session, term)) return std::nullopt;
  return terms.children(term);
}

}  // namespace morvex_engine
