/*
 * Turns subscripts into places in an array, to read parts, call functions or prepare a store. For
 * reading, each subscript becomes a set of places counted from 0, checked against the length of
 * its side, and the new array is filled from those. Subscripts that are names are looked up in the
 * session first. An empty result means that the subscript can't be read yet or has another form,
 * while a position out of range is an error.
 */
#include "morvex-engine/src/terms/subscripts.hpp"

#include <algorithm>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/apply.hpp"
#include "morvex-engine/src/terms/conversions.hpp"

namespace morvex_engine {

using linear_algebra::MatrixShape;

namespace {

// The value of a computed subscript; the name itself where it has none.
Result<TermId> value_of(Session& session, IndexSpec::Reference name) {
  // A name without a binding stands for itself as a symbol. A matrix is turned into a list term,
  // so callers handle terms alone.
  const auto binding = session.find_binding(SymbolId(name.identifier));
  if (!binding) return session.terms.push(SymbolId(name.identifier));
  if (binding->kind != LocalBinding::Kind::Matrix) return binding->term;
  return matrix_to_own_surface_list_session(session, *session.matrices().resolve_owning(binding->matrix));
}

bool is_colon(const IndexSpec& spec) {
  return std::holds_alternative<IndexSpec::All>(spec.form) || std::holds_alternative<IndexSpec::Colon>(spec.form);
}

// A subscript that stands for one position, along a side of this length.
std::optional<int64_t> single_position(const IndexSpec& spec, uint64_t length) {
  const auto* end = std::get_if<IndexSpec::FromEnd>(&spec.form);
  if (!end) return position_of(spec);
  const auto last = static_cast<int64_t>(length);
  // The offset is added to the length: with length 5, an offset of -1 gives 4. A sum that would
  // overflow is capped at the largest position.
  return end->offset > INT64_MAX - last ? INT64_MAX : last + end->offset;
}

// The places that one subscript stands for, from 0: evenly spaced, or listed.
struct Places {
  uint64_t count = 0;
  int64_t first = 0, step = 1;
  std::vector<int64_t> listed = {};
  bool is_void = false;  // the subscript is 0 x 0

  // With nothing listed the places are computed: first 1 and step 2 give 1, 3, 5. `at` must be
  // below `count`, which isn't checked.
  uint64_t operator[](uint64_t at) const {
    return static_cast<uint64_t>(listed.empty() ? first + static_cast<int64_t>(at) * step : listed[at]);
  }
};

Result<int64_t> place_of(int64_t position, uint64_t length) {
  // The sign is tested before the cast, or a negative position would become a huge unsigned one. A
  // side of length 0 has no valid position.
  if (position < 1 || static_cast<uint64_t>(position) > length) return invalid_index_diagnostic(position, length);
  return position - 1;
}

Result<Places> places_in_span(IndexSpec::Span span, uint64_t length) {
  // A span that runs against its step is empty, and its ends aren't checked against the length:
  // 5:4 is fine on a side of 2.
  if (span.step == 0 || (span.step > 0 ? span.start > span.end : span.start < span.end)) return Places();
  // The difference of two 64-bit ends may not fit into 64 bits, hence the wider type. The division
  // drops the rest, so this counts the steps that stay within the end.
  const __int128 steps = (static_cast<__int128>(span.end) - span.start) / span.step;
  const int64_t first = TRY(place_of(span.start, length));
  // The last position reached is checked, not the written end. Going from 1 to 6 by 2 takes 2
  // steps and stops at 5, so it fits a length of 5. Those between lie inside if both ends do.
  TRY(place_of(static_cast<int64_t>(span.start + steps * span.step), length));
  return Places{static_cast<uint64_t>(steps) + 1, first, span.step};
}

Maybe<Places> places_in_value(Session& session, TermId value, uint64_t length) {
  const auto row = ArrayView::of(session, value);
  if (!row || (row->rows() != 1 && row->shape() != MatrixShape())) return std::nullopt;
  if (!spend(session, row->count())) return budget_exceeded();
  Places places{.count = row->count(), .is_void = row->rows() == 0};
  for (uint64_t at = 0; at < row->count(); ++at) {
    const auto position = exact_integer(session.terms, row->at(0, at));
    if (!position) return std::nullopt;
    places.listed.push_back(*position);
  }
  // A second pass, after all items have proved to be integers. With length 3, {9, x} therefore
  // declines instead of reporting the 9.
  for (int64_t& position : places.listed) position = TRY(place_of(position, length));
  return places;
}

Maybe<Places> places_of(Session& session, const IndexSpec& spec, uint64_t length) {
  if (const auto position = single_position(spec, length)) return Places{1, TRY(place_of(*position, length))};
  if (is_colon(spec)) return Places{length};
  if (const auto* span = std::get_if<IndexSpec::Span>(&spec.form)) return TRY(places_in_span(*span, length));
  const auto* name = std::get_if<IndexSpec::Reference>(&spec.form);
  return name ? places_in_value(session, TRY(value_of(session, *name)), length) : std::nullopt;
}

}  // namespace

Maybe<TermId> read_array(Session& session, const ArrayView& array, IndexSpecs specs) {
  if (specs.size() == 1) {
    const auto places = TRY(places_of(session, specs[0], array.count()));
    if (!places) return std::nullopt;
    // A colon gives a column whatever the array's shape. Otherwise the result lies as the array
    // does: 3 places of a 5 x 1 array make a 3 x 1 one, while those of a wider array or a single
    // cell make a row.
    const bool is_column = is_colon(specs[0]) || (array.cols() == 1 && array.rows() != 1);
    const MatrixShape shape = is_column ? MatrixShape{places->count, 1} : MatrixShape{1, places->count};
    // One side of the shape is 1, so row or col is 0 and their sum is the running index.
    return TRY(new_array(session, places->is_void ? MatrixShape() : shape,
                         [&](uint64_t row, uint64_t col) { return array.at((*places)[row + col]); }));
  }
  if (specs.size() != 2) return std::nullopt;
  const auto rows = TRY(places_of(session, specs[0], array.rows()));
  const auto cols = TRY(places_of(session, specs[1], array.cols()));
  if (!rows || !cols) return std::nullopt;
  return TRY(new_array(session, {rows->count, cols->count},
                       [&](uint64_t row, uint64_t col) { return array.at((*rows)[row], (*cols)[col]); }));
}

Maybe<std::vector<TermId>> call_with_subscripts(Session& session, TermId function, IndexSpecs specs) {
  if (!is_function_value(session, function)) return std::nullopt;
  std::vector<TermId> operands{function};
  for (const IndexSpec& spec : specs) {
    // Arguments of a function have no side to be measured against, so positions are passed as
    // written, without a range check. A span becomes its evaluated term, and a form that none of
    // the branches takes declines.
    if (const auto position = position_of(spec)) {
      operands.push_back(push_int(session, *position));
    } else if (const auto* name = std::get_if<IndexSpec::Reference>(&spec.form)) {
      operands.push_back(TRY(value_of(session, *name)));
    } else if (std::holds_alternative<IndexSpec::Span>(spec.form)) {
      operands.push_back(TRY(re_eval_term(session, spec_term(session, spec))));
    } else {
      return std::nullopt;
    }
  }
  return operands;
}

Result<TermId> unread_part(Session& session, TermId target, IndexSpecs specs) {
  std::vector<TermId> arguments{target};
  for (const IndexSpec& spec : specs) {
    // Names are replaced by their values now, so the unevaluated Part no longer depends on a later
    // change of their bindings. Colons are written as the symbol ":".
    const auto* name = std::get_if<IndexSpec::Reference>(&spec.form);
    arguments.push_back(name             ? TRY(value_of(session, *name))
                        : is_colon(spec) ? push_symbol_name(session, ":")
                                         : spec_term(session, spec));
  }
  return push_extension(session, "Part", arguments);
}

Result<std::vector<IndexSpec>> store_positions(Session& session, MatrixShape shape, IndexSpecs specs) {
  std::vector<IndexSpec> known(specs.begin(), specs.end());
  for (size_t at = 0; at < known.size(); ++at) {
    const bool is_only = known.size() == 1;
    // A single subscript runs over all cells, one of a pair over its own side. In a 2 x 3 array a
    // lone subscript from the end with offset 0 becomes 6, and as the second of a pair 3.
    auto position = single_position(known[at], is_only ? shape.rows * shape.cols : at == 0 ? shape.rows : shape.cols);
    if (const auto* name = std::get_if<IndexSpec::Reference>(&known[at].form)) {
      position = exact_integer(session.terms, TRY(value_of(session, *name)));
      // Storing needs a definite place, so a name without an integer value is an error here, where
      // reading would decline.
      if (!position) return index_not_integer();
    }
    // Subscripts without a single position, such as colons, stay as they were given. The range
    // isn't checked here.
    if (position)
      known[at] = is_only ? IndexSpec{IndexSpec::Linear{*position}} : IndexSpec{IndexSpec::Position{*position}};
  }
  return known;
}

}  // namespace morvex_engine
