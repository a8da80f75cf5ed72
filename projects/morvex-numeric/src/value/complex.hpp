// Complex: two reals, none of them a machine NaN, and the branch convention for multivalued functions.
#pragma once

#include <string>

#include "morvex-numeric/src/value/real.hpp"

namespace morvex_numeric {

enum class BranchPolicy : uint8_t { Principal, RealOnly };

class Complex {
 public:
  static Result<Complex> try_new(Real re, Real im, BranchPolicy branch = BranchPolicy::Principal);
  Complex clone() const { return Complex(morvex_numeric::clone(re_), morvex_numeric::clone(im_), branch_); }
  Result<Complex> try_clone_in(NumericContext& context) const;

  const Real& re() const { return re_; }
  const Real& im() const { return im_; }
  BranchPolicy branch() const { return branch_; }

  // Machine parts only.
  static Result<Complex> add(const Complex& a, const Complex& b);
  static Result<Complex> mul(const Complex& a, const Complex& b);
  static Result<Complex> conjugate(const Complex& value);

  std::string structural_text() const;
  friend bool operator==(const Complex&, const Complex&) = default;

 private:
  Complex(Real re, Real im, BranchPolicy branch) : re_(std::move(re)), im_(std::move(im)), branch_(branch) {}

  Real re_, im_;
  BranchPolicy branch_;
};

// The refusal of a part that is NaN.
Diagnostic complex_invalid();

}  // namespace morvex_numeric
