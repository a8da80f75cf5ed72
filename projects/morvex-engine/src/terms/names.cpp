/*
 * Finds the names that occur in terms, tells whether they or their heads mean anything to the
 * session, and hides their values for a while. The walk over a term leaves its answer in a table
 * of the session, which later walks over larger terms reuse. Hiding works through a frame of
 * cleared local bindings above the present ones, so frames have to be closed in the reverse order
 * of their opening.
 */
#include "morvex-engine/src/terms/names.hpp"

#include <algorithm>
#include <unordered_set>

#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-ir/src/budget.hpp"

namespace morvex_engine {

// A value is mostly made of an earlier one, whose names are known: then only what is new is walked.
const std::vector<SymbolId>& names_in(Session& session, TermId term) {
  if (const auto* known = session.names_in_values.find(term)) return *known;
  const TermStore& terms = session.terms;
  std::vector<SymbolId> names;
  std::unordered_set<TermId> seen{term};
  std::vector<TermId> pending{term};
  while (!pending.empty()) {
    const TermId next = pending.back();
    pending.pop_back();
    if (const auto name = terms.symbol(next)) names.push_back(*name);
    // A part whose names are known adds them as a whole, and its children aren't walked.
    if (const auto* known = session.names_in_values.find(next)) {
      charge(terms, known->size());
      names.insert(names.end(), known->begin(), known->end());
      continue;
    }
    charge_visit(terms, terms.children(next).size() / 4);
    for (TermId child : terms.children(next)) {
      // Shared children are pushed a single time, so the work follows the number of distinct parts
      // and not the written size of the term.
      if (!terms.is_literal(child) && seen.insert(child).second) pending.push_back(child);
    }
  }
  // Known parts can bring the same name several times, and unique removes only neighbours, so
  // sorting has to come first.
  std::ranges::sort(names);
  const auto repeated = std::ranges::unique(names);
  names.erase(repeated.begin(), repeated.end());
  session.names_in_values.insert(term, std::move(names));
  return *session.names_in_values.find(term);
}

// A binding that is found is enough; otherwise the record of how a local ended decides.
bool is_worth_reading(const Session& session, SymbolId name) {
  if (session.find_binding(name)) return true;
  const auto ending = session.frames.ending_of(name);
  return ending && ending->with_value;
}

std::optional<SymbolId> head_to_read(const Session& session, ExtensionOperatorId head) {
  if (session.matrix_surface_mode) return std::nullopt;
  const auto text = session.extensions.name(head);
  const auto name = text ? session.terms.symbols.find(*text) : std::nullopt;
  return name && is_worth_reading(session, *name) ? name : std::nullopt;
}

bool is_of_language(const Session& session, ExtensionOperatorId head) {
  const auto name = session.extensions.name(head);
  return name && !name->empty() && name->front() >= 'A' && name->front() <= 'Z';
}

bool has_rules(const Session& session, ExtensionOperatorId head) {
  return !session.definitions.extension_request_dispatch_rules(head)->empty() ||
         !session.definitions.extension_dispatch_rules(head)->empty();
}

// Rules are stored by head, so the name is looked up as one by its text. Without such a head there
// can't be rules.
bool has_rules(const Session& session, SymbolId name) {
  const auto head = session.extensions.find(session.terms.symbols.name(name));
  return head && has_rules(session, *head);
}

// Takes both counters as they are now; compare one taken before the work with one taken after it.
Changes::Changes(const Session& session)
    : definitions(session.definitions.revision()), assignments(session.frames.assignments()) {}

// The depth at this point is the mark for everything below: a deeper stack counts as hiding, and
// releasing closes all frames above it, including those that others opened later.
HiddenNames::HiddenNames(Session& session) : session_(session), frames_(session.frames.depth()) {}

void HiddenNames::add(SymbolId name) {
  // Where nothing is hidden no frame is opened: answers found under local names aren't remembered.
  if (!is_worth_reading(session_, name)) return;
  // The first name opens the frame and later ones share it. After a release the next name opens a
  // new one.
  if (!hides_any()) session_.frames.open();
  session_.frames.declare(name, LocalBinding::cleared());
}

bool HiddenNames::hides_any() const { return session_.frames.depth() != frames_; }

void HiddenNames::release() { session_.frames.close_to(frames_); }

void FinalValues::add(TermId value) {
  // The id is checked against the store before anything is asked about its term.
  if (!session_.matrix_surface_mode || !session_.terms.contains(value) || session_.terms.is_literal(value)) return;
  const std::vector<SymbolId>& names = names_in(session_, value);
  spend(session_, names.size());
  for (SymbolId name : names) hidden_.add(name);
}

}  // namespace morvex_engine
