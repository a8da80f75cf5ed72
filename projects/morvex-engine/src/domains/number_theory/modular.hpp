// Inverses and powers of residues. Operands may be any integers; they are reduced first.
#pragma once

#include <span>
#include <vector>

#include "morvex-engine/src/domains/number_theory/names.hpp"

namespace morvex_numeric {
class ModulusTable;
}

namespace morvex_engine::number_theory {

using morvex_numeric::ModulusTable;

// The answer has its modulus embedded.
Result<ModularValue> mod_inverse(const Integer& residue, const Modulus& modulus);

// These intern the modulus, also when they fail, and bind their answers to its identifier.
Result<ModularValue> mod_inverse_with_table(const Integer& residue, const Modulus& modulus, ModulusTable& table);
Result<ModularValue> mod_pow_with_table(const Integer& base, const Integer& exponent, const Modulus& modulus,
                                        ModulusTable& table);
Result<std::vector<ModularValue>> batch_mod_inverse(std::span<const Integer> residues, const Modulus& modulus,
                                                    ModulusTable& table);

}  // namespace morvex_engine::number_theory
