/*
 * Carries out checked arithmetic on NumericValue by handing it to the field that `visit_field`
 * picks. Over a prime field the operands are first reduced to elements, then combined, and the
 * element is wrapped again. Integers and rationals go straight to the general number arithmetic.
 * Integers share the rational branch, so division has to turn them away by itself.
 */
#include "morvex-engine/src/domains/polynomial/coefficient_kernel.hpp"

#include <cassert>
#include <string>

#include "morvex-engine/src/domains/number_theory/modular.hpp"
#include "morvex-engine/src/domains/polynomial/refusal.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"
#include "morvex-numeric/src/kernel/division.hpp"

namespace morvex_engine::polynomial {

namespace kernel_number = morvex_numeric::kernel_number;

Result<const Integer*> extract_integer(const NumericValue& number) {
  if (const auto* integer = number.get_if<Integer>()) return integer;
  return refusal(DiagnosticCode::NumericDomainMismatch, "coeff_integer_required");
}

Rational as_rational(const NumericValue& number) {
  if (const auto* integer = number.get_if<Integer>()) return integer->clone();
  assert(number.get_if<Rational>());
  return number.get_if<Rational>()->clone();
}

// The magnitude is reduced first and the sign applied after: for -3 and the prime 7 the residue 3
// becomes 4.
uint64_t FpWordKernel::reduce(const Integer& number) const {
  const auto limbs = number.limbs();
  const uint64_t residue = number.one_limb()
                               ? limbs[0] % prime_
                               : morvex_numeric::limb_ops::LimbDivisor(prime_).remainder(limbs.data(), limbs.size());
  return number.is_negative() ? neg(residue) : residue;
}

Result<uint64_t> FpWordKernel::inverse(uint64_t a) const {
  // Any word is accepted, so multiples of the prime count as zero too.
  if (a % prime_ == 0) return refusal(DiagnosticCode::DivideByZero);
  const auto found = number_theory::mod_inverse(a, *Modulus::make(prime_));
  // The residue is below `prime_`, so it fits into a word.
  if (found) return *found->residue().to_u64();
  return refusal(DiagnosticCode::ModularInverseMissing, "fp_word_inv")
      .detail("residue", std::to_string(a))
      .detail("modulus", std::to_string(prime_));
}

Result<Integer> FpBigKernel::inverse(const Integer& a) const {
  return TRY(number_theory::mod_inverse(a, prime_)).residue().clone();
}

// Doesn't test that the modulus is prime; the caller has to know. One that fits into 64 bits gets
// the word kernel.
CoefficientRing CoefficientRing::prime_field(Modulus prime) {
  if (const auto word = prime.value().to_u64()) return CoefficientRing(FpWordKernel(*word));
  return CoefficientRing(FpBigKernel(std::move(prime)));
}

Result<NumericValue> CoefficientRing::add(const NumericValue& a, const NumericValue& b) const {
  return visit_field([&]<class Field>(const Field& field) -> Result<NumericValue> {
    if constexpr (Field::fraction_free) {
      return kernel_number::add(a, b);
    } else {
      // With the prime 7, 10 + 5 becomes 3 + 5 and gives 1. A fraction is refused by
      // `reduce_number`, even 2/1.
      const auto x = TRY(field.reduce_number(a)), y = TRY(field.reduce_number(b));
      return NumericValue(field.add(x, y));
    }
  });
}

Result<NumericValue> CoefficientRing::mul(const NumericValue& a, const NumericValue& b) const {
  return visit_field([&]<class Field>(const Field& field) -> Result<NumericValue> {
    if constexpr (Field::fraction_free) {
      return kernel_number::mul(a, b);
    } else {
      const auto x = TRY(field.reduce_number(a)), y = TRY(field.reduce_number(b));
      return NumericValue(field.mul(x, y));
    }
  });
}

Result<NumericValue> CoefficientRing::neg(const NumericValue& a) const {
  return visit_field([&]<class Field>(const Field& field) -> Result<NumericValue> {
    if constexpr (Field::fraction_free) {
      return kernel_number::neg(a);
    } else {
      return NumericValue(field.neg(TRY(field.reduce_number(a))));
    }
  });
}

Result<NumericValue> CoefficientRing::div(const NumericValue& a, const NumericValue& b) const {
  // Must come before the visit, where integers are no longer told from rationals and 1 / 2 would
  // yield a fraction.
  if (!is_field()) return refusal(DiagnosticCode::PolynomialNonFieldDivision, "integer_field_division");
  if (b.is_zero()) return refusal(DiagnosticCode::DivideByZero);
  return visit_field([&]<class Field>(const Field& field) -> Result<NumericValue> {
    if constexpr (Field::fraction_free) {
      return kernel_number::div(a, b);
    } else {
      const auto divisor = TRY(field.reduce_number(b));
      // A divisor can pass the zero test above and still be zero in the field, as 7 is modulo 7.
      // With the word kernel, `inverse` refuses it.
      const auto inverse = TRY(field.inverse(divisor));
      // Modulo 7, 3 / 5 is 3 times the inverse 3, which is 9 and reduces to 2.
      return NumericValue(field.mul(TRY(field.reduce_number(a)), inverse));
    }
  });
}

}  // namespace morvex_engine::polynomial
