/*
 * Finds the entry of a request that stands in a term, and turns terms with such requests back into
 * ordinary ones. An entry is reached by the number in the private head; as_written puts the places
 * into the entry's text and then walks that text in turn, with a stack of its own instead of
 * recursion.
 */
#include "morvex-engine/src/runtime/embedded.hpp"

#include <algorithm>
#include <ranges>

#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"
#include "morvex-ir/src/budget.hpp"

namespace morvex_engine {

bool EmbeddedRequest::assigns() const {
  return defines || std::ranges::any_of(names, [](FreeName name) { return name.use == NameUse::Written; });
}

std::optional<TermId> Session::find_embedded(TermId written, uint8_t dialect) const {
  const auto known = embedded.terms.find(EmbeddedRequests::key(written, dialect));
  return known == embedded.terms.end() ? std::nullopt : std::optional(known->second);
}

const EmbeddedRequest* Session::embedded_request(TermId term) const {
  const auto head = terms.head(term);
  const auto number = head && head->extension() ? morvex_ir::private_number(*head->extension()) : std::nullopt;
  // The number is the index of the entry; a term without a private head gives null.
  return number ? &embedded.entries[*number] : nullptr;
}

EmbeddedRequest* Session::embedded_request(TermId term) {
  return const_cast<EmbeddedRequest*>(std::as_const(*this).embedded_request(term));
}

// The text of a request may hold requests again, as the body of a table does. The places go into it first: once an
// inner request is written out, nothing tells the names that it binds from those that it reads.
TermId Session::as_written(TermId term) {
  if (embedded.entries.empty()) return term;
  std::unordered_map<TermId, TermId> done, texts;
  std::vector<TermId> pending{term}, parts;
  const auto is_plain = [&](TermId part) { return terms.is_literal(part) || terms.children(part).empty(); };
  const auto result = [&](TermId part) { return is_plain(part) ? part : done.at(part); };
  // Gives a reference into texts, which the caller views as a list of one child. References into
  // an unordered_map survive later insertions.
  const auto text_of = [&](TermId call, const EmbeddedRequest& request) -> const TermId& {
    if (const auto known = texts.find(call); known != texts.end()) return known->second;
    morvex_rewriter::BindingMap names;
    const morvex_ir::Children places = terms.children(terms.children(call)[0]);
    // The place at some index belongs to the name at the same index.
    for (size_t at = 0; at < places.size(); ++at) names.insert(request.names[at].symbol, places[at]);
    return texts[call] = substitute_free(*this, request.written, names);
  };
  while (!pending.empty()) {
    const TermId next = pending.back();
    const size_t open = pending.size();
    if (!is_plain(next) && !done.contains(next)) {
      const EmbeddedRequest* request = std::as_const(*this).embedded_request(next);
      const auto children = request ? morvex_ir::Children(&text_of(next, *request), 1) : terms.children(next);
      for (TermId child : std::views::reverse(children))
        if (!is_plain(child) && !done.contains(child)) pending.push_back(child);
      // A child was pushed, so the term stays on the stack and is looked at again once its
      // children are done.
      if (pending.size() != open) continue;
      charge_visit(terms, children.size());
      parts.clear();
      for (TermId child : children) parts.push_back(result(child));
      if (request) {
        done.emplace(next, parts[0]);
      } else {
        // Unchanged parts give back the same term, so nothing new is pushed.
        done.emplace(next, std::ranges::equal(parts, children) ? next : terms.push_like(next, parts));
      }
    }
    pending.pop_back();
  }
  return result(term);
}

}  // namespace morvex_engine
