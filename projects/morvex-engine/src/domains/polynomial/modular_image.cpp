/*
 * Carries polynomials between the integers or rationals and prime fields. One direction reduces
 * each coefficient modulo a prime; the other combines several images by the Chinese remainder
 * theorem into one polynomial over the integers and then looks for the fraction behind each
 * residue. Exponents pass through unchanged, so the rings involved must agree in variables and
 * order. Work is paid and sizes are checked along the way, and the first failure ends the whole
 * conversion.
 */
#include "morvex-engine/src/domains/polynomial/modular_image.hpp"

#include <algorithm>

#include "morvex-engine/src/domains/number_theory/congruence.hpp"
#include "morvex-engine/src/domains/number_theory/modular.hpp"
#include "morvex-engine/src/domains/number_theory/reconstruction.hpp"
#include "morvex-engine/src/domains/polynomial/builder.hpp"
#include "morvex-engine/src/domains/polynomial/cost.hpp"

namespace morvex_engine::polynomial {
namespace {

using Kind = CoefficientDomain::Kind;
using morvex_numeric::Modulus;

Diagnostic unsupported(std::string_view operation) { return refusal(DiagnosticCode::UnsupportedOperation, operation); }

// The coefficient domains may differ; that is the point of the conversions. Equal variables and
// order are what allow exponent vectors to be carried over as they are.
Result<void> check_same_shape(const RingDescriptor& a, const RingDescriptor& b, std::string_view operation) {
  if (a.variables == b.variables && a.order == b.order) return {};
  return refusal(DiagnosticCode::DomainMismatch, operation);
}

// Euclid's algorithm with a cofactor takes dozens of divisions for each limb.
uint64_t euclid_cost(const Integer& modulus) { return 64 * length(modulus) * length(modulus); }

// A fraction n/d becomes n times the inverse of d: modulo 7, 3/4 gives 3 * 2 = 6, and indeed 4 * 6
// = 24 leaves 3.
Result<Integer> residue_of(const NumericValue& coefficient, const Modulus& prime, Work& work) {
  TRY(work.pay_product(coefficient, prime.value()));
  if (const auto* integer = coefficient.get_if<Integer>()) return prime.reduce(*integer);
  const auto* fraction = coefficient.get_if<Rational>();
  if (!fraction) {
    return refusal(DiagnosticCode::NumericDomainMismatch, "modular_image_coeff_must_be_integer_or_rational");
  }
  const Integer denominator = prime.reduce(fraction->denominator());
  // A denominator that the prime divides has no inverse, as with 5/14 modulo 7. The whole mapping
  // then fails, and the caller needs another prime.
  if (denominator.is_zero()) {
    return refusal(DiagnosticCode::ModularInverseMissing, "modular_image_bad_denominator")
        .detail("modulus", prime.value().to_decimal_string());
  }
  TRY(work.pay(euclid_cost(prime.value())));
  const auto inverse = TRY(number_theory::mod_inverse(denominator, prime));
  // The numerator is reduced before the product, which keeps the product short even when the
  // numerator is long.
  return prime.reduce(Integer::mul(inverse.residue(), prime.reduce(fraction->numerator())));
}

// Looks for a fraction that has this residue: 51 modulo 101 can stand for 1/2, since 2 * 51 = 102
// leaves 1. Failures share one error code and differ in the reason detail.
Result<NumericValue> reconstruct_rational_coefficient(const NumericValue& value, const Modulus& modulus, Work& work) {
  const auto* residue = value.get_if<Integer>();
  if (!residue) return refusal(DiagnosticCode::NumericDomainMismatch, "reconstruct_requires_integer_residue");
  TRY(work.pay(length(*residue) * length(modulus.value()) + euclid_cost(modulus.value())));
  number_theory::ReconstructionOutcome fraction = number_theory::rational_reconstruction(*residue, modulus);
  if (fraction) return NumericValue::from_rational_normalized(*std::move(fraction));
  const bool no_candidate = fraction.error() == number_theory::ReconstructionFailure::NoCandidate;
  return unsupported("rational_reconstruction_failed")
      .detail("reason", no_candidate ? "no_candidate" : "invalid_bounds");
}

// Collects terms whose coefficients may be longer than those they are made from.
class BoundedBuilder {
 public:
  explicit BoundedBuilder(RingId ring) : builder_(ring) {}

  Result<void> push_unless_zero(NumericValue coefficient, const std::vector<uint32_t>& exponents) {
    if (coefficient.is_zero()) return {};
    // The footprint is charged before the term is stored, so a result that grows too large fails
    // here and not after the memory has been taken. Zero coefficients cost nothing and never reach
    // the builder.
    TRY(footprint_.add(1, term_bytes(exponents.size())));
    TRY(footprint_.add_limbs(coefficient));
    builder_.push_term(std::move(coefficient), exponents);
    return {};
  }
  Result<CanonicalPolynomial> build(const RingTable& rings, const Work& work) {
    return builder_.build(rings, work.meter());
  }

 private:
  PolynomialBuilder builder_;
  Footprint footprint_;
};

struct CombinedImage {
  CanonicalPolynomial polynomial;  // over the integers, with coefficients in [0, modulus)
  Modulus modulus;
};

struct ImageTerm {
  // Points into the images, which must outlive the sorted list.
  const MonomialTerm* term;
  // Also the index of the modulus that belongs to the term.
  size_t image;
};

// Terms with the same monomial become neighbours.
Result<std::vector<ImageTerm>> terms_by_monomial(std::span<const CanonicalPolynomial> images, size_t variable_count,
                                                 Work& work) {
  std::vector<ImageTerm> terms;
  for (size_t i = 0; i < images.size(); ++i) {
    TRY(check_size(terms.size() + images[i].terms.size(), sizeof(ImageTerm)));
    for (const MonomialTerm& term : images[i].terms) terms.push_back({&term, i});
  }
  TRY(work.pay(sort_cost(terms.size(), variable_count)));
  // Terms were appended image by image, and the stable sort keeps that order among equal
  // monomials. The combining loop relies on it to find repeats within one image side by side. The
  // projection returns a reference so that no exponent vector is copied for a comparison.
  std::ranges::stable_sort(
      terms, {}, [](ImageTerm each) -> const auto& { return each.term->exponents; });
  return terms;
}

// One modulus for each image.
Result<CombinedImage> crt_combine_modular_images(std::span<const CanonicalPolynomial> images,
                                                 std::span<const Modulus> moduli, RingId integer_ring,
                                                 const RingTable& rings, Work& work) {
  // A single image needs no combining, and this check also covers an empty list, whose first
  // modulus is read further down.
  if (images.size() < 2) return refusal(DiagnosticCode::DomainError, "crt_combine_requires_at_least_two_images");
  const RingDescriptor& ring = *TRY(rings.require(integer_ring));
  if (rings.coefficient_domain_for_descriptor(ring).kind != Kind::Integer) {
    return unsupported("crt_combine_target_must_be_integer_ring");
  }
  uint64_t modulus_length = 0, inverses_cost = 0;
  for (size_t i = 0; i < images.size(); ++i) {
    // The lookup result is dereferenced unchecked, so the rings of the images must already be
    // known to the table. The caller has made sure of that while collecting the moduli.
    TRY(check_same_shape(*rings.get(images[i].ring), ring, "crt_combine_ring_shape_mismatch"));
    modulus_length += length(moduli[i].value());
    inverses_cost += euclid_cost(moduli[i].value());
  }

  const std::vector<ImageTerm> terms = TRY(terms_by_monomial(images, ring.variables.size(), work));
  BoundedBuilder builder(integer_ring);
  Modulus combined = moduli.front().clone();  // without terms, any modulus will do
  // Each round of the outer loop handles one monomial, and the inner loop moves `next` past all
  // terms that have it.
  for (auto next = terms.begin(); next != terms.end();) {
    const std::vector<uint32_t>& exponents = next->term->exponents;
    TRY(work.pay(2 * modulus_length * modulus_length + inverses_cost));
    // An image without this monomial has the coefficient zero there, so its residue keeps the
    // initial value.
    std::vector<Integer> residues(images.size());
    // The starting value is no valid image index, so the first term can't pass for a repeat.
    for (size_t previous = images.size(); next != terms.end() && next->term->exponents == exponents; ++next) {
      const auto* residue = next->term->coefficient.get_if<Integer>();
      // The exchange records the current image and compares it with the one before, so only the
      // first term of an image counts for a monomial.
      if (std::exchange(previous, next->image) == next->image || !residue) continue;
      TRY(work.pay_product(*residue, moduli[next->image].value()));
      residues[next->image] = residue->clone();
    }

    // For the residues 2 modulo 3 and 3 modulo 5 the solution is 8 modulo 15.
    const number_theory::NumberTheoryResult outcome = number_theory::chinese_remainder(residues, moduli);
    if (outcome.diagnostic()) return Diagnostic(*outcome.diagnostic());
    using number_theory::CongruenceSolution;
    const auto* solution = std::get_if<CongruenceSolution::Solution>(&outcome.get_if<CongruenceSolution>()->value);
    // Possible when moduli share a factor, for example when two images over the same prime
    // disagree: 1 and 2 modulo 5.
    if (!solution) return refusal(DiagnosticCode::CongruenceInconsistent, "crt_combine_inconsistent");
    // The same moduli go into every round, so this sets the same value each time.
    combined = solution->modulus.clone();
    TRY(builder.push_unless_zero(solution->value.residue().clone(), exponents));
  }
  CanonicalPolynomial polynomial = TRY(builder.build(rings, work));
  return CombinedImage{std::move(polynomial), std::move(combined)};
}

}  // namespace

// The source must be over the integers or rationals and the target over a finite field with a
// prime modulus. Coefficients that the prime divides disappear from the image.
Result<ModularImage> map_polynomial_mod_prime(const CanonicalPolynomial& polynomial, RingId target_ring,
                                              const RingTable& rings, StepMeter meter) {
  const RingDescriptor& source = *TRY(rings.require(polynomial.ring));
  const RingDescriptor& target = *TRY(rings.require(target_ring));
  if (!rings.coefficient_domain_for_descriptor(source).is_integer_or_rational()) {
    return unsupported("modular_image_source_must_be_z_or_q");
  }
  if (!target.field) return unsupported("modular_image_target_must_be_finite_field");
  TRY(check_same_shape(source, target, "modular_image_ring_shape_mismatch"));
  Modulus prime = TRY(rings.fields().prime_modulus(*target.field));

  Work work(meter);
  BoundedBuilder builder(target_ring);
  for (const MonomialTerm& term : polynomial.terms) {
    TRY(builder.push_unless_zero(TRY(residue_of(term.coefficient, prime, work)), term.exponents));
  }
  CanonicalPolynomial image = TRY(builder.build(rings, work));
  // Tells a polynomial lost to the prime from one that was zero already: 7x + 14 vanishes modulo
  // 7, while an empty input doesn't count as vanished.
  const bool vanished = image.terms.empty() && !polynomial.terms.empty();
  return ModularImage{std::move(image), std::move(prime), polynomial.ring, target_ring, vanished};
}

Result<Modulus> modulus_of_finite_field_ring(RingId ring, const RingTable& rings) {
  const RingDescriptor& descriptor = *TRY(rings.require(ring));
  if (!descriptor.field) return unsupported("reconstruct_image_must_be_finite_field");
  return rings.fields().prime_modulus(*descriptor.field);
}

// The coefficients must be residues for the given modulus, which isn't checked against the source
// ring. That ring may be the integers, as it is for a combined image.
Result<CanonicalPolynomial> reconstruct_polynomial_from_modular_image(const CanonicalPolynomial& polynomial,
                                                                      const Modulus& modulus, RingId target_ring,
                                                                      const RingTable& rings, StepMeter meter) {
  const RingDescriptor& source = *TRY(rings.require(polynomial.ring));
  const RingDescriptor& target = *TRY(rings.require(target_ring));
  const CoefficientDomain& domain = rings.coefficient_domain_for_descriptor(target);
  if (!domain.is_integer_or_rational()) return unsupported("reconstruct_target_must_be_z_or_q");
  TRY(check_same_shape(source, target, "reconstruct_ring_shape_mismatch"));

  Work work(meter);
  BoundedBuilder builder(target_ring);
  for (const MonomialTerm& term : polynomial.terms) {
    NumericValue lifted = TRY(reconstruct_rational_coefficient(term.coefficient, modulus, work));
    // Over the integers a residue that lifts to a proper fraction such as 1/2 is refused, not
    // rounded.
    if (!domain.admit(lifted)) return unsupported("reconstruct_non_integer_for_z_target");
    TRY(builder.push_unless_zero(std::move(lifted), term.exponents));
  }
  return builder.build(rings, work);
}

// Recovers coefficients too large for one prime. An image of 1/2 has the residue 2 modulo 3 and 3
// modulo 5; together they give 8 modulo 15, and 2 * 8 = 16 leaves 1, so 8 can be lifted back to
// 1/2.
Result<CanonicalPolynomial> crt_combine_and_reconstruct_finite_field_polys(
    std::span<const CanonicalPolynomial> polynomials, RingId integer_ring, RingId target_ring, const RingTable& rings,
    StepMeter meter) {
  // Images without terms have cost nothing so far, and each has its prime copied and its variables compared.
  Work work(meter);
  // Bounds the memory of the copied primes, which grows with the number of images even when they
  // have no terms.
  Footprint footprint;
  std::vector<Modulus> moduli;
  for (const CanonicalPolynomial& image : polynomials) {
    // Moduli are collected in the order of the images, because the combination pairs them by
    // index.
    moduli.push_back(TRY(modulus_of_finite_field_ring(image.ring, rings)));
    TRY(work.pay(length(moduli.back().value()) + term_cost(rings.get(image.ring)->variables.size())));
    TRY(footprint.add_limbs(moduli.back().value()));
  }
  const CombinedImage combined = TRY(crt_combine_modular_images(polynomials, moduli, integer_ring, rings, work));
  return reconstruct_polynomial_from_modular_image(combined.polynomial, combined.modulus, target_ring, rings, meter);
}

}  // namespace morvex_engine::polynomial
