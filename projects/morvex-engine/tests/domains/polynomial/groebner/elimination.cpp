/*
 * Tests compute_elimination_basis on small ideals in t, x and y, under orders that rank the
 * variables to eliminate first. Results and errors are compared as text through show, with the
 * step count in brackets. One test covers finished bases and refused input, the other the
 * certificate of a complete run against runs stopped by either limit.
 */
#include "morvex-engine/src/domains/polynomial/groebner/elimination.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/domains/polynomial/groebner/ideals.hpp"

namespace morvex_engine::polynomial::testing {
namespace {

struct EliminationIdeal : ::testing::Test, Ideals {
  RingId without(uint32_t count, std::string_view field = "Q") {
    return ring(field, "txy", MonomialOrder::elimination(count, MonomialOrder::lex()));
  }
};

TEST_F(EliminationIdeal, KeepsTheElementsWithoutTheFirstVariables) {
  // With x = t^2 and y = t^3, both x^3 and y^2 are t^6, hence x^3 - y^2. For t - x alone nothing
  // is free of t, and the empty rest is refused.
  const std::tuple<RingId, const char*, const char*> cases[]{
      {without(1), "x - t^2, y - t^3", "x^3 - y^2 (7)"},
      {without(0), "t - x, x - y, y^2 - 1", "t - x, x - y, y^2 - 1 (0)"},
      {without(2), "t - x, x - y, y^2 - 1", "y^2 - 1 (0)"},
      {without(3), "t, t + 1", "-1 (1)"},
      {without(1), "t - x", "verify_empty_basis"},
      {without(1), "", "ideal_empty_generators"},
      {without(1, "Z"), "x", "groebner_requires_field"},
      {ring("Z", "txy"), "x", "elimination_order_required"},
  };
  for (const auto& [in, generators, basis] : cases) {
    EXPECT_EQ(show(compute_elimination_basis(list(in, generators), rings, no_limit, no_limit)), basis) << generators;
  }
}

TEST_F(EliminationIdeal, CertifiesOnlyWhatIsComplete) {
  const List generators = list(without(1), "t^2 - x, tx - 1, y^2 - 1");
  // t(tx - 1) gives t = x^2, so x^3 - 1 and y^2 - 1 are free of t: two elements, one pair to
  // check.
  const GroebnerComputation complete = *compute_elimination_basis(clone(generators), rings, no_limit, no_limit);
  EXPECT_TRUE(complete.certificate.is_verified());
  EXPECT_EQ(complete.certificate.elimination_count, 2u);
  EXPECT_EQ(complete.certificate.basis_length, 2u);
  EXPECT_EQ(complete.verification->pairs_checked, 1u);

  EXPECT_EQ(show(compute_elimination_basis(clone(generators), rings, 0, no_limit)), "y^2 - 1 (0); steps; pairs");
  // The three generators already fill the limit. basis_length counts them all, while only y^2 - 1
  // is free of t.
  const auto stopped = compute_elimination_basis(clone(generators), rings, no_limit, 3);
  EXPECT_EQ(show(stopped), "y^2 - 1 (1); full; pairs");
  EXPECT_FALSE(stopped->certificate.is_verified());
  EXPECT_EQ(stopped->certificate.elimination_count, 1u);
  EXPECT_EQ(stopped->certificate.basis_length, 3u);
}

}  // namespace
}  // namespace morvex_engine::polynomial::testing
