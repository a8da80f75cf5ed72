// Matching and substitution over terms that may be deep and share their parts: everything here goes by work lists,
// and both substitutions remember what each term became, so a shared part is rewritten once.
//
// substitute_free works in scopes. A scope is the map in force at a place of the term; a form that binds a name
// opens another one, without that name, or with a fresh name for it where a term put in mentions it. Results are
// remembered for each scope, and forms that come to the same map share one.
#include "morvex-rewriter/src/binder.hpp"

#include <memory>
#include <ranges>
#include <unordered_map>
#include <unordered_set>

#include "morvex-ir/src/budget.hpp"

namespace morvex_rewriter {

using morvex_ir::TermKind;
using morvex_ir::TermNode;

namespace {

// Integer is no term kind of its own: it is a number whose value is an Integer or equals one
// exactly. Such a term therefore meets AtomKind::Number as well.
bool is_atom_kind(const TermStore& store, TermId term, AtomKind kind) {
  switch (kind) {
    case AtomKind::Integer: {
      const auto* number = store.number(term);
      return number && (number->get_if<morvex_numeric::Integer>() || number->as_exact_integer());
    }
    case AtomKind::Symbol:
      return store.is_kind(term, TermKind::Symbol);
    case AtomKind::String:
      return store.is_kind(term, TermKind::String);
    case AtomKind::Boolean:
      return store.is_kind(term, TermKind::Boolean);
    case AtomKind::Null:
      return store.is_kind(term, TermKind::Null);
    case AtomKind::Number:
      return store.is_kind(term, TermKind::Number);
  }
  return false;
}

// The constraint holds one of three alternatives, and the last is taken for granted once the other
// two are ruled out. The kind has to be checked before collection() is asked for.
bool meets(const TermStore& store, TermId term, const TypeConstraint& constraint) {
  if (const auto* head = std::get_if<ApplicationHead>(&constraint)) return store.is_application(term, *head);
  if (const auto* kind = std::get_if<AtomKind>(&constraint)) return is_atom_kind(store, term, *kind);
  return store.is_kind(term, TermKind::Collection) &&
         store.node(term).collection() == std::get<CollectionKind>(constraint);
}

// A pattern still to be met by a term; or, once the inner pattern is met, a name to be bound to it.
struct Goal {
  // Points into the caller's pattern, which has to outlive the list of goals.
  const TermPattern* pattern;
  TermId term;
  bool bind = false;
};

// Pushes from the last to the first, so that the leftmost part is popped first and names are bound
// from left to right. The caller has to make sure that there are as many terms as patterns.
void open_parts(std::vector<Goal>& goals, std::span<const TermPattern> patterns, Children terms) {
  for (size_t index = patterns.size(); index-- > 0;) goals.push_back({&patterns[index], terms[index]});
}

// A goal can be met in one way at most, so the first failure ends the match without backtracking.
// For f[x_, x_] against f[1, 2], x is bound to 1, then the second binding goal compares 1 with 2
// and the match fails.
bool meet_all(const TermStore& store, std::vector<Goal>& goals, BindingMap& bindings) {
  using Kind = TermPattern::Kind;
  while (!goals.empty()) {
    // A copy, because pop_back destroys the goal.
    const auto [pattern, term, bind] = goals.back();
    goals.pop_back();
    if (bind) {
      const TermId* bound = bindings.find(pattern->name());
      if (!bound) {
        bindings.insert(pattern->name(), term);
      } else if (!store.structural_eq(*bound, term)) {
        return false;
      }
      continue;
    }
    switch (pattern->kind()) {
      // A blank meets a term with any number of children, so it has to skip the comparison of
      // counts below.
      case Kind::Blank:
        continue;
      case Kind::Literal:
        if (!store.structural_eq(term, pattern->term())) return false;
        continue;
      case Kind::Named:
        // Lies under the inner goal pushed below, so it comes up after the inner pattern and all
        // it opened have been met. Names inside are bound before the name around them.
        goals.push_back({pattern, term, true});
        break;
      case Kind::Typed:
        if (!meets(store, term, pattern->constraint())) return false;
        break;
      case Kind::Collection:
        if (!store.is_kind(term, TermKind::Collection)) return false;
        break;
      case Kind::Application:
        if (!store.is_application(term, pattern->head())) return false;
        break;
      case Kind::ApplicationAnyHead:
        if (!store.is_kind(term, TermKind::Application)) return false;
        break;
    }
    // A named or typed pattern passes the same term on to its inner pattern; the others need one
    // part for each child.
    if (pattern->kind() == Kind::Named || pattern->kind() == Kind::Typed) {
      goals.push_back({&pattern->inner(), term});
    } else if (const Children children = store.children(term); children.size() == pattern->parts().size()) {
      open_parts(goals, pattern->parts(), children);
    } else {
      return false;
    }
  }
  return true;
}

}  // namespace

bool match_pattern(const TermStore& store, TermId term, const TermPattern& pattern, BindingMap& bindings) {
  std::vector<Goal> goals{{&pattern, term}};
  return meet_all(store, goals, bindings);
}

bool zip_match(const TermStore& store, Children terms, std::span<const TermPattern> patterns, BindingMap& bindings) {
  // Has to come before open_parts, which indexes terms by the number of patterns.
  if (terms.size() != patterns.size()) return false;
  std::vector<Goal> goals;
  // All positions share one list and one map, so a name used at two positions has to meet equal
  // terms.
  open_parts(goals, patterns, terms);
  return meet_all(store, goals, bindings);
}

bool same_pattern(const TermStore& store, const TermPattern& left, const TermPattern& right) {
  using Kind = TermPattern::Kind;
  // Both directions are needed to pair the names one to one. For f[x_, y_] and f[z_, z_], to_right
  // accepts x to z and y to z, but to_left finds z already paired with the other name.
  std::unordered_map<SymbolId, SymbolId> to_right, to_left;
  std::vector<std::pair<const TermPattern*, const TermPattern*>> pending{{&left, &right}};
  while (!pending.empty()) {
    const auto [a, b] = pending.back();
    pending.pop_back();
    // Equal counts let the loop below index both lists together.
    if (a->kind() != b->kind() || a->parts().size() != b->parts().size()) return false;
    switch (a->kind()) {
      case Kind::Named:
        // try_emplace leaves an existing entry alone and returns it, so one call both records a
        // new pair and checks an old one.
        if (to_right.try_emplace(a->name(), b->name()).first->second != b->name()) return false;
        if (to_left.try_emplace(b->name(), a->name()).first->second != a->name()) return false;
        break;
      case Kind::Literal:
        if (!store.structural_eq(a->term(), b->term())) return false;
        break;
      case Kind::Application:
      case Kind::Typed:
        if (a->constraint() != b->constraint()) return false;
        break;
      case Kind::Blank:
      case Kind::Collection:
      case Kind::ApplicationAnyHead:
        break;
    }
    for (size_t index = 0; index < a->parts().size(); ++index)
      pending.emplace_back(&a->parts()[index], &b->parts()[index]);
  }
  return true;
}

// Works from the parts upwards, and all names are replaced at once: with x to y and y to x, f[x,
// y] becomes f[y, x]. Binding forms get no special treatment here, so declared names are replaced
// too.
TermId substitute(TermStore& store, TermId term, const BindingMap& bindings) {
  if (bindings.empty()) return term;
  std::unordered_map<TermId, TermId> done;
  // True for childless symbols as well. Such terms never enter the work list or the map of
  // results, and result answers for them directly.
  const auto has_no_names = [&](TermId part) { return store.is_literal(part) || store.children(part).empty(); };
  const auto result = [&](TermId part) {
    // Symbols come before the test for leaves, which would hand a childless one back unchanged.
    if (const auto symbol = store.symbol(part)) {
      const TermId* value = bindings.find(*symbol);
      return value ? *value : part;
    }
    // The entry has to exist by now: a term is rebuilt after its children, and at() would throw
    // otherwise.
    return has_no_names(part) ? part : done.at(part);
  };

  struct Step {
    TermId term;
    bool parts_done = false;
  };
  std::vector<Step> pending{{term}};
  std::vector<TermId> parts;
  while (!pending.empty()) {
    const auto [next, parts_done] = pending.back();
    pending.pop_back();
    // A shared part can be on the list several times before its first result is there; the later
    // ones are dropped here.
    if (has_no_names(next) || done.contains(next)) continue;
    const Children children = store.children(next);
    if (!parts_done) {
      // Goes under its children, so the second visit finds their results ready.
      pending.push_back({next, true});
      for (TermId child : std::views::reverse(children))
        if (!has_no_names(child)) pending.push_back({child});
      continue;
    }
    parts.clear();
    for (TermId child : children) parts.push_back(result(child));
    // When nothing changed the old id stays, which keeps sharing and adds no term to the store.
    done.emplace(next, std::ranges::equal(parts, children) ? next : store.push_like(next, parts));
  }
  // Also covers a bare symbol, for which the loop did nothing.
  return result(term);
}

// The names are a view of children in the store, not a copy. An application with other than two
// children is no binding form, whatever its head.
std::optional<BindingForm> binding_form(const TermStore& store, TermId term) {
  const auto head = store.head(term);
  const Children children = store.children(term);
  if (!head || children.size() != 2) return std::nullopt;
  if (head->is(morvex_ir::SemanticOperator::Function)) {
    if (store.symbol(children[0])) return BindingForm{children.first(1), 1};
    // The collection may be empty or hold terms that aren't symbols; it is a binding form all the
    // same.
    if (store.is_kind(children[0], TermKind::Collection)) return BindingForm{store.children(children[0]), 1};
  } else if (head->is(morvex_ir::SemanticOperator::Sum) || head->is(morvex_ir::SemanticOperator::Product)) {
    if (!store.is_kind(children[1], TermKind::Collection)) return std::nullopt;
    const Children iterator = store.children(children[1]);
    // An iterator needs a symbol and at least one bound: {x, 5} binds x, while {x} and {3, 5} make
    // no binding form.
    if (iterator.size() >= 2 && store.symbol(iterator[0])) return BindingForm{iterator.first(1), 0};
  }
  return std::nullopt;
}

namespace {

// What stands beside the names in the declaration of a binding form: bounds and step, outside the scope.
Children bounds(const TermStore& store, TermId term, const BindingForm& form) {
  // The declaration is the child that isn't the body. For Sum[b, {x, 1, n}] it is {x, 1, n}, and
  // dropping the one name leaves 1 and n. A lone symbol, as in Function[x, b], has no children to
  // drop a name from, hence the test for empty below.
  const Children declaration = store.children(store.children(term)[1 - form.body]);
  return declaration.empty() ? declaration : Children(declaration.subspan(form.names.size()));
}

// A term that isn't a symbol yields no value, which equals no name.
bool binds(const TermStore& store, const BindingForm& form, SymbolId name) {
  return std::ranges::any_of(form.names, [&](TermId bound) { return store.symbol(bound) == name; });
}

}  // namespace

bool occurs_free(const TermStore& store, TermId term, SymbolId name) {
  // One visit is enough for a shared part: bodies where the name is bound are not opened, so
  // whatever gets onto the list stands where the name would be free.
  std::unordered_set<TermId> seen;
  std::vector<TermId> pending{term};
  const auto open = [&](Children parts) {
    for (TermId part : parts)
      if (!store.is_literal(part)) pending.push_back(part);
  };
  while (!pending.empty()) {
    const TermId next = pending.back();
    pending.pop_back();
    if (store.symbol(next) == name) return true;
    const Children children = store.children(next);
    if (children.empty() || !seen.insert(next).second) continue;
    // Charged after the test for seen terms, so a shared part counts once.
    charge_visit(store, children.size());
    const auto form = binding_form(store, next);
    // The bounds stay outside the binding. In Sum[x, {x, 1, x}] the body is skipped, but the upper
    // bound x is found and counts as free.
    open(form && binds(store, *form, name) ? bounds(store, next, *form) : children);
  }
  return false;
}

namespace {

// Each term with parts is visited twice, first to choose the scopes and queue the parts, then to
// rebuild it from their results. With y to x put into Function[x, f[x, y]], the inner scope maps x
// to a fresh name and y to x, so the bound x and the one put in stay apart.
class FreeSubstitution {
 public:
  FreeSubstitution(TermContext& context, const BindingMap& bindings)
      : context_(context), store_(context.terms), bindings_(bindings) {
    // The first scope holds the full map and has to stay at index 0, where run starts and reads
    // its answer.
    scopes_.push_back(std::make_unique<Scope>(bindings));
  }

  TermId run(TermId term) {
    pending_.push_back({term, scopes_[0].get()});
    while (!pending_.empty()) {
      const Step step = pending_.back();
      pending_.pop_back();
      // Looks in the results of this scope alone, since the same term may become something else
      // under another map.
      if (is_closed(step.term) || step.scope->done.contains(step.term)) continue;
      const auto form = binding_form(store_, step.term);
      if (!step.inner) {
        charge_visit(store_, store_.children(step.term).size());
        // A term that binds nothing gets its own scope as inner. It has to be non-null, because
        // that is how the second visit is recognised.
        Scope* inner = form ? inner_scope(*step.scope, store_.children(step.term)[form->body], *form) : step.scope;
        pending_.push_back({step.term, step.scope, inner});
        if (form) {
          // Bounds are rewritten under the outer map and the body under the inner one. In Sum[x,
          // {x, 1, x}] with x to 5, just the upper bound becomes 5.
          open(bounds(store_, step.term, *form), *step.scope);
          open({store_.children(step.term)[form->body]}, *inner);
        } else {
          open(store_.children(step.term), *step.scope);
        }
      } else {
        step.scope->done.emplace(step.term, form ? rebuild_form(step, *form) : rebuild(step.term, *step.scope));
      }
    }
    return result(term, *scopes_[0]);
  }

 private:
  // The map must not change once results are stored, because they hold for that map alone.
  struct Scope {
    explicit Scope(BindingMap bindings) : map(std::move(bindings)) {}
    BindingMap map;
    std::unordered_map<TermId, TermId> done;
  };
  struct Step {
    TermId term;
    Scope* scope;
    Scope* inner = nullptr;  // that of the body; set once the parts are on their way
  };

  bool is_closed(TermId term) const { return store_.is_literal(term) || store_.children(term).empty(); }

  void open(Children parts, Scope& scope) {
    for (TermId part : std::views::reverse(parts))
      if (!is_closed(part)) pending_.push_back({part, &scope});
  }

  // As in substitute, the symbol comes first because is_closed is true for a childless one, and
  // at() relies on the parts being finished.
  TermId result(TermId term, const Scope& scope) const {
    if (const auto symbol = store_.symbol(term)) {
      const TermId* value = scope.map.find(*symbol);
      return value ? *value : term;
    }
    return is_closed(term) ? term : scope.done.at(term);
  }

  TermId rebuild(TermId term, const Scope& scope) {
    const Children children = store_.children(term);
    std::vector<TermId> parts;
    parts.reserve(children.size());
    for (TermId child : children) parts.push_back(result(child, scope));
    return std::ranges::equal(parts, children) ? term : store_.push_like(term, parts);
  }

  TermId rebuild_form(const Step& step, const BindingForm& form) {
    const Children children = store_.children(step.term);
    // In the scope of the body a bound name is gone from the map, unless it was renamed.
    TermId declaration = children[1 - form.body];
    // The form Function[x, body], where the declaration is the name itself. The inner scope gives
    // its fresh name, or the same symbol if it wasn't renamed.
    if (store_.symbol(declaration)) {
      declaration = result(declaration, *step.inner);
    } else {
      std::vector<TermId> parts;
      // Names follow the inner scope so that they agree with the body. Terms among them that
      // aren't symbols are copied as they are.
      for (TermId name : form.names) parts.push_back(store_.symbol(name) ? result(name, *step.inner) : name);
      for (TermId bound : bounds(store_, step.term, form)) parts.push_back(result(bound, *step.scope));
      if (!std::ranges::equal(parts, store_.children(declaration))) declaration = store_.push_like(declaration, parts);
    }
    const TermId body = result(children[form.body], *step.inner);
    // Puts the two children back in their old order: the body is first in Sum and Product and
    // second in Function.
    const TermId made[] = {form.body == 0 ? body : declaration, form.body == 0 ? declaration : body};
    return std::ranges::equal(made, children) ? step.term : store_.push_like(step.term, made);
  }

  Scope* inner_scope(Scope& outer, TermId body, const BindingForm& form) {
    BindingMap map = outer.map;
    // Names bound here hide the outer replacements, so they leave the map before anything is
    // tested for a clash.
    for (TermId name : form.names)
      if (const auto symbol = store_.symbol(name)) map.erase(*symbol);
    // A snapshot taken before fresh names go in, so the test for the second name doesn't see the
    // renaming of the first as a term put in.
    const BindingMap put_in = map;
    for (TermId name : form.names)
      if (const auto symbol = store_.symbol(name); symbol && would_be_caught(*symbol, body, put_in))
        map.insert(*symbol, fresh(*symbol));
    // With an unchanged map the outer scope serves the body too, and its stored results are used
    // again.
    if (map == outer.map) return &outer;
    for (const auto& scope : scopes_)
      if (scope->map == map) return scope.get();
    // Scopes are held by pointer because steps on the list keep their addresses while this vector
    // grows.
    return scopes_.emplace_back(std::make_unique<Scope>(std::move(map))).get();
  }

  // Whether a term that goes into the body mentions the name, which would then mean something else.
  bool would_be_caught(SymbolId name, TermId body, const BindingMap& put_in) {
    // Spares the walks below for most names a term put in doesn't mention. The set includes names
    // bound inside those terms, so a hit decides nothing yet.
    if (!mentioned().contains(name)) return false;
    return std::ranges::any_of(put_in, [&](const BindingMap::Entry& entry) {
      // Both halves matter: a term that mentions the name does no harm if the symbol it replaces
      // isn't free in this body, and then no renaming is needed.
      return occurs_free(store_, entry.second, name) && occurs_free(store_, body, entry.first);
    });
  }

  // Every symbol in the terms put in.
  const std::unordered_set<SymbolId>& mentioned() {
    // Collected on first use and then kept, since bindings_ stays the same through the run.
    if (mentioned_) return *mentioned_;
    mentioned_.emplace();
    std::unordered_set<TermId> seen;
    std::vector<TermId> pending;
    for (const auto& [name, value] : bindings_) pending.push_back(value);
    while (!pending.empty()) {
      const TermId next = pending.back();
      pending.pop_back();
      if (store_.is_literal(next) || !seen.insert(next).second) continue;
      charge_visit(store_, store_.children(next).size());
      if (const auto symbol = store_.symbol(next)) mentioned_->insert(*symbol);
      for (TermId child : store_.children(next)) pending.push_back(child);
    }
    return *mentioned_;
  }

  // One fresh name for each bound name is enough: an inner form of the same name hides the outer one as before.
  TermId fresh(SymbolId name) {
    // Using the same fresh term again also keeps inner maps equal, which lets inner_scope find an
    // existing scope.
    const auto [entry, is_new] = renamed_.try_emplace(name);
    if (is_new) entry->second = store_.push(context_.fresh_symbol(store_.symbols.name(name)));
    return entry->second;
  }

  TermContext& context_;
  TermStore& store_;
  // A reference to the caller's map, which has to live until run is done.
  const BindingMap& bindings_;
  std::vector<std::unique_ptr<Scope>> scopes_;
  std::vector<Step> pending_;
  std::optional<std::unordered_set<SymbolId>> mentioned_;
  std::unordered_map<SymbolId, TermId> renamed_;
};

}  // namespace

TermId substitute_free(TermContext& context, TermId term, const BindingMap& bindings) {
  // With nothing to replace, no scope is set up and the term keeps its id.
  if (bindings.empty()) return term;
  return FreeSubstitution(context, bindings).run(term);
}

}  // namespace morvex_rewriter
