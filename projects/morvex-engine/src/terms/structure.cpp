/*
 * Applies an operation of two operands through nested lists. A small recursive class pairs the
 * items and remembers finished lists by the ids of their operands, while two callbacks supplied by
 * the caller decide what happens to single items and to lists that don't fit. Arithmetic and the
 * logical operations differ in those callbacks alone. An empty result means that the operation
 * declines, and it passes up through all levels, as errors do.
 */
#include "morvex-engine/src/terms/structure.hpp"

#include <unordered_map>
#include <vector>

#include "base/src/stack_guard.hpp"
#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/arithmetic.hpp"
#include "morvex-engine/src/terms/array.hpp"
#include "morvex-engine/src/terms/containers.hpp"

namespace morvex_engine {

using morvex_ir::TermKind;

namespace {

// Remembers each pair of lists, since a small term can hold the same list many times.
class Threading {
 public:
  // The callbacks are held by reference, so they must outlive this object. It is made for one call
  // and dropped after it.
  Threading(Session& session, const Combine& items, const Combine& lengths)
      : session_(session), items_(items), lengths_(lengths) {}

  Maybe<TermId> combine(TermId left, TermId right) {
    const TermStore& terms = session_.terms;
    const bool left_list = terms.is_kind(left, TermKind::Collection);
    const bool right_list = terms.is_kind(right, TermKind::Collection);
    if (!left_list && !right_list) return items_(left, right);
    // At least one side is a list here. An opaque partner might turn out to be a list as well, so
    // it must not be spread over the items as a single term.
    if (is_unknown_list(session_, left) || is_unknown_list(session_, right)) return lengths_(left, right);

    const uint64_t pair = uint64_t{left.value} << 32 | right.value;
    // Only finished lists are entered, since a decline or an error ends the whole operation
    // anyway. A pair that comes up again costs neither steps nor stack.
    if (const auto known = known_.find(pair); known != known_.end()) return known->second;
    if (StackGuard::low()) return too_deep();
    const Children xs = terms.children(left), ys = terms.children(right);
    if (left_list && right_list && xs.size() != ys.size()) return lengths_(left, right);
    if (session_.matrix_surface_mode && (left_list ? xs : ys).empty())
      return left_list ? left : right;  // with its width
    std::vector<TermId> results;
    for (size_t at = 0; at < (left_list ? xs : ys).size(); ++at) {
      // Item by item, since the last one can still be declined.
      if (!spend(session_, 1)) return budget_exceeded();
      // A side that is no list is handed down unchanged: {1, {2, 3}} with x combines 1 with x,
      // then 2 with x and 3 with x. One declined item makes the whole list decline.
      const auto result = TRY(combine(left_list ? xs[at] : left, right_list ? ys[at] : right));
      if (!result) return std::nullopt;
      results.push_back(*result);
    }
    const TermId list = push_list(session_, results);
    known_.emplace(pair, list);
    return list;
  }

 private:
  Session& session_;
  const Combine& items_;
  const Combine& lengths_;
  std::unordered_map<uint64_t, TermId> known_;
};

}  // namespace

Maybe<TermId> thread_over_lists(Session& session, TermId left, TermId right, const Combine& items,
                                const Combine& lengths) {
  // Shapes are compared as a whole before threading, as going row by row would notice a difference
  // only on the way.
  if (session.matrix_surface_mode && is_list(session, left) && is_list(session, right)) {
    const auto a = ArrayView::of(session, left), b = ArrayView::of(session, right);
    if (!a || !b) return lengths(left, right);
    // A side of 1 could be repeated, which isn't done here. Any other difference is an error.
    const auto fit = [](uint64_t x, uint64_t y) { return x == y || x == 1 || y == 1; };
    if (!fit(a->rows(), b->rows()) || !fit(a->cols(), b->cols())) {
      // Called for its error; the shape it returns isn't used. For 2 x 3 with 2 x 2 the columns
      // fit in neither way, so this is reached. For 2 x 3 with 2 x 1 it is skipped, and `lengths`
      // decides.
      TRY(linear_algebra::MatrixShape::hadamard(a->shape(), b->shape()));
    }
    if (a->shape() != b->shape()) return lengths(left, right);
  }
  return Threading(session, items, lengths).combine(left, right);
}

Maybe<TermId> elementwise_zip(Session& session, SemanticOperator operation, TermId left, TermId right) {
  // Settled from the outer operands, because the callback sees single items and can't tell whether
  // they came out of a list.
  const auto place = is_list(session, left) || is_list(session, right) ? NumberPlace::InList : NumberPlace::Alone;
  return thread_over_lists(
      session, left, right,
      [&](TermId x, TermId y) -> Maybe<TermId> {
        return TRY(evaluate_arithmetic_terms(session, operation, {x, y}, place));
      },
      [](TermId, TermId) { return std::nullopt; });
}

Maybe<TermId> elementwise_logical_zip(Session& session, SemanticOperator operation, TermId left, TermId right) {
  const bool both = operation == SemanticOperator::ElementwiseAnd;
  if (!both && operation != SemanticOperator::ElementwiseOr) return std::nullopt;
  return thread_over_lists(
      session, left, right,
      [&](TermId x, TermId y) -> Maybe<TermId> {
        const auto a = truth_value(session.terms, x), b = truth_value(session.terms, y);
        // Both sides must be truth values, even where one would settle the result: false with an
        // unknown x declines.
        if (!a || !b) return std::nullopt;
        return push_bool(session, both ? *a && *b : *a || *b);
      },
      [](TermId, TermId) { return std::nullopt; });
}

std::optional<bool> truth_value(const TermStore& terms, TermId term) {
  const NumericValue* number = terms.number(term);
  if (!number) return terms.boolean(term);
  // Zero is asked of a number of whatever kind, while one must be an Integer. The number 2 gives
  // none.
  if (number->is_zero()) return false;
  const auto* integer = number->get_if<morvex_numeric::Integer>();
  return integer && integer->is_one() ? std::optional(true) : std::nullopt;
}

}  // namespace morvex_engine
