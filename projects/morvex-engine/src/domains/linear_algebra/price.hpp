// The price of matrix work. Whoever asks pays the same, since it is paid inside the domain.
//
// What the operands tell beforehand is paid for here. Exact eliminations, products and sums pay as they go, because
// only they see how their entries grow and how many they can pass over.
#pragma once

#include <cstdint>

#include "morvex-engine/src/domains/linear_algebra/request.hpp"

namespace morvex_engine::linear_algebra {

// Of all entries together.
uint64_t limbs_in(const MatrixValue& matrix);
// Going through it, beyond the price of its entries: for their limbs, or for its rows and columns if it has no entries.
uint64_t passing_steps(const MatrixValue& matrix);

// The sum or the product of two entries.
uint64_t arithmetic_steps(const Rational& x, const Rational& y);
uint64_t arithmetic_steps(const ExactComplex& x, const ExactComplex& y);

uint64_t steps_beforehand(MatrixOperation operation, const MatrixValue& a);
uint64_t steps_beforehand(MatrixOperation operation, const MatrixValue& a, const MatrixValue& b);

}  // namespace morvex_engine::linear_algebra
