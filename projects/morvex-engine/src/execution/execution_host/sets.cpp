// Searching, sorting and comparing lists. Equal terms share the id of their sorted form, so sets are sets of ids. An
// opaque term may be equal to any other, so where one is compared the operation stays.
#include "morvex-engine/src/domains/linear_algebra/ops/sets.hpp"

#include <algorithm>
#include <cmath>
#include <unordered_set>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/execution/execution_host/dispatch_lists.hpp"
#include "morvex-engine/src/execution/execution_host/matrix_paths.hpp"
#include "morvex-engine/src/execution/execution_host/term_paths.hpp"
#include "morvex-engine/src/prices.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/terms/apply.hpp"
#include "morvex-engine/src/terms/compare.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-engine/src/terms/patterns.hpp"
#include "morvex-engine/src/terms/positions.hpp"

namespace morvex_engine {

using morvex_numeric::Integer;

// ---- Searching

namespace {

// Whether the part may stand in another order than its own.
bool may_be_reordered(const Session& session, TermId part) {
  // A literal or a term without children has only one order, so comparing ids is enough for it. In
  // the matrix-surface mode that holds for every part.
  return !session.matrix_surface_mode && !session.terms.is_literal(part) && !session.terms.children(part).empty();
}

// Where the term stands among the items of the container, from 1.
std::vector<int64_t> places_of(Session& session, TermId container, TermId term) {
  const Terms items = session.terms.children(container);
  // Within Hold the order counts as written, so there, as for parts with only one order, the ids
  // themselves are compared.
  if (may_be_reordered(session, term) && !is_hold(session.terms, container))
    return places_of_same(session, items, term);
  std::vector<int64_t> places;
  for (size_t i = 0; i < items.size(); ++i) {
    if (items[i] == term) places.push_back(static_cast<int64_t>(i + 1));
  }
  return places;
}

// One list of places answers all of these operations. What isn't named here is answered as
// Position, where each place gets a list of its own: 1 and 3 become {{1}, {3}}.
Result<TermId> found(Session& session, SemanticOperator operation, const std::vector<int64_t>& places) {
  if (operation == SemanticOperator::MemberQ) return push_bool(session, !places.empty());
  if (operation == SemanticOperator::FreeQ) return push_bool(session, places.empty());
  if (operation == SemanticOperator::Count) return push_int(session, static_cast<int64_t>(places.size()));
  std::vector<TermId> positions;
  for (int64_t place : places) positions.push_back(TRY(new_list(session, {push_int(session, place)})));
  return new_list(session, positions);
}

// Whether the part is the term or stands anywhere in it; a name also as a head.
Result<bool> contains(Session& session, TermId term, TermId part) {
  // Set only if the part is a name; then x is also found where it is the head of a call, as in
  // x[1].
  const auto name = symbol_name(session, part);
  const bool may_differ = may_be_reordered(session, part);
  const auto is_alike = [&](TermId next) {
    return may_differ && sorted_form(session, next) == sorted_form(session, part);
  };
  // The first search looks everywhere, Hold included, for the part as it stands, and notes on the
  // way whether a reordered one came by. As that one may have been inside Hold, a second search
  // that skips Hold decides, and it is only run when there is something to find.
  bool has_alike = false;
  const auto is_part = [&](TermId next) {
    has_alike = has_alike || is_alike(next);
    return next == part || (name && head_name(session, next) == name);
  };
  if (TRY(search_parts(session, term, is_part))) return true;
  // In another order it only counts outside Hold.
  return has_alike ? search_parts(session, term, is_alike, [&](TermId next) { return is_hold(session.terms, next); })
                   : false;
}

// A name is in an opaque term or it isn't, but nobody knows which numbers are in its value.
Maybe<TermId> is_free(Session& session, TermId term, TermId part) {
  const TermStore& terms = session.terms;
  if (terms.node(term).is_atom() || has_pattern(session, part)) return std::nullopt;
  if (terms.is_literal(part) && has_unknown_part(session, term)) return std::nullopt;
  // Searched before the check below, because a part that is found is there, whatever its value may
  // be. Only that it is absent can be in doubt.
  if (TRY(contains(session, session.as_written(term), session.as_written(part)))) return push_bool(session, false);
  // Nor does anybody know which number to look for.
  if (!session.matrix_surface_mode && has_unknown_part(session, part) && !has_name(session, part)) return std::nullopt;
  return push_bool(session, true);
}

// Whether the part stands somewhere else in the list than as one of its items.
Result<bool> occurs_elsewhere(Session& session, TermId list, TermId part) {
  if (is_same(session, list, part) || symbol_name(session, part) == head_name(session, list)) return true;
  const Terms items = session.terms.children(list);
  // Atoms have nothing inside them, so the part can only be an item itself. This spares building
  // and searching a second list.
  const bool is_flat = std::ranges::all_of(items, [&](TermId item) { return session.terms.node(item).is_atom(); });
  if (is_flat) return false;
  std::vector<TermId> others;
  // The items equal to the part are taken out and the rest is searched. For x in {x, f[x]}, {f[x]}
  // is left and contains x, so the answer is true. Sorted forms are compared, so that an item in
  // another order is taken out as well.
  std::ranges::remove_copy(items, std::back_inserter(others), sorted_form(session, part),
                           [&](TermId item) { return sorted_form(session, item); });
  return contains(session, TRY(new_list(session, others)), part);
}

}  // namespace

Outcome apply_search(ExecutionHost& host, SemanticOperator operation, Args slots) {
  if (const auto places = TRY(matrix_1xn_integer_needle(host, slots[0], slots[1]))) {
    return answer(TRY(found(host.session(), operation, *places)));
  }
  return on_terms(host, operation, slots, [&](Session& session, Terms operands) -> Maybe<TermId> {
    const TermId term = operands[0], part = operands[1];
    // Goes its own way before the checks below: it looks at every depth, and can often answer
    // although the term has opaque parts.
    if (operation == SemanticOperator::FreeQ) return is_free(session, term, part);
    const auto items = container_items(session, term);
    // A pattern is opaque too.
    if (!items || has_unknown_part(session, term) || has_unknown_part(session, part)) return std::nullopt;
    if (!spend(session, items->size())) return budget_exceeded();
    if (operation == SemanticOperator::Position) {
      // The answer has a single index for each place, which can't tell of a match deeper down.
      // Such a question stays unevaluated, as does one about a term with a head.
      if (session.terms.head(term) || TRY(occurs_elsewhere(session, term, part))) return std::nullopt;
    }
    return TRY(found(session, operation, places_of(session, term, part)));
  });
}

Outcome apply_select(ExecutionHost& host, SemanticOperator operation, Args slots) {
  return on_terms(host, operation, slots, [](Session& session, Terms operands) -> Maybe<TermId> {
    const TermId test = function_by_name(session, held_function(session, operands[1]));
    // Only the bare function counts, without arguments. Any other test leaves the selection
    // unevaluated.
    const bool even =
        session.terms.is_application(test, SemanticOperator::EvenQ) && session.terms.children(test).empty();
    const auto values = even ? TRY(integer_items(session, operands[0])) : std::nullopt;
    if (!values) return std::nullopt;
    // The values only decide; what is kept are the ids of the items themselves, which stand in the
    // same order.
    const Terms items = session.terms.children(operands[0]);
    std::vector<TermId> selected;
    for (size_t i = 0; i < items.size(); ++i) {
      if ((*values)[i] % 2 == 0) selected.push_back(items[i]);
    }
    return TRY(new_list(session, selected));
  });
}

namespace {

// Subtracts as unsigned, because the signed difference can overflow. From the smallest to the
// largest int64_t it is 2^64 - 1, which just fits. Negative numbers wrap and come out right: from
// -2 to 3 it is 5.
uint64_t distance(int64_t a, int64_t b) {
  return a > b ? static_cast<uint64_t>(a) - static_cast<uint64_t>(b)
               : static_cast<uint64_t>(b) - static_cast<uint64_t>(a);
}

// The first pass finds the smallest distance, the second keeps all items at it, in the order of
// the list: nearest to 5 in {1, 4, 6} are 4 and 6. An empty list stays empty, and anything but
// integers leaves the call unevaluated.
Maybe<TermId> evaluate_nearest_terms(Session& session, Terms operands) {
  const auto wanted = exact_integer(session.terms, operands[1]);
  const auto values = wanted ? TRY(integer_items(session, operands[0])) : std::nullopt;
  if (!values) return std::nullopt;
  uint64_t smallest = UINT64_MAX;
  for (int64_t value : *values) smallest = std::min(smallest, distance(value, *wanted));
  const Terms items = session.terms.children(operands[0]);
  std::vector<TermId> nearest;
  for (size_t i = 0; i < items.size(); ++i) {
    if (distance((*values)[i], *wanted) == smallest) nearest.push_back(items[i]);
  }
  return TRY(new_list(session, nearest));
}

}  // namespace

Outcome apply_nearest(ExecutionHost& host, SemanticOperator operation, Args slots) {
  return on_terms(host, operation, slots, evaluate_nearest_terms);
}

// ---- Sorting and sets

namespace {

// The entries of a row of integers, of which there is at least one.
Maybe<std::vector<int64_t>> row_values(ExecutionHost& host, SlotValue slot) {
  const auto row = TRY(integer_row(host, slot));
  auto values = row && row->cols() != 0 ? linear_algebra::collect_integer_row(*row) : std::vector<int64_t>();
  return values && !values->empty() ? std::optional(*std::move(values)) : std::nullopt;
}

// Needs at least one value. Its callers get theirs from row_values, and neither sorting nor
// dropping duplicates empties them.
Outcome row_matrix(ExecutionHost& host, const std::vector<int64_t>& values) {
  return host.matrix_value(
      TRY(linear_algebra::generate({1, values.size()}, [&](uint64_t, uint64_t col) { return Integer(values[col]); })));
}

// Each term once, in order of first appearance.
std::vector<TermId> distinct(Session& session, Terms terms) {
  TermPositions positions;
  std::vector<TermId> kept;
  for (TermId term : terms) {
    const auto end = static_cast<uint32_t>(kept.size());
    // Each term offers the place it would get in kept, and gets back the one its equal already
    // has. In {a, b, a} the last a offers 2 and gets 0, so it is dropped. Sorted forms are
    // compared, but the term is kept as it was written.
    if (positions.insert(sorted_form(session, term), end) == end) kept.push_back(term);
  }
  return kept;
}

// What in_order can place: real numbers and names. NaN is ruled out because it is neither less
// than, equal to nor greater than any number, which would break the sorting; the imaginary unit is
// a symbol but is not sorted as a name.
bool has_order(const Session& session, TermId item) {
  const NumericValue* number = session.terms.number(item);
  if (!number) return session.terms.symbol(item) && !is_imaginary_unit(session, item);
  const double* machine = number->get_if<double>();
  return machine ? !std::isnan(*machine) : number->get_if<Integer>() || number->get_if<Rational>();
}

// As in a dictionary; where only capitals differ, the small letter first.
void sort_names(const Session& session, std::span<TermId> names) {
  // Changes only the letters A to Z. Taking an unsigned char keeps bytes above 127 from becoming
  // negative in the key.
  const auto small = [](unsigned char letter) {
    return letter >= 'A' && letter <= 'Z' ? letter + ('a' - 'A') : letter;
  };
  // The first eight letters as one number decide nearly every comparison.
  std::vector<std::pair<uint64_t, TermId>> keyed;
  keyed.reserve(names.size());
  for (TermId name : names) {
    // Every term given here must be a name, or there is nothing to dereference.
    const std::string_view text = *symbol_name(session, name);
    uint64_t key = 0;
    // The first letter ends up in the highest byte, so comparing keys compares letters from the
    // left. Shorter names are filled up with zeros, which puts ab before abc.
    for (size_t at = 0; at < sizeof key; ++at) key = key << 8 | (at < text.size() ? small(text[at]) : 0);
    keyed.emplace_back(key, name);
  }
  std::ranges::sort(keyed, [&](const auto& a, const auto& b) {
    if (a.first != b.first) return a.first < b.first;
    const std::string_view left = *symbol_name(session, a.second), right = *symbol_name(session, b.second);
    // Capitals have the smaller codes, so the greater text goes first: a before A. The same name
    // twice gives false, as the sort requires.
    if (std::ranges::equal(left, right, {}, small, small)) return left > right;
    return std::ranges::lexicographical_compare(left, right, {}, small, small);
  });
  std::ranges::transform(keyed, names.begin(), &std::pair<uint64_t, TermId>::second);
}

// Real numbers by value, then names. None when two numbers can't be compared.
std::optional<std::vector<TermId>> in_order(const Session& session, std::vector<TermId> items) {
  const auto number = [&](TermId item) { return session.terms.number(item); };
  // Numbers move to the front, and what is returned is the range of the names behind them. Its
  // beginning is therefore also the end of the numbers, which are sorted up to there.
  const auto names = std::ranges::stable_partition(items, number);
  sort_names(session, names);
  // A comparison can't break off the sort, so this remembers that one failed or that the budget is
  // gone. From then on all numbers count as equal, the sort runs out cheaply, and its order is
  // thrown away.
  bool is_sure = true;
  std::stable_sort(items.begin(), names.begin(), [&](TermId left, TermId right) {
    is_sure &= session.meter().spend(comparison_steps(*number(left), *number(right)));
    if (!is_sure) return false;
    const auto less = compare_numbers(SemanticOperator::Less, *number(left), *number(right));
    is_sure &= less.has_value();
    return less.value_or(false);
  });
  return is_sure ? std::optional(std::move(items)) : std::nullopt;
}

Maybe<TermId> evaluate_sort_terms(Session& session, Terms operands) {
  const auto items = TRY(list_items(session, operands[0]));
  // Gives an order only where the items are exact integers; other lists stay unevaluated.
  const auto sorted = items ? sort_exact_integer_ids(session.terms, {items->begin(), items->end()}) : std::nullopt;
  return sorted ? std::optional(TRY(new_list(session, *sorted))) : std::nullopt;
}

}  // namespace

Outcome apply_sort(ExecutionHost& host, SemanticOperator operation, Args slots) {
  if (auto values = TRY(row_values(host, slots[0]))) {
    std::ranges::sort(*values);
    return row_matrix(host, *values);
  }
  return on_terms(host, operation, slots, evaluate_sort_terms);
}

Outcome apply_delete_duplicates(ExecutionHost& host, SemanticOperator operation, Args slots) {
  if (auto values = TRY(row_values(host, slots[0]))) {
    std::unordered_set<int64_t> seen;
    // The insertion reports false for a value that was seen before, so the first of each stays in
    // its place: {3, 1, 3} becomes {3, 1}. The set is captured by reference, so copies of the
    // predicate share it.
    std::erase_if(*values, [&](int64_t value) { return !seen.insert(value).second; });
    return row_matrix(host, *values);
  }
  return on_terms(host, operation, slots, [](Session& session, Terms operands) -> Maybe<TermId> {
    const auto items = TRY(list_items(session, operands[0]));
    if (!items || has_unknown_part(session, operands[0])) return std::nullopt;
    return TRY(new_list(session, distinct(session, *items)));
  });
}

Outcome apply_union_intersection(ExecutionHost& host, SemanticOperator operation, Args slots) {
  if (auto outcome = TRY(host_matrix_union_intersection(host, operation, slots))) return *std::move(outcome);
  return on_terms(host, operation, slots, [&](Session& session, Terms lists) -> Maybe<TermId> {
    // Union gathers the items of all lists here. Intersection starts with those of the first list
    // and strikes out what a later one lacks. Duplicates stay until the end: {3, 1, 3} with {1, 3}
    // is still {3, 1, 3} here, then {3, 1}, and sorted {1, 3}.
    std::vector<TermId> kept;
    for (size_t i = 0; i < lists.size(); ++i) {
      const auto items = TRY(list_items(session, lists[i]));
      if (!items || has_unknown_part(session, lists[i])) return std::nullopt;
      const auto is_ordered = [&](TermId item) { return has_order(session, item); };
      // Checked for each list before its items are used, so that in_order gets nothing but numbers
      // and names.
      if (!session.matrix_surface_mode && !std::ranges::all_of(*items, is_ordered)) return std::nullopt;
      if (i == 0 || operation == SemanticOperator::Union) {
        kept.insert(kept.end(), items->begin(), items->end());
        continue;
      }
      TermPositions others;
      // Ids are compared as they are. Outside the matrix-surface mode only numbers and names come
      // this far, which have no parts to reorder.
      for (TermId item : *items) others.insert(item, 0);
      std::erase_if(kept, [&](TermId item) { return !others.find(item); });
    }
    kept = distinct(session, kept);
    // Held against the limit after the duplicates are gone, so what counts is the size of the
    // result and not that of the lists together.
    if (kept.size() > max_list_items) return std::nullopt;
    auto sorted = sort_exact_integer_ids(session.terms, kept);
    // Integers are sorted in either mode. Otherwise the matrix-surface mode keeps the order of
    // first appearance, while outside it {b, 2, a, 1} becomes {1, 2, a, b}. Without a sure order
    // the call stays unevaluated.
    if (!sorted) sorted = session.matrix_surface_mode ? kept : in_order(session, kept);
    return sorted ? std::optional(TRY(new_list(session, *sorted))) : std::nullopt;
  });
}

}  // namespace morvex_engine
