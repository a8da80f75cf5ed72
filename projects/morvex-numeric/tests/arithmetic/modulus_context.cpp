/*
 * Checks modular arithmetic against plain integer arithmetic and against answers that can be
 * worked out by hand. Moduli start as decimal text, pass through the checked factory and then feed
 * a precomputed context or go into a table that hands out ids. The batch inverse finds its modulus
 * by id and gives back residues bound to that id, or one error for the whole batch. For random
 * operands the yardstick is an ordinary product followed by a reduction.
 */
#include "morvex-numeric/src/arithmetic/modulus_context.hpp"

#include <gtest/gtest.h>

#include "base/src/random.hpp"
#include "morvex-numeric/tests/numbers.hpp"

using namespace morvex_numeric;
using morvex_types::ModulusId;

namespace {

Modulus modulus(std::string_view text) { return Modulus::make(integer(text)).value(); }

// Success and failure both come back as one string, the residues with a blank after each or the
// error's text, so an empty batch gives an empty string.
std::string inverses(std::string_view m, std::initializer_list<int64_t> values) {
  ModulusTable table;
  const ModulusId id = table.intern(modulus(m));
  const std::vector<Integer> inputs(values.begin(), values.end());
  const auto outcome = batch_mod_inverse(table, id, inputs);
  if (!outcome) return outcome.error().to_string();
  std::string text;
  for (const ModularValue& value : *outcome) text += value.residue().to_decimal_string() + " ";
  return text;
}

}  // namespace

TEST(Modulus, IsAtLeastTwo) {
  for (const char* text : {"1", "0", "-7"}) {
    EXPECT_EQ(Modulus::make(integer(text)).error().to_string(),
              "MORVEX_MODULUS_INVALID details={value=" + std::string(text) + "}");
  }
  EXPECT_EQ(ModularValue::new_interned(-3, ModulusId(0)), ModularValue::new_interned(3, ModulusId(0)));
  // The residue is 3 on both sides, but one value refers to a table id and the other carries its
  // modulus, which is enough to make them unequal.
  EXPECT_FALSE(ModularValue::new_interned(3, ModulusId(0)) == ModularValue::new_embedded(3, modulus("7")));
}

TEST(ModulusContext, PrecomputesByTheKindOfModulus) {
  struct Row {
    const char *modulus, *mu;
    uint32_t shift;
    bool montgomery;
  };
  // The rows fit shift = k, the bit length of m, and mu = floor(4^k / m): for 7, k is 3 and 64 / 7
  // gives 9; for 2^64, k is 65 and 2^130 / 2^64 is 2^66. Montgomery data is expected for the odd
  // modulus of two limbs, but not for the even ones or the one-limb 7.
  for (const Row& row : {Row{"7", "9", 3, false},
                         {"2", "8", 2, false},
                         {"18446744073709551616", "73786976294838206464", 65, false},
                         {"18446744073709551617", "73786976294838206460", 65, true}}) {
    const auto context = ModulusContext::from_modulus(modulus(row.modulus));
    EXPECT_EQ(context.barrett().shift, row.shift) << row.modulus;
    EXPECT_EQ(context.barrett().mu.to_decimal_string(), row.mu) << row.modulus;
    EXPECT_EQ(context.montgomery().has_value(), row.montgomery) << row.modulus;
  }
}

TEST(ModulusContext, AgreesWithDivision) {
  Random random;
  const auto random_integer = [&random](uint64_t limbs) {
    std::vector<uint64_t> magnitude(1 + random.below(limbs));
    for (uint64_t& limb : magnitude) limb = random.one_in(2) ? random() : random.corner();
    return Integer::from_mag_sign(Natural::from_limbs(std::move(magnitude)).value(), random.one_in(2));
  };
  for (int i = 0; i < 500; ++i) {
    auto m = Modulus::make(Integer::abs(random_integer(5)));
    // A draw of 0, 1 or -1 makes no modulus and is passed over.
    if (!m) continue;
    const auto context = ModulusContext::from_modulus(m->clone());
    const Integer a = random_integer(6), b = random_integer(6);
    EXPECT_EQ(context.mod_mul(a, b), m->reduce(Integer::mul(a, b))) << m->value().to_decimal_string();
    Integer power = m->reduce(1);
    // At the head of each turn power is a^e mod m, starting from 1, so each exponent costs one
    // more multiplication and reduction.
    for (int e = 0; e < 5; ++e, power = m->reduce(Integer::mul(power, a))) {
      EXPECT_EQ(context.mod_pow(a, e), power) << m->value().to_decimal_string() << " " << e;
    }
    EXPECT_TRUE(context.mod_pow(a, -1).is_zero());
  }
}

TEST(ModulusTable, HandsOutIdentifiersInOrder) {
  ModulusTable table;
  EXPECT_EQ(table.get(ModulusId(0)), nullptr);
  EXPECT_EQ(table.intern(modulus("7")), ModulusId(0));
  EXPECT_EQ(table.intern(modulus("18446744073709551617")), ModulusId(1));
  EXPECT_EQ(table.intern(modulus("7")), ModulusId(0));
  EXPECT_EQ(table.intern(modulus("18446744073709551617")), ModulusId(1));
  EXPECT_EQ(table.next_id(), 2u);
  EXPECT_EQ(table.get(ModulusId(2)), nullptr);
  EXPECT_EQ(table.get(ModulusId(0))->modulus(), modulus("7"));
}

TEST(BatchModInverse, InvertsAllOrNamesTheFailure) {
  EXPECT_EQ(inverses("7", {2, 3, 5}), "4 5 3 ");
  EXPECT_EQ(inverses("7", {-1, 8}), "6 1 ");
  EXPECT_EQ(inverses("7", {}), "");
  EXPECT_EQ(inverses("7", {14}), "MORVEX_MODULAR_INVERSE_MISSING details={residue=0}");
  // Neither 2 nor 3 is 0 modulo 6, but their product is, and the error speaks of residue 0.
  // Likewise 3 * 4 is 2 modulo 10, which shares the factor 2 with 10.
  EXPECT_EQ(inverses("6", {2, 3}), "MORVEX_MODULAR_INVERSE_MISSING details={residue=0}");
  EXPECT_EQ(inverses("6", {4}), "MORVEX_MODULAR_INVERSE_MISSING args={gcd=2}");
  EXPECT_EQ(inverses("10", {3, 4}), "MORVEX_MODULAR_INVERSE_MISSING args={gcd=2}");
  // The id is checked even when there is nothing to invert; with a known id the same empty batch
  // succeeds.
  EXPECT_EQ(batch_mod_inverse(ModulusTable(), ModulusId(0), {}).error().to_string(),
            "MORVEX_DOMAIN_MISMATCH details={reason=unknown ModulusId}");

  ModulusTable table;
  const ModulusId id = table.intern(modulus("18446744073709551629"));  // a prime above 2^64
  std::vector<Integer> inputs;
  for (int64_t value : {2, -3, 1000003, INT32_MAX}) inputs.push_back(value);
  const auto outcome = batch_mod_inverse(table, id, inputs);
  ASSERT_TRUE(outcome);
  for (size_t i = 0; i < inputs.size(); ++i) {
    EXPECT_TRUE(table.get(id)->mod_mul(inputs[i], (*outcome)[i].residue()).is_one());
    EXPECT_EQ((*outcome)[i].binding(), ModulusBinding(id));
  }
}
