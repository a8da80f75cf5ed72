// Searching, sorting and comparing lists. Equal terms share their id, so sets are sets of ids. Only integers have an
// order.
#include "morvex-engine/src/domains/linear_algebra/ops/sets.hpp"

#include <algorithm>
#include <unordered_set>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/execution/execution_host/dispatch_lists.hpp"
#include "morvex-engine/src/execution/execution_host/matrix_paths.hpp"
#include "morvex-engine/src/execution/execution_host/term_paths.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-engine/src/terms/positions.hpp"

namespace morvex_engine {

using morvex_numeric::Integer;

// ---- Searching

namespace {

// Where the term stands among the items, from 1.
std::vector<int64_t> places_of(Terms items, TermId term) {
  std::vector<int64_t> places;
  for (size_t i = 0; i < items.size(); ++i) {
    if (items[i] == term) places.push_back(static_cast<int64_t>(i + 1));
  }
  return places;
}

Result<TermId> found(Session& session, SemanticOperator operation, const std::vector<int64_t>& places) {
  if (operation == SemanticOperator::MemberQ) return push_bool(session, !places.empty());
  if (operation == SemanticOperator::FreeQ) return push_bool(session, places.empty());
  if (operation == SemanticOperator::Count) return push_int(session, static_cast<int64_t>(places.size()));
  std::vector<TermId> positions;
  for (int64_t place : places) positions.push_back(TRY(new_list(session, {push_int(session, place)})));
  return new_list(session, positions);
}

// Whether the part stands anywhere in the term; a name also as the head of an application. Shared parts are looked at
// once.
Result<bool> contains(Session& session, TermId term, TermId part) {
  const auto name = symbol_name(session, part);
  std::unordered_set<TermId> seen{term};
  std::vector<TermId> pending{term};
  while (!pending.empty()) {
    const TermId next = pending.back();
    pending.pop_back();
    if (name && application_display_name(session, next) == name) return true;
    const Terms children = session.terms.children(next);
    if (!spend(session, children.size())) return budget_exceeded();
    for (TermId child : children) {
      if (child == part) return true;
      const bool has_parts = session.terms.head(child) || !session.terms.children(child).empty();
      if (has_parts && seen.insert(child).second) pending.push_back(child);
    }
  }
  return false;
}

}  // namespace

Outcome apply_search(ExecutionHost& host, SemanticOperator operation, Args slots) {
  if (const auto places = TRY(matrix_1xn_integer_needle(host, slots[0], slots[1]))) {
    return answer(TRY(found(host.session(), operation, *places)));
  }
  return on_terms(host, operation, slots, [&](Session& session, Terms operands) -> Maybe<TermId> {
    if (operation == SemanticOperator::FreeQ) {
      const TermId term = session.as_written(operands[0]);
      if (!container_items(session, term)) return std::nullopt;
      return push_bool(session, !TRY(contains(session, term, session.as_written(operands[1]))));
    }
    const auto items = container_items(session, operands[0]);
    if (!items) return std::nullopt;
    if (operation == SemanticOperator::Position && session.terms.head(operands[0])) return std::nullopt;
    if (!spend(session, items->size())) return budget_exceeded();
    return TRY(found(session, operation, places_of(*items, operands[1])));
  });
}

Outcome apply_select(ExecutionHost& host, SemanticOperator operation, Args slots) {
  return on_terms(host, operation, slots, [](Session& session, Terms operands) -> Maybe<TermId> {
    const bool even = session.terms.is_application(operands[1], SemanticOperator::EvenQ) &&
                      session.terms.children(operands[1]).empty();
    const auto values = even ? TRY(integer_items(session, operands[0])) : std::nullopt;
    if (!values) return std::nullopt;
    const Terms items = session.terms.children(operands[0]);
    std::vector<TermId> selected;
    for (size_t i = 0; i < items.size(); ++i) {
      if ((*values)[i] % 2 == 0) selected.push_back(items[i]);
    }
    return TRY(new_list(session, selected));
  });
}

namespace {

uint64_t distance(int64_t a, int64_t b) {
  return a > b ? static_cast<uint64_t>(a) - static_cast<uint64_t>(b)
               : static_cast<uint64_t>(b) - static_cast<uint64_t>(a);
}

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

Outcome row_matrix(ExecutionHost& host, const std::vector<int64_t>& values) {
  return host.matrix_value(
      TRY(linear_algebra::generate({1, values.size()}, [&](uint64_t, uint64_t col) { return Integer(values[col]); })));
}

// Each term once, in order of first appearance.
std::vector<TermId> distinct(Terms terms) {
  TermPositions positions;
  std::vector<TermId> kept;
  for (TermId term : terms) {
    const auto end = static_cast<uint32_t>(kept.size());
    if (positions.insert(term, end) == end) kept.push_back(term);
  }
  return kept;
}

Maybe<TermId> evaluate_sort_terms(Session& session, Terms operands) {
  const auto items = TRY(list_items(session, operands[0]));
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
    std::erase_if(*values, [&](int64_t value) { return !seen.insert(value).second; });
    return row_matrix(host, *values);
  }
  return on_terms(host, operation, slots, [](Session& session, Terms operands) -> Maybe<TermId> {
    const auto items = TRY(list_items(session, operands[0]));
    return items ? std::optional(TRY(new_list(session, distinct(*items)))) : std::nullopt;
  });
}

Outcome apply_union_intersection(ExecutionHost& host, SemanticOperator operation, Args slots) {
  if (auto outcome = TRY(host_matrix_union_intersection(host, operation, slots))) return *std::move(outcome);
  return on_terms(host, operation, slots, [&](Session& session, Terms lists) -> Maybe<TermId> {
    std::vector<TermId> kept;
    for (size_t i = 0; i < lists.size(); ++i) {
      const auto items = TRY(list_items(session, lists[i]));
      if (!items) return std::nullopt;
      if (i == 0 || operation == SemanticOperator::Union) {
        kept.insert(kept.end(), items->begin(), items->end());
        continue;
      }
      TermPositions others;
      for (TermId item : *items) others.insert(item, 0);
      std::erase_if(kept, [&](TermId item) { return !others.find(item); });
    }
    kept = distinct(kept);
    if (kept.size() > max_list_items) return std::nullopt;
    const auto sorted = sort_exact_integer_ids(session.terms, kept);
    return TRY(new_list(session, sorted ? *sorted : kept));
  });
}

}  // namespace morvex_engine
