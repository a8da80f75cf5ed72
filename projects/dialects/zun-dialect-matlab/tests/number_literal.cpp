#include "dialects/zun-dialect-matlab/src/number_literal.hpp"

#include <gtest/gtest.h>

#include "morvex-numeric/src/value/complex.hpp"

namespace zun_dialect_matlab {
namespace {

// What doubles leave of a whole number is printed as that number.
TEST(NumberLiteral, MachineComplex) {
  const std::tuple<double, double, std::string_view> rows[] = {
      {3, 2, "3+2i"},
      {3, -1, "3-1i"},
      {0, 2, "2i"},
      {0, -0.5, "-0.5i"},
      {2.5, 0, "2.5"},
      {-1e-13, 1e-13, "-0.0000000000001+0.0000000000001i"},
      {1e-26, 1e-13, "0.0000000000001i"},
      {-0.0, 0, "0"},
      {-3 - 1e-13, 1, "-3+1i"},
      {1e20, 0.1, "100000000000000000000+0.1i"},
  };
  for (const auto& [re, im, text] : rows) EXPECT_EQ(render_number(*morvex_numeric::Complex::try_new(re, im)), text);
}

}  // namespace
}  // namespace zun_dialect_matlab
