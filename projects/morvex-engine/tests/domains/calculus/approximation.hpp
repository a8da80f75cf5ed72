// Machine values of terms with a bound on their rounding, and sums and integrals of them: a second way to the answers
// of calculus, which uses none of the engine's arithmetic.
#pragma once

#include <cmath>
#include <complex>
#include <functional>
#include <map>

#include "morvex-engine/src/names.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"

namespace morvex_engine::calculus {

// The true value lies within `error` of this one. Undefined where rounding could hide a pole or a jump.
struct Ball {
  using Number = std::complex<long double>;

  Ball(long double real, long double error = 0) : value(real), error(error) {}
  Ball(Number value, long double error = 0) : value(value), error(error) {}

  long double size() const { return std::fabs(value.real()) + std::fabs(value.imag()); }
  bool is_defined() const { return std::isfinite(size()) && std::isfinite(error); }

  Number value;
  long double error;
};

Ball operator+(Ball a, Ball b);
Ball operator-(Ball a, Ball b);
Ball operator*(Ball a, Ball b);
Ball operator/(Ball a, Ball b);
Ball exp(Ball a);
Ball power(Ball base, Ball exponent);

// Sign, Abs, Floor and their like go by the real part, which continues them analytically from the real line, and the
// negative numbers are no branch cut. An unknown function is one with a jump at 0.
using NamedValues = std::map<SymbolId, Ball>;
Ball approximate(const TermContext& context, TermId term, const NamedValues& names);

using Function = std::function<Ball(Ball)>;

// Over the real line from `lower` to `upper`. The function may have a pole or a jump at 0 only; an infinite bound is
// cut off at `reach`. The value is infinite when the integral diverges.
Ball quadrature(const Function& f, long double lower, long double upper, long double reach);

// Of f(z) (z - centre) around a circle: the residues inside.
Ball mean_around(const Function& f, Ball centre, Ball radius);

}  // namespace morvex_engine::calculus
