/*
 * Evaluates a body once for each value of an integer range given by an iterator list, putting the
 * value in place of the variable if there is one.
 */
#include "morvex-engine/src/execution/reference/helpers/iterator.hpp"

#include "morvex-engine/src/execution/builtins/patterns.hpp"
#include "morvex-engine/src/execution/reference/helpers/terms.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {

Maybe<std::vector<TermId>> table_values_session(Session& session, TermId body, TermId iterator) {
  if (!session.terms.is_kind(iterator, morvex_ir::TermKind::Collection)) return std::nullopt;
  Children items = session.terms.children(iterator);
  if (items.empty() || items.size() > 4) return std::nullopt;
  std::optional<SymbolId> variable;
  // With two or more items the first must be a symbol, so {2, 5} gives none, while {5} just
  // repeats the body.
  if (items.size() > 1) {
    variable = session.terms.symbol(items[0]);
    if (!variable) return std::nullopt;
    items = items.subspan(1);
  }
  int64_t bounds[3] = {1, 0, 1};  // start, end, step
  // A single bound is the end: {n, 5} keeps start 1 and step 1. {n, 2, 9} fills start and end, and
  // a third bound sets the step.
  int64_t* bound = items.size() == 1 ? bounds + 1 : bounds;
  for (TermId item : items) {
    const NumericValue* number = session.terms.number(item);
    const auto whole = number ? number->as_exact_integer() : std::nullopt;
    if (!whole) return std::nullopt;
    *bound++ = *whole;
  }
  std::optional<std::vector<TermId>> values = range_int_terms(session, bounds[0], bounds[1], bounds[2]);
  if (!values) return std::nullopt;
  for (TermId& value : *values) {
    value = TRY(re_eval_term(session, variable ? substitute_symbol(session, body, *variable, value) : body));
  }
  return values;
}

}  // namespace morvex_engine
