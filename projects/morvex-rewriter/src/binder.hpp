// Matching terms against patterns, and putting terms in the place of names.
#pragma once

#include <algorithm>
#include <optional>
#include <span>
#include <utility>
#include <vector>

#include "morvex-ir/src/context.hpp"
#include "morvex-rewriter/src/pattern.hpp"

namespace morvex_rewriter {

using morvex_ir::Children;
using morvex_ir::TermContext;
using morvex_ir::TermStore;

// What each name stands for, in the order of the names' ids.
class BindingMap {
 public:
  using Entry = std::pair<SymbolId, TermId>;

  BindingMap() = default;
  BindingMap(std::initializer_list<Entry> entries) {
    for (const auto& [name, term] : entries) insert(name, term);
  }

  const TermId* find(SymbolId name) const {
    const auto entry = place(name);
    return entry != entries_.end() && entry->first == name ? &entry->second : nullptr;
  }
  // False when the name is there already, with the term that it keeps.
  bool insert(SymbolId name, TermId term) {
    const auto entry = place(name);
    if (entry != entries_.end() && entry->first == name) return false;
    entries_.insert(entry, {name, term});
    return true;
  }
  void erase(SymbolId name) {
    std::erase_if(entries_, [&](const Entry& entry) { return entry.first == name; });
  }

  size_t size() const { return entries_.size(); }
  bool empty() const { return entries_.empty(); }
  auto begin() const { return entries_.begin(); }
  auto end() const { return entries_.end(); }
  bool operator==(const BindingMap&) const = default;

 private:
  std::vector<Entry>::const_iterator place(SymbolId name) const {
    return std::ranges::lower_bound(entries_, name, {}, &Entry::first);
  }

  std::vector<Entry> entries_;
};

// Whether the term matches. Names met on the way are bound in `bindings`, and stay bound when the match fails
// later: start each attempt with a fresh map.
bool match_pattern(const TermStore& store, TermId term, const TermPattern& pattern, BindingMap& bindings);
// The same for runs of equal length, position by position.
bool zip_match(const TermStore& store, Children terms, std::span<const TermPattern> patterns, BindingMap& bindings);
// Equal up to the names of the variables: f[x_, x_] and f[y_, y_], but not f[x_, y_].
bool same_pattern(const TermStore& store, const TermPattern& left, const TermPattern& right);

// The term with every bound symbol replaced, wherever it stands. What is put in isn't searched again.
TermId substitute(TermStore& store, TermId term, const BindingMap& bindings);

// A form that binds names inside one of its children: Function[x, body], Function[{x, y}, body],
// Sum[body, {x, ...}] and Product[body, {x, ...}].
struct BindingForm {
  Children names;     // symbols; other terms among them bind nothing
  uint32_t body = 0;  // which child
};
std::optional<BindingForm> binding_form(const TermStore& store, TermId term);

// Whether the symbol occurs in the term outside the forms that bind it.
bool occurs_free(const TermStore& store, TermId term, SymbolId name);

// Like `substitute`, but bound names keep their meaning: they aren't replaced where they are bound, and one that
// occurs in a term put into its form gets a fresh name first.
TermId substitute_free(TermContext& context, TermId term, const BindingMap& bindings);

}  // namespace morvex_rewriter
