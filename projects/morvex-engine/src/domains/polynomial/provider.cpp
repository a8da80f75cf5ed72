/*
 * Runs one polynomial request. The visitor picks an overload by the kind of the request, turns its
 * references into polynomials of the store, calls the routine with the ring table and the step
 * meter, and wraps the outcome as a domain value. The first failure, in a lookup or in the
 * routine, ends the request and is returned as it is. Routines on one or two polynomials mostly
 * read them in place, while those on lists get copies.
 */
#include "morvex-engine/src/domains/polynomial/provider.hpp"

#include <span>

#include "morvex-engine/src/domains/polynomial/cost.hpp"
#include "morvex-engine/src/domains/polynomial/factor.hpp"
#include "morvex-engine/src/domains/polynomial/groebner/buchberger.hpp"
#include "morvex-engine/src/domains/polynomial/groebner/elimination.hpp"
#include "morvex-engine/src/domains/polynomial/groebner/f4.hpp"
#include "morvex-engine/src/domains/polynomial/modular_image.hpp"
#include "morvex-engine/src/domains/polynomial/operations.hpp"
#include "morvex-engine/src/domains/polynomial/univariate.hpp"

namespace morvex_engine::polynomial {
namespace {

// Copies, for the routines that take a list. A short request can name a long polynomial many times.
Result<std::vector<CanonicalPolynomial>> resolve_generators(const PolynomialObjectStore& store,
                                                            std::span<const PolynomialRef> refs, StepMeter meter) {
  // Memory and steps are counted for the whole list before the first copy is made, so a list that
  // is too large is refused early. An entry that occurs twice counts twice: 50 times a polynomial
  // of 1000 terms is 50,000 terms.
  const std::vector<const PolynomialObjectEntry*> entries = TRY(store.require_all(refs));
  Work work(meter);
  Footprint footprint;
  for (const PolynomialObjectEntry* entry : entries) {
    for (const MonomialTerm& term : entry->polynomial.terms) {
      TRY(footprint.add(1, term_bytes(term.exponents.size())));
      TRY(footprint.add_limbs(term.coefficient));
      TRY(work.pay(term_cost(term.exponents.size()) + length(term.coefficient)));
    }
  }
  std::vector<CanonicalPolynomial> copies;
  copies.reserve(entries.size());
  for (const PolynomialObjectEntry* entry : entries) copies.push_back(entry->polynomial.clone());
  return copies;
}

// Made for a single visit. It holds references to the rings and the store, so both must outlive
// it.
class Provider {
 public:
  Provider(const RingTable& rings, const PolynomialObjectStore& store, StepMeter meter)
      : rings_(rings), store_(store), meter_(meter) {}

  PolynomialResult operator()(const request::Normalize& asked) const {
    return answer(canonicalize_polynomial(TRY(store_.resolve_owning(asked.polynomial)), rings_, meter_));
  }
  PolynomialResult operator()(const request::Add& asked) const { return of_two(add_polynomial, asked); }
  PolynomialResult operator()(const request::Mul& asked) const { return of_two(mul_polynomial, asked); }
  // The mode travels through the options of `of_two`, which puts them between the operands and the
  // rings, where div_univariate expects it.
  PolynomialResult operator()(const request::Div& asked) const { return of_two(div_univariate, asked, asked.mode); }
  PolynomialResult operator()(const request::Gcd& asked) const { return of_two(gcd_univariate, asked); }
  PolynomialResult operator()(const request::Factor& asked) const {
    const CanonicalPolynomial& polynomial = TRY(store_.require(asked.polynomial))->polynomial;
    return answer(factor_univariate(polynomial, rings_, asked.max_degree, asked.max_rounds, meter_));
  }

  // The three requests for a basis derive from Generators, so `basis` serves them all and just the
  // routine differs.
  PolynomialResult operator()(const request::Groebner& asked) const { return basis(compute_groebner_basis, asked); }
  PolynomialResult operator()(const request::GroebnerF4& asked) const {
    return basis(compute_groebner_basis_f4, asked);
  }
  PolynomialResult operator()(const request::Eliminate& asked) const { return basis(compute_elimination_basis, asked); }
  PolynomialResult operator()(const request::ResumeGroebner& asked) const {
    GroebnerFrontier frontier =
        TRY(frontier_of(asked, GroebnerAlgorithm::Buchberger, "resume_groebner_empty_candidates"));
    return answer(resume_groebner_basis(std::move(frontier), rings_, asked.step_limit, asked.basis_limit, meter_));
  }
  // ResumeGroebnerF4 derives from ResumeGroebner. Without this overload such a request would still
  // compile, bind to the one above and run Buchberger without its sugars.
  PolynomialResult operator()(const request::ResumeGroebnerF4& asked) const {
    GroebnerFrontier frontier = TRY(frontier_of(asked, GroebnerAlgorithm::F4, "resume_groebner_f4_empty_candidates"));
    // Set here because `frontier_of` sees the request as its base, which has no sugars.
    frontier.sugars = asked.sugars;
    frontier.insertion_sugar = asked.insertion_sugar;
    return answer(resume_groebner_basis_f4(std::move(frontier), rings_, asked.step_limit, asked.basis_limit, meter_));
  }

  PolynomialResult operator()(const request::ModularImage& asked) const {
    const CanonicalPolynomial& polynomial = TRY(store_.require(asked.polynomial))->polynomial;
    return answer(map_polynomial_mod_prime(polynomial, asked.target_ring, rings_, meter_));
  }
  PolynomialResult operator()(const request::ReconstructModular& asked) const {
    const CanonicalPolynomial& image = TRY(store_.require(asked.polynomial))->polynomial;
    // The modulus comes from the ring of the image itself; the request names just the ring to
    // reconstruct into.
    const morvex_numeric::Modulus modulus = TRY(modulus_of_finite_field_ring(image.ring, rings_));
    return answer(reconstruct_polynomial_from_modular_image(image, modulus, asked.target_ring, rings_, meter_));
  }
  PolynomialResult operator()(const request::CrtCombineModular& asked) const {
    const std::vector<CanonicalPolynomial> images = TRY(resolve_generators(store_, asked.images, meter_));
    return answer(
        crt_combine_and_reconstruct_finite_field_polys(images, asked.integer_ring, asked.target_ring, rings_, meter_));
  }

 private:
  // Passes a failure on and moves a value into the domain's variant of results.
  template <class Value>
  static PolynomialResult answer(Result<Value> outcome) {
    return PolynomialDomainValue{TRY(std::move(outcome))};
  }
  // Chosen over the template for a GroebnerComputation, since a plain function wins when both
  // match equally. The computation must first become a GroebnerBasisValue.
  static PolynomialResult answer(Result<GroebnerComputation> outcome) {
    return PolynomialDomainValue{GroebnerBasisValue::from_computation(TRY(std::move(outcome)))};
  }

  // Both operands are read in place, without a copy. The left one is looked up first, so its
  // failure is the one reported when neither is found.
  PolynomialResult of_two(auto routine, const auto& asked, auto... options) const {
    const CanonicalPolynomial& lhs = TRY(store_.require(asked.lhs))->polynomial;
    const CanonicalPolynomial& rhs = TRY(store_.require(asked.rhs))->polynomial;
    return answer(routine(lhs, rhs, options..., rings_, meter_));
  }

  PolynomialResult basis(auto routine, const request::Generators& asked) const {
    std::vector<CanonicalPolynomial> generators = TRY(resolve_generators(store_, asked.generators, meter_));
    return answer(routine(std::move(generators), rings_, asked.step_limit, asked.basis_limit, meter_));
  }

  // Rebuilds the state of a stopped computation from a request, for both algorithms. `when_empty`
  // is the operation named in the refusal of an empty basis.
  Result<GroebnerFrontier> frontier_of(const request::ResumeGroebner& asked, GroebnerAlgorithm algorithm,
                                       std::string_view when_empty) const {
    GroebnerFrontier frontier;
    frontier.basis = TRY(resolve_generators(store_, asked.basis, meter_));
    if (asked.insertion) frontier.insertion = TRY(store_.resolve_owning(*asked.insertion));
    // Must come before `front()` below, which needs an element.
    if (frontier.basis.empty()) return refusal(DiagnosticCode::DomainError, when_empty);
    // The pairs are positions, so the basis has to keep the order of the request: (0, 2) means its
    // first and third elements.
    frontier.pending_pairs = asked.pending_pairs;
    frontier.ring = frontier.basis.front().ring;

    GroebnerCertificate& certificate = frontier.certificate;
    // The two counts come from the request because the basis doesn't show them; length and ring
    // are read off the basis.
    certificate.input_generator_count = asked.input_generator_count;
    certificate.basis_length = frontier.basis.size();
    certificate.ring = frontier.ring;
    certificate.step_count = asked.step_count;
    certificate.algorithm = algorithm;
    return frontier;
  }

  const RingTable& rings_;
  const PolynomialObjectStore& store_;
  StepMeter meter_;
};

}  // namespace

PolynomialResult execute_polynomial_with_rings(const PolynomialRequest& request, const RingTable& rings,
                                               const PolynomialObjectStore& store, StepMeter meter) {
  return std::visit(Provider(rings, store, meter), request.value);
}

// Running out of numeric resources is told by the code alone. A spent budget must equal the whole
// diagnostic, so another failure that shares its code doesn't pass for one.
bool is_passing_failure(const Diagnostic& failure) {
  return failure.code() == DiagnosticCode::NumericResourceLimit || failure == budget_exceeded();
}

}  // namespace morvex_engine::polynomial
