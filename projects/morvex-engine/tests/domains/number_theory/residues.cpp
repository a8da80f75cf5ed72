/*
 * Runs random operations both in the kind of residues picked for a modulus and in LongResidues,
 * and expects the same results. Moduli and operands crowd around word boundaries, where carries
 * and borrows arise.
 */
#include "morvex-engine/src/domains/number_theory/residues.hpp"

#include "morvex-engine/tests/domains/number_theory/numbers.hpp"

namespace morvex_engine::number_theory {
namespace {

// Each word is often 0, 1, all ones or beside a power of two.
Integer two_words(Random& random) {
  const auto word = [&] { return random.one_in(3) ? random() : random.corner(); };
  return from_limbs({word(), word()});
}

// Odd, and on either side of where a word or its highest bit ends.
Integer corner_modulus(Random& random) {
  constexpr uint32_t exponents[] = {63, 64, 127, 128};
  // Odd, from -99 to 101, so its sum with a power of two is odd too.
  const int64_t distance = 2 * random.between(-50, 50) + 1;
  Integer n = random.one_in(3) ? two_words(random) : power(2, exponents[random.below(4)], distance);
  if (!n.is_odd()) n = Integer::add(n, 1);
  // 0 was raised to 1 above, so 0 and 1 both end as 3.
  return n.is_one() ? Integer(3) : std::move(n);
}

TEST(Residues, EveryKindAgreesWithLongNumbers) {
  Random random;
  for (int round = 0; round < 20'000; ++round) {
    const Integer n = corner_modulus(random);
    const auto operand = [&] {
      // Values just below, at and above the modulus.
      if (random.one_in(3)) return Integer::add(n, random.between(-3, 3));
      return random.one_in(2) ? two_words(random) : random_integer(random);
    };
    const Integer a = operand(), b = operand(), exponent = residue_of(operand(), n);
    SCOPED_TRACE(show(a) + ", " + show(b) + ", exponent " + show(exponent) + " modulo " + show(n));
    const LongResidues general(n);
    const Integer u = general.from(a), v = general.from(b);
    with_residues(n, [&](const auto& residues) {
      const auto x = residues.from(a), y = residues.from(b);
      EXPECT_EQ(x == y, u == v);
      // The general result goes through from as well, so that both sides are compared in the form
      // this kind holds.
      EXPECT_TRUE(residues.add(x, y) == residues.from(general.add(u, v)));
      EXPECT_TRUE(residues.sub(x, y) == residues.from(general.sub(u, v)));
      EXPECT_TRUE(residues.mul(x, y) == residues.from(general.mul(u, v)));
      EXPECT_TRUE(residues.power(x, exponent) == residues.from(general.power(u, exponent)));
      EXPECT_EQ(show(residues.gcd_with_modulus(x)), show(general.gcd_with_modulus(u)));
    });
    // A failed EXPECT stops neither the lambda nor the loop, so the first round that fails ends
    // the test here.
    if (HasFailure()) return;
  }
}

}  // namespace
}  // namespace morvex_engine::number_theory
