// The residue symbols (a/n), each −1, 0 or 1.
#pragma once

#include <cstdint>
#include <optional>

#include "morvex-engine/src/domains/number_theory/names.hpp"

namespace morvex_engine::number_theory {

std::optional<int32_t> jacobi_symbol(const Integer& a, const Integer& n);  // nothing unless n is positive and odd
int32_t kronecker_symbol(const Integer& a, const Integer& n);

}  // namespace morvex_engine::number_theory
