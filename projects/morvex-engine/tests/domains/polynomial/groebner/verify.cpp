/*
 * Tests verify_groebner_basis, which reports the first pair that fails, counted from one, or the
 * number of pairs when all pass. Fixed cases pin that number and the errors for malformed input.
 * Random bases from F4 are then altered in several ways, and the report must match the one from
 * Plain, which reduces every pair up to the first failure.
 */
#include "morvex-engine/src/domains/polynomial/groebner/verify.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/domains/polynomial/groebner/f4.hpp"
#include "morvex-engine/tests/domains/polynomial/groebner/plain.hpp"

namespace morvex_engine::polynomial::testing {
namespace {

struct GroebnerVerifier : ::testing::Test, Ideals {};

TEST_F(GroebnerVerifier, ReportsTheFirstPairThatFails) {
  const RingId lex = ring("Q", "xyz");
  // In "z, x^2 + y, xy" the first two pairs have coprime leads and the third leaves y^2, hence the
  // failure at 3. In the field of 7, 7x^2 + y is just y, coprime to x.
  const std::tuple<RingId, const char*, const char*> cases[]{
      {lex, "x^2 + y, xy", "failed at 1"},
      {lex, "z, x^2 + y, xy", "failed at 3"},
      {lex, "x^2 + y, xy, y^2", "passed 3"},
      {lex, "x", "passed 0"},
      // All three pairs have one lcm, and each could vouch for the others.
      {lex, "xy, xz, yz + 1", "failed at 2"},
      {lex, "x, x, x + 1", "failed at 2"},
      // An exponent overflows in the matrix; single reductions decide then, with their own bounds.
      {lex, "x^2 + y, xy, xz^2 + z^4294967295", "failed at 1"},
      {lex, "x^2 + xy, x + y, y - z^4294967295", "packed_exponent_overflow"},
      {lex, "x^70000, y", "passed 1"},
      {ring("7", "xy"), "7x^2 + y, x", "passed 1"},
      {ring("7", "xy"), "x, 7y", "zero_polynomial"},
      {lex, "", "verify_empty_basis"},
      {ring("Z", "x"), "x", "verify_requires_field"},
  };
  for (const auto& [in, basis, report] : cases) {
    EXPECT_EQ(show(verify_groebner_basis(list(in, basis), rings)), report) << basis;
  }

  List odd = list(lex, "x, y");
  odd[1].terms[0].exponents.pop_back();
  EXPECT_EQ(show(verify_groebner_basis(odd, rings)), "monomial_layout_exponent_length");
  // The exponents are still one short here, so this also pins that the ring is compared before
  // their length.
  odd[1].ring = RingId(99);
  EXPECT_EQ(show(verify_groebner_basis(odd, rings)), "verify_ring_mismatch");
  odd[0].ring = RingId(99);
  EXPECT_EQ(show(verify_groebner_basis(odd, rings)), "unknown_ring");
  // Each reduction by x - 1 lowers the exponent by one, so 60000 would take far more than 1000
  // steps.
  EXPECT_TRUE(ran_out(verify_groebner_basis(list(lex, "x^60000 - 1, x - 1"), rings, Budget{1000})));
}

// Bases, shuffled, with an element twice, with one left out, or with one coefficient changed.
TEST_F(GroebnerVerifier, AgreesWithThePlainVerifier) {
  Random source;
  size_t passed = 0, failed = 0;
  for (const RingId in : all_kinds_of_rings()) {
    for (int round = 0; round < 8; ++round) {
      // Computations stopped by the round or element limit are kept, since their unfinished bases
      // can give the verifier failures to find.
      auto computed = compute_groebner_basis_f4(random_generators(in, source), rings, 12, 10, Budget{1000});
      if (ran_out(computed)) continue;
      List basis = std::move(computed.value().basis);
      std::ranges::shuffle(basis, source);
      if (source.one_in(3)) basis.push_back(basis.front().clone());
      // Needs a second element, so the basis never becomes empty, which the verifier would refuse.
      if (basis.size() > 1 && source.one_in(3)) basis.erase(basis.begin() + source.below(basis.size()));
      if (source.one_in(3)) basis.back().terms.back().coefficient = 1;

      const auto report = verify_groebner_basis(basis, rings, Budget{2000});
      if (ran_out(report)) continue;
      ASSERT_EQ(show(report), show(Plain(rings, in).verify(basis))) << show(basis);
      ++(report->passed ? passed : failed);
    }
  }
  // Guards against a run where nearly all rounds were skipped or ended the same way.
  EXPECT_GT(passed, 10u);
  EXPECT_GT(failed, 10u);
}

}  // namespace
}  // namespace morvex_engine::polynomial::testing
