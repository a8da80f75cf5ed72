#include "morvex-engine/src/execution/execution_host/term_paths.hpp"

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/terms/conversions.hpp"

namespace morvex_engine {

Maybe<Terms> list_items(Session& session, TermId list) {
  if (!session.terms.is_kind(list, morvex_ir::TermKind::Collection)) return std::nullopt;
  const Terms items = session.terms.children(list);
  if (!spend(session, items.size())) return budget_exceeded();
  return items;
}

Maybe<std::vector<int64_t>> integer_items(Session& session, TermId list) {
  const auto items = TRY(list_items(session, list));
  if (!items) return std::nullopt;
  std::vector<int64_t> values;
  values.reserve(items->size());
  for (TermId item : *items) {
    const auto value = exact_integer(session.terms, item);
    if (!value) return std::nullopt;
    values.push_back(*value);
  }
  return values;
}

}  // namespace morvex_engine
