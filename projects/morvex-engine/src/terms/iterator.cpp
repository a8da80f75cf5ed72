/*
 * Turns an iterator list into integer terms and evaluates a body for them in order, stopping at
 * the first failure. An optional leading name is split off, the remaining bounds become the range,
 * and the vector of the range then takes up the results. A bound that isn't an exact integer gives
 * none before a frame is opened.
 */
#include "morvex-engine/src/terms/iterator.hpp"

#include "base/src/scope_guard.hpp"
#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/prices.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-engine/src/terms/patterns.hpp"

namespace morvex_engine {

std::optional<std::vector<TermId>> range_between(Session& session, Terms bounds) {
  if (bounds.empty() || bounds.size() > 3) return std::nullopt;
  int64_t range[3] = {1, 0, 1};  // start, end, step
  // A single bound goes to the end and leaves the start at 1, so {5} means 1 to 5. With {2, 8, 3}
  // the start, end and step are all replaced.
  int64_t* next = bounds.size() == 1 ? range + 1 : range;
  for (TermId bound : bounds) {
    const auto value = exact_integer(session.terms, bound);
    if (!value) return std::nullopt;
    *next++ = *value;
  }
  return range_int_terms(session, range[0], range[1], range[2]);
}

Maybe<std::vector<TermId>> table_values_session(Session& session, TermId body, TermId iterator) {
  if (!session.terms.is_kind(iterator, morvex_ir::TermKind::Collection)) return std::nullopt;
  Children items = session.terms.children(iterator);
  std::optional<SymbolId> variable;
  if (items.size() > 1) {
    variable = session.terms.symbol(items[0]);
    if (!variable) return std::nullopt;
    items = items.subspan(1);
  }
  auto values = range_between(session, items);
  if (!values) return std::nullopt;
  if (!spend(session, place_steps(values->size()))) return budget_exceeded();  // they are held while the body runs
  // The body gets the value itself. Stored terms and called functions find it under the name.
  const OnExit close([&session, depth = session.frames.depth()] { session.frames.close_to(depth); });
  session.frames.open();
  for (TermId& value : *values) {
    if (variable) session.frames.declare(*variable, LocalBinding::of(value));
    // The result overwrites the value it came from, so the value has to be declared and
    // substituted first.
    value = TRY(re_eval_term(session, variable ? substitute_symbol(session, body, *variable, value) : body));
  }
  return values;
}

}  // namespace morvex_engine
