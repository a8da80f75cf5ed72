/*
 * Turns terms into exact matrices, complex numbers, angles, integer ranges and sorted lists, turns
 * values and linear algebra answers back into terms, and checks each outcome against a table.
 * Answers are brought to text where possible, so one string comparison covers a result as well as
 * its absence. The tests share a fixture that is new for each test and whose session owns the
 * terms and values. Within one test the rows run in the same session, so a mode that is switched
 * on stays on for what follows.
 */
#include "morvex-engine/src/terms/conversions.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/domains/linear_algebra/result.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/tests/domains/linear_algebra/matrices.hpp"
#include "morvex-engine/tests/support/term_text.hpp"
#include "morvex-numeric/src/value/complex.hpp"

namespace morvex_engine {
namespace {

using namespace linear_algebra;
using Disposition = SolveDisposition::Kind;

// A TermId means something only together with the session that made it, so reading and writing
// both go through the one member session. The overloads of text bring every kind of answer to a
// string: an empty optional becomes "none", and an error becomes its own message.
struct Conversions : testing::Test {
  TermId term(std::string_view text) { return read_term(session, text); }
  std::string text(TermId term) { return write_term(session, term); }
  std::string text(std::optional<TermId> term) { return term ? text(*term) : "none"; }
  std::string text(const Result<TermId>& term) { return term ? text(*term) : term.error().to_string(); }

  Session session;
};

// The text of a matrix names the kind of its entries first, then gives rows split by semicolons,
// with complex entries as re,im. A flat list is one row and a bare number a 1 by 1 matrix. For
// example, Subtract[1/2, Multiply[2, I, I, I]] is 1/2 - 2·(-i) = 1/2 + 2i, shown as 1/2,2. One
// complex entry makes the whole matrix complex. Rows of unequal length, machine numbers and
// unknown heads give no matrix; neither does Multiply[], although Add[] counts as 0.
TEST_F(Conversions, terms_as_matrices) {
  const std::pair<const char*, const char*> rows[] = {
      {"{{1, 2}, {3, 4}}", "rationals 1 2; 3 4"},
      {"{1, -2/3, 100000000000000000000}", "rationals 1 -2/3 100000000000000000000"},
      {"5", "rationals 5"},
      {"{{1, I}}", "complex 1,0 0,1"},
      // Complex numbers come as sums and products of their parts; without an imaginary part left they are fractions.
      {"{0, Subtract[1/2, Multiply[2, I, I, I]], Negate[I], Add[]}", "complex 0,0 1/2,2 0,-1 0,0"},
      {"{Multiply[I, I], Plus[1, Times[2, 3], Minus[4]]}", "rationals -1 3"},
      {"{{1, 2}, {3}}", "none"},
      {"{{1, 2}, 3}", "none"},
      {"{1, {2}}", "none"},
      {"{}", "none"},
      {"{x}", "none"},
      {"{0.5}", "none"},
      {"{Multiply[]}", "none"},
      {"{Subtract[1, 2, 3]}", "none"},
      {"{j}", "none"},
      {"{Hold[1]}", "none"},
  };
  const auto read = [&](std::string_view list) {
    const auto matrix = term_to_exact_matrix_session(session, term(list));
    return matrix ? show(*matrix) : "none";
  };
  for (const auto& [list, matrix] : rows) {
    EXPECT_EQ(read(list), matrix) << list;
    // Both readers agree where there is nothing complex.
    if (const auto rational = term_to_rational_matrix_session(session.terms, term(list))) {
      // When the rational reader accepts a list it has to give the same text, so it can't accept a
      // row that wants "none" or a complex matrix.
      EXPECT_EQ(show(*rational), matrix) << list;
    }
  }
  // Two empty rows still make a matrix, of 2 rows and 0 columns, while {} in the table makes none.
  // With no entries to print, the shape is compared.
  const auto empty = term_to_exact_matrix_session(session, term("{{}, {}}"));
  EXPECT_EQ(empty->shape(), (MatrixShape{2, 0}));
  // This has to come after the table, where {j} must not be read: j and i are the imaginary unit
  // only in this mode.
  session.matrix_surface_mode = true;
  EXPECT_EQ(read("{j, i}"), "complex 0,1 0,1");
  // Here the names stand alone and not in a list, and are not taken for a matrix of one entry.
  for (const char* name : {"I", "J"}) EXPECT_FALSE(term_to_exact_matrix_session(session, term(name))) << name;
}

TEST_F(Conversions, shared_terms_are_read_once) {
  TermId tree = term("0");
  // Each level names the level below twice, so 200 more terms hold 2^200 paths down to the 0. A
  // reader that walks every path would never finish; it has to remember what it has read.
  for (int level = 0; level < 200; ++level) tree = push_semantic(session, SemanticOperator::Add, {tree, tree});
  EXPECT_TRUE(term_scalar_complex_session(session, tree)->re.is_zero());
}

// A part that is zero is left out of the term, and 0 + 0i is plain 0. The last row has 2^53 + 1,
// the first positive integer that a double can't hold, so it stands as an exact factor before
// Complex[0, 1] instead of inside Complex.
TEST_F(Conversions, complex_numbers_as_terms_and_back) {
  const struct {
    int64_t re, im;
    const char* term;
  } rows[] = {
      {0, 0, "0"},
      {0, 1, "Complex[0, 1]"},
      {0, -2, "Complex[0, -2]"},
      {3, -1, "Add[3, Complex[0, -1]]"},
      {0, (int64_t{1} << 53) + 1, "Multiply[9007199254740993, Complex[0, 1]]"},
  };
  for (const auto& [re, im, want] : rows) {
    const TermId made = complex_exact_to_term_session(session, {Integer(re), Integer(im)});
    EXPECT_EQ(text(made), want);
    // Reading the term back has to give both parts exactly, which would fail for the last row if
    // it had passed through a double.
    EXPECT_EQ(term_scalar_complex_session(session, made), (ExactComplex{Integer(re), Integer(im)}));
  }
}

TEST_F(Conversions, matrices_as_terms) {
  // Nested form keeps both levels of braces. Surface form drops the outer level for a single row
  // and both levels for a single entry, but a column keeps them, since {0.5, 2.5} would read as a
  // row.
  const struct {
    const char *matrix, *nested, *surface;
  } rows[] = {
      {"integers 7", "{{7}}", "7"},
      {"rationals 1/2 4 3", "{{1/2, 4, 3}}", "{1/2, 4, 3}"},
      {"machine 0.5; 2.5", "{{0.5}, {2.5}}", "{{0.5}, {2.5}}"},
      {"complex 1,0 0,1", "{{1, Complex[0, 1]}}", "{1, Complex[0, 1]}"},
  };
  for (const auto& row : rows) {
    const ValueId value = session.values.insert(session.matrices().intern(matrix(row.matrix)));
    // The row before leaves the mode on, so it is set back here. One value id is written in both
    // forms, which shows that the form is chosen when the term is made and not when the value is
    // stored.
    session.matrix_surface_mode = false;
    EXPECT_EQ(text(symbolic_term_from_value_id(session, value)), row.nested);
    session.matrix_surface_mode = true;
    EXPECT_EQ(text(symbolic_term_from_value_id(session, value)), row.surface);
  }
  // An integral entry is an integer, of whatever length.
  EXPECT_EQ(rational_to_term_session(session, Integer::parse("100000000000000000000").value()),
            term("100000000000000000000"));
  // Surface mode is still on from the last row, yet this function writes all levels; the two empty
  // rows keep the count of rows visible.
  EXPECT_EQ(text(matrix_to_nested_list_session(session, MatrixValue::zeros(ElementParentKind::Integers, 2, 0).value())),
            "{{}, {}}");

  // Only for values whose conversion fails, since it goes straight to the error. The three cases
  // are an id that no value has, a value whose matrix reference leads nowhere, and a domain
  // result, which this conversion doesn't take.
  const auto reason = [&](ValueId value) {
    return symbolic_term_from_value_id(session, value).error().details().at("reason").to_string();
  };
  EXPECT_EQ(reason(ValueId(1000)), "value_id_missing");
  EXPECT_EQ(reason(session.values.insert(MatrixRef(1000))), "matrix_ref_missing");
  EXPECT_EQ(reason(session.values.insert(std::make_unique<DomainResult>())), "value_domain_needs_publish_result");
}

TEST_F(Conversions, answers_about_matrices_as_terms) {
  using Kind = LinearAlgebraValue::Kind;
  // Builds the outcome of a solve; the numbers in free reappear as arguments of the answer, as the
  // 1 in LinearSolve[Infinite, 1].
  const auto solved = [](Disposition kind, std::optional<MatrixResult> solution, std::vector<uint64_t> free = {}) {
    return ExactSolveOutcome{std::move(solution), {kind, std::move(free)}};
  };
  const auto half = [] { return Rational::make(1, 2); };
  // The kind decides the form, even for equal matrices: "integers 7" is {{7}} as Matrix but 7 as
  // Array. Array also flattens a column to {7, 8, 9}, while ExactSolve keeps {{1}, {2}}. A rank of
  // 2^63 is one more than a signed 64-bit integer holds and gives none, as does a unique outcome
  // that carries no solution.
  const struct {
    LinearAlgebraValue value;
    const char* term;
  } rows[] = {
      {{Kind::Matrix, MatrixResult(matrix("integers 7"))}, "{{7}}"},
      {{Kind::Rank, RankResult{2}}, "2"},
      {{Kind::Rank, RankResult{uint64_t{1} << 63}}, "none"},
      {{Kind::Determinant, ExactScalarResult{half()}}, "1/2"},
      {{Kind::Array, MatrixResult(matrix("integers 7"))}, "7"},
      {{Kind::Array, MatrixResult(matrix("integers 7 8"))}, "{7, 8}"},
      {{Kind::Array, MatrixResult(matrix("integers 7; 8; 9"))}, "{7, 8, 9}"},
      {{Kind::Array, MatrixResult(matrix("integers 7 8; 9 10"))}, "{{7, 8}, {9, 10}}"},
      {{Kind::NullBasis, NullSpaceResult{MatrixValue::zeros(ElementParentKind::Rationals, 0, 3).value(), {}}}, "{}"},
      {{Kind::NullBasis, NullSpaceResult{matrix("rationals 1 0"), {0}}}, "{{1, 0}}"},
      {{Kind::InverseOutcome, solved(Disposition::Unique, matrix("rationals 1/2"))}, "{{1/2}}"},
      {{Kind::InverseOutcome, solved(Disposition::Singular, std::nullopt)}, "Inverse[Singular]"},
      {{Kind::ExactSolve, solved(Disposition::Unique, matrix("rationals 1; 2"))}, "{{1}, {2}}"},
      // One solution of many isn't shown as the solution.
      {{Kind::ExactSolve, solved(Disposition::Infinite, matrix("rationals 1; 0"), {1})}, "LinearSolve[Infinite, 1]"},
      {{Kind::ExactSolve, solved(Disposition::Infinite, std::nullopt)}, "LinearSolve[Infinite]"},
      {{Kind::ExactSolve, solved(Disposition::Unique, std::nullopt)}, "none"},
  };
  for (const auto& [value, want] : rows) EXPECT_EQ(text(linear_algebra_value_symbolic_term(session, value)), want);
}

// The answer is an exact angle or nothing. Negative numbers have Pi, positive ones 0, and zero has
// no direction. Numbers on the imaginary axis have plus or minus Pi/2, and -2 + 0i counts as a
// negative real. Off the axes, as at 1 + i, there is no answer, nor for 10^30, which is past the
// range of 64-bit integers.
TEST_F(Conversions, arguments_of_numbers) {
  // Makes any complex machine number, not only imaginary ones: the rows also use -2 + 0i and 1 +
  // i.
  const auto imaginary = [](double re, double im) {
    return NumericValue(morvex_numeric::Complex::try_new(re, im).value());
  };
  const std::pair<NumericValue, const char*> rows[] = {
      {-3, "Pi"},
      {5, "0"},
      {0, "none"},
      {Rational::make(-1, 2), "Pi"},
      {-0.5, "Pi"},
      {0.0, "none"},
      {imaginary(0, 1), "Divide[Pi, 2]"},
      {imaginary(0, -2), "Multiply[-1, Divide[Pi, 2]]"},
      {imaginary(-2, 0), "Pi"},
      {imaginary(1, 1), "none"},
      {Integer::parse("1000000000000000000000000000000").value(), "none"},
  };
  for (const auto& [number, argument] : rows) {
    EXPECT_EQ(text(exact_arg(session, number)), argument) << number.to_render_string();
  }
}

TEST_F(Conversions, shapes_of_terms) {
  // Only whole multiples of Pi have an answer, so Pi/2 has none. The factor may stand on either
  // side of Pi, and zero, exact or not, is the multiple 0.
  const std::pair<const char*, std::optional<int64_t>> angles[] = {{"Pi", 1},
                                                                   {"Add[Pi]", 1},
                                                                   {"Multiply[3, Pi]", 3},
                                                                   {"Multiply[Pi, -2]", -2},
                                                                   {"0.0", 0},
                                                                   {"0", 0},
                                                                   {"1", std::nullopt},
                                                                   {"Multiply[1/2, Pi]", std::nullopt},
                                                                   {"E", std::nullopt},
                                                                   {"x", std::nullopt},
                                                                   {"Multiply[Pi, Pi]", std::nullopt}};
  for (const auto& [angle, multiple] : angles)
    EXPECT_EQ(normalize_pi_angle_session(session.terms, term(angle)), multiple) << angle;

  // The square must match in all three respects: the exponent is 2, the function is the one asked
  // for, and it has a single argument.
  const auto is_square = [&](std::string_view square, ElementaryFunction function) {
    return is_trig_sq_session(session.terms, term(square), function);
  };
  EXPECT_TRUE(is_square("Power[Sin[x], 2]", ElementaryFunction::Sin));
  EXPECT_FALSE(is_square("Power[Sin[x], 2]", ElementaryFunction::Cos));
  EXPECT_FALSE(is_square("Power[Sin[x], 3]", ElementaryFunction::Sin));
  EXPECT_FALSE(is_square("Power[Sin[x, y], 2]", ElementaryFunction::Sin));
  // A head written as a number counts as well, and both of these numbers are taken for Abs.
  EXPECT_TRUE(is_square("Power[21[x], 2]", ElementaryFunction::Abs));
  EXPECT_TRUE(is_square("Power[113[x], 2]", ElementaryFunction::Abs));
  // Only the arguments are compared, so Sin and Cos may differ.
  EXPECT_TRUE(same_trig_arg_session(session.terms, term("Power[Sin[x], 2]"), term("Power[Cos[x], 2]")));
  EXPECT_FALSE(same_trig_arg_session(session.terms, term("Power[Sin[x], 2]"), term("Power[Cos[y], 2]")));

  // An application keeps its head and gets the new arguments in place of its own. A bare symbol
  // has no argument list to replace, so it is wrapped in ApplyHead.
  EXPECT_EQ(text(rebuild_application(session, term("f[]"), {term("3")})), "f[3]");
  EXPECT_EQ(text(rebuild_application(session, term("f"), {term("3")})), "ApplyHead[f, 3]");
}

TEST_F(Conversions, ranges_and_sorting) {
  const auto range = [&](int64_t start, int64_t end, int64_t step) {
    const auto values = range_int_terms(session, start, end, step);
    return values ? text(push_list(session, *values)) : "none";
  };
  EXPECT_EQ(range(5, 1, -2), "{5, 3, 1}");
  EXPECT_EQ(range(1, 0, 1), "{}");
  EXPECT_EQ(range(1, 5, 0), "none");
  // The next value would be past INT64_MAX, so the end has to be noticed without adding the step
  // first.
  EXPECT_EQ(range(INT64_MAX - 1, INT64_MAX, 5), "{9223372036854775806}");
  // INT64_MIN + INT64_MAX is -1, and adding INT64_MAX again gives INT64_MAX - 1. The distance from
  // start to end is 2^64 - 1, which doesn't fit in a signed integer.
  EXPECT_EQ(range(INT64_MIN, INT64_MAX, INT64_MAX), "{-9223372036854775808, -1, 9223372036854775806}");
  // This range would have 2^64 elements, a count that itself overflows 64 bits; the next one, with
  // 10,000,001 elements, is refused too.
  EXPECT_EQ(range(INT64_MIN, INT64_MAX, 1), "none");
  EXPECT_EQ(range(1, 10'000'001, 1), "none");

  // One item that isn't an exact integer makes the whole sort give nothing, instead of a list
  // sorted in part.
  const auto sorted = [&](std::string_view list) {
    const Children items = session.terms.children(term(list));
    const auto ids = sort_exact_integer_ids(session.terms, {items.begin(), items.end()});
    return ids ? text(push_list(session, *ids)) : "none";
  };
  EXPECT_EQ(sorted("{3, -1, 2}"), "{-1, 2, 3}");
  EXPECT_EQ(sorted("{3, x}"), "none");
}

}  // namespace
}  // namespace morvex_engine
