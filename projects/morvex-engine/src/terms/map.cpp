/*
 * Calls a function on one term, or on a nested list from the inside out, and turns a function that
 * can't be called into a diagnostic. The first failure ends the whole walk.
 */
#include "morvex-engine/src/terms/map.hpp"

#include "base/src/stack_guard.hpp"
#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/apply.hpp"

namespace morvex_engine {

Result<TermId> map_apply_one(Session& session, TermId function, TermId argument) {
  if (const auto called = TRY(try_apply_callable(session, function, {argument}))) return *called;
  return helpers::diag("map_func_unsupported");
}

// Equal items aren't remembered: a call may change something, and each list costs steps.
Result<TermId> map_all_recursive(Session& session, TermId function, TermId term) {
  // Both limits are checked again on every level and for every item, since the recursion and the
  // calls use them up.
  if (StackGuard::low()) return too_deep();
  if (session.meter().gone()) return budget_exceeded();
  if (session.terms.is_kind(term, morvex_ir::TermKind::Collection)) {
    std::vector<TermId> items;
    for (TermId item : session.terms.children(term)) {
      items.push_back(TRY(map_all_recursive(session, function, item)));
    }
    // The function gets the list of results, not the original: {1, {2}} calls it with 1, then 2,
    // then the list of the result for 2, and last the outer list.
    term = TRY(new_list(session, items));
  }
  if (const auto called = TRY(try_apply_callable(session, function, {term}))) return *called;
  return helpers::diag("map_all_func_unsupported");
}

}  // namespace morvex_engine
