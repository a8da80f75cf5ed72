/*
 * Resolves subscripts on terms, both to read a part and to build a copy with one item changed. A
 * subscript is an IndexSpec variant: values of variables are put in first, then the subscripts are
 * applied one level at a time, and what can't be applied is turned back into a symbolic part term.
 * Changed lists are new terms, padded with zeros when the position lies past the end. For matrices
 * the code only works out which cell or slice is meant and what shape the store needs, and
 * converts the value to the matrix's element kind. Positions count from 1 in subscripts and from 0
 * in results such as Cell.
 */
#include "morvex-engine/src/terms/index.hpp"

#include <algorithm>

#include "base/src/stack_guard.hpp"
#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/arithmetic.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-engine/src/terms/patterns.hpp"

namespace morvex_engine {

using linear_algebra::ElementParentKind;
using linear_algebra::MatrixEntry;
using linear_algebra::MatrixShape;
using linear_algebra::refusal;
using morvex_ir::TermKind;

// ---- Parts of terms

namespace {

// Gives null when the spec holds another form, so callers can test and unpack in one condition.
template <class T>
const T* as(const IndexSpec& spec) {
  return std::get_if<T>(&spec.form);
}

// Position 0 is the head, positive positions count from 1, negative ones from the back. With 5
// items, 2 reads index 1 and -1 reads index 4, while 6 and -6 are diagnostics.
Result<TermId> part_at(Session& session, TermId term, Terms items, int64_t position) {
  if (position == 0) return head_term(session, term);
  const auto length = static_cast<int64_t>(items.size());
  const int64_t at = position > 0 ? position - 1 : length + position;
  if (at < 0 || at >= length) return invalid_index_diagnostic(position, items.size());
  return items[static_cast<size_t>(at)];
}

// The ends are used as written, without resolving negative ones against the length. So -2 to -1
// gives the last two items, 1 to -1 gives an empty list, and -1 to 1 passes through 0 and picks up
// the head between the last and the first item.
Maybe<TermId> span_of(Session& session, TermId term, Terms items, IndexSpec::Span span) {
  // A zero step would never leave the start, so the span counts as not applicable.
  if (span.step == 0) return std::nullopt;
  std::vector<TermId> parts;
  // The first position outside ends it, so there are never many more parts than items.
  for (int64_t at = span.start; span.step > 0 ? at <= span.end : at >= span.end;) {
    parts.push_back(TRY(part_at(session, term, items, at)));
    // The addition is also the loop's step. Near the limits of int64_t it would overflow, and a
    // position that can't be represented lies beyond any end, so the loop stops.
    if (__builtin_add_overflow(at, span.step, &at)) break;
  }
  return TRY(new_list(session, parts));
}

}  // namespace

// Position and Linear both carry a plain number and are treated alike wherever this is used. Every
// other form gives nullopt.
std::optional<int64_t> position_of(const IndexSpec& spec) {
  if (const auto* position = as<IndexSpec::Position>(spec)) return position->position;
  if (const auto* linear = as<IndexSpec::Linear>(spec)) return linear->position;
  return std::nullopt;
}

// Two kinds of failure stay apart here: nullopt means the subscript doesn't apply to this term, so
// the caller may keep it symbolic, while a diagnostic means it applies but is out of range.
Maybe<TermId> index_one(Session& session, TermId term, const IndexSpec& spec) {
  if (const auto* path = as<IndexSpec::Nested>(spec)) {
    // Each step indexes the result of the step before, so the path {2, 1} takes the first item of
    // the second item. One step that doesn't apply makes the whole path not apply.
    for (const IndexSpec& step : path->indices) {
      const auto part = TRY(index_one(session, term, step));
      if (!part) return std::nullopt;
      term = *part;
    }
    return term;
  }
  const auto items = container_items(session, term);
  if (!items) return std::nullopt;
  if (const auto position = position_of(spec)) return TRY(part_at(session, term, *items, *position));
  if (const auto* span = as<IndexSpec::Span>(spec)) return span_of(session, term, *items, *span);
  if (as<IndexSpec::All>(spec)) return TRY(new_list(session, *items));
  if (const auto* end = as<IndexSpec::FromEnd>(spec)) {
    // The last item has the offset 0.
    if (end->offset > 0 || end->offset <= -static_cast<int64_t>(items->size())) {
      return invalid_index_diagnostic(end->offset, items->size());
    }
    // With 5 items, offset -2 gives 5 - 1 - 2 = 2, the third item.
    return (*items)[items->size() - 1 - static_cast<size_t>(-end->offset)];
  }
  return std::nullopt;
}

// Turns a spec back into a term, for subscripts that stay unevaluated. Forms not handled earlier
// end up as All.
TermId spec_term(Session& session, const IndexSpec& spec) {
  if (const auto position = position_of(spec)) return push_int(session, *position);
  if (const auto* span = as<IndexSpec::Span>(spec)) {
    std::vector<TermId> bounds{push_int(session, span->start), push_int(session, span->end)};
    // A step of 1 is left out, so both Span and Range have two operands in the common case.
    if (span->step != 1) bounds.push_back(push_int(session, span->step));
    // From 1 to -1 is everything as a span, and nothing as a range.
    if (!session.matrix_surface_mode && (span->start < 0) != (span->end < 0)) {
      return push_extension(session, "Span", bounds);
    }
    return push_semantic(session, SemanticOperator::Range, bounds);
  }
  if (const auto* end = as<IndexSpec::FromEnd>(spec)) {
    const TermId last = push_symbol_name(session, "end");
    if (end->offset == 0) return last;
    return push_semantic(session, SemanticOperator::Add, {last, push_int(session, end->offset)});
  }
  if (const auto* name = as<IndexSpec::Reference>(spec)) {
    // A name bound to a term is replaced by that term. Without such a binding the symbol itself
    // stays.
    const auto binding = session.find_binding(SymbolId(name->identifier));
    const bool has_term = binding && binding->kind == LocalBinding::Kind::Term;
    return has_term ? binding->term : session.terms.push(SymbolId(name->identifier));
  }
  if (const auto* path = as<IndexSpec::Nested>(spec)) {
    std::vector<TermId> steps;
    for (const IndexSpec& step : path->indices) steps.push_back(spec_term(session, step));
    return push_list(session, steps);
  }
  return push_symbol_name(session, "All");
}

namespace {

// A single subscript becomes Extract and several become one Part, with the term as first operand
// in both.
TermId unevaluated_part(Session& session, TermId term, IndexSpecs specs) {
  std::vector<TermId> arguments{term};
  for (const IndexSpec& spec : specs) arguments.push_back(spec_term(session, spec));
  if (specs.size() == 1) return push_semantic(session, SemanticOperator::Extract, arguments);
  return push_extension(session, "Part", arguments);
}

// The items from one end of the span to the other. Negative ends count from the back.
Result<std::vector<TermId>> items_in_span(Terms items, IndexSpec::Span span) {
  const auto length = static_cast<int64_t>(items.size());
  for (int64_t* end : {&span.start, &span.end}) {
    // The lowest end let through is -length - 1, which resolves to 0. That lets an empty span such
    // as 1 to 0 pass, since 0 is refused only when the loop visits it.
    if (*end < -length - 1) return invalid_index_diagnostic(*end, items.size());
    // With 5 items, -1 becomes 5 and -5 becomes 1. The span is a copy, so the caller's spec keeps
    // its ends.
    if (*end < 0) *end += length + 1;
  }
  std::vector<TermId> chosen;
  for (int64_t at = span.start; span.step > 0 ? at <= span.end : at >= span.end;) {
    if (at < 1 || at > length) return invalid_index_diagnostic(at, items.size());
    chosen.push_back(items[static_cast<size_t>(at) - 1]);
    if (__builtin_add_overflow(at, span.step, &at)) break;
  }
  return chosen;
}

// One subscript for each level. Those behind All or a span apply to each of its items, and one that doesn't apply stays
// where it was met.
Result<TermId> part_by_levels(Session& session, TermId term, IndexSpecs specs) {
  if (specs.empty()) return term;
  // The recursion is as deep as there are subscripts, so it stops with a diagnostic before the
  // stack runs out.
  if (StackGuard::low()) return too_deep();
  const auto items = container_items(session, term);
  const auto* span = as<IndexSpec::Span>(specs[0]);
  // The symbolic part is built from the term reached so far and the subscripts still left, so
  // levels already applied aren't repeated in it.
  if (!items || (span && span->step == 0)) return unevaluated_part(session, term, specs);
  // Any other form selects one part, and the remaining subscripts go on into it. All and spans
  // select several and keep a level of nesting.
  if (!span && !as<IndexSpec::All>(specs[0])) {
    const auto part = TRY(index_one(session, term, specs[0]));
    return part ? part_by_levels(session, *part, specs.subspan(1)) : unevaluated_part(session, term, specs);
  }
  std::vector<TermId> parts = span ? TRY(items_in_span(*items, *span)) : std::vector(items->begin(), items->end());
  // The same remaining subscripts go to each part. For {{1, 2}, {3, 4}} with All and then 2, the
  // parts become 2 and 4. An error in one part fails the whole call.
  for (TermId& part : parts) part = TRY(part_by_levels(session, part, specs.subspan(1)));
  return with_operands(session, term, parts);
}

// `end` means the last item only as long as it is no variable with a value.
Maybe<int64_t> by_variable_end(const Session& session, int64_t offset) {
  const auto name = session.terms.symbols.find("end");
  const auto binding = name ? session.find_binding(*name) : std::nullopt;
  if (!binding || binding->kind == LocalBinding::Kind::Cleared) return std::nullopt;
  auto position = exact_integer(session.terms, binding->term);
  if (binding->kind == LocalBinding::Kind::Matrix || !position || __builtin_add_overflow(*position, offset, &*position))
    return index_not_integer();
  return position;
}

}  // namespace

// True for a subscript that is still a name. with_values removes those whose value is an exact
// integer.
bool is_computed(const IndexSpec& spec) { return as<IndexSpec::Reference>(spec); }

Diagnostic index_not_integer() {
  return Diagnostic(DiagnosticCode::InvalidIndex).detail("reason", "index_not_integer");
}

// Works on a copy of the specs. It has to run before index_term, which leaves the whole expression
// symbolic if a name remains.
Result<std::vector<IndexSpec>> with_values(const Session& session, IndexSpecs specs) {
  std::vector<IndexSpec> known(specs.begin(), specs.end());
  for (IndexSpec& spec : known) {
    if (const auto* end = as<IndexSpec::FromEnd>(spec)) {
      if (const auto position = TRY(by_variable_end(session, end->offset))) spec = {IndexSpec::Position{*position}};
    }
    const auto* name = as<IndexSpec::Reference>(spec);
    const auto binding = name ? session.find_binding(SymbolId(name->identifier)) : std::nullopt;
    // A name without a term, or with a term that is no exact integer, stays a Reference instead of
    // failing, so the subscript can be shown symbolically.
    if (!binding || binding->kind != LocalBinding::Kind::Term) continue;
    if (const auto position = exact_integer(session.terms, binding->term)) spec = {IndexSpec::Position{*position}};
  }
  return known;
}

Result<TermId> index_term(Session& session, TermId term, IndexSpecs specs) {
  // One unresolved name holds back all levels, including those in front of it.
  if (std::ranges::any_of(specs, is_computed)) return unevaluated_part(session, term, specs);
  return part_by_levels(session, term, specs);
}

// ---- Changed lists

Result<TermId> store_flat_at_one_based(Session& session, TermId list, int64_t position, TermId value) {
  const Terms items = session.terms.children(list);
  const auto length = static_cast<int64_t>(items.size());
  const int64_t at = position > 0 ? position - 1 : length + position;
  // The upper limit is checked before the resize below, so a huge position can't ask for a huge
  // allocation.
  if (position == 0 || at < 0 || at >= static_cast<int64_t>(max_list_items)) {
    return invalid_index_diagnostic(position, items.size());
  }
  std::vector<TermId> changed(items.begin(), items.end());
  if (at >= length) changed.resize(static_cast<size_t>(at) + 1, push_int(session, 0));
  changed[static_cast<size_t>(at)] = value;
  return new_list(session, changed);
}

// Storing 9 at row 3, column 3 of {{1, 2}} gives {{1, 2, 0}, {0, 0, 0}, {0, 0, 9}}. Both limits
// are checked before anything is built.
Result<TermId> store_nested_matrix_cell(Session& session, TermId list, int64_t row, int64_t col, TermId value) {
  const TermStore& terms = session.terms;
  const Terms rows = terms.children(list);
  const auto limit = static_cast<int64_t>(max_list_items);
  if (row <= 0 || col <= 0 || row > limit) return invalid_index_diagnostic(row, rows.size());
  const size_t first_length =
      rows.empty() || !terms.is_kind(rows[0], TermKind::Collection) ? 0 : terms.children(rows[0]).size();
  if (col > limit) return invalid_index_diagnostic(col, first_length);

  const bool has_row = static_cast<size_t>(row) <= rows.size() && is_list(session, rows[row - 1]);
  // When the cell exists, only its row and the outer list are rebuilt. Other rows are neither
  // padded nor checked on this path.
  if (has_row && static_cast<size_t>(col) <= terms.children(rows[row - 1]).size()) {
    const TermId changed_row = TRY(store_flat_at_one_based(session, rows[row - 1], col, value));
    return store_flat_at_one_based(session, list, row, changed_row);
  }

  const TermId zero = push_int(session, 0);
  // At least col wide, which makes the writes to col - 1 below stay in bounds. Rows longer than
  // this keep their length.
  const size_t width = std::max(static_cast<size_t>(col), first_length);
  std::vector<TermId> changed(rows.begin(), rows.end());
  for (size_t at = 0; at < changed.size(); ++at) {
    const Terms items = terms.children(changed[at]);
    if (!terms.is_kind(changed[at], TermKind::Collection)) {
      return Diagnostic(DiagnosticCode::UnsupportedOperation)
          .detail("component", "store_index_axes")
          .detail("reason", "store_index_row_not_collection");
    }
    // Rows that are wide enough and don't receive the value keep their term. The target row goes
    // on even when it is wide enough.
    if (items.size() >= width && at + 1 != static_cast<size_t>(row)) continue;
    std::vector<TermId> filled(items.begin(), items.end());
    if (filled.size() < width) filled.resize(width, zero);
    if (at + 1 == static_cast<size_t>(row)) filled[static_cast<size_t>(col) - 1] = value;
    changed[at] = TRY(new_list(session, filled));
  }
  if (static_cast<size_t>(row) > changed.size()) {
    std::vector<TermId> filled(width, zero);
    // All added rows share one zero row, and then the last of them, which is the target, is
    // replaced by a row with the value.
    changed.resize(static_cast<size_t>(row), TRY(new_list(session, filled)));
    filled[static_cast<size_t>(col) - 1] = value;
    changed.back() = TRY(new_list(session, filled));
  }
  return new_list(session, changed);
}

// ---- Matrices

namespace {

using namespace matrix_target;

// A position over all elements, column after column. Past the end only a vector grows, and what has neither rows nor
// columns becomes a row.
MatrixTarget element_target(MatrixShape shape, int64_t position) {
  if (position < 1) return OutOfRange{position};
  const uint64_t at = static_cast<uint64_t>(position) - 1;
  // For 2 rows and 3 columns, position 4 gives at = 3, so row 3 % 2 = 1 and column 3 / 2 = 1,
  // counted from 0. With no rows the product is 0, so the division isn't reached.
  if (at < shape.rows * shape.cols) return Cell{at % shape.rows, at / shape.rows, shape};
  // A single row grows to the right: position 5 in a 1 by 3 shape gives column 4 and the shape 1
  // by 5. A 1 by 1 matrix also takes this branch and becomes a row.
  if (shape.rows == 1 || shape == MatrixShape()) return Cell{0, at, {1, at + 1}};
  if (shape.cols == 1) return Cell{at, 0, {at + 1, 1}};
  return OutOfRange{position};
}

// Accepts two positions, or one position with All on the other axis. Negative positions aren't
// counted from the back here but are out of range.
MatrixTarget pair_target(MatrixShape shape, const IndexSpec& first, const IndexSpec& second) {
  const auto *row = as<IndexSpec::Position>(first), *col = as<IndexSpec::Position>(second);
  const bool all_rows = as<IndexSpec::All>(first), all_cols = as<IndexSpec::All>(second);
  if (!(row || all_rows) || !(col || all_cols) || (all_rows && all_cols)) return Unsupported();

  if (row && row->position < 1) return OutOfRange{row->position};
  if (col && col->position < 1) return OutOfRange{row ? row->position : col->position};
  const uint64_t i = row ? static_cast<uint64_t>(row->position) : 0, j = col ? static_cast<uint64_t>(col->position) : 0;
  // i and j still count from 1, so they are also the size needed to hold them, and the 0 that
  // stands for All leaves its axis unchanged. Position 4, 2 in a 2 by 3 shape gives 4 by 3.
  const MatrixShape grown{std::max(shape.rows, i), std::max(shape.cols, j)};
  if (row && col) return Cell{i - 1, j - 1, grown};
  // The first field is true when the rows are All, so the index then names a column.
  return Slice{!row, (row ? i : j) - 1, grown};
}

}  // namespace

// Unlike the store targets, this never grows the shape and does accept negative positions.
// Whatever it can't place gives nullopt, and one subscript alone means a whole row.
std::optional<RowOrEntry> row_or_entry(MatrixShape shape, IndexSpecs specs) {
  const auto place = [](const IndexSpec& spec, uint64_t count) -> std::optional<uint64_t> {
    const auto* position = as<IndexSpec::Position>(spec);
    const auto length = static_cast<int64_t>(count);
    if (!position || position->position == 0 || position->position > length || position->position < -length) {
      return std::nullopt;
    }
    // For a count of 3, position 1 gives 0 and -1 gives 2.
    return position->position > 0 ? position->position - 1 : length + position->position;
  };
  const auto row = specs.size() == 1 || specs.size() == 2 ? place(specs[0], shape.rows) : std::nullopt;
  if (!row) return std::nullopt;
  if (specs.size() == 1) return RowOrEntry{*row, std::nullopt};
  const auto col = place(specs[1], shape.cols);
  return col ? std::optional(RowOrEntry{*row, col}) : std::nullopt;
}

// A single subscript runs over all elements and may be Position or Linear. Two go by row and
// column, and any other number is Unsupported.
MatrixTarget matrix_axes_to_store_target(MatrixShape shape, IndexSpecs specs) {
  if (specs.size() == 2) return pair_target(shape, specs[0], specs[1]);
  const auto position = specs.size() == 1 ? position_of(specs[0]) : std::nullopt;
  return position ? element_target(shape, *position) : Unsupported();
}

// Converts only where the element kind can take the value: integers widen to rationals, but
// fractions aren't rounded to integers or machine numbers. Exact values are cloned, so the entry
// doesn't share the number held by the term store.
Result<MatrixEntry> term_to_matrix_entry(const TermStore& terms, TermId term, ElementParentKind parent) {
  using morvex_numeric::Integer;
  using morvex_numeric::Rational;
  const auto mismatch = [](const char* reason) { return refusal(DiagnosticCode::TypeMismatch, reason); };
  const NumericValue* number = terms.number(term);
  if (!number) return mismatch("store_value_not_number");
  const Integer* integer = number->get_if<Integer>();
  const Rational* fraction = number->get_if<Rational>();
  const auto exact = [&]() -> std::optional<Rational> {
    if (integer) return Rational(integer->clone());
    return fraction ? std::optional(fraction->clone()) : std::nullopt;
  };
  switch (parent) {
    case ElementParentKind::Integers:
      if (integer) return integer->clone();
      return mismatch("store_value_not_integer");
    case ElementParentKind::Rationals:
      if (auto value = exact()) return *std::move(value);
      return mismatch("store_value_not_rational");
    case ElementParentKind::MachineReal:
      if (const double* real = number->get_if<double>()) return *real;
      // An exact integer is accepted as a machine real, while a fraction such as 1/2 is refused.
      if (const auto whole = number->as_exact_integer()) return static_cast<double>(*whole);
      return mismatch("store_value_not_machine");
    case ElementParentKind::ComplexExact:
      if (auto value = exact()) return linear_algebra::ExactComplex{*std::move(value), Rational()};
      return refusal(DiagnosticCode::UnsupportedOperation, "store_value_complex_exact_pending");
  }
  // Each case above returns, so a new ElementParentKind needs its own case before it can get here.
  std::unreachable();
}

}  // namespace morvex_engine
