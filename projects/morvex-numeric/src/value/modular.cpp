/*
 * Builds, copies and prints moduli and the residues bound to them. A Modulus is made by the check
 * in make or copied from an existing one, which is why reduce can divide without testing its
 * divisor. A residue carries its modulus or an identifier, and copying and printing branch on
 * which it is.
 */
#include "morvex-numeric/src/value/modular.hpp"

#include "morvex-numeric/src/policy/context.hpp"

namespace morvex_numeric {

Result<Modulus> Modulus::make(Integer value) {
  // Zero and negative values fail the first test and 1 the second.
  if (!value.is_positive() || value.is_one()) {
    return Diagnostic(morvex_types::DiagnosticCode::ModulusInvalid).detail("value", value.to_decimal_string());
  }
  return Modulus(std::move(value));
}

Result<Modulus> Modulus::try_clone_in(NumericContext& context) const {
  return Modulus(TRY(value_.try_clone_in(context)));
}

// For example, -7 modulo 5 gives 3, not -2.
Integer Modulus::reduce(const Integer& x) const { return value_or_exhausted(Integer::rem_euclid(x, value_)); }

std::string Modulus::structural_text() const { return "Modulus { limbs: " + limb_list_text(limbs()) + " }"; }

ModularValue ModularValue::new_interned(Integer residue, morvex_types::ModulusId modulus) {
  // The detour through Natural drops the sign: -3 is stored as 3, not as the modulus less 3.
  return ModularValue(Natural(std::move(residue).pair()), modulus);
}

ModularValue ModularValue::new_embedded(Integer residue, Modulus modulus) {
  return ModularValue(Natural(std::move(residue).pair()), std::move(modulus));
}

ModularValue ModularValue::clone() const {
  if (const auto* modulus = std::get_if<Modulus>(&binding_)) return ModularValue(residue_.clone(), modulus->clone());
  return ModularValue(residue_.clone(), std::get<morvex_types::ModulusId>(binding_));
}

Result<ModularValue> ModularValue::try_clone_in(NumericContext& context) const {
  Integer residue = TRY(residue_.try_clone_in(context));
  const auto* modulus = std::get_if<Modulus>(&binding_);
  // An identifier is copied as a plain value, so only the residue needed the context.
  if (!modulus) return ModularValue(std::move(residue), std::get<morvex_types::ModulusId>(binding_));
  return ModularValue(std::move(residue), TRY(modulus->try_clone_in(context)));
}

std::string ModularValue::structural_text() const {
  const auto* modulus = std::get_if<Modulus>(&binding_);
  return "ModularValue { residue: " + limb_list_text(residue_.limbs()) + ", binding: " +
         (modulus ? "Embedded(" + modulus->structural_text() + ")"
                  : "Interned(" + to_string(std::get<morvex_types::ModulusId>(binding_)) + ")") +
         " }";
}

}  // namespace morvex_numeric
