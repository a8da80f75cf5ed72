/*
 * Gives the polynomial answers their hash, their degree of completeness and their mark of
 * independent verification. ValueHash walks whichever alternative a value holds and feeds its
 * polynomials into one running hash, to which hash() adds the alternative's index. Completeness is
 * worked out from flags and components at each call, and a certificate counts as verified only
 * when its flag and its witness agree.
 */
#include "morvex-engine/src/domains/polynomial/value.hpp"

#include <algorithm>
#include <array>

#include "base/src/hash.hpp"

namespace morvex_engine::polynomial {
namespace {

using VerifiedState = algebra::PropertyState<std::monostate>::Proven;

constexpr const char* independent_verifier = "groebner_independent_verifier";

// Takes in the polynomials of a value; values that differ in nothing else are few.
struct ValueHash {
  SipHash13 hash;

  void operator()(const morvex_numeric::Integer& number) { hash.u8(number.is_negative()).u64(number.pair().hash()); }
  // A number of any other kind adds nothing, so such coefficients collide, but equal values still
  // hash alike.
  void operator()(const morvex_numeric::NumericValue& number) {
    if (const auto* integer = number.get_if<morvex_numeric::Integer>()) (*this)(*integer);
    if (const auto* fraction = number.get_if<morvex_numeric::Rational>()) {
      (*this)(fraction->numerator());
      (*this)(fraction->denominator());
    }
  }
  void operator()(const CanonicalPolynomial& value) {
    hash.u32(value.ring.value).u64(value.terms.size());
    for (const MonomialTerm& term : value.terms) {
      (*this)(term.coefficient);
      for (uint32_t exponent : term.exponents) hash.u32(exponent);
    }
  }
  void operator()(const UnivariateDivisionValue& value) { (*this)(value.quotient), (*this)(value.remainder); }
  // Multiplicities, certainties and flags are left out, so factorizations that differ only in
  // these share a hash and are told apart by comparison.
  void operator()(const PolynomialFactorization& value) {
    (*this)(value.unit);
    for (const PolynomialFactorComponent& component : value.components) (*this)(component.polynomial);
    (*this)(value.residual);
  }
  void operator()(const GroebnerBasisValue& value) {
    for (const CanonicalPolynomial& element : value.basis) (*this)(element);
  }
  void operator()(const ModularImage& value) { (*this)(value.polynomial); }
  void operator()(const Placeholder&) {}
};

}  // namespace

std::string_view as_str(PolynomialFactorizationCompleteness completeness) {
  // Indexed by the enum's value, so the names must keep the order of the enumerators.
  static constexpr std::array<std::string_view, 4> names{"Complete", "Probable", "Partial", "ResourceLimited"};
  return names[static_cast<size_t>(completeness)];
}

PolynomialFactorizationCompleteness PolynomialFactorization::completeness() const {
  using enum PolynomialFactorizationCompleteness;
  // The first match wins: a factorization that hit a limit and also has a residual is
  // ResourceLimited, not Partial.
  if (degree_limited || round_limited) return ResourceLimited;
  if (has_residual) return Partial;
  const auto has = [&](auto test) {
    return std::ranges::any_of(components, test, &PolynomialFactorComponent::certainty);
  };
  if (has([](uint8_t certainty) { return certainty == 1; })) return Probable;
  if (has([](uint8_t certainty) { return certainty > 1; })) return Partial;
  return Complete;
}

void GroebnerCertificate::mark_verified() {
  property_state.value = VerifiedState{algebra::PropertyWitness::placeholder(independent_verifier), {}};
}

bool GroebnerCertificate::is_verified() const {
  // Null for any other property state. A proof with a different witness text doesn't count either.
  const auto* state = std::get_if<VerifiedState>(&property_state.value);
  return verified && state && state->witness.text == independent_verifier;
}

uint64_t PolynomialDomainValue::hash() const {
  ValueHash taken;
  // Passed as an lvalue, so the visitor's state is still there for the next line. The index
  // separates a polynomial from a modular image that holds the same one.
  std::visit(taken, value);
  return taken.hash.u64(value.index()).finish();
}

}  // namespace morvex_engine::polynomial
