// Products of bare limb arrays. `out` has room for all a_length + b_length limbs, which are all written, and overlaps
// neither operand. Lengths are at least 1. `best` is the fastest algorithm that may be used; short operands take a
// simpler one.
#pragma once

#include "morvex-numeric/src/kernel/kernels.hpp"

namespace morvex_numeric::limb_ops {

void multiply_schoolbook(Limb* out, const Limb* a, std::size_t a_length, const Limb* b, std::size_t b_length);
void square_schoolbook(Limb* out, const Limb* a, std::size_t n);

// `scratch` has product_scratch limbs for the shorter length.
std::size_t product_scratch(std::size_t shorter_length, ProductAlgorithm best);
void multiply(Limb* out, const Limb* a, std::size_t a_length, const Limb* b, std::size_t b_length, Limb* scratch,
              ProductAlgorithm best = ProductAlgorithm::Toom3);
void square(Limb* out, const Limb* a, std::size_t n, Limb* scratch, ProductAlgorithm best = ProductAlgorithm::Toom3);

}  // namespace morvex_numeric::limb_ops
