/*
 * Sends arithmetic requests to the field domain and compares the answers as short strings.
 * Operands written as text become elements, a request runs against a table of fields under a step
 * budget, and the answer or refusal is turned back into text. An answer can be fed in again as an
 * operand, which lets exact cases, random checks of the field axioms and budget checks share the
 * same few helpers. The fixture's table and budget persist through a test, so a test that limits
 * the steps has to refill them before each request it wants to measure.
 */
#include "morvex-engine/src/domains/field/result.hpp"

#include <gtest/gtest.h>

#include <functional>

#include "base/src/random.hpp"
#include "morvex-engine/src/domains/field/canonical.hpp"
#include "morvex-engine/tests/domains/algebra/fields.hpp"

namespace morvex_engine::field {
namespace {

using algebra::refusal;
using algebra::said;
using Request = FieldRequest;

// The first letter tells the representation: "q 1/2", "r 5", "c 1 0", "n 1/2 3", "opaque".
FieldElement element(FieldId field, const std::string& text) {
  // A first letter that none of the tests below matches leaves the element opaque, which is how
  // "opaque" works. For q and r only the first number of the list is used.
  FieldElementRepr repr = Opaque{};
  if (text[0] == 'q') repr = std::move(algebra::rationals(text.substr(1)).at(0));
  if (text[0] == 'r') repr = Residue{std::move(algebra::integers(text.substr(1)).at(0))};
  if (text[0] == 'c') repr = Coordinates{algebra::integers(text.substr(1))};
  if (text[0] == 'n') repr = NumberFieldCoordinates{algebra::rationals(text.substr(1))};
  // The presentation takes the field's own number, so elements of one field agree by default and a
  // mismatch has to be set by hand.
  return {std::move(repr), field, FieldPresentationId(field.value)};
}

// Writes an answer in the notation that element reads, so results can be nested as operands.
// Refusals start with "!" and can't be taken for an element. An answer that holds no element, or
// an opaque one, makes std::get throw.
std::string text(const FieldResult& result) {
  if (!result) return refusal(result);
  const auto& repr = std::get<FieldElement>(*result).repr;
  // Drops the brackets around a printed list, so [1 0] becomes 1 0.
  const auto bare = [](const std::string& list) { return list.substr(1, list.size() - 2); };
  if (const auto* rational = std::get_if<Rational>(&repr)) return "q " + said(*rational);
  if (const auto* residue = std::get_if<Residue>(&repr)) return "r " + said(residue->value);
  if (const auto* coordinates = std::get_if<Coordinates>(&repr)) return "c " + bare(said(coordinates->values));
  return "n " + bare(said(std::get<NumberFieldCoordinates>(repr).values));
}

struct FieldRequests : testing::Test {
  std::string ask(const Request& request) { return text(execute_field_with_table(request, table, StepMeter(steps))); }
  std::string add(FieldId field, const std::string& a, const std::string& b) {
    return ask({Request::Add{element(field, a), element(field, b)}});
  }
  std::string mul(FieldId field, const std::string& a, const std::string& b) {
    return ask({Request::Mul{element(field, a), element(field, b)}});
  }
  std::string inverse(FieldId field, const std::string& a) { return ask({Request::Inverse{element(field, a)}}); }

  // Must stay above the ids: members are initialized in order of declaration, and the ids register
  // their fields here.
  FieldTable table;
  std::optional<uint64_t> steps;
  const FieldId q = table.rationals(), seven = table.prime_field(7).value();
  // The largest prime below 2^64, so even the sum of two residues can exceed 64 bits. The inverse
  // of 2 is (p + 1) / 2 = 9223372036854775779.
  const FieldId wide = table.prime_field(UINT64_MAX - 58).value();
  // Coefficients start with the constant: this is x^2 + 1 over three elements, where x * x = -1 =
  // 2, written "c 2 0".
  const FieldId nine = table.place_polynomial_basis(algebra::finite_field(3, "1 0 1"));
  // This is x^3 - 2, so x times x^2 gives 2.
  const FieldId cubic = table.place_number_field(algebra::number_field("-2 0 0 1"));
};

TEST(FieldRegistration, OnlyTheMutableEntryRegisters) {
  FieldTable table;
  const Request rationals{Request::Rationals{}}, seven{Request::PrimeField{7}}, record{Request::Record{FieldId(1)}};
  EXPECT_EQ(refusal(execute_field_with_table(rationals, table)),
            "! UNSUPPORTED_OPERATION field rationals_requires_mutable_table");
  // Neither this refusal nor the next may leave an entry behind, since the ids expected below
  // start at 0.
  EXPECT_EQ(refusal(execute_field_with_table_mut(record, table)), "! UNSUPPORTED_OPERATION field 1 unknown_field");
  EXPECT_EQ(refusal(execute_field_with_table_mut({Request::PrimeField{8}}, table)),
            "! MODULUS_INVALID field prime_field_not_prime");

  const FieldValue first = FieldRecord{{algebra::FieldDescriptor::Rationals{}}, FieldId(0), FieldPresentationId(0)};
  const FieldValue second = FieldRecord{{algebra::FieldDescriptor::PrimeField{7}}, FieldId(1), FieldPresentationId(1)};
  // The second run must find the same ids again instead of adding entries.
  for (int run = 0; run < 2; ++run) {
    EXPECT_TRUE(execute_field_with_table_mut(rationals, table).value() == first);
    EXPECT_TRUE(execute_field_with_table_mut(seven, table).value() == second);
  }
  // Once registered, the rationals and a record can be read through the constant entry. A prime
  // field is still refused there, even though 7 is now in the table.
  EXPECT_TRUE(execute_field_with_table(rationals, table).value() == first);
  EXPECT_TRUE(execute_field_with_table(record, table).value() == second);
  EXPECT_EQ(refusal(execute_field_with_table(seven, table)),
            "! UNSUPPORTED_OPERATION field prime_field_requires_mutable_table");
}

TEST_F(FieldRequests, AnswersAndRefusals) {
  // The base of this tower is a field that the table doesn't hold. Placing it succeeds, and the
  // gap only shows when an element is multiplied or inverted.
  const FieldId baseless = table.place_tower(algebra::tower(FieldId(50), {"1 0", "1 0"}));
  // Overrides the presentation that element chose. With presentation 1, an element of the wide
  // field differs from one of the field of 7 by its field alone.
  const auto presented = [](FieldElement given, uint32_t presentation) {
    given.presentation = FieldPresentationId(presentation);
    return given;
  };
  const std::string invalid = "! FIELD_ELEMENT_INVALID field ";
  // The requests run while this array is built. Some rows fix the order of checks: a presentation
  // mismatch is reported before an opaque operand, and inverting a rational 0 is a division by
  // zero even in the field of 7. Others show reduction: -1 * 100 in the field of 7 is 6 * 2 = 12,
  // so 5, and the inverse of 14 fails naming the reduced 0.
  const std::pair<std::string, std::string> cases[] = {
      {add(q, "q 1/2", "q 1/3"), "q 5/6"},
      {mul(q, "q 2/3", "q -9/4"), "q -3/2"},
      {inverse(q, "q -2/3"), "q -3/2"},
      {add(seven, "r 5", "r 4"), "r 2"},
      {mul(seven, "r -1", "r 100"), "r 5"},
      {inverse(seven, "r 3"), "r 5"},
      {inverse(wide, "r 2"), "r 9223372036854775779"},
      {add(nine, "c 1", "c 0 1"), "c 1 1"},
      {mul(nine, "c 0 1", "c 0 1"), "c 2 0"},
      {mul(nine, "r 2", "r 2"), "c 1 0"},
      {add(cubic, "n 1", "n 0 1/2"), "n 1 1/2 0"},
      {mul(cubic, "n 0 1", "n 0 0 1"), "n 2 0 0"},

      {inverse(q, "q 0"), "! DIVIDE_BY_ZERO field"},
      {inverse(seven, "r 14"), "! MODULAR_INVERSE_MISSING 0"},
      {ask({Request::Add{element(seven, "r 1"), presented(element(wide, "r 1"), 1)}}), "! FIELD_MISMATCH field"},
      {ask({Request::Mul{element(q, "q 1"), presented(element(q, "opaque"), 1)}}), "! FIELD_MISMATCH field"},
      {add(seven, "r 1", "q 1"), invalid + "add_repr_mismatch"},
      {mul(q, "opaque", "opaque"), invalid + "mul_repr_mismatch"},
      {inverse(q, "opaque"), invalid + "inv_unsupported_repr"},
      {add(seven, "q 1", "q 1"), invalid + "expected_rationals_field"},
      {inverse(seven, "q 0"), "! DIVIDE_BY_ZERO field"},
      {add(FieldId(50), "q 1", "q 1"), "! UNSUPPORTED_OPERATION field 50 unknown_field"},
      {add(q, "r 1", "r 1"), "! UNSUPPORTED_OPERATION field coeff_presentation_unsupported"},
      {inverse(q, "r 1"), "! UNSUPPORTED_OPERATION field 0 unknown_field"},
      {add(q, "c 1", "c 1"), "! UNSUPPORTED_OPERATION field 0 unknown_field"},
      {add(seven, "c 1", "c 1"), invalid + "expected_polynomial_basis"},
      {mul(seven, "c 1", "c 1"), invalid + "extension_mul"},
      {inverse(seven, "c 1"), invalid + "extension_inv"},
      {add(nine, "c 1", "c 0 0 1"), invalid + "extension_coord_length"},
      {add(q, "n 1", "n 1"), invalid + "expected_number_field"},
      {mul(q, "n 1", "n 1"), invalid + "number_field_mul"},
      {inverse(q, "n 1"), invalid + "number_field_inv"},
      {mul(baseless, "n 1 0", "n 1 0"), invalid + "relative_base_missing"},
      {inverse(baseless, "n 1 0"), invalid + "relative_base_missing"},
      {refusal(canonical_rational(table, seven, 1, 0)), invalid + "rational_new"},
      {refusal(canonical_rational(table, FieldId(50), 1, 0)), "! UNSUPPORTED_OPERATION field 50 unknown_field"},
      {text(canonical_rational(table, q, 6, -4).value()), "q -3/2"},
  };
  for (size_t row = 0; const auto& [got, want] : cases) {
    SCOPED_TRACE(row++);
    EXPECT_EQ(got, want);
  }
}

TEST_F(FieldRequests, TheAxiomsHold) {
  Random random;
  // Small numerators make 0 and repeated values frequent.
  const auto fraction = [&] {
    return std::to_string(random.between(-3, 3)) + "/" + std::to_string(random.between(1, 4));
  };
  // The inner function copies p, because the parameter is gone by the time it is called; the
  // generator outlives it and can be held by reference.
  const auto residue = [&](uint64_t p) { return [&, p] { return std::to_string(random.corner() % p); }; };
  // Both polynomials of the tower are irreducible by Eisenstein's test, the second at the prime x.
  const FieldId root = table.place_number_field(algebra::number_field("-2 0 1"));
  // The degree is the number of coordinates an element is written with. The tower has degree 3
  // over a field of degree 2, hence 6.
  const struct {
    FieldId field;
    std::string kind;
    int degree;
    std::function<std::string()> coordinate;
  } fields[] = {
      {q, "q", 1, fraction},
      {wide, "r", 1, residue(UINT64_MAX - 58)},
      {table.place_polynomial_basis(algebra::finite_field(2, "1 1 0 0 1")), "c", 4, residue(2)},
      {table.place_polynomial_basis(algebra::finite_field(5, "4 4 0 0 0 1")), "c", 5, residue(5)},
      {cubic, "n", 3, fraction},
      {table.place_tower(algebra::tower(root, {"0 1", "2 0", "0 3", "1 0"})), "n", 6, fraction},
  };
  for (const auto& row : fields) {
    const FieldId field = row.field;
    // Embeds a number as the first coordinate and pads with zeros, so "-1" in the cubic field
    // becomes "n -1 0 0".
    const auto constant = [&](const std::string& first) {
      std::string made = row.kind + " " + first;
      for (int i = 1; i < row.degree; ++i) made += " 0";
      return made;
    };
    const std::string zero = constant("0"), one = constant("1");
    // Adding zero brings the random element into canonical form. Without that, a fraction such as
    // 2/4 would differ as text from the same value in an answer.
    const auto any = [&] {
      std::string made = row.kind;
      for (int i = 0; i < row.degree; ++i) made += " " + row.coordinate();
      return add(field, made, zero);
    };
    for (int round = 0; round < 25; ++round) {
      const std::string a = any(), b = any(), c = any();
      SCOPED_TRACE(a + ", " + b + ", " + c);
      // A refusal starts with "!" and would read back as opaque, so both sides of an axiom could
      // then agree by being refused alike.
      ASSERT_EQ(a[0], row.kind[0]);
      EXPECT_EQ(add(field, a, b), add(field, b, a));
      EXPECT_EQ(mul(field, a, b), mul(field, b, a));
      EXPECT_EQ(add(field, add(field, a, b), c), add(field, a, add(field, b, c)));
      EXPECT_EQ(mul(field, mul(field, a, b), c), mul(field, a, mul(field, b, c)));
      EXPECT_EQ(mul(field, a, add(field, b, c)), add(field, mul(field, a, b), mul(field, a, c)));
      EXPECT_EQ(mul(field, a, one), a);
      EXPECT_EQ(add(field, a, mul(field, a, constant("-1"))), zero);
      // Zero has no inverse, so its round compares one with itself.
      EXPECT_EQ(a == zero ? one : mul(field, a, inverse(field, a)), one);
    }
  }
}

TEST_F(FieldRequests, LongOperandsArePaidForBeforehand) {
  const std::string digits(30'000, '7');
  std::string many;
  for (int i = 0; i < 2000; ++i) many += " 1";
  // These are functions so that each request runs only after the loop has set its budget.
  const std::function<std::string()> requests[] = {
      [&] { return add(q, "q 1/" + digits, "q 2/1" + digits); },
      [&] { return mul(q, "q 1/" + digits, "q 2" + digits); },
      [&] { return mul(seven, "r " + digits, "r " + digits); },
      [&] { return mul(nine, "c" + many, "c" + many); },
      [&] { return inverse(nine, "c" + many); },
      [&] { return add(cubic, "n 1/" + digits, "n 2/1" + digits); },
      [&] { return mul(cubic, "n 1/" + digits, "n 1/" + digits); },
      [&] { return inverse(cubic, "n 1 1/" + digits); },
  };
  for (size_t row = 0; const auto& request : requests) {
    SCOPED_TRACE(row++);
    // Refilled for each row, so that no row fails merely because an earlier one used up the steps.
    steps = 5000;
    // The refusal is shorter than 20 characters and is compared whole; the cut only keeps a wrong
    // answer of thousands of digits out of the failure message.
    EXPECT_EQ(request().substr(0, 20), "! out of steps");
  }
  EXPECT_EQ(add(q, "q 1/2", "q 1/3"), "q 5/6");  // short ones are free
}

}  // namespace
}  // namespace morvex_engine::field
