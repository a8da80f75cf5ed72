/*
 * Checks modular inverses and powers, both with the modulus carried in the answer and with it
 * interned in a table, where the text shows its id. Failures are compared by their error text,
 * which can hold fewer details in the table form.
 */
#include "morvex-engine/src/domains/number_theory/modular.hpp"

#include "morvex-engine/tests/domains/number_theory/numbers.hpp"
#include "morvex-numeric/src/arithmetic/modulus_context.hpp"

namespace morvex_engine::number_theory {
namespace {

TEST(ModInverse, SaysWhyThereIsNone) {
  const std::tuple<int, int, const char*, const char*> rows[] = {
      {3, 7, "5 mod 7", "5 mod #0"},
      {-3, 7, "2 mod 7", "2 mod #0"},
      {-1, 7, "6 mod 7", "6 mod #0"},
      {14, 7, "MORVEX_MODULAR_INVERSE_MISSING details={residue=0}",
       "MORVEX_MODULAR_INVERSE_MISSING details={residue=0}"},
      {15, 9, "MORVEX_MODULAR_INVERSE_MISSING args={gcd=3} details={modulus=9, residue=6}",
       "MORVEX_MODULAR_INVERSE_MISSING args={gcd=3}"},
  };
  for (const auto& [residue, m, alone, with_table] : rows) {
    ModulusTable table;
    EXPECT_EQ(show(mod_inverse(residue, modulus(m))), alone);
    EXPECT_EQ(show(mod_inverse_with_table(residue, modulus(m), table)), with_table);
    // The modulus takes an id even when the inverse is missing.
    EXPECT_EQ(table.next_id(), 1u);
  }
}

TEST(ModInverse, MultipliesBackToOne) {
  Random random;
  for (int round = 0; round < 2000; ++round) {
    const Integer a = random_integer(random);
    const Modulus m = random_modulus(random);
    SCOPED_TRACE(show(a) + " " + show(m.value()));
    const auto inverse = mod_inverse(a, m);
    ASSERT_EQ(inverse.has_value(), Integer::gcd(a, m.value()).is_one());
    if (!inverse) continue;
    // The residue must be the reduced one; the product check below would also accept it plus a
    // multiple of m.
    ASSERT_TRUE(inverse->residue() < m.value());
    ASSERT_TRUE(m.reduce(Integer::mul(a, inverse->residue())).is_one());
  }
}

TEST(ModPow, TakesAnySignOfBaseAndExponentAndSharesTheTable) {
  const std::tuple<int, int, int, const char*> rows[] = {
      {2, 10, 1000, "24 mod #0"}, {3, -1, 7, "5 mod #1"}, {2, -1, 4, "MORVEX_MODULAR_INVERSE_MISSING args={gcd=2}"},
      {-2, 3, 5, "2 mod #3"},     {5, 0, 7, "1 mod #1"},
  };
  // One table serves the rows in turn, so the ids depend on their order: 1000 gets #0, 7 gets #1,
  // 4 gets #2 though its inverse fails, 5 gets #3, and 7 again finds #1.
  ModulusTable table;
  for (const auto& [base, exponent, m, expected] : rows)
    EXPECT_EQ(show(mod_pow_with_table(base, exponent, modulus(m), table)), expected);
}

}  // namespace
}  // namespace morvex_engine::number_theory
