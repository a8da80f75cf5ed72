/*
 * Decides equality and order in layers. At the bottom compare_numbers takes two number values;
 * numbers_equal brings complex sums into a form it can take, and entries_equal adds the rules for
 * NaN and truth values. On top of these, compare_list_broadcast answers item by item, while
 * lists_equal gives one verdict for the whole. An open question is kept apart from false on the
 * way up, and a spent budget is passed on as a failure.
 */
#include "morvex-engine/src/terms/compare.hpp"

#include <algorithm>
#include <cmath>
#include <unordered_set>
#include <vector>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/prices.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/arithmetic.hpp"
#include "morvex-engine/src/terms/array.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-engine/src/terms/number_parts.hpp"
#include "morvex-engine/src/terms/patterns.hpp"
#include "morvex-engine/src/terms/structure.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace morvex_engine {

using morvex_ir::TermKind;

namespace {

// Complex numbers have no order, but the same parts or others.
std::optional<bool> same_parts(const NumericValue& left, const NumericValue& right) {
  // A part that is missing, or has no order to its partner, leaves the question open.
  const auto same = [](const std::optional<NumericValue>& a, const std::optional<NumericValue>& b) {
    const auto order = a && b ? morvex_numeric::kernel_number::compare(*a, *b) : std::nullopt;
    return order ? std::optional(*order == 0) : std::nullopt;
  };
  // Most differ in this one already, and a real part can be a long number, which isn't copied for nothing.
  const auto im = same(exact_imaginary_part(left), exact_imaginary_part(right));
  // Only equal imaginary parts make the real ones matter; false or open is final here.
  return im == true ? same(exact_real_part(left), exact_real_part(right)) : im;
}

}  // namespace

std::optional<bool> compare_numbers(SemanticOperator comparison, const NumericValue& left, const NumericValue& right) {
  const auto a = left.as_exact_integer(), b = right.as_exact_integer();
  if (!(a && b) && (is_complex(left) || is_complex(right))) {
    const auto same = same_parts(left, right);
    if (comparison == SemanticOperator::Equal) return same;
    // An order such as < gets none here, and so does != while the parts can't be compared.
    return same && comparison == SemanticOperator::Unequal ? std::optional(!*same) : std::nullopt;
  }
  const auto order = a && b ? std::optional(*a <=> *b) : morvex_numeric::kernel_number::compare(left, right);
  // Without an order even != gets none rather than true.
  if (!order) return std::nullopt;
  switch (comparison) {
    case SemanticOperator::Less:
      return *order < 0;
    case SemanticOperator::Greater:
      return *order > 0;
    case SemanticOperator::LessEqual:
      return *order <= 0;
    case SemanticOperator::GreaterEqual:
      return *order >= 0;
    case SemanticOperator::Equal:
      return *order == 0;
    case SemanticOperator::Unequal:
      return *order != 0;
    default:
      return std::nullopt;
  }
}

Maybe<bool> numbers_equal(Session& session, TermId left, TermId right) {
  const auto is_real = [&](TermId term) { return is_real_number(session.terms, term); };
  if (!is_real(left) || !is_real(right)) {
    if (has_name(session, left) || has_name(session, right)) return std::nullopt;  // nor will it be a number
    const auto x = read_exact_complex(session, left), y = read_exact_complex(session, right);
    if (x && y) return *x == *y;
    const auto differs = [&](const auto& exact, TermId other) {
      return exact && !exact->im.is_zero() && is_real(other);
    };
    if (differs(x, right) || differs(y, left)) return false;
    // One has machine parts, so the other has to have them too.
    for (TermId* operand : {&left, &right}) {
      const auto machine = is_real(*operand) ? *operand : TRY(as_machine_number(session, *operand));
      // An exact operand that would have to be rounded ends here, since a match after rounding
      // wouldn't show that the values were equal before.
      if (!machine) return std::nullopt;
      *operand = *machine;
    }
  }
  // Looked up only now, because the loop above may have put other terms into left and right.
  const NumericValue *a = session.terms.number(left), *b = session.terms.number(right);
  if (!spend(session, comparison_steps(*a, *b))) return budget_exceeded();
  return compare_numbers(SemanticOperator::Equal, *a, *b);
}

Maybe<bool> entries_equal(Session& session, TermId left, TermId right) {
  const TermStore& terms = session.terms;
  const auto is_nan = [&](TermId term) {
    const double* machine = terms.number(term) ? terms.number(term)->get_if<double>() : nullptr;
    return machine ? std::isnan(*machine) : terms.is_application(term, SemanticOperator::Indeterminate);
  };
  if (!is_entry(session, left) || !is_entry(session, right)) return std::nullopt;
  // Has to come before the structural test, which would find an Indeterminate equal to itself. It
  // also decides beside a name: NaN == x is false, not open.
  if (is_nan(left) || is_nan(right)) return false;
  if (terms.structural_eq(left, right)) return true;
  // The same truth value twice has already passed as structurally equal, so these two differ.
  if (terms.boolean(left) && terms.boolean(right)) return false;
  return numbers_equal(session, left, right);
}

Maybe<TermId> compare_list_broadcast(Session& session, SemanticOperator comparison, TermId left, TermId right) {
  const TermStore& terms = session.terms;
  if (!terms.is_kind(left, TermKind::Collection) && !terms.is_kind(right, TermKind::Collection)) return std::nullopt;
  const auto undecided = [&](TermId x, TermId y) { return push_semantic(session, comparison, {x, y}); };
  return thread_over_lists(
      session, left, right,
      [&](TermId x, TermId y) -> Maybe<TermId> {
        if (comparison == SemanticOperator::Equal || comparison == SemanticOperator::Unequal) {
          const auto equal = TRY(entries_equal(session, x, y));
          // For != the verdict is turned round: NaN beside NaN gives equal = false, and false ==
          // false pushes true.
          return equal ? push_bool(session, *equal == (comparison == SemanticOperator::Equal)) : undecided(x, y);
        }
        // Order is asked of real numbers alone, so {1, x} < 2 holds true beside an open x < 2.
        if (!is_real_number(terms, x) || !is_real_number(terms, y)) return undecided(x, y);
        const NumericValue *a = terms.number(x), *b = terms.number(y);
        if (!spend(session, comparison_steps(*a, *b))) return budget_exceeded();
        const auto holds = compare_numbers(comparison, *a, *b);
        // Two real numbers without an order end the whole comparison in a diagnostic, whereas a
        // name only leaves its own item open.
        if (!holds) return helpers::diag("compare_failed");
        return push_bool(session, *holds);
      },
      undecided);
}

// Pending pairs are kept on a stack of its own, so deep nesting doesn't use up the call stack. An
// open pair is only noted, as another may still decide: {1, x} with {2, y} meets x and y first,
// then 1 and 2, and is false. {1, x} with {1, y} stays open.
Maybe<bool> lists_equal(Session& session, TermId left, TermId right) {
  const TermStore& terms = session.terms;
  std::vector<std::pair<TermId, TermId>> pending{{left, right}};
  std::unordered_set<uint64_t> seen;  // pairs of lists: a small term can hold the same list many times
  bool is_open = false;
  while (!pending.empty()) {
    const auto [x, y] = pending.back();
    pending.pop_back();
    if (is_list(session, x) && is_list(session, y)) {
      const Terms xs = terms.children(x), ys = terms.children(y);
      if (xs.size() != ys.size()) return false;
      // The key holds the left id in its high half, so (a, b) and (b, a) count as different pairs.
      // A pair met before adds nothing, since its items are already checked or pending. A list
      // paired with itself isn't opened at all.
      if (x == y || !seen.insert(uint64_t{x.value} << 32 | y.value).second) continue;
      if (!spend(session, xs.size())) return budget_exceeded();
      for (size_t at = 0; at < xs.size(); ++at) pending.emplace_back(xs[at], ys[at]);
    } else if (!is_same(session, x, y)) {
      const auto equal = TRY(numbers_equal(session, x, y));
      // Truth values get this far only when they aren't the same, so a pair of them decides even
      // where numbers_equal has no answer.
      if (equal == false || (terms.boolean(x) && terms.boolean(y))) return false;
      is_open |= !equal;
    }
  }
  return is_open ? std::nullopt : std::optional(true);
}

// Nothing stays open here: {x} and {y} are simply unequal. Only the items count, so two empty
// lists are equal even when they keep different widths. No steps are spent.
std::optional<bool> collection_structural_equal(Session& session, TermId left, TermId right) {
  const TermStore& terms = session.terms;
  if (!terms.is_kind(left, TermKind::Collection) || !terms.is_kind(right, TermKind::Collection)) return std::nullopt;
  return std::ranges::equal(terms.children(left), terms.children(right),
                            [&](TermId x, TermId y) { return x == y || is_same(session, x, y); });
}

}  // namespace morvex_engine
