/*
 * Reads names and arguments from terms, answering nothing where a term has none. The names are
 * views into the context's own tables, not copies.
 */
#include "morvex-engine/src/runtime/values/arena.hpp"

namespace morvex_engine {

std::optional<std::string_view> symbol_name(const TermContext& context, TermId term) {
  const auto symbol = context.terms.symbol(term);
  if (!symbol || !context.terms.symbols.contains(*symbol)) return std::nullopt;
  return context.terms.symbols.name(*symbol);
}

std::optional<Children> application_arguments(const TermContext& context, TermId term) {
  // Collections have children too, so the head is what tells an application from a list.
  if (!context.terms.head(term)) return std::nullopt;
  return context.terms.children(term);
}

std::optional<std::string_view> application_display_name(const TermContext& context, TermId term) {
  const auto head = context.terms.head(term);
  if (!head) return std::nullopt;
  // Built-in operators carry their own label; other heads are looked up among the extensions.
  if (const auto semantic = head->semantic()) return semantic->debug_label();
  return context.extensions.name(*head);
}

}  // namespace morvex_engine
