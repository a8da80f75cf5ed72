/*
 * Tests factor_univariate, which splits linear factors with rational roots off a polynomial and
 * gives the rest as a further component or a residual. factored() renders a result as one line for
 * the table of examples. times_root() builds polynomials from known roots and roots_in() reads
 * roots back, so the random tests can plant roots, factor and compare. The last two tests bound
 * the work by a step budget.
 */
#include "morvex-engine/src/domains/polynomial/factor.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/domains/polynomial/cost.hpp"
#include "morvex-engine/tests/domains/polynomial/polynomials.hpp"

namespace morvex_engine::polynomial {
namespace {

using testing::Polynomials;

// "unit; component, component; left residual (limit)"
std::string factored(Polynomials& p, const CanonicalPolynomial& polynomial, uint32_t max_degree, uint32_t max_rounds) {
  const auto result = factor_univariate(polynomial, p.rings, max_degree, max_rounds);
  if (!result) return p.word(result.error());
  std::string text = result->unit.to_render_string();
  for (const auto& component : result->components) {
    text.append(&component == &result->components[0] ? "; " : ", ").append(p.show(component.polynomial));
  }
  if (result->has_residual) text.append("; left ").append(p.show(result->residual));
  if (result->degree_limited) text += " (degree)";
  if (result->round_limited) text += " (rounds)";
  return text;
}

// Returns polynomial * (x - root). The ring must have one variable, as each term pushed here has
// one exponent.
CanonicalPolynomial times_root(Polynomials& p, const CanonicalPolynomial& polynomial, const Rational& root) {
  PolynomialBuilder factor(polynomial.ring);
  factor.push_term(1, {1});
  factor.push_term(Rational::neg(root), {0});
  return *mul_polynomial(polynomial, *factor.build(p.rings), p.rings);
}

// Reads the root off each linear component, in their order: 2x - 1 gives 1/2, and a lone term such
// as x has no constant, so its root is 0. Components of other degrees are skipped, and the
// residual isn't looked at.
std::vector<Rational> roots_in(const PolynomialFactorization& factorization) {
  std::vector<Rational> roots;
  for (const auto& component : factorization.components) {
    const auto& terms = component.polynomial.terms;
    if (terms[0].exponents[0] != 1) continue;
    const Rational constant = terms.size() == 2 ? as_rational(terms[1].coefficient) : Rational();
    roots.push_back(*Rational::try_div(Rational::neg(constant), as_rational(terms[0].coefficient)));
  }
  return roots;
}

TEST(Factor, Examples) {
  // Candidates for roots go by rising numerator, then minus before plus, then rising denominator,
  // so 2x^3 - 3x^2 - 3x + 2 gives -1, 1/2 and 2. The unit makes up for scaled factors: 1/4 (2x -
  // 1)(2x + 1) = x^2 - 1/4. With 0 rounds x^2 - 1 is left whole over both Q and 7, but only over Q
  // is the round limit named.
  const struct {
    const char *domain, *polynomial, *outcome;
    uint32_t max_degree = 64, max_rounds = 10000;
    const char* variables = "x";
  } cases[] = {
      {"Q", "0", "factor_zero_polynomial"},
      {"Q", "5", "5"},
      {"Z", "3x + 6", "1; 3x + 6", 64, 0},
      {"Q", "2x^3 - 3x^2 - 3x + 2", "1; x + 1, 2x - 1, x - 2"},
      {"Q", "3x^2 - 12", "1; x + 2, 3x - 6"},
      {"Z", "-2x^2 + 2", "1; x + 1, -2x + 2"},
      {"Q", "2x^2 - 3x + 1", "1; x - 1, 2x - 1"},
      {"Q", "x^2 - 2x + 1", "1; x - 1, x - 1"},
      {"Q", "x^3 - x", "1; x + 1, x - 1, x"},
      {"Q", "2/1 x^2 - 4", "1; 2/1 x^2 - 4"},
      {"Q", "x^4 + 4", "1; left x^4 + 4"},
      {"Q", "x^4 - x^3 - 2x + 2", "1; x - 1; left x^3 - 2"},
      // Has a root modulo every prime, and none in the rationals.
      {"Z", "x^6 - 251x^4 + 6851x^2 - 48841", "1; left x^6 - 251x^4 + 6851x^2 - 48841"},
      {"Z", "9200527969062830400x^3 + x + 9200527969062830400",
       "1; left 9200527969062830400x^3 + x + 9200527969062830400"},
      // Roots that are no candidates.
      {"Q", "x^3", "1; x, x, x"},
      {"Q", "x^3 - 2x^2", "1; x, x - 2, x"},
      {"Q", "x^4 + x", "1; x + 1, x, x^2 - x + 1"},
      {"Q", "x^3 - 1/8", "1; 2x - 1, 1/2 x^2 + 1/4 x + 1/8"},
      {"Q", "x^3 - 1073741824x^2 - 1152921504606846976x + 1237940039285380274899124224",
       "1; x + 1073741824, x - 1073741824, x - 1073741824"},
      {"Q", "x^2 - 1/4", "1/4; 2x - 1, 2x + 1"},
      {"Q", "-x^2 + 1/4", "-1/4; 2x + 1, 2x - 1", 64, 1},
      {"Z", "5x^2", "5; x, x"},
      // 2^62 (x - 4)(x - 1/2): the constant is tried only as 1 and as 2^63, which leaves 1/2 a candidate.
      {"Z", "4611686018427387904x^2 - 20752587082923245568x + 9223372036854775808",
       "1; 2x - 1, 2305843009213693952x - 9223372036854775808"},
      // Of the roots -2/3, 3/4 and 8 only the last is the long constant over a divisor of the leading coefficient.
      {"Z", "3458764513820540928x^3 - 27958346486716039168x^2 + 576460752303423488x + 13835058055282163712",
       "1; x - 8; left 3458764513820540928x^2 - 288230376151711744x - 1729382256910270464 (rounds)", 64, 1},
      {"Q", "x^65 - 1", "1; left x^65 - 1 (degree)"},
      {"Q", "x", "1; left x (degree)", 0},
      {"Q", "x^2 - 1", "1; x + 1; left x - 1 (rounds)", 64, 1},
      {"Q", "x^2 - 1", "1; left x^2 - 1 (rounds)", 64, 0},
      {"Q", "x^5", "1; x, x; left x^3 (rounds)", 64, 2},
      {"Q", "x^4294967295 - 1", "polynomial_too_large", UINT32_MAX},
      {"7", "x^2 - 1", "1; left x^2 - 1", 64, 0},
      {"7", "7x + 1", "1"},
      {"7", "7x", "factor_zero_polynomial"},
      {"Q", "y^2 - 1", "1; y + 1, y - 1", 64, 9, "xy"},
      {"Q", "x + y", "1; x + y", 64, 9, "xy"},
      {"Q", "x^2 + y", "factor_requires_univariate", 64, 9, "xy"},
      {"Q", "xy", "factor_requires_univariate", 1, 9, "xy"},
  };
  for (const auto& each : cases) {
    Polynomials p;
    const CanonicalPolynomial polynomial = p.raw(p.ring(each.domain, each.variables), each.polynomial);
    EXPECT_EQ(factored(p, polynomial, each.max_degree, each.max_rounds), each.outcome) << each.polynomial;
  }
}

TEST(Factor, GivesBackEveryRootAndMultipliesBack) {
  Random random;
  Polynomials p;
  const RingId ring = p.ring("Q", "x");
  // Gives an integer from lowest to 6, and one time in five multiplies it by a number of about
  // 2^69, to get past 64 bits. With lowest = 1 it can't be 0 and may serve as a denominator.
  const auto number = [&](int lowest) {
    const Integer small = random.between(lowest, 6);
    return random.one_in(5) ? Integer::mul(Integer::from_u128((__uint128_t{1} << 69) + random()), small)
                            : small.clone();
  };
  for (int round = 0; round < 150; ++round) {
    CanonicalPolynomial polynomial = p.read(ring, random.one_in(2) ? "1" : "-6/5");
    std::vector<Rational> planted;
    for (int left = random.between(0, 6); left > 0; --left) {
      const bool again = !planted.empty() && random.one_in(4);
      // One time in four the last root is planted again, so that multiple roots occur.
      planted.push_back(again ? planted.back().clone() : Rational::make(number(-6), random.one_in(2) ? 1 : number(1)));
      polynomial = times_root(p, polynomial, planted.back());
    }
    for (int left = random.between(0, 3); left > 0; --left) {
      // None of these has a rational root: the first has the roots +-sqrt(2), the other two have
      // negative discriminants. So planted stays the full list.
      const char* irreducible[] = {"x^2 - 2", "3x^2 + x + 1180591620717411303424", "x^2 + 1/4"};
      polynomial = *mul_polynomial(polynomial, p.read(ring, irreducible[random.below(3)]), p.rings);
    }

    const PolynomialFactorization result = factor_univariate(polynomial, p.rings, 64, 10000).value();
    CanonicalPolynomial product = p.read(ring, result.unit.to_render_string());
    for (const auto& component : result.components) product = *mul_polynomial(product, component.polynomial, p.rings);
    if (result.has_residual) product = *mul_polynomial(product, result.residual, p.rings);
    ASSERT_EQ(p.show(product), p.show(polynomial));
    // A permutation counts repeats, so a root planted twice must come back twice.
    ASSERT_TRUE(std::ranges::is_permutation(roots_in(result), planted)) << p.show(polynomial);
  }
}

TEST(Factor, TheFirstRoundTakesTheRootThatASearchMeetsFirst) {
  Random random;
  Polynomials p;
  const RingId ring = p.ring("Q", "x");
  for (int round = 0; round < 200; ++round) {
    CanonicalPolynomial polynomial = p.read(ring, std::to_string(random.between(1, 12)));
    std::vector<Rational> roots;
    for (int i = 0; i < 3; ++i) {
      roots.push_back(Rational::make(random.between(-4, 4), random.between(1, 4)));
      polynomial = times_root(p, polynomial, roots.back());
    }
    const auto numerator = [](const MonomialTerm& term) {
      return std::abs(*as_rational(term.coefficient).numerator().to_i64());
    };
    // The first candidates are u / v, with u dividing the numerator of the constant and v that of
    // the leading coefficient; the coefficients' own denominators are ignored. If x divides the
    // polynomial there is no constant term, and c is 1.
    const int64_t a = numerator(polynomial.terms.front());
    const int64_t c = polynomial.terms.back().exponents[0] == 0 ? numerator(polynomial.terms.back()) : 1;
    const auto search = [&](int64_t c, int64_t a) -> std::optional<Rational> {
      // With c = 2 and a = 2 this tries -1, -1/2, 1, 1/2, -2, -1, 2, 1.
      for (int64_t u = 1; u <= c; ++u) {
        for (int64_t sign : {-1, 1}) {
          for (int64_t v = 1; v <= a && c % u == 0; ++v) {
            if (a % v == 0 && std::ranges::count(roots, Rational::make(sign * u, v)))
              return Rational::make(sign * u, v);
          }
        }
      }
      return std::nullopt;
    };
    std::optional<Rational> expected = search(c, a);
    // A root need not be such a candidate: x^3 - 1/8 has the numerators 1 and 1, so only -1 and 1
    // are tried, but its root is 1/2. Then 0 goes first, and after it the other roots in the same
    // order. 12 is enough, since all numerators and denominators from 1 to 4 divide it.
    if (!expected) expected = std::ranges::count(roots, Rational()) ? Rational() : search(12, 12);
    ASSERT_TRUE(roots_in(factor_univariate(polynomial, p.rings, 3, 1).value()).at(0) == expected) << p.show(polynomial);
  }
}

TEST(Factor, SixtyFourRootsWithinTheBudget) {
  Polynomials p;
  CanonicalPolynomial polynomial = p.read(p.ring("Q", "x"), "1");
  std::vector<Rational> roots;
  for (int root = 1; root <= 64; ++root) polynomial = times_root(p, polynomial, roots.emplace_back(root));

  std::optional<uint64_t> steps = 1'000'000;
  const PolynomialFactorization result = factor_univariate(polynomial, p.rings, 64, 10000, StepMeter(steps)).value();
  EXPECT_EQ(result.components.size(), 64);
  EXPECT_TRUE(roots_in(result).front() == roots.front() && roots_in(result).back() == roots.back());
  // A budget this small must end in an error, not in a partial result such as the round limit
  // gives.
  steps = 1000;
  EXPECT_EQ(factor_univariate(polynomial, p.rings, 64, 10000, StepMeter(steps)).error(), budget_exceeded());
}

// Remainders without fractions would grow to hundreds of thousands of bits here.
TEST(Factor, ARepeatedRootAmongManyLongOnes) {
  Random random;
  Polynomials p;
  CanonicalPolynomial polynomial = p.read(p.ring("Q", "x"), "1");
  std::vector<Rational> roots;
  for (int i = 0; i < 63; ++i) roots.emplace_back(Integer::from_u128((__uint128_t{1} << 69) + random()));
  // The repeated root brings the degree to 64, just the max_degree passed below; one more would
  // set off the degree limit.
  roots.push_back(roots.front().clone());
  for (const Rational& root : roots) polynomial = times_root(p, polynomial, root);

  std::optional<uint64_t> steps = 5'000'000;
  const PolynomialFactorization result = factor_univariate(polynomial, p.rings, 64, 10000, StepMeter(steps)).value();
  EXPECT_TRUE(std::ranges::is_permutation(roots_in(result), roots));
}

}  // namespace
}  // namespace morvex_engine::polynomial
