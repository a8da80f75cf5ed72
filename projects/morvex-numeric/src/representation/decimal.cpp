/*
 * Couples a dyadic value with a precision and checks that the significand fits it. Construction
 * from outside parts validates the finished object, while copies and negation skip that, because
 * they change neither the significand's length nor the exponent.
 */
#include "morvex-numeric/src/representation/decimal.hpp"

#include "morvex-numeric/src/policy/context.hpp"
#include "morvex-numeric/src/policy/limits.hpp"

namespace morvex_numeric {

using morvex_types::DiagnosticCode;

Diagnostic precision_exceeds(uint64_t significand_bits, uint32_t precision_bits) {
  return Diagnostic(DiagnosticCode::NumericPrecisionLoss)
      .detail("domain", "numeric")
      .detail("operation", "precision_exceeds")
      .detail("precision_bits", std::to_string(precision_bits))
      .detail("significand_bits", std::to_string(significand_bits));
}

Result<Decimal> Decimal::try_from_dyadic(Dyadic dyadic, uint32_t precision_bits) {
  Decimal result(std::move(dyadic), precision_bits);
  TRY(result.validate());
  return result;
}

Result<void> Decimal::validate() const {
  // Tested on its own because a zero value has 0 bits and would pass the comparison at the end.
  if (precision_bits_ == 0) {
    return Diagnostic(DiagnosticCode::NumericConversionForbidden)
        .detail("domain", "numeric")
        .detail("operation", "precision_zero");
  }
  TRY(dyadic_.validate());
  // The significand 5 is 101 in binary and takes 3 bits: it passes at precision 3 and is refused
  // at 2.
  const uint64_t bits = is_zero() ? 0 : bit_length(significand().as_limbs());
  return bits <= precision_bits_ ? Result<void>() : precision_exceeds(bits, precision_bits_);
}

// With heap significands turned away first, the clone only copies words inside the cell and can't
// throw HeapExhausted.
std::optional<Decimal> Decimal::clone_inline() const {
  if (significand().in_heap()) return {};
  return clone();
}

Result<Decimal> Decimal::try_clone_in(NumericContext& context) const {
  TRY(check_cancelled(context.cancel));
  // A failed copy leaves through TRY as a diagnostic, where clone() would throw.
  return Decimal(Dyadic(TRY(clone_in(significand(), context)), exponent()), precision_bits_);
}

Decimal Decimal::neg(const Decimal& value) {
  MagnitudePair significand = value.significand().clone();
  significand.set_sign(!significand.sign());
  return Decimal(Dyadic(std::move(significand), value.exponent()), value.precision_bits_);
}

std::string Decimal::structural_text() const {
  // Indexed by the numeric value of Sign, so the order of the texts must match its enumerators. A
  // zero with its sign set prints as "Negative".
  static constexpr const char* signs[] = {"Negative", "Zero", "Positive"};
  return "Decimal { sign: " + std::string(signs[static_cast<int>(sign())]) +
         ", significand: Natural { limbs: " + limb_list_text(significand().as_limbs()) +
         " }, exponent: " + std::to_string(exponent()) + ", precision_bits: " + std::to_string(precision_bits_) + " }";
}

}  // namespace morvex_numeric
