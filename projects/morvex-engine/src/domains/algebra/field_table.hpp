// FieldTable: the fields that a session knows, numbered from 0. It only grows, and a failure leaves it as it was.
//
// Requests register the rationals and prime fields. Extensions have no request: they are placed by whoever holds the
// table. Lookups that give a pointer give null for "none".
#pragma once

#include <array>
#include <compare>
#include <map>
#include <optional>
#include <string_view>
#include <variant>
#include <vector>

#include "base/src/stable_vector.hpp"
#include "morvex-engine/src/domains/algebra/extension.hpp"
#include "morvex-engine/src/domains/algebra/map_table.hpp"
#include "morvex-engine/src/step_meter.hpp"
#include "morvex-numeric/src/value/modular.hpp"

namespace morvex_engine::algebra {

using morvex_numeric::Modulus;

struct FieldInternKey {
  struct Rationals {
    auto operator<=>(const Rationals&) const = default;
  };
  struct PrimeField {
    Integer modulus;
    auto operator<=>(const PrimeField&) const = default;
  };
  struct PolynomialBasis {
    Integer characteristic;
    std::vector<Integer> polynomial;
    auto operator<=>(const PolynomialBasis&) const = default;
  };
  struct NumberField {
    std::vector<Rational> polynomial;
    auto operator<=>(const NumberField&) const = default;
  };

  std::variant<Rationals, PrimeField, PolynomialBasis, NumberField> value;
  auto operator<=>(const FieldInternKey&) const = default;
};

struct FieldDescriptor {
  struct Rationals {
    bool operator==(const Rationals&) const = default;
  };
  struct PrimeField {
    Integer modulus;
    bool operator==(const PrimeField&) const = default;
  };
  struct Extension {
    std::string_view presentation;  // "polynomial_basis", "number_field" or "number_field_tower"
    std::array<uint32_t, 3> ids;
    bool operator==(const Extension&) const = default;
  };

  std::variant<Rationals, PrimeField, Extension> value;
  bool operator==(const FieldDescriptor&) const = default;
};

struct FieldRecord {
  FieldDescriptor descriptor;
  FieldId field;
  FieldPresentationId presentation;
  bool operator==(const FieldRecord&) const = default;
};

class FieldTable {
 public:
  // A key that is known keeps its field and its first presentation.
  FieldId intern(FieldInternKey key, FieldPresentationKind kind);
  FieldId rationals() { return intern({FieldInternKey::Rationals{}}, {FieldPresentationKind::Rationals{}}); }
  // Only for a modulus that is proven prime, so none above 2^64.
  Result<FieldId> prime_field(Integer modulus, StepMeter meter = {});

  // The defining polynomials are monic and of the stated degrees, at least 1. Nobody tests that they are irreducible.
  FieldId place_polynomial_basis(FiniteFieldPolySpec spec, FieldPresentationKind::PolynomialBasis kind = {});
  FieldId place_number_field(NumberFieldSpec spec, FieldPresentationKind::NumberField kind = {});
  // Towers have no key: each is a new field.
  FieldId place_tower(NumberFieldSpec spec, FieldPresentationKind::NumberFieldTower kind = {});
  ExtensionId place_extension(FieldExtension extension);

  Result<AutomorphismId> register_frobenius_automorphism(ExtensionId extension, uint32_t power);

  size_t size() const { return fields_.size(); }
  std::optional<FieldId> find(const FieldInternKey& key) const;
  const FieldPresentation* presentation(FieldId field) const;
  const FiniteFieldPolySpec* polynomial_spec(FieldId field) const;
  const NumberFieldSpec* number_field_spec(FieldId field) const;
  const FieldExtension* extension(ExtensionId extension) const;
  const MapTable& maps() const { return maps_; }

  Result<FieldDescriptor> descriptor(FieldId field) const;
  Result<FieldRecord> field_record(FieldId field) const;
  // Of a finite field; none for every other and for an unknown one.
  std::optional<Integer> characteristic(FieldId field) const;
  // The characteristic as a modulus. A field without one counts as unknown.
  Result<Modulus> prime_modulus(FieldId field) const;
  Result<void> validate_finite_field(FieldId field) const;

 private:
  struct Entry {
    FieldPresentation presentation;
    std::variant<std::monostate, FiniteFieldPolySpec, NumberFieldSpec> spec;
  };

  const Entry* entry(FieldId field) const;
  FieldId add(FieldPresentationKind kind);

  StableVector<Entry> fields_;
  std::map<FieldInternKey, FieldId> interned_;
  StableVector<FieldExtension> extensions_;
  MapTable maps_;
};

Diagnostic unknown_field(FieldId field);
Result<void> validate_prime_modulus(const Integer& modulus, StepMeter meter = {});

}  // namespace morvex_engine::algebra
