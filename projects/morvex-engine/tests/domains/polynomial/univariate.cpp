/*
 * Checks division and greatest common divisors of polynomials in one variable. Tables of examples
 * fix results and the names of failures, random rounds check the identities that results have to
 * satisfy, and the last test runs high degrees, partly on a budget of steps. Division gives a
 * quotient and a remainder together, and the random gcd test uses exact division to judge its
 * results.
 */
#include "morvex-engine/src/domains/polynomial/univariate.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/domains/polynomial/cost.hpp"
#include "morvex-engine/tests/domains/polynomial/polynomials.hpp"

namespace morvex_engine::polynomial {
namespace {

using testing::Polynomials;

// Besides the rationals, the primes cover residues of one bit, of half a word, of a full word and
// of more than a word.
const std::string_view fields[] = {"Q", "2", testing::word_prime, testing::largest_word_prime, testing::long_prime};

TEST(Univariate, Division) {
  // Modulo 7, the 7x is kept as read and its leading coefficient is 0: dividing x^2 by it needs an
  // inverse and fails, while 1 has too low a degree for any step and comes back as the remainder.
  const struct {
    const char *domain, *variables;
    // A plain number, so that a mode which is refused, 4, can be tried too. Over Z mode 2 scales
    // the dividend by the leading coefficient of the divisor, once more than the difference in
    // degree: for x^3 by 2x^2 + x + 1 that is 2^2, and 4x^3 = (2x - 1)(2x^2 + x + 1) - x + 1.
    uint8_t mode;
    const char *a, *b, *outcome;
  } cases[] = {
      {"Q", "x", 1, "2x^3 + x - 1", "3x^2 + 1", "2/3 x; 1/3 x - 1"},
      {"Q", "x", 0, "x^2 - 1", "x - 1", "x + 1; 0"},
      {"Q", "x", 0, "x", "x^2", "exact_division_failed"},
      {"Q", "x", 2, "x^2", "2x + 1", "1/2 x - 1/4; 1/4"},
      {"Q", "x", 3, "x^2", "2x + 1", "1/2 x - 1/4; 1/4"},
      {"Q", "x", 4, "x^2", "x", "univariate_unsupported_domain"},
      {"Q", "x", 0, "0", "3", "0; 0"},
      {"Z", "x", 0, "2x^2 + 2x", "2x", "x + 1; 0"},
      {"Z", "x", 3, "x^2", "2x", "non_integer_coefficient"},
      {"Z", "x", 3, "x^2 + 1", "2x", "exact_division_failed"},
      {"Z", "x", 1, "x", "x", "field_division_in_integer_ring"},
      {"Z", "x", 1, "x", "0", "MORVEX_POLYNOMIAL_DIVISION_BY_ZERO"},
      {"Z", "x", 2, "x^3", "2x^2 + x + 1", "2x - 1; -x + 1"},
      {"Z", "x", 2, "x^3 + 1", "-2x^2", "-2x; 4"},
      {"Z", "x", 2, "x", "2x^2", "0; x"},
      {"Z/6", "x", 1, "x", "0", "univariate_unsupported_domain"},
      // What no step touches stays as it was given.
      {"Q", "x", 1, "x^3 + 2/1 x + 3/1", "x^2", "x; 2x + 3/1"},
      {"7", "x", 1, "x^3 - x - 1", "x^2", "x; 6x - 1"},
      {"7", "x", 1, "x^5 + 7x^2 - 1", "x^2", "x^3; 6"},
      {"7", "x", 1, "x^2", "7x", "MORVEX_DIVIDE_BY_ZERO"},
      {"7", "x", 1, "1", "7x", "0; 1"},
      // The dividend says which variable is meant.
      {"Q", "xy", 1, "3y^2 + y", "y - 1", "3y + 4; 4"},
      {"Q", "xy", 1, "0", "x", "0; 0"},
      {"Q", "xy", 1, "0", "y", "univariate_multivariate"},
      {"Q", "xy", 1, "x + y", "x", "univariate_multivariate"},
      {"Q", "xy", 1, "3", "x", "zero_polynomial"},
      {"Q", "", 1, "3", "2", "univariate_no_variables"},
      {"Q", "x", 1, "x^4294967295", "x + 1", "polynomial_too_large"},
      {"Z", "x", 2, "x^50000", "18446744073709551616x", "budget_exceeded"},
  };
  for (const auto& each : cases) {
    Polynomials p;
    const RingId ring = p.ring(each.domain, each.variables);
    // Plenty for the small examples. The last case would scale by 2^64 to the power of 50,000, a
    // number of 400 kB, and has to run out.
    std::optional<uint64_t> steps = 100'000;
    const auto value = div_univariate(p.read(ring, each.a), p.read(ring, each.b), each.mode, p.rings, StepMeter(steps));
    EXPECT_EQ(value ? p.show(value->quotient) + "; " + p.show(value->remainder) : p.word(value.error()), each.outcome)
        << each.a << " by " << each.b;
  }
}

TEST(Univariate, Gcd) {
  // With p as named in the table, x^2 + (p + 1)x + p is (x + 1)(x + p). Modulo p it becomes x^2 +
  // x, so the gcd there has degree 2 and the true one has 1. The divisor px + 1 loses its leading
  // term modulo p and leaves the constant 1, though the true gcd is x + 1/p.
  const struct {
    // Over a field a nonzero gcd is made monic, so 2x - 2 gives x - 1. Over Z the common factor of
    // the coefficients stays, as in 2x - 2 for 2x^2 - 2 and 4x - 4, and the leading coefficient
    // comes out positive.
    const char *domain, *a, *b, *outcome;
  } cases[] = {
      {"Q", "x^2 - 1", "2x - 2", "x - 1"},
      {"Q", "-2/3 x - 1/3", "4x^2 - 1", "x + 1/2"},
      {"Q", "0", "0", "0"},
      {"Q", "0", "3x", "x"},
      {"Q", "x^9 + 512", "3x^2 + 6x", "x + 2"},
      // The first primes above 2^62 are p = 4611686018427388039 and q = 4611686018427388073. The gcd is too large
      // modulo p, modulo q, and modulo both; it vanishes modulo p; and it looks like x + 1 modulo both.
      {"Q", "x^2 + x", "x^2 + 4611686018427388040x + 4611686018427388039", "x + 1"},
      {"Q", "x^2 + x", "x^2 + 4611686018427388074x + 4611686018427388073", "x + 1"},
      {"Q", "x", "x + 21267647932558655368413462566411458847", "1"},
      {"Q", "4611686018427388039x^2 + x", "4611686018427388039x + 1", "x + 1/4611686018427388039"},
      {"Q", "x^2 + 21267647932558655368413462566411458848x", "x + 21267647932558655368413462566411458848",
       "x + 21267647932558655368413462566411458848"},
      {"7", "x^2 + 6", "x^2 + 3x + 2", "x + 1"},
      {"7", "x^2 - 1", "x - 1", "x + 6"},
      {"7", "0", "0", "0"},
      {"7", "7x + 1", "0", "MORVEX_DIVIDE_BY_ZERO"},
      {"Z", "2x^2 - 2", "4x - 4", "2x - 2"},
      {"Z", "-x - 1", "x + 1", "x + 1"},
      {"Z", "0", "-2x - 4", "2x + 4"},
      {"Z", "6", "4", "2"},
      {"Z", "2x + 1", "4x + 2", "integer"},
      {"Z", "4x + 2", "8x + 4", "integer"},
      {"Z", "x", "2/1 x", "primitive_part"},
      {"Z/6", "x", "x", "univariate_unsupported_domain"},
      {"7", "x", "x^4294967295", "polynomial_too_large"},
  };
  for (const auto& each : cases) {
    Polynomials p;
    const RingId ring = p.ring(each.domain, "x");
    EXPECT_EQ(p.show(gcd_univariate(p.read(ring, each.a), p.read(ring, each.b), p.rings)), each.outcome) << each.a;
  }
}

TEST(Univariate, QuotientTimesDivisorPlusRemainder) {
  Random random;
  Polynomials p;
  for (std::string_view domain : {fields[0], fields[1], fields[2], fields[3], fields[4], std::string_view("Z")}) {
    const RingId ring = p.ring(domain, "x");
    for (int round = 0; round < 50; ++round) {
      CanonicalPolynomial a = p.random(ring, random, 10, 14);
      const CanonicalPolynomial b = p.random(ring, random, 5, 6);
      // Zero has no leading term, and the degrees below are read from terms[0].
      if (a.terms.empty() || b.terms.empty()) continue;
      // Over a field this mode divides without scaling, so one call serves all the domains.
      const auto [q, r] = div_univariate(a, b, division_mode::pseudo, p.rings).value();
      const uint32_t m = a.terms[0].exponents[0], n = b.terms[0].exponents[0];
      const CanonicalPolynomial leading = p.read(ring, b.terms[0].coefficient.to_render_string());
      // Over Z the identity holds for the scaled dividend. The loop multiplies m - n + 1 times,
      // three times for degrees 5 and 3, and not at all when the divisor has the higher degree.
      for (uint32_t power = n; domain == "Z" && power <= m; ++power) a = *mul_polynomial(a, leading, p.rings);
      ASSERT_EQ(p.show(add_polynomial(*mul_polynomial(q, b, p.rings), r, p.rings)), p.show(a));
      // For a constant divisor n is 0, so the remainder has to be zero.
      ASSERT_TRUE(r.terms.empty() || r.terms[0].exponents[0] < n);
    }
  }
}

TEST(Univariate, GcdDividesBothAndHoldsAPlantedFactor) {
  Random random;
  Polynomials p;
  // Exact division fails when something is left over, so having a value at all means that the
  // divisor divides.
  const auto divides = [&](const CanonicalPolynomial& divisor, const CanonicalPolynomial& multiple) {
    return div_univariate(multiple, divisor, division_mode::exact, p.rings).has_value();
  };
  for (std::string_view domain : fields) {
    const RingId ring = p.ring(domain, "x");
    for (int round = 0; round < 50; ++round) {
      const CanonicalPolynomial planted = p.random(ring, random, 5, 4);
      const CanonicalPolynomial a = *mul_polynomial(planted, p.random(ring, random, 6, 12), p.rings);
      const CanonicalPolynomial b = *mul_polynomial(planted, p.random(ring, random, 6, 6), p.rings);
      // The gcd of two zeros is zero and has no terms[0]. This also skips each round with a zero
      // planted factor, by which the last check below would divide.
      if (a.terms.empty() && b.terms.empty()) continue;
      const CanonicalPolynomial gcd = gcd_univariate(a, b, p.rings).value();
      // Dividing both shows a common divisor; being a multiple of the planted factor shows that
      // this factor was not lost. The leading 1 can be asked for because only fields are tried.
      ASSERT_TRUE(gcd.terms[0].coefficient.is_one() && divides(gcd, a) && divides(gcd, b) && divides(planted, gcd))
          << p.show(a) << ", " << p.show(b);
    }
  }
}

TEST(Univariate, HighDegreesCostWhatTheyNeed) {
  Polynomials p;
  const RingId rationals = p.ring("Q", "x"), integers = p.ring("Z", "x");
  std::optional<uint64_t> steps = 1'000'000;
  // The quotient is x^99999 + ... + x + 1, so the budget allows ten steps for each of its terms.
  // Work that grew with the square of the degree would not fit.
  const auto value = div_univariate(p.read(rationals, "x^100000 - 1"), p.read(rationals, "x - 1"), division_mode::exact,
                                    p.rings, StepMeter(steps));
  EXPECT_EQ(value.value().quotient.terms.size(), 100'000);

  const auto pseudo =
      div_univariate(p.read(integers, "x^10001"), p.read(integers, "2x"), division_mode::pseudo, p.rings);
  // The dividend is scaled by 2^10001, and dividing by 2x takes one factor of 2 away again.
  EXPECT_EQ(pseudo.value().quotient.terms.at(0).coefficient, NumericValue(*Integer::pow_u32(2, 10'000)));

  steps = 100'000;
  const RingId field = p.ring(testing::word_prime, "x");
  // The first division alone has a quotient of about 50,000 terms, and the remainders after it are
  // long too, so the budget has to stop the search for a gcd.
  EXPECT_EQ(
      gcd_univariate(p.read(field, "x^100000 + 1"), p.read(field, "x^50000 + x^49999 + 1"), p.rings, StepMeter(steps))
          .error(),
      budget_exceeded());
}

}  // namespace
}  // namespace morvex_engine::polynomial
