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
    if (const auto* known = session.names_in_values.find(next)) {
      charge(terms, known->size());
      names.insert(names.end(), known->begin(), known->end());
      continue;
    }
    charge_visit(terms, terms.children(next).size() / 4);
    for (TermId child : terms.children(next)) {
      if (!terms.is_literal(child) && seen.insert(child).second) pending.push_back(child);
    }
  }
  std::ranges::sort(names);
  const auto repeated = std::ranges::unique(names);
  names.erase(repeated.begin(), repeated.end());
  session.names_in_values.insert(term, std::move(names));
  return *session.names_in_values.find(term);
}

FinalValues::FinalValues(Session& session) : session_(session), frames_(session.frames.depth()) {}

FinalValues::~FinalValues() { session_.frames.close_to(frames_); }

void FinalValues::add(TermId value) {
  if (!session_.matrix_surface_mode || !session_.terms.contains(value) || session_.terms.is_literal(value)) return;
  const std::vector<SymbolId>& names = names_in(session_, value);
  spend(session_, names.size());
  for (SymbolId name : names) {
    // Where nothing is hidden no frame is opened: answers found under local names aren't remembered.
    if (!session_.find_binding(name)) continue;
    if (session_.frames.depth() == frames_) session_.frames.open();
    session_.frames.declare(name, LocalBinding::cleared());
  }
}

}  // namespace morvex_engine
