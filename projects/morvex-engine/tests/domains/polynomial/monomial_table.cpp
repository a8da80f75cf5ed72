/*
 * Interns random monomials and checks the table's products, least common multiples, quotients,
 * divisibility and comparisons against plain exponent lists. Equal monomials must come back under
 * the same identifier, so results can be compared by identifier alone.
 */
#include "morvex-engine/src/domains/polynomial/monomial_table.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/domains/polynomial/polynomials.hpp"

namespace morvex_engine::polynomial {
namespace {

using testing::Polynomials;

// The masks are shared out differently for few, several and more than 64 variables.
TEST(MonomialTable, AgreesWithPlainExponentLists) {
  Random random;
  for (size_t width : {0, 1, 3, 9, 70}) {
    const MonomialLayout layout = MonomialLayout::compile(MonomialOrder::graded_reverse_lex(), width).value();
    MonomialTable table(layout);
    const auto any = [&] {
      std::vector<uint32_t> exponents(width);
      // Wider monomials are kept sparse: with nine variables about one exponent in five is drawn,
      // the rest are 0. Otherwise coprime pairs would hardly turn up.
      for (uint32_t& exponent : exponents) exponent = random.one_in(width / 2 + 1) ? random.below(40) : 0;
      return exponents;
    };
    for (int round = 0; round < 300; ++round) {
      // No identifier outlives its round, so clearing here leaves none dangling.
      if (round == 200) table.clear();
      const std::vector<uint32_t> a = any(), b = any();
      const MonomialId x = *table.intern(a), y = *table.intern(b);
      const MonomialId product = *table.product(table[x], table[y]), lcm = *table.lcm(table[x], table[y]);
      ASSERT_TRUE(std::ranges::equal(table.exponents(product), *layout.add_exponents(a, b)));
      ASSERT_EQ(table.intern(*layout.lcm_exponents(a, b)), lcm);
      ASSERT_EQ(table.product(table[y], table[x]), product);
      ASSERT_EQ(table.quotient(table[product], table[y]), x);
      // x divides y exactly when their least common multiple is y itself.
      ASSERT_EQ(divides(table[x], table[y]), lcm == y);
      ASSERT_TRUE(divides(table[x], table[lcm]));
      ASSERT_EQ(coprime(table[x], table[y]), lcm == product);
      ASSERT_EQ(table.compare(x, y), layout.order.cmp_exponents(a, b));
    }
  }
}

}  // namespace
}  // namespace morvex_engine::polynomial
