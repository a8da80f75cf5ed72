/*
 * Tests the way from polynomials over Z or Q to their images modulo primes and back.
 * map_polynomial_mod_prime makes an image, reconstruct_polynomial_from_modular_image lifts one
 * image to small fractions, and crt_combine_and_reconstruct_finite_field_polys first joins several
 * by the Chinese remainder theorem. Each has a test with fixed cases and errors, and the last test
 * sends random polynomials through four primes and expects them back unchanged.
 */
#include "morvex-engine/src/domains/polynomial/modular_image.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/domains/polynomial/cost.hpp"
#include "morvex-engine/tests/domains/polynomial/polynomials.hpp"

namespace morvex_engine::polynomial {
namespace {

using testing::Polynomials;

TEST(ModularImage, ReducesCoefficients) {
  // Modulo 7 the inverse of 2 is 4, so 3/2 becomes 12 = 5. Modulo 3 the same term is zero and
  // drops out, while 1/3 has no inverse there. "vanished" is for a nonzero polynomial whose image
  // is zero; a source that is zero itself gives plain "0".
  const struct {
    const char *source, *polynomial, *target, *variables, *outcome;
  } cases[] = {
      {"Q", "3/2 x + 1", "7", "x", "5x + 1"},
      {"Q", "3/2 x + 1", "3", "x", "1"},
      {"Q", "1/3 x", "3", "x", "modular_image_bad_denominator"},
      {"Z", "-x + 9/1", "7", "x", "6x + 2"},
      {"Z", "7x", "7", "x", "vanished"},
      {"Z", "0", "7", "x", "0"},
      {"7", "x", "Q", "y", "modular_image_source_must_be_z_or_q"},
      {"Q", "x", "Z/7", "y", "modular_image_target_must_be_finite_field"},
      {"Q", "x", "7", "y", "modular_image_ring_shape_mismatch"},
  };
  for (const auto& each : cases) {
    Polynomials p;
    const RingId source = p.ring(each.source, "x"), target = p.ring(each.target, each.variables);
    const auto image = map_polynomial_mod_prime(p.read(source, each.polynomial), target, p.rings);
    EXPECT_EQ(!image ? p.word(image.error()) : image->vanished ? "vanished" : p.show(image->polynomial), each.outcome);
    if (!image) continue;
    // Only successful cases get here, and their target is a bare prime, so its text can be
    // compared with the modulus.
    EXPECT_EQ(image->modulus.value().to_decimal_string(), each.target);
    EXPECT_TRUE(image->source_ring == source && image->target_ring == target && image->polynomial.ring == target);
  }
}

TEST(ModularImage, LiftsResiduesToSmallFractions) {
  Polynomials p;
  const RingId field = p.ring("101", "x"), rationals = p.ring("Q", "x"), integers = p.ring("Z", "x");
  // The polynomial is made with raw because residues such as 1/2 have to arrive as written for the
  // function to refuse them.
  const auto lifted = [&](const char* polynomial, RingId target, int modulus = 101) {
    return reconstruct_polynomial_from_modular_image(p.raw(field, polynomial), *Modulus::make(modulus), target,
                                                     p.rings);
  };
  // Modulo 101, 98 is -3; 50 is -1/2, since 2 * 50 = 100 = -1; 40 is -2/5, since 5 * 40 = 200 =
  // -2; and 101 is zero, so its term goes.
  EXPECT_EQ(p.show(lifted("3x^4 + 98x^3 + 50x^2 + 40x + 101", rationals)), "3x^4 - 3x^3 - 1/2 x^2 - 2/5 x");
  EXPECT_EQ(p.show(lifted("98x + 50", integers)), "reconstruct_non_integer_for_z_target");
  EXPECT_EQ(p.show(lifted("1/2", rationals)), "reconstruct_requires_integer_residue");
  EXPECT_EQ(p.show(lifted("1", field)), "reconstruct_target_must_be_z_or_q");
  EXPECT_EQ(p.show(lifted("1", p.ring("Q", "x", MonomialOrder::graded_lex()))), "reconstruct_ring_shape_mismatch");
  EXPECT_EQ(p.show(lifted("1", RingId(99))), "unknown_ring");
  // No fraction with numerator and denominator up to 7 equals 10 modulo 101. For 387 modulo 1155
  // there is a near hit, 3 * 387 = 1161 = 6, but 3 divides 1155, and 6/3 = 2 isn't congruent to
  // 387.
  for (const auto& failed : {lifted("10", rationals), lifted("387", rationals, 1155)}) {
    EXPECT_EQ(failed.error().to_string(),
              "MORVEX_UNSUPPORTED_OPERATION details={domain=polynomial, operation=rational_reconstruction_failed, "
              "reason=no_candidate}");
  }
}

TEST(ModularImage, Combines) {
  // 26 and 78 are both 3/4, since 4 * 26 = 104 = 3 modulo 101 and 4 * 78 = 312 = 3 modulo 103. The
  // residues 2 modulo 3 and 3 modulo 5 join to 8 modulo 15, which is 1/2: Z refuses it, while Q
  // goes on to the constant 4, for which no small fraction exists. A term absent from one image
  // counts as residue 0 there, as for 3x modulo 3. Images with the same prime are accepted if they
  // agree.
  const struct {
    std::vector<std::pair<const char*, const char*>> images;
    const char *target, *outcome, *integers = "Z", *variables = "x";
  } cases[] = {
      {{{"101", "26x"}, {"103", "78x"}}, "Q", "3/4 x"},
      {{{"3", "2x + 2"}, {"5", "4x + 2"}}, "Z", "-x + 2"},
      {{{"3", "2x + 1"}, {"5", "3x + 4"}}, "Q", "rational_reconstruction_failed"},
      {{{"3", "2x + 1"}, {"5", "3x + 4"}}, "Z", "reconstruct_non_integer_for_z_target"},
      {{{"3", "1"}, {"101", "3x + 1"}}, "Z", "3x + 1"},
      {{{"101", "-2x"}, {"101", "99x"}}, "Z", "-2x"},
      {{{"101", "2x"}, {"101", "2x + 1"}}, "Z", "crt_combine_inconsistent"},
      {{{"3", "0"}, {"5", "0"}}, "Q", "0"},
      {{{"3", "0"}, {"5", "0"}}, "7", "reconstruct_target_must_be_z_or_q"},
      {{{"Z/3", "x"}}, "Q", "reconstruct_image_must_be_finite_field"},
      {{{"3", "x"}}, "Q", "crt_combine_requires_at_least_two_images"},
      {{{"3", "x"}, {"5", "x"}}, "Q", "crt_combine_target_must_be_integer_ring", "Q"},
      {{{"3", "x"}, {"5", "x"}}, "Q", "crt_combine_ring_shape_mismatch", "Z", "y"},
  };
  for (const auto& each : cases) {
    Polynomials p;
    std::vector<CanonicalPolynomial> images;
    for (const auto& [prime, image] : each.images) images.push_back(p.read(p.ring(prime, "x"), image));
    EXPECT_EQ(p.show(crt_combine_and_reconstruct_finite_field_polys(images, p.ring(each.integers, each.variables),
                                                                    p.ring(each.target, "x"), p.rings)),
              each.outcome);
  }
}

TEST(ModularImage, EnoughImagesGiveThePolynomialBack) {
  Random random;
  Polynomials p;
  const MonomialOrder order = MonomialOrder::graded_reverse_lex();
  const RingId rationals = p.ring("Q", "xy", order), integers = p.ring("Z", "xy", order);
  for (int round = 0; round < 30; ++round) {
    // The random exponents go up to 4, so x^5 can't be cancelled. Its coefficient 1 survives
    // modulo every prime, so neither the polynomial nor an image is ever zero.
    const CanonicalPolynomial polynomial =
        *add_polynomial(p.random(rationals, random, 12, 4), p.read(rationals, "x^5"), p.rings);
    std::vector<CanonicalPolynomial> images;
    // The smallest prime alone couldn't tell many coefficients apart; it's the product of all four
    // that has to be large enough for the fractions to come back.
    for (std::string_view prime :
         {std::string_view("7"), testing::word_prime, testing::largest_word_prime, testing::long_prime}) {
      images.push_back(map_polynomial_mod_prime(polynomial, p.ring(prime, "xy", order), p.rings).value().polynomial);
    }
    ASSERT_EQ(p.show(crt_combine_and_reconstruct_finite_field_polys(images, integers, rationals, p.rings)),
              p.show(polynomial));
    // Set anew in each round, so every polynomial meets the same limit of ten steps, too few to
    // finish.
    std::optional<uint64_t> steps = 10;
    ASSERT_EQ(
        crt_combine_and_reconstruct_finite_field_polys(images, integers, rationals, p.rings, StepMeter(steps)).error(),
        budget_exceeded());
  }
}

}  // namespace
}  // namespace morvex_engine::polynomial
