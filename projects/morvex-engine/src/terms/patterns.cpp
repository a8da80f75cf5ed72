/*
 * Walks terms to turn them into patterns, compare them and replace parts of them. Rebuilding goes
 * through one bottom-up walk with an explicit stack, which remembers results by term id, so a
 * shared part is worked out once. Sameness rests on a table in the session that holds the sorted
 * form of a term by its id; the comparisons fill it as they go. Replacement hands embedded
 * requests to a helper that calls back into it, and evaluation hides the left sides of pending
 * rules first and may run twice.
 */
#include "morvex-engine/src/terms/patterns.hpp"

#include <algorithm>
#include <iterator>
#include <new>
#include <ranges>
#include <unordered_map>
#include <unordered_set>

#include "base/src/stack_guard.hpp"
#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-engine/src/terms/names.hpp"
#include "morvex-engine/src/terms/search.hpp"
#include "morvex-ir/src/budget.hpp"

namespace morvex_engine {

using morvex_rewriter::BindingMap;
using morvex_rewriter::TermPattern;

namespace {

// What each compound below `term` becomes, parts before wholes and every shared part once. `known` may answer for a
// term at once, and its parts are not looked at then.
template <class T, class Known, class Make>
T rebuild(const TermStore& terms, TermId term, Known known, Make make) {
  // A compound stays on the stack until its parts are in `done`. It is then met a second time and
  // made, and popped when it is met once more. For f(g(x), x) the order of making is x, g(x), f.
  std::unordered_map<TermId, T> done;
  std::vector<TermId> pending{term};
  std::vector<T> parts;
  while (!pending.empty()) {
    const TermId next = pending.back();
    if (done.contains(next)) {
      pending.pop_back();
      continue;
    }
    // The answer goes into `done` without a pop; the next turn finds it there and pops it. That
    // turn also clears a part that was pushed twice, as in f(x, x).
    if (auto answer = known(next)) {
      done.emplace(next, *std::move(answer));
      continue;
    }
    const Children children = terms.children(next);
    const size_t open = pending.size();
    // Reversed, so that the first operand ends on top of the stack and is finished first.
    for (TermId child : std::views::reverse(children))
      if (!done.contains(child)) pending.push_back(child);
    // Something was pushed, so the parts aren't all known yet. Going on here would make `done.at`
    // throw below.
    if (pending.size() != open) continue;
    charge_visit(terms, children.size());
    parts.clear();
    // The parts are copied out before `make` runs, so that it can add terms without reading the
    // operands through the span taken above.
    for (TermId child : children) parts.push_back(done.at(child));
    done.emplace(next, make(next, parts));
  }
  return done.at(term);
}

}  // namespace

TermPattern structural_pattern_from_term(const Session& session, TermId term) {
  const TermStore& terms = session.terms;
  const auto atom = [&](TermId next) -> std::optional<TermPattern> {
    // An id that the store doesn't contain is treated like an atom: it becomes a literal, and its
    // node isn't asked for.
    if (terms.contains(next) && !terms.node(next).is_atom()) return std::nullopt;
    return TermPattern::literal(next);
  };
  return rebuild<TermPattern>(terms, term, atom, [&](TermId next, const std::vector<TermPattern>& parts) {
    const auto head = terms.head(next);
    return head ? TermPattern::application(*head, parts) : TermPattern::collection(parts);
  });
}

// `transform` takes a function that returns a plain term, so an error can't pass through it. The
// first one is kept aside, the terms after it are handed back unevaluated, and the half-made
// pattern is dropped for the error at the end.
Result<TermPattern> with_values(Session& session, const TermPattern& pattern) {
  std::optional<Diagnostic> failure;
  const auto value = [&](TermId term) {
    if (failure) return term;
    Result<TermId> found = re_eval_term(session, term);
    if (!found) failure = std::move(found).error();
    return found.value_or(term);
  };
  auto evaluated = morvex_rewriter::transform(pattern, value, [](SymbolId name) { return name; });
  if (failure) return *std::move(failure);
  return evaluated;
}

// What the structural pattern of `pattern` would say, with each pair of shared parts compared once.
bool pattern_matches(const Session& session, TermId term, TermId pattern) {
  // The two sides are walked in step as pairs. One pair that differs settles the answer, so the
  // order in which pairs leave the stack doesn't matter.
  const TermStore& terms = session.terms;
  std::vector<std::pair<TermId, TermId>> pending{{term, pattern}};
  std::unordered_set<uint64_t> seen;
  while (!pending.empty()) {
    const auto [left, right] = pending.back();
    pending.pop_back();
    if (left == right) continue;
    const Children parts = terms.children(left), wanted = terms.children(right);
    // The pattern side decides when to stop descending. For an atom, or an id outside the store,
    // the whole left term is compared with it.
    if (!terms.contains(right) || terms.node(right).is_atom()) {
      if (!terms.structural_eq(left, right)) return false;
      continue;
    }
    if (!terms.contains(left) || terms.node(left).kind() != terms.node(right).kind()) return false;
    if (terms.head(left) != terms.head(right) || parts.size() != wanted.size()) return false;
    // The key packs both ids into 64 bits, the left one in the upper half. In f(g(x), g(x))
    // against f(g(y), g(y)) the pair of g's is opened once. Without this, nested sharing would
    // double the work at each level.
    if (!seen.insert(uint64_t{left.value} << 32 | right.value).second) continue;
    for (size_t at = 0; at < parts.size(); ++at) pending.emplace_back(parts[at], wanted[at]);
  }
  return true;
}

std::optional<BindingMap> match_call(const Session& session, ExtensionOperatorId function, const TermPattern& rule,
                                     Terms arguments) {
  // A rule whose head is itself open fits a call of whatever function; otherwise the head has to
  // be this very function. The number of parts must agree too, as the operands are matched place
  // by place.
  const bool fits = rule.kind() == TermPattern::Kind::ApplicationAnyHead ||
                    (rule.kind() == TermPattern::Kind::Application && rule.head() == ApplicationHead(function));
  BindingMap bindings;
  if (!fits || rule.parts().size() != arguments.size()) return std::nullopt;
  if (!zip_match(session.terms, arguments, rule.parts(), bindings)) return std::nullopt;
  return bindings;
}

// ---- Sameness

namespace {

// Marks a free entry in the table of sorted forms. The entries are raw term ids, so no term may
// have this value as its id.
constexpr uint32_t not_sorted_yet = UINT32_MAX;

// Of a term whose operands have their sorted forms.
TermId sort_operands(Session& session, TermId term, std::vector<TermId>& sorted) {
  // The exponent of x^a x^b x^c is a sum in a sum. Only short ones are opened: a small term can hold one many times.
  constexpr size_t max_opened = 64;
  // The forms of the operands are read straight from the table, so the caller must have filled
  // those entries. With a < b < c as ids, c + (b + a) has the operand form a + b; opening it gives
  // c, a, b, and sorting a, b, c. Repeated operands stay, since x + x isn't x.
  const TermStore& terms = session.terms;
  const bool commutes = is_sum_or_product(terms, term);
  sorted.clear();
  for (TermId operand : terms.children(term)) {
    const TermId form(session.sorted_forms[operand.value]);
    const Terms inner = terms.children(form);
    if (commutes && terms.head(form) == terms.head(term) && inner.size() <= max_opened) {
      sorted.insert(sorted.end(), inner.begin(), inner.end());
    } else {
      sorted.push_back(form);
    }
  }
  if (commutes) std::ranges::sort(sorted);
  // A term that is in order already keeps its id, and no new one is pushed. It is also charged
  // half as much.
  const bool is_unchanged = std::ranges::equal(sorted, terms.children(term));
  spend(session, is_unchanged ? sorted.size() / 2 : sorted.size());
  return is_unchanged ? term : session.terms.push_like(term, sorted);
}

}  // namespace

TermId sorted_form(Session& session, TermId term) {
  const TermStore& terms = session.terms;
  std::vector<uint32_t>& forms = session.sorted_forms;
  // Where factors may be matrices, A B and B A differ, so nothing may be reordered. An id outside
  // the store has no entry to look up either.
  if (session.matrix_surface_mode || !terms.contains(term)) return term;
  if (term.value < forms.size() && forms[term.value] != not_sorted_yet) return TermId(forms[term.value]);
  // Entries made earlier are kept; terms added since then start as unsorted. From here on the id
  // of each stored term is a valid index into the table.
  forms.resize(terms.size(), not_sorted_yet);
  const auto is_open = [&](TermId part) { return forms[part.value] == not_sorted_yet; };
  const auto is_there = [&](TermId part) { return terms.contains(part); };
  std::vector<TermId> pending{term}, sorted;
  while (!pending.empty()) {
    const TermId next = pending.back();
    if (is_open(next)) {
      const Terms operands = terms.children(next);
      // `all_of` has to come before the operands are tested with `is_open`, which indexes the
      // table without a bounds check. A term with an operand from outside the store is therefore
      // its own form, as are literals and Hold.
      const bool stays = terms.is_literal(next) || is_hold(terms, next) || !std::ranges::all_of(operands, is_there);
      const size_t open = pending.size();
      if (!stays) std::ranges::copy_if(operands, std::back_inserter(pending), is_open);
      // The operands come first. This term stays below them on the stack and is sorted when it is
      // on top again.
      if (pending.size() != open) continue;
      forms[next.value] = stays ? next.value : sort_operands(session, next, sorted).value;
    }
    pending.pop_back();
  }
  return TermId(forms[term.value]);
}

// Head and operand count are compared before sorting, so a pair that differs there costs no walk.
// For a + b and b + a both agree, and the sorted forms then turn out equal.
bool is_same(Session& session, TermId left, TermId right) {
  const TermStore& terms = session.terms;
  if (left == right) return true;
  if (terms.head(left) != terms.head(right) || terms.children(left).size() != terms.children(right).size())
    return false;
  return terms.structural_eq(sorted_form(session, left), sorted_form(session, right));
}

std::vector<int64_t> places_of_same(Session& session, Terms items, TermId term) {
  // In that mode `sorted_form` returns terms without entering them in the table, which the loop
  // below relies on.
  assert(!session.matrix_surface_mode);
  const TermId wanted = sorted_form(session, term);
  std::vector<int64_t> places;
  // This is the inner loop of searches, so it reads the table itself.
  std::span<const uint32_t> forms = session.sorted_forms;
  for (size_t at = 0; at < items.size(); ++at) {
    // An id beyond the end of the table belongs to a term that was added after the last resize,
    // and counts as unsorted.
    const uint32_t known = items[at].value < forms.size() ? forms[items[at].value] : not_sorted_yet;
    // A form that is known and different rules the item out without a call. An item that is
    // unsorted, or whose form is the wanted one, goes on to the full test. For the items a, b, a
    // and the term a the result is 1, 3.
    if (known != wanted.value && known != not_sorted_yet) [[likely]]
      continue;
    if (sorted_form(session, items[at]) == wanted) places.push_back(static_cast<int64_t>(at + 1));
    // `sorted_form` may have resized the table, which can move its storage and leave the old span
    // dangling.
    forms = session.sorted_forms;
  }
  return places;
}

bool may_be_same(Session& session, TermId left, TermId right) {
  const TermStore& terms = session.terms;
  if (left == right) return true;
  // With nothing unknown on either side no later value can change the answer, so plain equality
  // decides.
  if (!has_unknown_part(session, left) && !has_unknown_part(session, right)) return terms.structural_eq(left, right);
  if (is_unknown_list(session, left) || is_unknown_list(session, right)) return true;
  const Terms lefts = terms.children(left), rights = terms.children(right);
  if (terms.head(left) != terms.head(right) || lefts.size() != rights.size() || is_hold(terms, left)) return false;
  // When the stack or the budget runs short the answer is true, the cautious one: the terms may be
  // the same as long as nothing has shown that they differ.
  if (StackGuard::low() || !spend(session, lefts.size())) return true;
  // Each pair of operands must be possible by itself. Atoms that get this far have no operands to
  // compare, which counts as true.
  return std::ranges::equal(lefts, rights, [&](TermId x, TermId y) { return may_be_same(session, x, y); });
}

// ---- Searching and replacing

Result<bool> search_parts(Session& session, TermId term, const std::function<bool(TermId)>& is_wanted,
                          const std::function<bool(TermId)>& is_closed) {
  // `any_part` also returns true when its own meter runs out, which would look like a find. So it
  // gets no meter here: the predicate pays, stops the walk by answering true, and leaves the
  // reason in this flag. For f(x, y) that is 3 steps for the call and 1 for each operand.
  bool is_paid = true;
  const auto pay_and_look = [&](TermId part) {
    is_paid = spend(session, 1 + session.terms.children(part).size());
    return !is_paid || is_wanted(part);
  };
  const bool found = any_part(session.terms, term, pay_and_look, {}, is_closed);
  // Has to be asked before `found` is used, because `found` is true after an unpaid step as well.
  if (!is_paid) return budget_exceeded();
  return found;
}

std::optional<std::string_view> head_name(const Session& session, TermId term) {
  if (is_list(session, term)) return "List";
  const auto head = session.terms.head(term);
  // An embedded request is an application in the store, but gets no name here.
  if (!head || session.embedded_request(term)) return std::nullopt;
  // Where the label isn't the name that is typed.
  constexpr std::pair<SemanticOperator, std::string_view> names[] = {
      {SemanticOperator::Add, "Plus"},     {SemanticOperator::Multiply, "Times"},
      {SemanticOperator::Negate, "Minus"}, {SemanticOperator::RuleDeferred, "RuleDelayed"},
      {SemanticOperator::RealPart, "Re"},  {SemanticOperator::ImaginaryPart, "Im"}};
  for (const auto& [operation, name] : names) {
    if (head->is(operation)) return name;
  }
  return application_display_name(session, term);
}

TermId head_term(Session& session, TermId compound) {
  // The head as a function is the same application without its operands.
  if (session.matrix_surface_mode && session.terms.head(compound)) return session.terms.push_like(compound, {});
  // The result of `head_name` is used unchecked, so the caller must not pass an atom or, outside
  // the matrix-surface mode, an embedded request.
  return push_symbol_name(session, *head_name(session, compound));
}

namespace {

// What is looked for may stand in an embedded request, too. A name has its place among the arguments there; for
// anything else the call is read as typed, and stays so when something was replaced.
TermId replace_in_request(Session& session, TermId application, std::span<const Replacement> rules) {
  // This function and `replace_literals` call each other, so requests nested in requests use up
  // the stack. A plain TermId leaves no room for an error, hence the exception.
  if (StackGuard::low()) throw std::bad_alloc();
  std::vector<Replacement> others;
  std::ranges::copy_if(rules, std::back_inserter(others),
                       [&](const Replacement& one) { return !session.terms.symbol(one.literal); });
  if (!others.empty()) {
    const TermId written = session.as_written(application);
    // A first pass with the rules for things other than names shows whether the written form is
    // needed. Unchanged terms keep their ids, so comparing ids is enough. Only then are all the
    // rules applied to it, in their given order.
    if (replace_literals(session, written, others) != written) return replace_literals(session, written, rules);
  }
  std::vector<TermId> places;
  // The first operand of the request holds its arguments as a list. They are replaced one by one
  // and put back under the same head.
  for (TermId place : session.terms.children(session.terms.children(application)[0])) {
    places.push_back(replace_literals(session, place, rules));
  }
  return session.terms.push_like(application, {push_list(session, places)});
}

}  // namespace

std::vector<Replacement> replacements_in(const Session& session, TermId rules) {
  const TermStore& terms = session.terms;
  std::vector<Replacement> replacements;
  // A single rule is read as a list of one, through a span over the parameter itself. The order of
  // the rules is kept: from {x -> 1, x -> 2} both are collected, and the first one wins later.
  for (TermId rule : is_list(session, rules) ? terms.children(rules) : Terms(std::span(&rules, 1))) {
    const Terms sides = terms.children(rule);
    const bool is_rule = terms.is_application(rule, SemanticOperator::Rule) ||
                         terms.is_application(rule, SemanticOperator::RuleDeferred);
    if (is_rule && sides.size() == 2) replacements.push_back({sides[0], sides[1]});
  }
  return replacements;
}

void hide_left_sides(Session& session, TermId value, HiddenNames& hidden) {
  if (session.matrix_surface_mode || !has_unknown_part(session, value)) return;
  // Used for its effect: it returns false throughout, so that the search goes on through the whole
  // value instead of stopping at the first replacement.
  const auto hide = [&](TermId part) {
    const Terms operands = session.terms.children(part);
    if (!session.terms.is_application(part, SemanticOperator::ReplaceAll) || operands.size() != 2) return false;
    for (const Replacement& rule : replacements_in(session, operands[1])) {
      for (SymbolId name : names_in(session, rule.literal)) hidden.add(name);
    }
    return false;
  };
  any_part(session.terms, value, hide, session.meter());
}

Result<TermId> evaluate_value(Session& session, TermId value) {
  HiddenNames left_sides(session);
  hide_left_sides(session, value, left_sides);
  const TermId result = TRY(re_eval_term(session, value));
  const auto is_open = [&](TermId part) { return session.terms.is_application(part, SemanticOperator::ReplaceAll); };
  // While a replacement is left, the result goes out with its names unevaluated. `any_part`
  // answers true on an empty budget as well, so no second evaluation is started then.
  if (!left_sides.hides_any() || any_part(session.terms, result, is_open, session.meter())) return result;
  // The names have to be released before the second evaluation, or it would leave them as they are
  // again. If the first one leaves x + 4 and x is 0, this one can put in the 0.
  left_sides.release();
  return re_eval_term(session, result);
}

TermId replace_literals(Session& session, TermId term, std::span<const Replacement> rules) {
  TermStore& terms = session.terms;
  const auto known = [&](TermId next) -> std::optional<TermId> {
    if (!spend(session, rules.size())) return next;  // the run ends anyway
    const auto rule =
        std::ranges::find_if(rules, [&](const Replacement& one) { return terms.structural_eq(next, one.literal); });
    // An answer here ends the walk below this term, so neither its parts nor what was put in are
    // searched. With x -> y and y -> x, f(x, y) becomes f(y, x).
    if (rule != rules.end()) return rule->by;
    // Asked before the operands are looked at, since those of a request aren't laid out like the
    // operands of the call it stands for.
    if (session.embedded_request(next)) return replace_in_request(session, next, rules);
    return terms.children(next).empty() ? std::optional(next) : std::nullopt;
  };
  return rebuild<TermId>(terms, term, known, [&](TermId next, const std::vector<TermId>& parts) {
    // Handing back the old id keeps untouched terms identical, which `replace_in_request` relies
    // on to see whether anything was replaced.
    if (std::ranges::equal(parts, terms.children(next))) return next;
    return terms.head(next) ? terms.push_like(next, parts) : push_list(session, parts);
  });
}

TermId replace_literal(Session& session, TermId term, TermId literal, TermId by) {
  const Replacement rule{literal, by};
  return replace_literals(session, term, {&rule, 1});
}

TermId substitute_binds(Session& session, TermId term, const BindingMap& bindings) {
  return morvex_rewriter::substitute_free(session, term, bindings);
}

TermId substitute_symbol(Session& session, TermId term, SymbolId symbol, TermId replacement) {
  return morvex_rewriter::substitute_free(session, term, {{symbol, replacement}});
}

}  // namespace morvex_engine
