/*
 * Checks exact eigenvalues, eigenvectors and matrix exponentials on small matrices written as
 * text. The supported inputs are diagonal matrices of any tested size and 2x2 ones of a special
 * form: symmetric with a rational root for the eigenvalues, skew for the exponential. Eigenvalues
 * and eigenvectors come back as rationals, the exponential as machine numbers. Whatever falls
 * outside must be refused with a particular reason, and the tables pin down which reason wins when
 * several apply.
 */
#include "morvex-engine/src/domains/linear_algebra/exact/eigen.hpp"

#include <gtest/gtest.h>

#include <cmath>

#include "morvex-engine/tests/domains/linear_algebra/matrices.hpp"

namespace morvex_engine::linear_algebra {
namespace {

std::string refused(const char* code, const char* reason) {
  return std::string("! MORVEX_") + code + " details={reason=" + reason + "}";
}

// Values are expected in descending order, and column i of the vectors belongs to value i. For 2
// 2; 2 -1 the trace is 1 and the determinant -6, so the root is sqrt(1 + 24) = 5 and the values
// are (1 + 5) / 2 = 3 and (1 - 5) / 2 = -2. The columns (2, 1) and (1, -2) aren't scaled to length
// one, which would bring in irrational numbers. Equal values on a diagonal keep the order of their
// positions.
TEST(Eigen, ValuesAndVectors) {
  const struct {
    const char* matrix;
    std::string values, vectors;
  } cases[] = {
      {"integers 3 0; 0 7", "rationals 7 3", "rationals 0 1; 1 0"},
      {"rationals 1/2 0 0; 0 -5 0; 0 0 1/2", "rationals 1/2 1/2 -5", "rationals 1 0 0; 0 0 1; 0 1 0"},
      {"complex 0x0", "rationals 1x0", "rationals 0x0"},
      {"integers 2 2; 2 -1", "rationals 3 -2", "rationals 2 1; 1 -2"},
      {"integers 1 -2; -2 1", "rationals 3 -1", "rationals 1 -1; 1 1"},
      {"rationals 0 1/2; 1/2 0", "rationals 1/2 -1/2", "rationals 1/2 1/2; 1/2 -1/2"},
      {"rationals 0 -1/2; -1/2 0", "rationals 1/2 -1/2", "rationals 1/2 -1/2; 1/2 1/2"},
  };
  for (const auto& [text, values, vectors] : cases) {
    EXPECT_EQ(show(eigenvalues_exact(view(text))), values) << text;
    EXPECT_EQ(show(eigenvectors_exact(view(text))), vectors) << text;
  }
  // Both functions must refuse these with the same words. For 1 1; 1 2 the discriminant is 3 * 3 -
  // 4 * 1 = 5, which has no rational root. A complex entry is refused even if its imaginary part
  // is zero.
  const std::pair<const char*, std::string> failures[] = {
      {"integers 1 1; 1 2", refused("UNSUPPORTED_OPERATION", "eigen_discriminant_non_perfect_square")},
      {"integers 1 0 0; 0 2 0", refused("SHAPE_MISMATCH", "eigen_requires_square")},
      {"machine 1.0 0.0 0.0; 0.0 2.0 0.0", refused("TYPE_MISMATCH", "eigen_exact_rejects_machine")},
      {"machine 1.0 2.0; 2.0 1.0", refused("TYPE_MISMATCH", "eigen_exact_rejects_machine")},
      {"complex 1,0 0,0; 0,0 1,0", refused("UNSUPPORTED_OPERATION", "eigen_entry_complex_pending")},
      {"complex 1,0 1,0; 1,0 1,0", refused("UNSUPPORTED_OPERATION", "eigen_entry_complex_pending")},
  };
  for (const auto& [text, want] : failures) {
    EXPECT_EQ(show(eigenvalues_exact(view(text))), want) << text;
    EXPECT_EQ(show(eigenvectors_exact(view(text))), want) << text;
  }
  // Here the two functions give different reasons, hence a loop of its own. The first matrix holds
  // machine numbers but is neither diagonal nor symmetric, and its form is what gets reported.
  for (const char* text : {"machine 1.0 2.0; 3.0 4.0", "integers 1 1 0; 1 1 0; 0 0 1"}) {
    EXPECT_EQ(show(eigenvalues_exact(matrix(text))),
              refused("UNSUPPORTED_OPERATION", "eigen_exact_supported_cases_only"));
    EXPECT_EQ(show(eigenvectors_exact(matrix(text))),
              refused("UNSUPPORTED_OPERATION", "eigenvectors_exact_supported_cases_only"));
  }
}

// A skew matrix 0 t; -t 0 has the exponential cos t, sin t; -sin t, cos t, here with t = 1/2. The
// expected digits come from the standard library, so the results must agree with it to the last
// digit shown.
TEST(Eigen, Exponentials) {
  const std::string e = show(std::exp(1.0)), sine = show(std::sin(0.5)), cosine = show(std::cos(0.5));
  // This is 10^400, beyond the largest double of about 1.8e308. An entry that can't be converted
  // is refused, whereas 1000 converts well and its exponential may overflow to inf.
  const std::string huge = "1" + std::string(400, '0');
  const std::pair<std::string, std::string> cases[] = {
      {"integers 0 0; 0 1", "machine 1.0 0.0; 0.0 " + e},
      {"integers 1000", "machine inf"},
      {"integers 0x0", "machine 0x0"},
      {"rationals 0 1/2; -1/2 0", "machine " + cosine + " " + sine + "; -" + sine + " " + cosine},
      {"integers 0 1; 1 0", refused("UNSUPPORTED_OPERATION", "matrix_exp_skew_2x2_only")},
      {"integers 1 1; -1 0", refused("UNSUPPORTED_OPERATION", "matrix_exp_skew_2x2_only")},
      {"integers 1 1 0; 1 1 0; 0 0 1", refused("UNSUPPORTED_OPERATION", "matrix_exp_supported_cases_only")},
      {"integers 1 0 0; 0 2 0", refused("SHAPE_MISMATCH", "matrix_exp_requires_square")},
      {"integers " + huge, refused("UNSUPPORTED_OPERATION", "matrix_exp_diagonal_not_machine_representable")},
      {"integers 0 " + huge + "; -" + huge + " 0",
       refused("UNSUPPORTED_OPERATION", "matrix_exp_theta_not_machine_representable")},
      {"complex 1,0", refused("UNSUPPORTED_OPERATION", "eigen_entry_complex_pending")},
      {"machine 1.0 2.0", refused("TYPE_MISMATCH", "matrix_exp_exact_rejects_machine")},
  };
  for (const auto& [text, want] : cases) EXPECT_EQ(show(matrix_exp_exact(view(text))), want) << text;
}

}  // namespace
}  // namespace morvex_engine::linear_algebra
