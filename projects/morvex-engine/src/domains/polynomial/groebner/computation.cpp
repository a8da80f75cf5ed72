/*
 * Leads a Groebner computation from its input to its result, whichever algorithm treats the pairs.
 * A frontier is made from generators or checked on resumption, begin loads it into the basis and
 * the pairs, and insert adds what the algorithm finds. When the basis is full, the polynomial
 * without a place goes into the result instead, for a later resumption. Then end either saves the
 * open state or, for a complete basis, drops superfluous elements and has the rest verified. It
 * empties the basis, so a Computation serves once.
 */
#include "morvex-engine/src/domains/polynomial/groebner/computation.hpp"

#include <algorithm>
#include <string>

#include "morvex-engine/src/domains/polynomial/groebner/reduction.hpp"
#include "morvex-engine/src/domains/polynomial/groebner/verify.hpp"

namespace morvex_engine::polynomial::groebner {
namespace {

struct Words {
  std::string_view requires_field, resume_requires_field, empty_basis, ring_mismatch, insertion_ring_mismatch,
      invalid_pair, no_pending_work;
};

// The strings are matched to the fields of Words by position alone, so a new field needs its
// string at the same place in both lists.
const Words& words_of(GroebnerAlgorithm algorithm) {
  static constexpr Words buchberger{
      "groebner_requires_field",        "groebner_resume_requires_field",          "groebner_resume_empty_basis",
      "groebner_resume_ring_mismatch",  "groebner_resume_insertion_ring_mismatch", "groebner_resume_invalid_pair",
      "groebner_resume_no_pending_work"};
  static constexpr Words f4{"groebner_f4_requires_field",
                            "groebner_f4_resume_requires_field",
                            "groebner_f4_resume_empty_basis",
                            "groebner_f4_resume_ring_mismatch",
                            "groebner_f4_resume_insertion_ring_mismatch",
                            "f4_resume_invalid_pair",
                            "groebner_f4_resume_no_pending_work"};
  return algorithm == GroebnerAlgorithm::F4 ? f4 : buchberger;
}

GroebnerCertificate open_certificate(RingId ring, GroebnerAlgorithm algorithm, uint64_t generators, uint32_t steps) {
  GroebnerCertificate certificate;
  certificate.input_generator_count = generators;
  certificate.ring = ring;
  certificate.step_count = steps;
  certificate.algorithm = algorithm;
  return certificate;
}

Result<std::vector<CanonicalPolynomial>> normalize_generators(std::vector<CanonicalPolynomial> generators,
                                                              const RingTable& rings, StepMeter meter) {
  for (CanonicalPolynomial& each : generators) each = TRY(normalize_element(std::move(each), rings, meter));
  // Has to follow the normalization, which can empty a generator: 5x has no terms left modulo 5.
  // The pairs are numbered afterwards, so erasing shifts nothing that is in use.
  std::erase_if(generators, [](const CanonicalPolynomial& each) { return each.terms.empty(); });
  if (generators.empty()) return refusal(DiagnosticCode::DomainError, "groebner_zero_ideal");
  return generators;
}

// The elements whose leading monomial no other one divides; of equal ones the first.
Result<std::vector<bool>> minimal_elements(const BasisMonomials& basis, Work& work) {
  std::vector<bool> minimal(basis.size());
  for (uint32_t i = 0; i < basis.size(); ++i) {
    // A zero element stays unmarked and is dropped; it has no leading monomial to read below.
    if (basis.is_zero(i)) continue;
    TRY(work.pay(basis.search_cost()));
    const Monomial lead = basis.lead(i);
    // A divisor before i settles it: i is not minimal. From i on, a divisor of the same degree is
    // i itself or an equal monomial, and is skipped, so that the first of equals wins. With leads
    // x^2, xy, x^2 the first is kept and the third finds divisor 0. With x added at the end, the
    // search for the first goes past 0 and 2 to 3, and it is dropped.
    uint32_t k = basis.next_divisor(lead);
    while (k >= i && k < basis.size() && basis.lead(k).degree == lead.degree) k = basis.next_divisor(lead, k + 1);
    minimal[i] = k == basis.size();
  }
  return minimal;
}

}  // namespace

Result<GroebnerFrontier> first_frontier(std::vector<CanonicalPolynomial> generators, GroebnerAlgorithm algorithm,
                                        const RingTable& rings, StepMeter meter) {
  Ideal ideal = TRY(Ideal::make(std::move(generators)));
  TRY(require_field(ideal.ring, rings, words_of(algorithm).requires_field));
  GroebnerFrontier frontier;
  frontier.ring = ideal.ring;
  frontier.basis = TRY(normalize_generators(std::move(ideal.generators), rings, meter));
  // The count is at least 1 here, as an empty list was refused. One generator gives no pairs, four
  // give 4 * 3 / 2 = 6.
  const uint64_t count = frontier.basis.size(), pair_count = count * (count - 1) / 2;
  frontier.certificate = open_certificate(ideal.ring, algorithm, count, 0);

  // Size and work are checked before the memory is reserved, since the pairs grow with the square
  // of the generators.
  TRY(check_size(pair_count, sizeof(Pair)));
  TRY(Work(meter).pay(pair_count));
  frontier.pending_pairs.reserve(pair_count);
  for (uint64_t i = 0; i < count; ++i) {
    for (uint64_t j = i + 1; j < count; ++j) frontier.pending_pairs.emplace_back(i, j);
  }
  return frontier;
}

Result<GroebnerFrontier> resumed_frontier(GroebnerFrontier frontier, GroebnerAlgorithm algorithm,
                                          const RingTable& rings, StepMeter meter) {
  using enum DiagnosticCode;
  const Words& words = words_of(algorithm);
  // These names are references into the frontier, bound by the order of its members: assigning to
  // them below changes what is returned.
  auto& [certificate, basis, pairs, insertion, sugars, insertion_sugar, ring] = frontier;
  TRY(require_field(ring, rings, words.resume_requires_field));
  if (basis.empty()) return refusal(DomainError, words.empty_basis);
  if (!all_in_ring(basis, ring)) return refusal(DomainMismatch, words.ring_mismatch);
  if (insertion && insertion->ring != ring) return refusal(DomainMismatch, words.insertion_ring_mismatch);
  for (const auto& [i, j] : pairs) {
    // Either order of i and j is accepted, but not a pair of an element with itself. Later code
    // uses both as positions without another check.
    if (i != j && std::max(i, j) < basis.size()) continue;
    return refusal(DomainError, words.invalid_pair)
        .detail("i", std::to_string(i))
        .detail("j", std::to_string(j))
        .detail("basis_len", std::to_string(basis.size()));
  }
  if (pairs.empty() && !insertion) return refusal(DomainError, words.no_pending_work);

  // An element that becomes zero is kept, unlike in a new computation, because the pairs and the
  // sugars name the elements by position.
  for (CanonicalPolynomial& element : basis) element = TRY(check_element(std::move(element), rings, meter));
  if (insertion) insertion = TRY(check_element(std::move(*insertion), rings, meter));
  // Sugars that don't match the basis in number are dropped as a whole; the elements then start
  // from their total degrees.
  if (sugars && sugars->size() != basis.size()) sugars.reset();
  certificate = open_certificate(ring, algorithm, std::max<uint64_t>(certificate.input_generator_count, 1),
                                 certificate.step_count);
  return frontier;
}

template <class Field>
Result<bool> Computation<Field>::begin(GroebnerFrontier frontier) {
  result_.ring = frontier.ring;
  result_.certificate = std::move(frontier.certificate);
  step_count = result_.certificate.step_count;
  for (size_t k = 0; k < frontier.basis.size(); ++k) {
    const auto sugar = frontier.sugars ? std::optional((*frontier.sugars)[k]) : std::nullopt;
    TRY(basis.append(std::move(frontier.basis[k]), sugar));
  }
  // The pairs name positions, so they are added when all elements of the frontier are in place,
  // and before the insertion brings its own.
  for (const auto& [i, j] : frontier.pending_pairs) TRY(pairs.add(static_cast<uint32_t>(i), static_cast<uint32_t>(j)));
  if (!frontier.insertion) return true;
  // The insertion goes back as it came, with its sugar. The limit doesn't cut a frontier that is
  // already longer; it only keeps the basis from growing.
  if (basis.size() >= basis_limit_) {
    result_.insertion = std::move(frontier.insertion);
    result_.insertion_sugar = frontier.insertion_sugar;
    return false;
  }
  TRY(basis.append(std::move(*frontier.insertion), frontier.insertion_sugar));
  TRY(pairs.add_for_newest());
  return true;
}

template <class Field>
Result<bool> Computation<Field>::insert(WorkingPolynomial<Field> polynomial, std::optional<uint32_t> sugar) {
  if (basis.size() >= basis_limit_) {
    // The working form names its monomials by numbers in this basis's table, so it is translated
    // before it leaves.
    result_.insertion = TRY(to_canonical(polynomial, basis.table(), basis.ring(), basis.work()));
    result_.insertion_sugar = sugar;
    return false;
  }
  // The element has to be in the basis before its pairs are made, as they are made for the newest
  // one.
  TRY(basis.append(std::move(polynomial), sugar));
  TRY(pairs.add_for_newest());
  return true;
}

// False when the ideal would shrink. That happens to a frontier which lacks pairs; the verifier can't see it.
template <class Field>
Result<bool> Computation<Field>::autoreduce() {
  TRY(basis.check_packable(basis.size()));
  // Only polynomials of the caller come back as dropped; other elements without a mark are
  // discarded unchecked.
  std::vector<WorkingPolynomial<Field>> dropped = basis.keep_only(TRY(minimal_elements(basis, basis.work())));
  // Made after the basis has shrunk, so that the dropped elements are reduced by the kept ones
  // alone. If x^2 + y was dropped because of x and nothing kept reduces y, the remainder y shows
  // that the ideal would lose an element.
  Reduction reduction(basis);
  for (WorkingPolynomial<Field>& element : dropped) {
    if (!TRY(reduction.remainder(std::move(element))).is_zero()) return false;
  }
  return true;
}

template <class Field>
Result<GroebnerComputation> Computation<Field>::end(GroebnerStatus status, const RingTable& rings,
                                                    std::string_view unverified) {
  const bool complete = status == GroebnerStatus::Complete;
  if (complete && !TRY(autoreduce())) return refusal(DiagnosticCode::GroebnerVerificationFailed, unverified);
  // Sugars are saved only for a stopped F4 computation, and while the basis still holds them;
  // release below empties it.
  if (!complete && result_.certificate.algorithm == GroebnerAlgorithm::F4) {
    result_.sugars.emplace();
    for (uint32_t k = 0; k < basis.size(); ++k) result_.sugars->push_back(basis.sugar(k));
  } else {
    result_.insertion_sugar.reset();
  }
  TRY(basis.work().pay(sort_cost(pairs.list.size(), 0)));
  result_.status = status;
  result_.pending_pairs = pairs.sorted();
  result_.certificate.step_count = step_count;
  // Read after the superfluous elements are gone and before release, when the size would be 0.
  result_.certificate.basis_length = basis.size();
  result_.basis = TRY(basis.release());
  // The verifier gets the released canonical polynomials, not the working forms, so the
  // translation back is covered by its verdict too.
  if (complete) TRY(certify(result_, rings, unverified, basis.work().meter()));
  return std::move(result_);
}

// The members are defined in this source file, so another kernel needs a line here as well as in
// the basis.
template class Computation<FpWordKernel>;
template class Computation<FpBigKernel>;
template class Computation<RationalKernel>;

Result<void> certify(GroebnerComputation& computation, const RingTable& rings, std::string_view unverified,
                     StepMeter meter) {
  // The verdict is stored before it is judged, but a failed one reaches the caller only as a
  // refusal; the certificate is marked only after a pass.
  computation.verification = TRY(verify_groebner_basis(computation.basis, rings, meter));
  if (!computation.verification->passed) return refusal(DiagnosticCode::GroebnerVerificationFailed, unverified);
  computation.certificate.mark_verified();
  computation.certificate.verified = true;
  return {};
}

}  // namespace morvex_engine::polynomial::groebner
