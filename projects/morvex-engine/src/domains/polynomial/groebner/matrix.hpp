// The Macaulay matrix of a set of pairs: both halves of each S-polynomial, and for every monomial that occurs one
// multiple of the first element that can reduce it. All pairs are overlapping ones.
#pragma once

#include <span>
#include <vector>

#include "morvex-engine/src/domains/polynomial/groebner/pairs.hpp"

namespace morvex_engine::polynomial::groebner {

// The rows of the reduced echelon form whose leading monomial no element divides, the greatest first, with their
// monomials in the table of the basis. Those of a matrix of up to 32 rows have the factors that Gauss-Jordan
// elimination gives when it takes the first pivot it finds and scales none. Those of a larger one are monic over a
// prime field; over the rationals they are integers without a common divisor, the first one positive.
template <class Field>
Result<std::vector<WorkingPolynomial<Field>>> f4_matrix_reduce_pairs(Basis<Field>& basis, std::span<const Pair> pairs);

// Whether there is such a row.
template <class Field>
Result<bool> has_new_row(const Basis<Field>& basis, std::span<const Pair> pairs);

}  // namespace morvex_engine::polynomial::groebner
