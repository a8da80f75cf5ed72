/*
 * Checks complex numbers whose parts may be doubles or decimals. Results and refusals go through
 * one text form, so a row can expect either; the cases cover NaN parts, parts that cannot be
 * multiplied or negated, and the branch policy of a product.
 */
#include "morvex-numeric/src/value/complex.hpp"

#include <gtest/gtest.h>

#include "morvex-numeric/tests/numbers.hpp"

using namespace morvex_numeric;

TEST(Complex, RefusesByTheFirstPartThatHasNoProduct) {
  const auto decimal = [] { return Real(std::move(*number("decimal 1.0").get_if<Decimal>())); };
  const auto complex = [](Real re, Real im) { return Complex::try_new(std::move(re), std::move(im)).value(); };
  const std::string nan = "! MORVEX_NUMERIC_CONVERSION_FORBIDDEN details={domain=numeric, operation=complex_nan}";
  const auto text = [](Result<Complex> outcome) {
    return show(outcome ? Result<NumericValue>(std::move(*outcome)) : outcome.error());
  };

  EXPECT_EQ(text(Complex::try_new(0.0, __builtin_nan(""))), nan);
  // The real part is inf * 0 - 0 * 1, which is NaN, so finite-looking rules still end in a
  // refusal.
  EXPECT_EQ(text(Complex::mul(complex(__builtin_inf(), 0.0), complex(0.0, 1.0))), nan);
  EXPECT_EQ(text(Complex::mul(complex(1.0, 2.0), complex(3.0, decimal()))),
            "! MORVEX_UNSUPPORTED_OPERATION details={domain=numeric, operation=complex_mul}");
  // Conjugation negates just the imaginary part, so a decimal real part passes through and a
  // decimal imaginary part is refused.
  EXPECT_EQ(text(Complex::conjugate(complex(decimal(), 2.0))), "complex 1 -2.0");
  EXPECT_EQ(text(Complex::conjugate(complex(1.0, decimal()))),
            "! MORVEX_UNSUPPORTED_OPERATION details={domain=numeric, operation=complex_decimal}");

  const Complex real_only = Complex::try_new(1.0, 2.0, BranchPolicy::RealOnly).value();
  EXPECT_EQ(Complex::mul(real_only, real_only)->branch(), BranchPolicy::RealOnly);
  // The product stays RealOnly when both factors are; one Principal factor makes it Principal.
  EXPECT_EQ(Complex::mul(real_only, complex(1.0, 2.0))->branch(), BranchPolicy::Principal);
}
