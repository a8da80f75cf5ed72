/*
 * Checks, copies and prints an algebraic number, which holds its polynomial fingerprint twice when
 * a root is known: beside the interval and inside the representation. Nothing forces the two to
 * agree on construction, so `validate` tests that on request. Copying takes only the interval
 * through the context; the other fields are copied directly.
 */
#include "morvex-numeric/src/value/algebraic.hpp"

#include "morvex-numeric/src/value/mismatch.hpp"

namespace morvex_numeric {

namespace {

std::string text(PolynomialFingerprint polynomial) {
  return "PolynomialFingerprint(" + std::to_string(polynomial.value) + ")";
}

}  // namespace

Result<void> AlgebraicNumber::validate() const {
  if (isolating_interval.is_empty()) return domain_mismatch("algebraic_empty_interval");
  // A root must repeat the outer fingerprint, so 7 inside and 9 outside is refused. A placeholder
  // has no polynomial to compare, and its outer fingerprint must be 0.
  if (const auto* root = std::get_if<MinimalPolynomial>(&representation)) {
    return root->polynomial == minimal_polynomial ? Result<void>() : domain_mismatch("algebraic_fingerprint_mismatch");
  }
  return minimal_polynomial.value == 0 ? Result<void>() : domain_mismatch("algebraic_placeholder_fingerprint");
}

Result<AlgebraicNumber> AlgebraicNumber::try_clone_in(NumericContext& context) const {
  return AlgebraicNumber{TRY(isolating_interval.try_clone_in(context)), representation, minimal_polynomial};
}

std::string AlgebraicNumber::structural_text() const {
  const auto* root = std::get_if<MinimalPolynomial>(&representation);
  return "AlgebraicNumber { minimal_polynomial: " + text(minimal_polynomial) +
         ", isolating_interval: " + isolating_interval.structural_text() + ", representation: " +
         (root ? "MinimalPolynomial { polynomial: " + text(root->polynomial) +
                     ", root_index: " + std::to_string(root->root_index) + " }"
               : "Placeholder") +
         " }";
}

}  // namespace morvex_numeric
