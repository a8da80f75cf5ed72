// The rational roots of a polynomial with integer coefficients. No coefficient is factored, so their size hardly
// counts.
#pragma once

#include <optional>
#include <vector>

#include "morvex-engine/src/domains/polynomial/dense.hpp"

namespace morvex_engine::polynomial {

// Each root once, in no stated order. The polynomial isn't zero and has no content.
Result<std::vector<Rational>> rational_roots(const Dense<Integer>& polynomial, Work& work);

// The quotient by v·x - u, for the number u/v; none when that is no root. The polynomial isn't zero.
Result<std::optional<Dense<Integer>>> divide_by_root(const Dense<Integer>& polynomial, const Rational& root,
                                                     Work& work);

}  // namespace morvex_engine::polynomial
