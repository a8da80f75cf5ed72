/*
 * Does arithmetic on field elements in three stages. The public functions pick an overload of
 * `Arithmetic` by the representation of the operands, the overload pays the step meter for the
 * costlier work and computes a raw value, and a `canonical_...` builder turns that value into an
 * element. The builders are where the field is checked against the representation, so a raw value
 * must not leave by another way. For two operands, `combine` first makes sure that they belong
 * together.
 */
#include "morvex-engine/src/domains/field/canonical.hpp"

#include <algorithm>
#include <concepts>
#include <span>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/algebra/finite_field_poly.hpp"
#include "morvex-engine/src/domains/algebra/number_field.hpp"
#include "morvex-engine/src/domains/number_theory/modular.hpp"
#include "morvex-numeric/src/value/number.hpp"

namespace morvex_engine::field {
namespace {

using algebra::field_failure;
using algebra::FieldDescriptor;
using algebra::Modulus;
using algebra::NumberFieldSpec;
using morvex_numeric::NumericValue;

// For a field that the table has.
FieldElement element_of(const FieldTable& table, FieldId field, FieldElementRepr repr) {
  // The presentation is dereferenced without a check, so a caller must have found the field in the
  // table before it comes here.
  return {std::move(repr), field, table.presentation(field)->id};
}

// Failures have an order: an unknown field is reported before a failed value, and a failed value
// before a field that isn't the rationals.
Result<FieldElement> rational_element(const FieldTable& table, FieldId field, Result<Rational> value) {
  const FieldDescriptor descriptor = TRY(table.descriptor(field));
  Rational rational = TRY(std::move(value));
  if (!std::holds_alternative<FieldDescriptor::Rationals>(descriptor.value)) {
    return field_element_invalid("expected_rationals_field");
  }
  return element_of(table, field, std::move(rational));
}

uint64_t bits(const Integer& number) { return number.bits(); }
// A fraction is as long as both its parts together: 3/4 counts 2 + 3 = 5 bits.
uint64_t bits(const Rational& number) { return number.numerator().bits() + number.denominator().bits(); }

template <class Number>
NumericValue longest(const std::vector<Number>& numbers) {
  // An empty list has no largest element to dereference, so a default number stands in for it.
  if (numbers.empty()) return Number();
  return std::ranges::max_element(numbers, {}, [](const Number& number) { return bits(number); })->clone();
}

// The arithmetic of one field, with a member for each representation.
struct Arithmetic {
  const FieldTable& table;
  FieldId field;
  StepMeter meter;

  Result<FieldElement> add(const Rational& a, const Rational& b) const {
    // The charge comes before the sum, so nothing is computed once the budget is gone.
    if (!meter.spend_on_quotient(a.clone(), b.clone())) return budget_exceeded();
    return rational_element(table, field, Rational::add(a, b));
  }
  Result<FieldElement> mul(const Rational& a, const Rational& b) const {
    if (!meter.spend_on_quotient(a.clone(), b.clone())) return budget_exceeded();
    return rational_element(table, field, Rational::mul(a, b));
  }
  Result<FieldElement> invert(const Rational& a) const {
    // Zero is caught before the charge, so it is reported as a division by zero even when no
    // budget is left.
    if (a.is_zero()) return field_failure(DiagnosticCode::DivideByZero);
    if (!meter.spend_on_quotient(Rational::one(), a.clone())) return budget_exceeded();
    return rational_element(table, field, Rational::try_div(Rational::one(), a));
  }

  Result<FieldElement> add(const Residue& a, const Residue& b) const {
    // The raw sum may reach or pass the modulus, and the builder reduces it: in GF(7), 5 + 4 = 9
    // becomes 2. If the field is an extension, the answer comes back as `Coordinates`, though the
    // operands were residues.
    return canonical_prime_residue(table, field, Integer::add(a.value, b.value));
  }
  Result<FieldElement> mul(const Residue& a, const Residue& b) const {
    if (!meter.spend_on_product(a.value.clone(), b.value.clone())) return budget_exceeded();
    return canonical_prime_residue(table, field, Integer::mul(a.value, b.value));
  }
  Result<FieldElement> invert(const Residue& a) const {
    const Modulus p = TRY(table.prime_modulus(field));
    // In GF(7) the inverse of 3 is 5, since 15 = 2 * 7 + 1. When `mod_inverse` fails, its failure
    // is passed on as it is.
    return canonical_prime_residue(table, field, TRY(number_theory::mod_inverse(a.value, p)).residue().clone());
  }

  Result<FieldElement> add(const Coordinates& a, const Coordinates& b) const {
    const Modulus p = TRY(table.prime_modulus(field));
    return canonical_extension_element(table, field, algebra::add_coords(a.values, b.values, p));
  }
  Result<FieldElement> mul(const Coordinates& a, const Coordinates& b) const {
    const auto* spec = table.polynomial_spec(field);
    if (!spec) return field_element_invalid("extension_mul");
    const Modulus p = TRY(table.prime_modulus(field));
    TRY(spend_on_product(a.values, b.values, spec->degree));
    return canonical_extension_element(table, field, algebra::mul_coords(a.values, b.values, *spec, p));
  }
  Result<FieldElement> invert(const Coordinates& a) const {
    const auto* spec = table.polynomial_spec(field);
    if (!spec) return field_element_invalid("extension_inv");
    const Modulus p = TRY(table.prime_modulus(field));
    // Priced as one product of the element with the modulus polynomial of the field.
    TRY(spend_on_product(a.values, spec->modulus, spec->degree));
    return canonical_extension_element(table, field, TRY(algebra::inv_coords(a.values, *spec, p)));
  }

  Result<FieldElement> add(const NumberFieldCoordinates& a, const NumberFieldCoordinates& b) const {
    // Operands may differ in length, and only the places that both have are paid for: with 3 and 2
    // coordinates, 2 pairs.
    TRY(spend_on_pairs(a.values, b.values, std::min(a.values.size(), b.values.size())));
    return canonical_number_field_element(table, field, algebra::add_nf_coords(a.values, b.values));
  }
  Result<FieldElement> mul(const NumberFieldCoordinates& a, const NumberFieldCoordinates& b) const {
    const NumberFieldSpec* spec = table.number_field_spec(field);
    if (!spec) return field_element_invalid("number_field_mul");
    TRY(spend_on_product(a.values, b.values, spec->degree));
    std::vector<Rational> product;
    // A simple field reduces by one minimal polynomial; a relative one needs the polynomials of
    // both its levels, which `tower_of` collects.
    if (spec->is_simple()) {
      product = algebra::mul_nf_coords(a.values, b.values, spec->minimal_polynomial);
    } else {
      const algebra::Tower tower = TRY(tower_of(*spec));
      product = TRY(algebra::mul_relative_nf_coords(a.values, b.values, tower));
    }
    return canonical_number_field_element(table, field, std::move(product));
  }
  Result<FieldElement> invert(const NumberFieldCoordinates& a) const {
    const NumberFieldSpec* spec = table.number_field_spec(field);
    if (!spec) return field_element_invalid("number_field_inv");
    // An inverse is priced as `degree` products of the element with itself. With degree 3 and 3
    // coordinates that is 3 rounds of (3 + 3) * (3 + 3) = 36 pairs, and the first round that can't
    // be paid ends the call.
    for (uint32_t i = 0; i < spec->degree; ++i) TRY(spend_on_product(a.values, a.values, spec->degree));
    if (spec->is_simple()) {
      return canonical_number_field_element(table, field,
                                            TRY(algebra::inv_nf_coords(a.values, spec->minimal_polynomial)));
    }
    const algebra::Tower tower = TRY(tower_of(*spec));
    return canonical_number_field_element(table, field, TRY(algebra::inv_relative_nf_coords(a.values, tower)));
  }

  // `inv_field_element` visits every alternative, so this overload must exist for it to compile.
  Result<FieldElement> invert(const Opaque&) const { return field_element_invalid("inv_unsupported_repr"); }

  // The base must itself be simple, so a tower has just two levels; a base that is relative or
  // isn't a number field is refused.
  Result<algebra::Tower> tower_of(const NumberFieldSpec& spec) const {
    const NumberFieldSpec* base = table.number_field_spec(spec.base);
    if (!base || !base->is_simple()) return field_element_invalid("relative_base_missing");
    return algebra::Tower{base->minimal_polynomial, spec.relative_polynomial};
  }

  // So many operations on one coordinate of each, all priced as those on the longest two.
  template <class Number>
  Result<void> spend_on_pairs(const std::vector<Number>& a, const std::vector<Number>& b, uint64_t pairs) const {
    // The flat charge comes first: a count beyond the budget is refused before the lists are
    // scanned and the loop starts.
    if (!meter.spend(pairs)) return budget_exceeded();
    const NumericValue x = longest(a), y = longest(b);
    for (uint64_t i = 0; i < pairs; ++i) {
      if (!meter.spend_on_product(x, y)) return budget_exceeded();
    }
    return {};
  }
  // A product of two polynomials and its reduction.
  template <class Number>
  Result<void> spend_on_product(const std::vector<Number>& a, const std::vector<Number>& b, uint32_t degree) const {
    // The actual lengths go in beside the degree, because operands needn't be canonical and may be
    // longer. Two elements with 2 coordinates each in degree 2 cost (2 + 2) * (2 + 2) = 16 pairs.
    return spend_on_pairs(a, b, (a.size() + degree) * (b.size() + degree));
  }
};

// Two elements of one field go to `operation` by their common representation.
template <class Operation>
Result<FieldElement> combine(const FieldElement& a, const FieldElement& b, std::string_view mismatch,
                             Operation operation) {
  // The presentation must match as well as the field, since the same coordinates can mean
  // different elements under different presentations.
  if (a.field != b.field || a.presentation != b.presentation) return field_failure(DiagnosticCode::FieldMismatch);
  return std::visit(
      [&]<class Repr>(const Repr& left) -> Result<FieldElement> {
        // `Arithmetic` has no sum or product for `Opaque`, so the call must be left out at compile
        // time. Two opaque operands therefore end in the mismatch failure too.
        if constexpr (!std::same_as<Repr, Opaque>) {
          if (const auto* right = std::get_if<Repr>(&b.repr)) return operation(left, *right);
        }
        return field_element_invalid(mismatch);
      },
      a.repr);
}

}  // namespace

Result<FieldElement> canonical_rational(const FieldTable& table, FieldId field, Integer numerator,
                                        Integer denominator) {
  // The failure goes through `rational_element` instead of being returned at once, so that an
  // unknown field is still reported first.
  if (denominator.is_zero()) return rational_element(table, field, field_element_invalid("rational_new"));
  return rational_element(table, field, Rational::try_new(std::move(numerator), std::move(denominator)));
}

Result<FieldElement> canonical_prime_residue(const FieldTable& table, FieldId field, Integer residue) {
  // This test must come before the prime case: an extension element is a list of coordinates, so
  // the residue 5 becomes the list with the single entry 5 and takes the extension's builder.
  if (table.polynomial_spec(field)) {
    std::vector<Integer> constant;
    constant.push_back(std::move(residue));
    return canonical_extension_element(table, field, std::move(constant));
  }
  TRY(table.validate_finite_field(field));
  const Modulus p = TRY(table.prime_modulus(field));
  return element_of(table, field, Residue{p.reduce(residue)});
}

Result<FieldElement> canonical_extension_element(const FieldTable& table, FieldId field,
                                                 std::vector<Integer> coordinates) {
  const auto* spec = table.polynomial_spec(field);
  if (!spec) return field_element_invalid("expected_polynomial_basis");
  const Modulus p = TRY(table.prime_modulus(field));
  coordinates = TRY(algebra::canonical_coords(std::move(coordinates), spec->degree, p));
  return element_of(table, field, Coordinates{std::move(coordinates)});
}

Result<FieldElement> canonical_number_field_element(const FieldTable& table, FieldId field,
                                                    std::vector<Rational> coordinates) {
  const NumberFieldSpec* spec = table.number_field_spec(field);
  if (!spec) return field_element_invalid("expected_number_field");
  coordinates = TRY(algebra::canonical_nf_coords(std::move(coordinates), spec->degree));
  return element_of(table, field, NumberFieldCoordinates{std::move(coordinates)});
}

Result<FieldElement> add_field_elements(const FieldTable& table, const FieldElement& a, const FieldElement& b,
                                        StepMeter meter) {
  // The field is taken from `a` alone; `combine` refuses a `b` from another field before this
  // arithmetic is used.
  const Arithmetic arithmetic{table, a.field, meter};
  return combine(a, b, "add_repr_mismatch", [&](const auto& x, const auto& y) { return arithmetic.add(x, y); });
}

Result<FieldElement> mul_field_elements(const FieldTable& table, const FieldElement& a, const FieldElement& b,
                                        StepMeter meter) {
  const Arithmetic arithmetic{table, a.field, meter};
  return combine(a, b, "mul_repr_mismatch", [&](const auto& x, const auto& y) { return arithmetic.mul(x, y); });
}

Result<FieldElement> inv_field_element(const FieldTable& table, const FieldElement& a, StepMeter meter) {
  const Arithmetic arithmetic{table, a.field, meter};
  return std::visit([&](const auto& x) { return arithmetic.invert(x); }, a.repr);
}

}  // namespace morvex_engine::field
