// What loops and tables run over: a list of atoms, or a range of 64-bit integers that is never written out.
#include <algorithm>

#include "morvex-engine/src/execution/compiler/lowering.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine::execution::compiler {

using enum morvex_ir::SemanticOperator::Kind;
using morvex_numeric::Integer;

// Both failures come back as diagnostics: a term that the store doesn't contain, and one that
// exists but isn't a bare symbol.
Result<SymbolId> RequestLowering::require_symbol_atom(TermId term) const {
  if (!terms_.contains(term)) return missing_term();
  const auto symbol = terms_.symbol(term);
  if (!symbol) return refuse_operand("counted_loop_variable_not_symbol");
  return *symbol;
}

// Besides the built-in operator, a head counts when the session's extensions know it as Range or
// Span. A term without a head is never a range.
bool RequestLowering::is_range(TermId term) const {
  const auto head = terms_.head(term);
  if (!head) return false;
  if (head->is(Range)) return true;
  const auto name = session_.extensions.name(*head);
  return name == "Range" || name == "Span";
}

// Also when written with a minus sign.
std::optional<int64_t> RequestLowering::literal_integer(TermId term) const {
  // A number is settled here, even one without an exact 64-bit value. The minus forms below are
  // tried only for terms that aren't numbers.
  if (const auto* number = terms_.number(term)) return number->as_exact_integer();
  const auto arguments = terms_.children(term);
  const auto integer = [&](TermId operand) {
    const auto* number = terms_.number(operand);
    return number ? number->as_exact_integer() : std::nullopt;
  };
  const auto negated = [&](TermId operand) -> std::optional<int64_t> {
    const auto value = integer(operand);
    // The negative of INT64_MIN doesn't fit in 64 bits, so it gives nothing instead of
    // overflowing.
    if (!value || *value == INT64_MIN) return std::nullopt;
    return -*value;
  };
  if (terms_.is_application(term, Negate) && arguments.size() == 1) return negated(arguments[0]);
  // The product counts only with -1 in front: Multiply(-1, 5) gives -5, while Multiply(5, -1)
  // gives nothing.
  if (terms_.is_application(term, Multiply) && arguments.size() == 2 && integer(arguments[0]) == -1) {
    return negated(arguments[1]);
  }
  return std::nullopt;
}

// A bound missing from the store doesn't count as computed, and neither does a range with other
// than two or three bounds.
bool RequestLowering::has_computed_bounds(TermId range) const {
  const auto bounds = terms_.children(range);
  return (bounds.size() == 2 || bounds.size() == 3) &&
         std::ranges::any_of(bounds, [&](TermId bound) { return terms_.contains(bound) && !literal_integer(bound); });
}

Result<RequestLowering::Progression> RequestLowering::progression(std::span<const TermId> bounds) const {
  int64_t numbers[3] = {0, 0, 1};  // start, end, step
  // The bounds are read before they are counted, so a non-integer among four of them is reported
  // as such and not as a wrong arity. The test against 3 keeps surplus bounds from being written
  // past the array.
  for (size_t at = 0; at < bounds.size(); ++at) {
    const auto value = literal_integer(bounds[at]);
    if (!value) return refuse_operand("span_bounds_not_integer");
    if (at < 3) numbers[at] = *value;
  }
  if (bounds.size() != 2 && bounds.size() != 3) return refuse_operand("span_arity_not_supported");
  const auto [start, end, step] = numbers;
  if (step == 0) return refuse_operand("span_range_invalid");
  // A range that runs against its step is empty and not an error: 5 to 1 with step 1 gives count
  // 0, with first and last both 5.
  if (step > 0 ? end < start : end > start) return Progression{start, step, start, 0};
  // The distance between two 64-bit numbers may need 65 bits, hence the wider type. The division
  // drops the remainder: 1 to 10 with step 4 gives 2 steps, so last is 9 and the count 3.
  const __int128 steps = (static_cast<__int128>(end) - start) / step;
  const auto last = static_cast<int64_t>(start + steps * step);
  // The number behind the last one must exist too.
  if (int64_t behind; __builtin_add_overflow(last, step, &behind)) return refuse_operand("span_range_invalid");
  // The count fits: only the full 64-bit span with step 1 or -1 would have 2^64 values, and it was
  // refused above because nothing follows its last value.
  return Progression{start, step, last, static_cast<uint64_t>(steps + 1)};
}

// A range stays a progression and must have literal bounds. A collection is copied item by item,
// and one compound item refuses the whole loop. An empty collection gives an empty list.
Result<RequestLowering::LoopValues> RequestLowering::loop_values(TermId term) const {
  if (!terms_.contains(term)) return missing_term();
  if (is_range(term)) return LoopValues(TRY(progression(terms_.children(term))));
  if (!terms_.is_kind(term, morvex_ir::TermKind::Collection))
    return refuse_operand("counted_loop_iterator_not_atom_list");
  const auto items = terms_.children(term);
  for (TermId item : items) {
    if (!terms_.contains(item)) return missing_term();
    if (!terms_.node(item).is_atom()) return refuse_operand("compound_term_not_lowered");
  }
  return LoopValues(std::vector(items.begin(), items.end()));
}

std::vector<TermId> RequestLowering::terms_of(const Progression& values) {
  std::vector<TermId> terms;
  int64_t value = values.first;
  // The step is added once more after the last value, which is why progression checks that the
  // number behind it exists.
  for (uint64_t at = 0; at < values.count; ++at, value += values.step) {
    terms.push_back(session_.terms.push(NumericValue::small_int(value)));
  }
  return terms;
}

// Needs at least two items, since the first two are read unchecked to get the step. 3, 5, 7
// becomes first 3, step 2, last 7, count 3; 3, 5, 8 gives nothing, and so do equal items, whose
// step would be 0.
std::optional<RequestLowering::Progression> RequestLowering::evenly_spaced(std::span<const TermId> items) const {
  const auto integer = [&](TermId item) -> std::optional<int64_t> {
    // Stricter than literal_integer: the number has to be held as an Integer, and the minus forms
    // don't count.
    const auto* number = terms_.number(item);
    const auto* value = number ? number->get_if<Integer>() : nullptr;
    return value ? value->to_i64() : std::nullopt;
  };
  const auto first = integer(items[0]), second = integer(items[1]);
  int64_t step;
  if (!first || !second || __builtin_sub_overflow(*second, *first, &step) || step == 0) return std::nullopt;
  int64_t last = *first;
  for (TermId item : items.subspan(1)) {
    // Adds first and compares after, so last is the value of the item just checked and ends as
    // that of the final one.
    if (__builtin_add_overflow(last, step, &last) || integer(item) != last) return std::nullopt;
  }
  return Progression{*first, step, last, items.size()};
}

}  // namespace morvex_engine::execution::compiler
