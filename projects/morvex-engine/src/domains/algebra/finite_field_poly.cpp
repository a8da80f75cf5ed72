/*
 * Does arithmetic in GF(p^n) with schoolbook polynomial operations over F_p. A product goes
 * through poly_mul and then poly_mod, while an inverse repeats poly_div_rem, poly_mul and poly_sub
 * until the remainder is zero. Products, differences, reductions and divisions share one inner
 * step, subtract_multiple. Nothing is kept between calls: operands arrive as views and each result
 * is a new vector.
 */
#include "morvex-engine/src/domains/algebra/finite_field_poly.hpp"

#include <algorithm>
#include <cassert>
#include <utility>

#include "morvex-engine/src/domains/number_theory/modular.hpp"
#include "morvex-engine/src/numeric_clone.hpp"

namespace morvex_engine::algebra {
namespace {

using Polynomial = std::vector<Integer>;

// Also true for an empty span, so an empty polynomial counts as zero.
bool is_zero(IntegerCoefficients a) { return std::ranges::all_of(a, &Integer::is_zero); }

// One zero is put back into an emptied vector, so that callers may use back().
void trim(Polynomial& a) {
  while (!a.empty() && a.back().is_zero()) a.pop_back();
  if (a.empty()) a.emplace_back();
}

Polynomial trimmed(Polynomial a) {
  trim(a);
  return a;
}

Polynomial padded(IntegerCoefficients a, size_t length) {
  Polynomial copy = clone_integers(a);
  copy.resize(std::max(a.size(), length));
  return copy;
}

Polynomial reduced(Polynomial a, const Modulus& p) {
  for (Integer& coefficient : a) coefficient = p.reduce(coefficient);
  return a;
}

// a -= factor · x^shift · b
void subtract_multiple(Polynomial& a, const Integer& factor, size_t shift, IntegerCoefficients b, const Modulus& p) {
  // The caller must have made `a` at least shift + b.size() long, since nothing is grown here.
  for (size_t i = 0; i < b.size(); ++i) a[shift + i] = p.reduce(Integer::sub(a[shift + i], Integer::mul(factor, b[i])));
}

}  // namespace

Polynomial add_coords(IntegerCoefficients a, IntegerCoefficients b, const Modulus& p) {
  Polynomial sum = padded(a, b.size());
  for (size_t i = 0; i < b.size(); ++i) sum[i] = Integer::add(sum[i], b[i]);
  return reduced(std::move(sum), p);
}

Polynomial mul_coords(IntegerCoefficients a, IntegerCoefficients b, const FiniteFieldPolySpec& spec, const Modulus& p) {
  return poly_mod(poly_mul(a, b, p), spec.modulus, p);
}

// The extended Euclidean algorithm: each g is its s times `a`, modulo the defining polynomial.
Result<Polynomial> inv_coords(IntegerCoefficients a, const FiniteFieldPolySpec& spec, const Modulus& p) {
  // The modulus is 0 times `a`, so s1 starts empty, which poly_mul and poly_sub take as zero.
  Polynomial g0 = trimmed(reduced(clone_integers(a), p)), g1 = clone_integers(spec.modulus), s0, s1;
  if (is_zero(g0)) return field_failure(DiagnosticCode::DivideByZero);
  s0.emplace_back(1);
  while (!is_zero(g1)) {
    PolyDivision division = TRY(poly_div_rem(g0, g1, p));
    g0 = std::exchange(g1, std::move(division.remainder));
    // The new s1 is computed from the old s0 and s1 before either is replaced. For `a` = x, p = 3
    // and the modulus x² + 1, s0 runs through 1, 0, 1 and 2x, and x · 2x = 2x² = 1.
    s0 = std::exchange(s1, poly_sub(s0, poly_mul(division.quotient, s1, p), p));
  }
  if (g0.size() != 1) return field_failure(DiagnosticCode::ModularInverseMissing);
  // The common divisor is a constant but needn't be 1, so s0 is divided by it. mul_coords also
  // pads the result to the full degree.
  const auto scale = TRY(number_theory::mod_inverse(g0.front(), p));
  return mul_coords(s0, {&scale.residue(), 1}, spec, p);
}

Result<Polynomial> canonical_coords(Polynomial coordinates, uint32_t degree, const Modulus& p) {
  // The length is judged as given, so surplus zeros at the high end are refused too.
  if (coordinates.size() > degree) return field_element_invalid("extension_coord_length");
  coordinates.resize(degree);
  return reduced(std::move(coordinates), p);
}

Polynomial poly_mul(IntegerCoefficients a, IntegerCoefficients b, const Modulus& p) {
  // With two empty operands the size below would wrap around.
  if (a.empty() || b.empty()) return {};
  Polynomial product(a.size() + b.size() - 1);
  for (size_t i = 0; i < a.size(); ++i) subtract_multiple(product, Integer::neg(a[i]), i, b, p);
  return trimmed(std::move(product));
}

Polynomial poly_sub(IntegerCoefficients a, IntegerCoefficients b, const Modulus& p) {
  Polynomial difference = padded(a, b.size());
  subtract_multiple(difference, 1, 0, b, p);
  return trimmed(std::move(difference));
}

Polynomial poly_mod(IntegerCoefficients a, IntegerCoefficients m, const Modulus& p) {
  assert(m.size() >= 2 && m.back().is_one());
  const size_t degree = m.size() - 1;
  Polynomial rest = padded(a, degree);
  while (rest.size() > degree) {
    const Integer top = std::move(rest.back());
    rest.pop_back();
    // As `m` is monic, its top term cancels `top` exactly and is left out. With p = 3 and x² + 1,
    // [0, 0, 1] loses its top 1 and becomes [2, 0].
    subtract_multiple(rest, top, rest.size() - degree, m.first(degree), p);
  }
  return reduced(std::move(rest), p);
}

Result<PolyDivision> poly_div_rem(IntegerCoefficients a, IntegerCoefficients b, const Modulus& p) {
  if (is_zero(b)) return PolyDivision{{}, clone_integers(a)};
  const auto inverse = TRY(number_theory::mod_inverse(b.back(), p));
  Polynomial rest = trimmed(clone_integers(a)), quotient(rest.size());
  // Without the test for zero a constant `b` would loop forever: trim leaves [0], which is still
  // as long as `b`.
  while (rest.size() >= b.size() && !rest.back().is_zero()) {
    const size_t shift = rest.size() - b.size();
    quotient[shift] = p.reduce(Integer::mul(rest.back(), inverse.residue()));
    // This makes the last coefficient zero modulo p, so trim shortens `rest` or leaves [0].
    subtract_multiple(rest, quotient[shift], shift, b, p);
    trim(rest);
  }
  return PolyDivision{trimmed(std::move(quotient)), std::move(rest)};
}

}  // namespace morvex_engine::algebra
