/*
 * Reads and replaces parts of lists, applications and matrices through index specifications built
 * by hand. Small functions make the specifications, and Parts holds the session, puts the
 * specifications into a request and runs a host on it. Tables list target, specification and
 * expected text, for reading first as lists and then as matrices, and likewise for storing. Many
 * rows sit at the edges of the 64-bit range, where adding an offset or a step could overflow.
 */
#include <gtest/gtest.h>

#include "../../support/operation.hpp"
#include "../../support/term_text.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/terms/conversions.hpp"

namespace morvex_engine {
namespace {

using linear_algebra::ElementParentKind;
using linear_algebra::MatrixValue;
using morvex_types::IndexSpec;
using Specs = std::vector<IndexSpec>;

// Counts from 1, and a negative position counts back from the end of a list, so -1 is the last
// item. Reading position 0 of a list or application gives its head.
IndexSpec at(int64_t position) { return {IndexSpec::Position{position}}; }
// Counts through a matrix column by column: in {{a, b, c}, {d, e, f}} the order is a, d, b, e, c,
// f, and position 4 is e.
IndexSpec linear(int64_t position) { return {IndexSpec::Linear{position}}; }
// The offset is added to the length: with three items, -2 means 3 - 2 = 1, the first. An offset of
// 1 lies just behind the end, which is an error when reading and appends when storing into a list.
IndexSpec end(int64_t offset) { return {IndexSpec::FromEnd{offset}}; }
// Both ends are included, and negative ends count from the back: -2 to -1 of four items is 3 to 4.
IndexSpec span(int64_t start, int64_t end, int64_t step = 1) { return {IndexSpec::Span{start, end, step}}; }
// Steps taken one after the other inside a single specification. A path of 2 and 1 reads the same
// entry as the two given separately.
IndexSpec path(Specs steps) { return {IndexSpec::Nested{std::move(steps)}}; }
// On a matrix, all keeps one axis whole, as in a column with all rows. A colon on its own lays the
// entries out as a single column.
const IndexSpec all{IndexSpec::All()}, colon{IndexSpec::Colon()};

enum Mode { Lists, Matrices };  // the matrix-surface mode

struct Parts {
  // Sets the mode before the test builds a target in this session.
  explicit Parts(Mode mode = Lists) { session.matrix_surface_mode = mode == Matrices; }

  SlotValue term(const char* text) { return SlotValue::term(read_term(session, text)); }
  SlotValue matrix(MatrixValue value) {
    return SlotValue::value(session.values.insert(session.matrices().intern(std::move(value))));
  }
  // The text has to read as a matrix of exact numbers, since the result is taken without a test.
  SlotValue matrix(const char* text) {
    return matrix(term_to_exact_matrix_session(session, read_term(session, text)).value());
  }
  std::string read(SlotValue target, const Specs& specs) {
    CompiledRequest request;
    // The request holds a single list of specifications, so index 0 in the call below picks it.
    request.index_specs = {specs};
    // The host is new for each call and uses the local request. What outlasts the call is the
    // session, where targets and results are kept.
    ExecutionHost host(session, request);
    return write_outcome(host, host.apply_index(0, target));
  }
  std::string store(SlotValue target, const Specs& specs, SlotValue value) {
    CompiledRequest request;
    request.index_specs = {specs};
    ExecutionHost host(session, request);
    // The answer is the changed target as a whole, not the stored value.
    return write_outcome(host, host.apply_store_index(0, target, value));
  }

  Session session;
};

struct Case {
  Mode mode;
  const char* target;
  Specs specs;
  const char* answer;
};

TEST(Index, parts_of_lists_and_applications) {
  // A span reports the first position that doesn't exist: 4 to 9 in four items fails at 5. Large
  // steps must not wrap around: from 2 a step of INT64_MAX would overflow, so the span ends with
  // b, while 3 + INT64_MIN still fits and is reported as -9223372036854775805. A span of one item
  // is a list with the surface off and the bare item with it on.
  const Case cases[] = {
      {Lists, "{a, b, c}", {at(2)}, "b"},
      {Lists, "{a, b, c}", {at(-1)}, "c"},
      {Lists, "{a, b, c}", {at(4)}, "! MORVEX_INVALID_INDEX args={index=4, length=3}"},
      {Lists, "{a, b, c}", {at(INT64_MIN)}, "! MORVEX_INVALID_INDEX args={index=-9223372036854775808, length=3}"},
      {Lists, "f[a, b]", {at(0)}, "f"},
      {Lists, "{a, b}", {at(0)}, "List"},
      {Lists, "{a, b, c}", {end(-2)}, "a"},
      {Lists, "{a, b, c}", {end(-3)}, "! MORVEX_INVALID_INDEX args={index=-3, length=3}"},
      {Lists, "{a, b, c}", {end(1)}, "! MORVEX_INVALID_INDEX args={index=1, length=3}"},
      {Lists, "{a, b, c, d}", {span(1, 3, 2)}, "{a, c}"},
      {Lists, "{a, b, c, d}", {span(3, 1)}, "{}"},
      {Lists, "{a, b, c, d}", {span(3, 1, -1)}, "{c, b, a}"},
      {Lists, "{a, b, c, d}", {span(-2, -1)}, "{c, d}"},
      {Lists, "{a, b, c, d}", {span(1, INT64_MAX, INT64_MAX)}, "{a}"},
      {Lists, "{a, b, c, d}", {span(4, 9)}, "! MORVEX_INVALID_INDEX args={index=5, length=4}"},
      {Lists, "{a, b, c, d}", {span(1, 2, 0)}, "Extract[{a, b, c, d}, Range[1, 2, 0]]"},
      {Lists,
       "{a, b, c, d}",
       {span(INT64_MIN, -1)},
       "! MORVEX_INVALID_INDEX args={index=-9223372036854775808, length=4}"},
      {Lists, "{{1, 2}, {3, 4}}", {}, "{{1, 2}, {3, 4}}"},
      {Lists, "{{1, 2}, {3, 4}}", {at(2), at(1)}, "3"},
      {Lists, "{{1, 2}, {3, 4}}", {path({at(2), at(1)})}, "3"},
      {Lists, "{{1, 2}, {3, 4}}", {all, at(2)}, "{2, 4}"},
      {Lists, "{{1, 2}, 5}", {all, at(2)}, "{2, Extract[5, 2]}"},
      {Lists, "{{1, 2}}", {at(1), at(1), at(1)}, "Extract[1, 1]"},
      {Lists, "Function[x, y]", {at(2)}, "y"},
      // What may become a list stays, wherever it is met.
      {Lists, "5", {at(1)}, "Extract[5, 1]"},
      {Lists, "x", {all, end(-1)}, "Part[x, All, Add[end, -1]]"},
      {Lists, "{x, 2}", {at(1), span(2, 3)}, "Extract[x, Range[2, 3]]"},
      {Lists, "{f[Rest[x]]}", {at(1), at(1), at(1)}, "Extract[Rest[x], 1]"},
      // Between round brackets a position can be an argument.
      {Matrices, "Function[x, Add[x, 1]]", {linear(5)}, "6"},
      {Matrices, "x", {at(1), at(2)}, "residual Part[x, 1, 2]"},
      {Matrices, "x", {end(0)}, "residual Part[x, end]"},
      {Matrices, "{{a, b, c}, {d, e, f}}", {linear(4)}, "e"},
      {Matrices, "{{a, b, c}, {d, e, f}}", {linear(7)}, "! MORVEX_INVALID_INDEX args={index=7, length=6}"},
      {Matrices, "{{a, b, c}, {d, e, f}}", {colon}, "{{a}, {d}, {b}, {e}, {c}, {f}}"},
      {Matrices, "{a, {b}}", {colon}, "residual Part[{a, {b}}, :]"},
      {Matrices,
       "{a, b, c}",
       {span(3, INT64_MIN, INT64_MIN)},
       "! MORVEX_INVALID_INDEX args={index=-9223372036854775805, length=3}"},
      {Matrices, "{a, b, c}", {span(2, INT64_MAX, INT64_MAX)}, "b"},
      {Matrices, "{a, b, c}", {end(INT64_MAX)}, "! MORVEX_INVALID_INDEX args={index=9223372036854775807, length=3}"},
  };
  for (const Case& row : cases) {
    // A session for each row, set to the mode that the row asks for.
    Parts parts(row.mode);
    EXPECT_EQ(parts.read(parts.term(row.target), row.specs), row.answer) << row.target;
  }
}

TEST(Index, items_of_lists_are_replaced) {
  // Storing past the end fills the gap with 0: position 5 of {1, 2} gives {1, 2, 0, 0, v}. Within
  // an existing row only that row changes, so uneven rows stay uneven, but a new row 3 with v in
  // column 2 brings all rows of {{1}} to two items. Positions before the first item are refused,
  // and so is column 10,000,001, which would need millions of zeros.
  const Case cases[] = {
      {Lists, "{1, 2, 3}", {at(-3)}, "{v, 2, 3}"},
      {Lists, "{1, 2, 3}", {end(-1)}, "{1, v, 3}"},
      {Lists, "{1, 2}", {at(5)}, "{1, 2, 0, 0, v}"},
      {Lists, "{1, 2}", {end(1)}, "{1, 2, v}"},
      {Lists, "{1, 2}", {at(-3)}, "! MORVEX_INVALID_INDEX args={index=-3, length=2}"},
      {Lists, "{1, 2}", {at(0)}, "! MORVEX_INVALID_INDEX args={index=0, length=2}"},
      {Lists, "{1, 2}", {end(INT64_MAX)}, "! MORVEX_INVALID_INDEX args={index=9223372036854775807, length=2}"},
      {Lists, "{{1}}", {at(3), at(2)}, "{{1, 0}, {0, 0}, {0, v}}"},
      {Lists, "{{1, 2}, {3}, {4, 5, 6}}", {at(1), at(1)}, "{{v, 2}, {3}, {4, 5, 6}}"},
      {Lists, "{{1, 2}, {3}, {4, 5, 6}}", {at(2), at(2)}, "{{1, 2}, {3, v}, {4, 5, 6}}"},
      {Lists, "{{1, 2}, 3}", {at(2), at(1)}, "! store_index_row_not_collection"},
      {Lists, "{{1}}", {at(1), at(0)}, "! MORVEX_INVALID_INDEX args={index=1, length=1}"},
      {Lists, "{{1}}", {at(1), at(10'000'001)}, "! MORVEX_INVALID_INDEX args={index=10000001, length=1}"},
      {Lists, "{1, 2}", {all}, "! unsupported_store_axes"},
      {Lists, "f[1]", {at(1)}, "! store_index_target_not_collection"},
  };
  for (const Case& row : cases) {
    Parts parts(row.mode);
    EXPECT_EQ(parts.store(parts.term(row.target), row.specs, parts.term("v")), row.answer) << row.target;
  }
}

TEST(Index, parts_of_matrices) {
  // A single position counts by columns, so in {{1, 2}, {3, 4}} position 2 is 3, and end - 1 is
  // position 4 - 1 = 3, the entry 2. Negative positions are refused here, unlike in lists. A
  // column that is read stays a column, {{2}, {4}}.
  const std::tuple<const char*, Specs, const char*> rows[] = {
      {"{{1, 2}, {3, 4}}", {at(2)}, "3"},
      {"{{1, 2}, {3, 4}}", {at(2), at(1)}, "3"},
      {"{{1, 2}, {3, 4}}", {linear(3)}, "2"},
      {"{{1, 2}, {3, 4}}", {end(-1)}, "2"},
      {"{{1, 2}, {3, 4}}", {colon}, "{{1}, {3}, {2}, {4}}"},
      {"{{1, 2}}", {at(2)}, "2"},
      {"{{1}, {2}}", {at(2)}, "2"},
      {"{{1, 2}}", {at(3)}, "! MORVEX_INVALID_INDEX args={index=3, length=2}"},
      {"{{1, 2}, {3, 4}}", {at(-1)}, "! MORVEX_INVALID_INDEX args={index=-1, length=4}"},
      {"{{1, 2}, {3, 4}}", {at(1), at(3)}, "! MORVEX_INVALID_INDEX args={index=3, length=2}"},
      {"{{1, 2}, {3, 4}}", {end(-4)}, "! MORVEX_INVALID_INDEX args={index=0, length=4}"},
      {"{{1, 2}, {3, 4}}", {linear(5)}, "! MORVEX_INVALID_INDEX args={index=5, length=4}"},
      {"{{1, 2}, {3, 4}}", {all, at(3)}, "! MORVEX_INVALID_INDEX args={index=3, length=2}"},
      {"{{1, 2}, {3, 4}}", {all, at(2)}, "{{2}, {4}}"},
      {"{{1, 2}, {3, 4}}", {all, all, all}, "residual Part[{{1, 2}, {3, 4}}, :, :, :]"},
  };
  for (const auto& [target, specs, answer] : rows) {
    Parts parts(Matrices);
    EXPECT_EQ(parts.read(parts.matrix(target), specs), answer) << target;
  }
}

TEST(Index, entries_of_matrices_are_replaced) {
  // Two positions can enlarge any matrix, with 0 in the new places. A single one can enlarge only
  // a row or a column, each in its own direction: end + 2 on {1, 2} is position 4 and gives {1, 2,
  // 0, 9}, while position 7 of a 2x2 matrix names no clear shape and is refused. A whole axis
  // takes as many values as it is long, nested lists being flattened, and a lone number only where
  // the length is 1.
  const std::tuple<const char*, Specs, const char*, const char*> rows[] = {
      {"{{1, 2}, {3, 4}}", {at(2), at(1)}, "1/2", "{{1, 2}, {1/2, 4}}"},
      {"{{1, 2}, {3, 4}}", {at(1), at(3)}, "9", "{{1, 2, 9}, {3, 4, 0}}"},
      {"{{1, 2}, {3, 4}}", {linear(7)}, "9", "! MORVEX_INVALID_INDEX args={index=7, length=4}"},
      {"{{1, 2}}", {end(2)}, "9", "{1, 2, 0, 9}"},
      {"{{1}, {2}}", {at(3)}, "9", "{{1}, {2}, {9}}"},
      {"{{1, 2}, {3, 4}}", {all, at(1)}, "{5, {6}}", "{{5, 2}, {6, 4}}"},
      {"{{1, 2}, {3, 4}}", {at(3), all}, "{5, 6}", "{{1, 2}, {3, 4}, {5, 6}}"},
      {"{{1, 2}}", {all, at(2)}, "7", "{1, 7}"},
      {"{{1, 2}, {3, 4}}", {all, at(1)}, "7", "! store_axis_scalar_len_mismatch"},
      {"{{1, 2}, {3, 4}}", {all, at(1)}, "{5, 6, 7}", "! store_axis_len_mismatch"},
      {"{{1, 2}, {3, 4}}", {all, at(1)}, "x", "! store_axis_value_not_vector"},
      {"{{1, 2}, {3, 4}}", {all, at(3)}, "{5, x}", "! store_value_not_number"},
      {"{{1, 2}, {3, 4}}", {at(1)}, "{5, 6}", "! store_value_not_number"},
      {"{{1, 2}, {3, 4}}", {colon}, "0", "! unsupported_matrix_store_axes"},
      {"{{1, 2}, {3, 4}}", {at(0), at(1)}, "0", "! MORVEX_INVALID_INDEX args={index=0, length=4}"},
      {"{{1, 2}, {3, 4}}", {at(INT64_MAX), at(INT64_MAX)}, "0", "! element_count_overflow"},
      {"{{1, 2}}", {linear(INT64_MAX)}, "0", "! element_count_overflow"},
  };
  for (const auto& [target, specs, value, answer] : rows) {
    Parts parts(Matrices);
    // Kept in a variable, because the same slot is looked at again after the store.
    const SlotValue matrix = parts.matrix(target);
    EXPECT_EQ(parts.store(matrix, specs, parts.term(value)), answer) << target;
    // Whoever else holds the matrix keeps it as it was.
    parts.session.matrix_surface_mode = false;
    // The mode is back to lists by now, since with the surface on a matrix of one row is written
    // as {1, 2} and would not equal the target's {{1, 2}}.
    const TermId old = symbolic_term_from_value_id(parts.session, matrix.as_value()).value();
    EXPECT_EQ(write_term(parts.session, old), target);
  }
}

TEST(Index, a_number_becomes_an_entry_of_the_matrix) {
  using enum ElementParentKind;
  // The matrix keeps its kind, and the number has to fit it. Integers refuse 1/2, rationals refuse
  // 0.5, and machine numbers take the integer 3 but not the fraction 1/2.
  const std::tuple<ElementParentKind, const char*, const char*> rows[] = {
      {Integers, "7", "{{7}}"},
      {Integers, "1/2", "! store_value_not_integer"},
      {Rationals, "1/2", "{{1/2}}"},
      {Rationals, "0.5", "! store_value_not_rational"},
      {MachineReal, "0.5", "{{0.5}}"},
      {MachineReal, "3", "{{3}}"},
      {MachineReal, "1/2", "! store_value_not_machine"},
      {ComplexExact, "1/2", "{{1/2}}"},
      {ComplexExact, "0.5", "! store_value_complex_exact_pending"},
  };
  for (const auto& [parent, value, answer] : rows) {
    Parts parts;
    // One zero entry of the wanted kind, so the answer shows the stored number alone. Reading a
    // matrix from text would not let the row choose the kind.
    const SlotValue matrix = parts.matrix(MatrixValue::zeros(parent, 1, 1).value());
    EXPECT_EQ(parts.store(matrix, {at(1), at(1)}, parts.term(value)), answer) << value;
  }
}

}  // namespace
}  // namespace morvex_engine
