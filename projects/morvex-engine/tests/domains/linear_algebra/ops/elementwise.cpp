/*
 * Checks division and powers taken entry by entry, on operands of the same kind and shape. Exact
 * kinds stay exact and refuse what they can't represent, while machine numbers follow floating
 * point and yield inf or NaN. The left operand is held by rows and the right one by columns, so
 * entries must be paired by position, not by storage.
 */
#include "morvex-engine/src/domains/linear_algebra/ops/elementwise.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/domains/linear_algebra/matrices.hpp"

namespace morvex_engine::linear_algebra {
namespace {

std::string unsupported(const char* reason) {
  return std::string("! MORVEX_UNSUPPORTED_OPERATION details={reason=") + reason + "}";
}

TEST(Elementwise, Quotients) {
  // One zero divisor fails the whole exact matrix, even if other entries would divide.
  const std::string by_zero = "! MORVEX_DIVIDE_BY_ZERO details={domain=numeric, operation=rational_div}";
  // Integer quotients become rationals, also when there are no entries. The complex case
  // multiplies by the conjugate: (1+2i)(3-4i) = 11+2i, over 9+16 = 25. In the last case the shapes
  // differ too, but the kinds are checked first.
  const struct {
    const char *lhs, *rhs;
    std::string want;
  } cases[] = {
      {"integers 6 4", "integers 3 8", "rationals 2 1/2"},
      {"integers 1x0", "integers 1x0", "rationals 1x0"},
      {"integers 6 4", "integers 3 0", by_zero},
      {"rationals 1/2", "rationals -3", "rationals -1/6"},
      {"rationals 1/2", "rationals 0", by_zero},
      {"machine 1.0 0.0", "machine 0.0 0.0", "machine inf NaN"},
      {"complex 1,2", "complex 3,4", "complex 11/25,2/25"},
      {"complex 1,2", "complex 0,0", "! MORVEX_DIVIDE_BY_ZERO details={reason=complex_elementwise_divide_zero}"},
      {"integers 1 2; 3 4", "integers 1", "! MORVEX_SHAPE_MISMATCH details={lhs=2x2, op=hadamard, rhs=1x1}"},
      {"integers 1", "rationals 1 2",
       "! MORVEX_TYPE_MISMATCH details={lhs=Integers, reason=element_parent_mismatch, rhs=Rationals}"},
  };
  for (const auto& [lhs, rhs, want] : cases) EXPECT_EQ(show(elementwise_divide(matrix(lhs), view(rhs))), want) << lhs;
}

TEST(Elementwise, Powers) {
  // Rationals and complex numbers tell three refusals apart: 10001 is beyond the limit, 4294967296
  // (2 to the 32nd) is too large, and -1 is negative. An exponent below the 64-bit range counts as
  // too large, not as negative. Integers give one reason for both -1 and 10001.
  const std::string too_large = unsupported("elementwise_power_exp_too_large"),
                    negative = unsupported("elementwise_power_neg_exp"),
                    beyond_limit = "! MORVEX_EXPONENT_OUT_OF_RANGE";
  // Zero to the power of zero is 1. For 1+i the square is 2i, so the cube is -2+2i and the eighth
  // power 16. A negative machine base with a fractional exponent gives NaN.
  const struct {
    const char *base, *exponent;
    std::string want;
  } cases[] = {
      {"integers 0 2 -3", "integers 0 10 3", "integers 1 1024 -27"},
      {"integers 2", "integers -1", unsupported("elementwise_power_integer")},
      {"integers 2", "integers 10001", unsupported("elementwise_power_integer")},
      {"rationals 1/2 0", "rationals 3 0", "rationals 1/8 1"},
      {"rationals 1/2", "rationals 1/2", unsupported("elementwise_power_exp_not_int")},
      {"rationals 2", "rationals -1", negative},
      {"rationals 2", "rationals 10001", beyond_limit},
      {"rationals 2", "rationals 4294967296", too_large},
      {"rationals 2", "rationals -9223372036854775809", too_large},
      {"machine -8.0 2.0", "machine 0.3333333333333333 0.5", "machine NaN 1.4142135623730951"},
      {"complex 0,1 1,1 1,1 5,7", "complex 2,0 8,0 3,0 0,0", "complex -1,0 16,0 -2,2 1,0"},
      {"complex 1,1", "complex 10001,0", beyond_limit},
      {"complex 1,1", "complex 4294967296,0", too_large},
      {"complex 1,1", "complex -1,0", negative},
      {"complex 1,1", "complex 2,1", unsupported("complex_elementwise_power_exp_not_nonneg_int")},
      {"complex 1,1", "complex 1/2,0", unsupported("complex_elementwise_power_exp_not_nonneg_int")},
  };
  for (const auto& [base, exponent, want] : cases) {
    EXPECT_EQ(show(elementwise_power(matrix(base), view(exponent))), want) << base;
  }
}

}  // namespace
}  // namespace morvex_engine::linear_algebra
