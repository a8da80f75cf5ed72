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

std::optional<Terms> container_items(const Session& session, TermId term) {
  const morvex_ir::TermStore& terms = session.terms;
  if (!terms.contains(term) || terms.node(term).is_atom()) return std::nullopt;
  const Terms items = terms.children(term);
  if (const auto head = terms.head(term); head && !items.empty()) {
    if (const auto operation = head->semantic(); operation && operation_of(*operation).list_answer) return std::nullopt;
  }
  return items;
}

}  // namespace morvex_engine
