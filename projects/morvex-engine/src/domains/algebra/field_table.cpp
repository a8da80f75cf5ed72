/*
 * Stores fields in a growing list in which a field's id is its index, and answers questions about
 * them from two parts: the presentation, set when the field is added, and the spec, which the
 * place functions attach afterwards. Fields with a key go through intern, which gives equal keys
 * the same id; towers go straight to add. Lookups by id pass through entry, which checks the
 * range, so an unknown id becomes null or an unknown_field failure.
 */
#include "morvex-engine/src/domains/algebra/field_table.hpp"

#include <algorithm>
#include <cassert>
#include <functional>
#include <string>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/number_theory/primes.hpp"
#include "morvex-engine/src/numeric_clone.hpp"

namespace morvex_engine::algebra {
namespace {

using Kind = FieldPresentationKind;

// Used only inside an assertion, hence the attribute. For relative degree 2 over a base of degree
// 3 it wants total degree 6 and three blocks of three coordinates, the last being 1, 0, 0, which
// is the one of the base field.
[[maybe_unused]] bool is_monic_tower(const NumberFieldSpec& spec, uint32_t base_degree) {
  const auto& polynomial = spec.relative_polynomial;
  // The product is taken in 64 bits, so that it can't wrap round and match a small degree by
  // chance. The size is compared before back() is used.
  return spec.relative_degree >= 1 && spec.degree == uint64_t{base_degree} * spec.relative_degree &&
         polynomial.size() == spec.relative_degree + size_t{1} &&
         std::ranges::all_of(polynomial, [&](const auto& block) { return block.size() == base_degree; }) &&
         polynomial.back().front() == Rational::one() &&
         std::all_of(polynomial.back().begin() + 1, polynomial.back().end(), std::mem_fn(&Rational::is_zero));
}

}  // namespace

Diagnostic unknown_field(FieldId field) {
  return field_failure(DiagnosticCode::UnsupportedOperation, "unknown_field")
      .detail("field_id", std::to_string(field.value));
}

Result<void> validate_prime_modulus(const Integer& modulus, StepMeter meter) {
  using number_theory::PrimalityVerdict;
  if (!modulus.is_positive()) return field_failure(DiagnosticCode::ModulusInvalid, "prime_field_characteristic");
  const PrimalityVerdict verdict = number_theory::primality_test(modulus, std::nullopt, meter).verdict();
  if (verdict == PrimalityVerdict::Prime) return {};
  if (verdict == PrimalityVerdict::Composite) {
    return field_failure(DiagnosticCode::ModulusInvalid, "prime_field_not_prime");
  }
  // The test gave no verdict. Spent steps are reported as such, so that the caller can tell a lack
  // of budget from a number that the test can't settle.
  if (meter.gone()) return budget_exceeded();
  return field_failure(DiagnosticCode::PrimeTestInconclusive, "prime_field_characteristic");
}

// The size before the push is the new index, and serves as both the field id and the presentation
// id. The spec starts empty.
FieldId FieldTable::add(FieldPresentationKind kind) {
  const auto number = static_cast<uint32_t>(fields_.size());
  return fields_.push_back({{std::move(kind), FieldPresentationId(number), FieldId(number)}, {}}).presentation.field;
}

FieldId FieldTable::intern(FieldInternKey key, FieldPresentationKind kind) {
  // Room is made before the key is entered. Were the list to fail to grow afterwards, the key
  // would name a field that doesn't exist.
  fields_.make_room();
  // The number entered is the one that add takes next, so nothing may be pushed between the two.
  // For a known key the new kind is dropped.
  const auto [found, is_new] = interned_.try_emplace(std::move(key), static_cast<uint32_t>(fields_.size()));
  return is_new ? add(std::move(kind)) : found->second;
}

Result<FieldId> FieldTable::prime_field(Integer modulus, StepMeter meter) {
  TRY(validate_prime_modulus(modulus, meter));
  // The key gets its own copy in a separate statement, before the modulus is moved into the kind.
  // Inside one call the order of the two arguments wouldn't be fixed.
  FieldInternKey key{FieldInternKey::PrimeField{modulus.clone()}};
  return intern(std::move(key), {Kind::PrimeField{std::move(modulus)}});
}

FieldId FieldTable::place_polynomial_basis(FiniteFieldPolySpec spec, Kind::PolynomialBasis kind) {
  // Degree n means n + 1 coefficients, lowest first: x^2 + x + 1 has degree 2 and the modulus 1,
  // 1, 1.
  assert(spec.degree >= 1 && spec.modulus.size() == spec.degree + size_t{1} && spec.modulus.back().is_one());
  const FieldId field =
      intern({FieldInternKey::PolynomialBasis{spec.characteristic.clone(), clone_integers(spec.modulus)}}, {kind});
  // A field that has its spec keeps it. The labels aren't part of the key, so a second call with
  // the same polynomial and other labels returns the first field with its first labels.
  if (!polynomial_spec(field)) fields_[field.value].spec = std::move(spec);
  return field;
}

FieldId FieldTable::place_number_field(NumberFieldSpec spec, Kind::NumberField kind) {
  assert(spec.is_simple() && spec.degree >= 1 && spec.minimal_polynomial.size() == spec.degree + size_t{1} &&
         spec.minimal_polynomial.back() == Rational::one());
  // The minimal polynomial alone is the key; `base` and the labels don't make a field different.
  const FieldId field = intern({FieldInternKey::NumberField{clone_rationals(spec.minimal_polynomial)}}, {kind});
  if (!number_field_spec(field)) fields_[field.value].spec = std::move(spec);
  return field;
}

FieldId FieldTable::place_tower(NumberFieldSpec spec, Kind::NumberFieldTower kind) {
  // A total degree above the relative one is what sets a tower apart from a simple field, where
  // both are equal.
  assert(spec.degree > spec.relative_degree && spec.relative_degree >= 1);
  [[maybe_unused]] const NumberFieldSpec* base = number_field_spec(spec.base);
  assert(!base || base->is_simple());
  // The base may be unknown to the table. Its degree then follows from the quotient: 6 over 2
  // gives 3. A known base must be simple, so towers don't stack.
  assert(is_monic_tower(spec, base ? base->degree : spec.degree / spec.relative_degree));
  const FieldId field = add({kind});
  fields_[field.value].spec = std::move(spec);
  return field;
}

// The extension's field isn't looked up here; register_frobenius_automorphism does that when it
// needs it.
ExtensionId FieldTable::place_extension(FieldExtension extension) {
  extensions_.push_back(std::move(extension));
  return ExtensionId(static_cast<uint32_t>(extensions_.size() - 1));
}

Result<AutomorphismId> FieldTable::register_frobenius_automorphism(ExtensionId id, uint32_t power) {
  const FieldExtension* known = extension(id);
  if (!known) {
    return field_failure(DiagnosticCode::FieldExtensionInvalid, "unknown_extension")
        .detail("extension_id", std::to_string(id.value));
  }
  // A known extension can still name an unknown field, so this is a failure of its own. The map
  // table is touched only after both lookups succeed.
  const FieldPresentation* presented = presentation(known->field);
  if (!presented) return unknown_field(known->field);
  return maps_.register_frobenius_automorphism(id, known->field, presented->id, power);
}

std::optional<FieldId> FieldTable::find(const FieldInternKey& key) const {
  const auto found = interned_.find(key);
  return found == interned_.end() ? std::nullopt : std::optional(found->second);
}

const FieldTable::Entry* FieldTable::entry(FieldId field) const {
  return field.value < fields_.size() ? &fields_[field.value] : nullptr;
}

const FieldPresentation* FieldTable::presentation(FieldId field) const {
  const Entry* found = entry(field);
  return found ? &found->presentation : nullptr;
}

// Null covers both an unknown field and one that holds another spec or none; the place functions
// rely on the latter to see whether a spec is still to be set.
const FiniteFieldPolySpec* FieldTable::polynomial_spec(FieldId field) const {
  const Entry* found = entry(field);
  return found ? std::get_if<FiniteFieldPolySpec>(&found->spec) : nullptr;
}

const NumberFieldSpec* FieldTable::number_field_spec(FieldId field) const {
  const Entry* found = entry(field);
  return found ? std::get_if<NumberFieldSpec>(&found->spec) : nullptr;
}

const FieldExtension* FieldTable::extension(ExtensionId id) const {
  return id.value < extensions_.size() ? &extensions_[id.value] : nullptr;
}

// Rationals and prime fields are described by their kind alone. The extensions also need their
// spec, and one that was interned without it is reported as unknown.
Result<FieldDescriptor> FieldTable::descriptor(FieldId field) const {
  using Extension = FieldDescriptor::Extension;
  const FieldPresentation* presented = presentation(field);
  if (!presented) return unknown_field(field);
  const auto* kind = &presented->kind.value;
  if (std::holds_alternative<Kind::Rationals>(*kind)) return FieldDescriptor{FieldDescriptor::Rationals{}};
  if (const auto* prime = std::get_if<Kind::PrimeField>(kind)) {
    return FieldDescriptor{FieldDescriptor::PrimeField{prime->modulus.clone()}};
  }
  if (const auto* basis = std::get_if<Kind::PolynomialBasis>(kind)) {
    const FiniteFieldPolySpec* spec = polynomial_spec(field);
    if (!spec) return unknown_field(field);
    // The meaning of the three numbers depends on the presentation, so they can be compared only
    // under the same name. The names are literals, which outlive every descriptor.
    return FieldDescriptor{Extension{"polynomial_basis", {basis->label, spec->second_label, spec->first_label}}};
  }
  const NumberFieldSpec* spec = number_field_spec(field);
  if (!spec) return unknown_field(field);
  if (const auto* simple = std::get_if<Kind::NumberField>(kind)) {
    return FieldDescriptor{Extension{"number_field", {simple->second_label, spec->base.value, simple->first_label}}};
  }
  // A tower is what remains after the checks above; std::get would throw for any other kind.
  const uint32_t label = std::get<Kind::NumberFieldTower>(*kind).label;
  return FieldDescriptor{Extension{"number_field_tower", {spec->relative_degree, spec->base.value, label}}};
}

Result<FieldRecord> FieldTable::field_record(FieldId field) const {
  FieldDescriptor described = TRY(descriptor(field));
  // The pointer needs no check, since descriptor has already failed for an unknown field.
  return FieldRecord{std::move(described), field, presentation(field)->id};
}

std::optional<Integer> FieldTable::characteristic(FieldId field) const {
  const FieldPresentation* presented = presentation(field);
  if (!presented) return std::nullopt;
  if (const auto* prime = std::get_if<Kind::PrimeField>(&presented->kind.value)) return prime->modulus.clone();
  // A prime field has its characteristic in the presentation, a polynomial basis in its spec.
  if (const FiniteFieldPolySpec* spec = polynomial_spec(field)) return spec->characteristic.clone();
  return std::nullopt;
}

Result<Modulus> FieldTable::prime_modulus(FieldId field) const {
  std::optional<Integer> prime = characteristic(field);
  if (!prime) return unknown_field(field);
  // Whatever reason Modulus::make gives for refusing is replaced by the failure below.
  if (Result<Modulus> modulus = Modulus::make(*std::move(prime))) return modulus;
  return field_failure(DiagnosticCode::ModulusInvalid, "prime_modulus_from_presentation");
}

// Goes by the kind alone and doesn't ask for a spec.
Result<void> FieldTable::validate_finite_field(FieldId field) const {
  const FieldPresentation* presented = presentation(field);
  if (!presented) return unknown_field(field);
  const auto& kind = presented->kind.value;
  if (std::holds_alternative<Kind::PrimeField>(kind) || std::holds_alternative<Kind::PolynomialBasis>(kind)) return {};
  return field_failure(DiagnosticCode::UnsupportedOperation, "coeff_presentation_unsupported");
}

}  // namespace morvex_engine::algebra
