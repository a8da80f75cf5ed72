/*
 * Inverts residues and raises them to powers. The plain inverse uses Euclid's algorithm and
 * carries its own clone of the modulus, while the table functions intern the modulus and answer by
 * identifier. There a single inverse is a batch of one, and a negative power goes through that
 * inverse first.
 */
#include "morvex-engine/src/domains/number_theory/modular.hpp"

#include "morvex-engine/src/domains/number_theory/euclid.hpp"
#include "morvex-numeric/src/arithmetic/modulus_context.hpp"

namespace morvex_engine::number_theory {

Result<ModularValue> mod_inverse(const Integer& residue, const Modulus& modulus) {
  const Integer reduced = modulus.reduce(residue);
  if (reduced.is_zero()) return Diagnostic(DiagnosticCode::ModularInverseMissing).detail("residue", "0");
  const auto [gcd, factor] = gcd_with_cofactor(modulus.value(), reduced);
  if (!gcd.is_one()) {
    return Diagnostic(DiagnosticCode::ModularInverseMissing)
        .arg("gcd", gcd.to_decimal_string())
        .detail("residue", reduced.to_decimal_string())
        .detail("modulus", modulus.value().to_decimal_string());
  }
  // reduced · factor ≡ 1 here, and the reduction picks the standard residue: for 3 modulo 7, a
  // factor of −2 or 5 gives 5.
  return ModularValue::new_embedded(modulus.reduce(factor), modulus.clone());
}

Result<ModularValue> mod_inverse_with_table(const Integer& residue, const Modulus& modulus, ModulusTable& table) {
  auto inverses = TRY(batch_mod_inverse({&residue, 1}, modulus, table));
  return std::move(inverses.front());
}

Result<ModularValue> mod_pow_with_table(const Integer& base, const Integer& exponent, const Modulus& modulus,
                                        ModulusTable& table) {
  const auto id = table.intern(modulus.clone());
  const auto& context = *table.get(id);
  if (!exponent.is_negative()) return ModularValue::new_interned(context.mod_pow(base, exponent), id);
  // A base without an inverse fails here, before any power is taken. Otherwise 3^−2 modulo 7
  // becomes 5^2 ≡ 4.
  const ModularValue inverse = TRY(mod_inverse_with_table(base, modulus, table));
  return ModularValue::new_interned(context.mod_pow(inverse.residue(), Integer::neg(exponent)), id);
}

Result<std::vector<ModularValue>> batch_mod_inverse(std::span<const Integer> residues, const Modulus& modulus,
                                                    ModulusTable& table) {
  return morvex_numeric::batch_mod_inverse(table, table.intern(modulus.clone()), residues);
}

}  // namespace morvex_engine::number_theory
