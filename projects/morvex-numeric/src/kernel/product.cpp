#include "morvex-numeric/src/kernel/product.hpp"

#include <algorithm>

#include "morvex-numeric/src/kernel/limb_ops.hpp"

namespace morvex_numeric::limb_ops {

void multiply_schoolbook(Limb* out, const Limb* a, std::size_t a_length, const Limb* b, std::size_t b_length) {
  out[a_length] = mul_limb(out, a, a_length, b[0]);
  for (std::size_t j = 1; j < b_length; ++j) out[a_length + j] = add_mul_limb(out + j, a, a_length, b[j]);
}

void square_schoolbook(Limb* out, const Limb* a, std::size_t n) { multiply_schoolbook(out, a, n, a, n); }

std::size_t product_scratch(std::size_t, ProductAlgorithm) { return 0; }

void multiply(Limb* out, const Limb* a, std::size_t a_length, const Limb* b, std::size_t b_length, Limb*,
              ProductAlgorithm) {
  multiply_schoolbook(out, a, a_length, b, b_length);
}

void square(Limb* out, const Limb* a, std::size_t n, Limb*, ProductAlgorithm) { square_schoolbook(out, a, n); }

}  // namespace morvex_numeric::limb_ops
