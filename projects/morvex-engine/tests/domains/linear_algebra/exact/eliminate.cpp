/*
 * Tests exact elimination in three ways: against results written out by hand, against determinants
 * of the largest possible size, and against a plain elimination on fractions with random matrices.
 * The reduced form, the rank and the determinant are asked of the public functions and also of the
 * routine that works on fractions directly, and must agree throughout. A last test looks at
 * memory: a large matrix that collapses at once has to succeed, and one whose numbers keep growing
 * has to end in an exception.
 */
#include "morvex-engine/src/domains/linear_algebra/exact/eliminate.hpp"

#include <gtest/gtest.h>

#include <bit>

#include "morvex-engine/src/domains/linear_algebra/exact/echelon.hpp"
#include "morvex-engine/tests/domains/linear_algebra/exact/textbook.hpp"
#include "morvex-engine/tests/domains/linear_algebra/matrices.hpp"

namespace morvex_engine::linear_algebra {

// Puts the pivot columns after the matrix, as in "rationals 1 2; 0 0, pivots 0". Without pivots
// the text ends in the bare word.
std::string show(const RrefResult& result) {
  std::string text = show(result.matrix.value) + ", pivots";
  for (uint64_t col : result.pivot_cols) text += " " + std::to_string(col);
  return text;
}
std::string show(const ExactScalarResult& result) { return show(result.value); }

namespace {

const std::string rref_machine = "! MORVEX_TYPE_MISMATCH details={reason=rref_requires_exact}";
const std::string complex_entry = "! MORVEX_TYPE_MISMATCH details={reason=cannot_promote_complex_to_rationals}";

// In the 3x4 case, taking away 2 and 3 times the first row leaves 0 0 -2 -4 twice. Column 1 thus
// has no pivot, column 2 has one, and the third row becomes zero: pivots 0 and 2, rank 2. Matrices
// without rows or columns keep their shape and have no pivots.
TEST(Elimination, ReducedForms) {
  const std::pair<const char*, std::string> cases[] = {
      {"integers 0 1; 1 0", "rationals 1 0; 0 1, pivots 0 1"},
      {"integers 1 2; 2 4", "rationals 1 2; 0 0, pivots 0"},
      {"integers 0 1 2; 0 0 3", "rationals 0 1 0; 0 0 1, pivots 1 2"},
      {"integers 1 2 1 3; 2 4 0 2; 3 6 1 5", "rationals 1 2 0 1; 0 0 1 2; 0 0 0 0, pivots 0 2"},
      {"rationals 2 1/3; 4 5", "rationals 1 0; 0 1, pivots 0 1"},
      {"rationals 1/2 1/3 1/5", "rationals 1 2/3 2/5, pivots 0"},
      {"integers 0 0; 0 0; 0 0", "rationals 0 0; 0 0; 0 0, pivots"},
      {"integers 0x3", "rationals 0x3, pivots"},
      {"integers 2x0", "rationals 2x0, pivots"},
      {"machine 1.0 2.0", rref_machine},
      {"complex 0x0", complex_entry},
  };
  for (const auto& [text, want] : cases) EXPECT_EQ(show(rref_rational(view(text))), want) << text;
  EXPECT_EQ(rank_exact(matrix("integers 1 2 1 3; 2 4 0 2; 3 6 1 5")), RankResult{2});
  EXPECT_EQ("! " + rank_exact(matrix("machine 1.0")).error().to_string(), rref_machine);
}

// In the case marked below, the first step leaves 2 * 2 - 4 * 1 = 0 in the pivot's place, so rows
// must be swapped and the sign turned to reach 15. A matrix without entries has the determinant 1,
// the empty product, even as a complex one. The shape is checked before the type: a machine matrix
// that isn't square is refused for its shape.
TEST(Elimination, Determinants) {
  const std::pair<const char*, std::string> cases[] = {
      {"integers 0x0", "1"},
      {"complex 0x0", "1"},
      {"rationals -7/3", "-7/3"},
      {"integers 0 1; 1 0", "-1"},
      {"integers 2 4 1; 1 2 3; 5 7 9", "15"},  // after one step the next pivot is 0
      {"integers 1 2; 2 4", "0"},
      {"rationals 1 1/2 1/3 1/4; 1/2 1/3 1/4 1/5; 1/3 1/4 1/5 1/6; 1/4 1/5 1/6 1/7", "1/6048000"},
      {"machine 1.0 2.0", "! MORVEX_SHAPE_MISMATCH details={reason=det_requires_square}"},
      {"machine 1.0", "! MORVEX_TYPE_MISMATCH details={reason=bareiss_requires_exact}"},
      {"complex 1,0", complex_entry},
  };
  for (const auto& [text, want] : cases) EXPECT_EQ(show(det_bareiss(view(text))), want) << text;
}

// No matrix of 1 and -1 has a larger determinant than these, n^(n/2): nothing is left of the room for the numbers.
TEST(Elimination, LargestDeterminants) {
  // The determinant is +n^(n/2) for these sizes: 4^2 = 16, 16^8 and 64^32. With n = 2 the same
  // pattern would give -2, so that size can't simply be added.
  for (const uint64_t n : {4, 16, 64}) {
    // The entry is -1 where row and column number share an odd number of set bits. For n a power
    // of two this makes any two different rows orthogonal, which is what drives the determinant to
    // its limit.
    const auto sign = [](uint64_t row, uint64_t col) { return Integer(std::popcount(row & col) % 2 == 0 ? 1 : -1); };
    const auto determinant = det_bareiss(generate({n, n}, sign).value());
    EXPECT_EQ(show(determinant), show(*Integer::pow_u32(n, static_cast<uint32_t>(n / 2))));
  }
}

TEST(Elimination, AgreesWithTheTextbook) {
  Random random;
  for (int round = 0; round < 500; ++round) {
    // Sizes run from 0 to 6, so empty matrices are included. Half the rounds force a square, since
    // the determinant is checked for squares alone.
    const uint64_t rows = random.below(7), cols = random.one_in(2) ? rows : random.below(7);
    const MatrixValue matrix = random_matrix(random, rows, cols);
    const Textbook want(matrix);
    const RrefResult got = rref_rational(matrix).value();
    ASSERT_EQ(got.pivot_cols, want.pivot_cols) << show(matrix);
    ASSERT_EQ(got.matrix.value.to_rationals_row_major().value(), want.entries) << show(matrix);
    ASSERT_EQ(rank_exact(matrix)->rank, want.pivot_cols.size()) << show(matrix);

    using enum EchelonQuestion::Kind;
    // The fraction routine is given a view of Rational entries, so a matrix of integers has to be
    // promoted first.
    const MatrixValue rationals = matrix.promote_integers_to_rationals().value();
    const auto on_fractions = [&](EchelonQuestion::Kind kind) {
      return echelon_on_fractions(rationals.view<Rational>(), {kind}, UINT32_MAX).value();
    };
    Echelon reduced = on_fractions(ReducedForm);
    // Brings the list to full size before the comparison: entries missing at the end, where the
    // zero rows of a reduced form stand, are filled with default rationals, which are zero.
    reduced.reduced.resize(rows * cols);
    ASSERT_EQ(reduced.reduced, want.entries) << show(matrix);
    ASSERT_EQ(on_fractions(Rank).pivot_cols, want.pivot_cols) << show(matrix);

    if (rows != cols) continue;
    ASSERT_EQ(det_bareiss(matrix)->value, want.determinant) << show(matrix);
    ASSERT_EQ(on_fractions(Determinant).determinant, want.determinant) << show(matrix);
  }
}

// All entries of the first matrix are equal, so a single step clears everything below the first
// row and the rank is 1. Memory reserved up front for the worst case would make this easy matrix
// fail too.
TEST(Elimination, RefusesMoreMemoryThanTheHeapHasUnlessTheMatrixIsEasy) {
  const auto easy = generate({400, 400}, [](uint64_t, uint64_t) { return Integer(INT64_MAX); }).value();
  EXPECT_EQ(rank_exact(easy), RankResult{1});
  Random random;
  // The shift binds tighter than the or, so bit 62 is set in each entry and none is small. The
  // determinant of such a matrix can grow to about 400 * 64 = 25,600 bits.
  const auto large = generate({400, 400}, [&](uint64_t, uint64_t) { return Integer(random() | 1ul << 62); }).value();
  EXPECT_THROW(static_cast<void>(det_bareiss(large)), morvex_numeric::HeapExhausted);
}

}  // namespace
}  // namespace morvex_engine::linear_algebra
