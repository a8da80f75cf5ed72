/*
 * Tests the table that hands out ids for fields. An id is given when a field is first registered,
 * the rationals included, and asking for the same field again gives the same id. The tests cover
 * which moduli are accepted as primes, what the table tells about each kind of field, and what
 * registering an automorphism refuses. Expected ids depend on the order of the calls.
 */
#include "morvex-engine/src/domains/algebra/field_table.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/domains/algebra/fields.hpp"

namespace morvex_engine::algebra {
namespace {

TEST(FieldTable, OnlyProvenPrimesAreRegisteredAndEachOnce) {
  FieldTable table;
  EXPECT_EQ(table.rationals(), FieldId(0));
  // The rows run in order on one table. Refused moduli use up no id, so 2^64 - 59 gets 2 right
  // after 5 got 1, and the second 5 finds 1 again. 2^64 + 1 is composite, but 2^64 + 13 is prime
  // and is still turned down, as inconclusive.
  const std::pair<const char*, const char*> cases[] = {
      {"5", "1"},
      {"0", "! MODULUS_INVALID field prime_field_characteristic"},
      {"-7", "! MODULUS_INVALID field prime_field_characteristic"},
      {"1", "! MODULUS_INVALID field prime_field_not_prime"},
      {"9", "! MODULUS_INVALID field prime_field_not_prime"},
      {"18446744073709551557", "2"},
      {"18446744073709551617", "! MODULUS_INVALID field prime_field_not_prime"},
      {"18446744073709551629", "! PRIME_TEST_INCONCLUSIVE field prime_field_characteristic"},
      {"5", "1"},
  };
  for (const auto& [modulus, want] : cases) {
    const auto field = table.prime_field(*Integer::parse(modulus));
    EXPECT_EQ(field ? said(field->value) : refusal(field), want) << modulus;
  }
  // 2^216091 - 1 is prime, and its test would take hours.
  const Integer power = *Integer::pow_u32(*Integer::pow_u32(2, 5000), 43);
  std::optional<uint64_t> steps = 100'000'000;
  EXPECT_EQ(
      refusal(table.prime_field(Integer::sub(Integer::mul(power, *Integer::pow_u32(2, 1091)), 1), StepMeter(steps))),
      "! out of steps");
  EXPECT_EQ(table.rationals(), FieldId(0));
  // The rationals, 5 and 2^64 - 59. The test that ran out of steps left nothing behind.
  EXPECT_EQ(table.size(), 3u);
}

// Puts a field's record into one string for the table of cases, and checks on the way that the
// record carries the id it was asked for, both as its field and as its presentation.
std::string described(const FieldTable& table, FieldId field) {
  const auto record = table.field_record(field);
  if (!record) return refusal(record);
  EXPECT_EQ(record->field, field);
  EXPECT_EQ(record->presentation.value, field.value);
  if (const auto* prime = std::get_if<FieldDescriptor::PrimeField>(&record->descriptor.value)) {
    return "F" + said(prime->modulus);
  }
  const auto* extension = std::get_if<FieldDescriptor::Extension>(&record->descriptor.value);
  if (!extension) return "Q";
  return std::string(extension->presentation) + said(std::vector(extension->ids.begin(), extension->ids.end()));
}

TEST(FieldTable, WhatEachKindOfFieldTells) {
  using Kind = FieldPresentationKind;
  FieldTable table;
  FiniteFieldPolySpec nine = finite_field(3, "1 0 1");
  // The labels show up in the descriptor behind the placed id 10, the second before the first: [10
  // 12 11].
  nine.first_label = 11, nine.second_label = 12;
  const auto unknown = [](int field) {
    return "! UNSUPPORTED_OPERATION field " + std::to_string(field) + " unknown_field";
  };
  const std::string infinite = "! UNSUPPORTED_OPERATION field coeff_presentation_unsupported";
  // The initializers run from top to bottom and hand out the ids: F7 is 0, the rationals 1, the
  // basis 2, the number field 3, the tower 4. FieldId(1), FieldId(3) and the numbers given to
  // unknown() rely on this, so a row that is moved or added in between changes them. The basis
  // placed again with {99} keeps the first record, with its 10 and its labels.
  const struct {
    FieldId field;
    // What is expected as text; "none" stands for no characteristic, and in `finite` for no
    // refusal. The columns are independent: the interned prime field of modulus 1 has the
    // characteristic 1, yet its modulus is refused.
    std::string descriptor, characteristic, modulus, finite;
  } cases[] = {
      {table.prime_field(7).value(), "F7", "7", "7", "none"},
      {table.rationals(), "Q", "none", unknown(1), infinite},
      {table.place_polynomial_basis(std::move(nine), {10}), "polynomial_basis[10 12 11]", "3", "3", "none"},
      {table.place_polynomial_basis(finite_field(3, "1 0 1"), {99}), "polynomial_basis[10 12 11]", "3", "3", "none"},
      {table.place_number_field(number_field("-2 0 1", FieldId(1)), {20, 21}), "number_field[21 1 20]", "none",
       unknown(3), infinite},
      {table.place_tower(tower(FieldId(3), {"-3 0", "0 0", "1 0"}), {30}), "number_field_tower[2 3 30]", "none",
       unknown(4), infinite},
      // Presentations without the data that they need.
      {table.intern({FieldInternKey::PolynomialBasis{2, {}}}, {Kind::PolynomialBasis{}}), unknown(5), "none",
       unknown(5), "none"},
      {table.intern({FieldInternKey::NumberField{}}, {Kind::NumberField{}}), unknown(6), "none", unknown(6), infinite},
      {table.intern({FieldInternKey::PrimeField{1}}, {Kind::PrimeField{1}}), "F1", "1",
       "! MODULUS_INVALID field prime_modulus_from_presentation", "none"},
      {FieldId(40), unknown(40), "none", unknown(40), unknown(40)},
  };
  for (const auto& row : cases) {
    SCOPED_TRACE(row.field);
    const auto characteristic = table.characteristic(row.field);
    const auto modulus = table.prime_modulus(row.field);
    EXPECT_EQ(described(table, row.field), row.descriptor);
    EXPECT_EQ(characteristic ? said(*characteristic) : "none", row.characteristic);
    EXPECT_EQ(modulus ? said(modulus->value()) : refusal(modulus), row.modulus);
    EXPECT_EQ(refusal(table.validate_finite_field(row.field)), row.finite);
  }
}

TEST(FieldTable, AnAutomorphismNeedsItsExtensionAndItsField) {
  FieldTable table;
  EXPECT_EQ(refusal(table.register_frobenius_automorphism(ExtensionId(0), 1)),
            "! FIELD_EXTENSION_INVALID field 0 unknown_extension");
  // The extension now exists, but its field 6 was never registered, so the refusal moves from the
  // extension to the field.
  const ExtensionId extension = table.place_extension({FieldExtension::Kind::Other, 2, {}, {}, 0, FieldId(6)});
  EXPECT_EQ(refusal(table.register_frobenius_automorphism(extension, 1)),
            "! UNSUPPORTED_OPERATION field 6 unknown_field");
  // Neither refused call has left a map behind.
  EXPECT_EQ(table.maps().size(), 0u);
}

}  // namespace
}  // namespace morvex_engine::algebra
