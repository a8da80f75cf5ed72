#include "morvex-numeric/src/kernel/kernels.hpp"

#include <gtest/gtest.h>

namespace morvex_numeric::kernel {
namespace {

TEST(Kernels, Start) {
  const LimbVector a = {~0ull, ~0ull, ~0ull}, b = {3, 0, ~0ull};
  EXPECT_EQ(div_rem(mul(a, b), b).first, a);
  EXPECT_EQ(gcd_limbs_raw(mul(a, b), b), b);
}

}  // namespace
}  // namespace morvex_numeric::kernel
