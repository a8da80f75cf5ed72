/*
 * Builds complex numbers and does their arithmetic on machine doubles, keeping NaN out of the
 * parts. Arithmetic first unwraps each part it computes with through `machine_part`, then hands
 * the result to `try_new`, which tests it again because finite or infinite inputs can still
 * produce NaN. Cloning goes straight to the private constructor, since its source has already
 * passed that test.
 */
#include "morvex-numeric/src/value/complex.hpp"

#include <cmath>

#include "morvex-numeric/src/policy/context.hpp"

namespace morvex_numeric {

using morvex_types::DiagnosticCode;

namespace {

// A machine part that is a number; a decimal is refused under the name of the operation.
Result<double> machine_part(const Real& part, const char* operation) {
  const auto* value = std::get_if<double>(&part);
  if (!value) {
    return Diagnostic(DiagnosticCode::UnsupportedOperation).detail("domain", "numeric").detail("operation", operation);
  }
  if (std::isnan(*value)) return complex_invalid();
  return *value;
}

// One Principal operand is enough to make the result Principal; RealOnly survives only when both
// sides have it.
BranchPolicy common_branch(const Complex& a, const Complex& b) {
  const bool real_only = a.branch() == BranchPolicy::RealOnly && b.branch() == BranchPolicy::RealOnly;
  return real_only ? BranchPolicy::RealOnly : BranchPolicy::Principal;
}

}  // namespace

Diagnostic complex_invalid() {
  return Diagnostic(DiagnosticCode::NumericConversionForbidden)
      .detail("domain", "numeric")
      .detail("operation", "complex_nan");
}

Result<Complex> Complex::try_new(Real re, Real im, BranchPolicy branch) {
  // Only a part held as a double is tested here; a part of another kind passes unchanged.
  for (const Real* part : {&re, &im}) {
    if (const auto* value = std::get_if<double>(part); value && std::isnan(*value)) return complex_invalid();
  }
  return Complex(std::move(re), std::move(im), branch);
}

Result<Complex> Complex::try_clone_in(NumericContext& context) const {
  Real re = TRY(morvex_numeric::try_clone_in(re_, context));
  return Complex(std::move(re), TRY(morvex_numeric::try_clone_in(im_, context)), branch_);
}

Result<Complex> Complex::add(const Complex& a, const Complex& b) {
  const double a_re = TRY(machine_part(a.re_, "complex_add")), a_im = TRY(machine_part(a.im_, "complex_add"));
  const double b_re = TRY(machine_part(b.re_, "complex_add")), b_im = TRY(machine_part(b.im_, "complex_add"));
  // Two infinities of opposite sign add up to NaN, so the sum can be refused although both
  // operands were valid.
  return try_new(a_re + b_re, a_im + b_im, common_branch(a, b));
}

Result<Complex> Complex::mul(const Complex& a, const Complex& b) {
  const double a_re = TRY(machine_part(a.re_, "complex_mul")), a_im = TRY(machine_part(a.im_, "complex_mul"));
  const double b_re = TRY(machine_part(b.re_, "complex_mul")), b_im = TRY(machine_part(b.im_, "complex_mul"));
  // With a = inf + 0i and b = 0 + 1i the real part starts with inf * 0, which is NaN, and
  // `try_new` refuses the product.
  return try_new(a_re * b_re - a_im * b_im, a_im * b_re + a_re * b_im, common_branch(a, b));
}

Result<Complex> Complex::conjugate(const Complex& value) {
  NumericContext context = NumericContext::portable_default();
  // The real part is only cloned, so it needn't be a double. The imaginary part is negated as a
  // double, and any other kind is refused.
  Real re = TRY(morvex_numeric::try_clone_in(value.re_, context));
  return try_new(std::move(re), -TRY(machine_part(value.im_, "complex_decimal")), value.branch_);
}

std::string Complex::structural_text() const {
  return "Complex { re: " + morvex_numeric::structural_text(re_) + ", im: " + morvex_numeric::structural_text(im_) +
         ", branch: " + (branch_ == BranchPolicy::Principal ? "Principal" : "RealOnly") + " }";
}

}  // namespace morvex_numeric
