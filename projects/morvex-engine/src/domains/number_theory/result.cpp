// One function answers each kind of request. Routines whose work follows from the lengths of their operands take no
// meter, and are paid for here before they are called; the others pay as they go.
#include "morvex-engine/src/domains/number_theory/result.hpp"

#include <algorithm>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/number_theory/congruence.hpp"
#include "morvex-engine/src/domains/number_theory/jacobi.hpp"
#include "morvex-engine/src/domains/number_theory/modular.hpp"
#include "morvex-engine/src/domains/number_theory/prices.hpp"
#include "morvex-engine/src/domains/number_theory/sieve.hpp"
#include "morvex-numeric/src/arithmetic/modulus_context.hpp"

namespace morvex_engine::number_theory {
namespace {

using Status = NumberTheoryStatus;

// T has to be one of the alternatives of `NumberTheoryValue`, since the braces convert the value
// straight into that variant.
template <class T>
NumberTheoryResult answered(Status status, T value) {
  return {status, NumberTheoryValue{std::move(value)}};
}
template <class T>
NumberTheoryResult exact(T value) {
  return answered(Status::Exact, std::move(value));
}
// An error of the routine keeps its own diagnostic and comes out as `Failed`, not as
// `InvalidInput`.
template <class T>
NumberTheoryResult exact_or_failed(Result<T> outcome) {
  return outcome ? exact(*std::move(outcome)) : NumberTheoryResult{Status::Failed, std::move(outcome).error()};
}
NumberTheoryResult out_of_steps() { return {Status::Failed, budget_exceeded()}; }

Status status_of(const PrimalityOutcome& outcome) {
  if (outcome.verdict() == PrimalityVerdict::Inconclusive) return Status::Inconclusive;
  // A verdict that is neither inconclusive nor probable counts as exact, whichever way it decides.
  return outcome.verdict() == PrimalityVerdict::ProbablePrime ? Status::Probable : Status::Exact;
}

// The order of the checks ranks the outcomes: a limit outweighs a residual, and a residual
// outweighs an unproven component. A factorisation that ran out of budget and left a residual is
// thus `ResourceLimited`, not `Partial`. An empty list of components passes `all_of` and is exact.
Status status_of(const Factorization& found) {
  if (found.too_large || found.budget_exhausted) return Status::ResourceLimited;
  if (found.residual_kind != ResidualKind::None) return Status::Partial;
  return std::ranges::all_of(found.components, &FactorComponent::proven) ? Status::Exact : Status::Probable;
}

double reduction_price(const Integer& x, const Modulus& m) {
  return price::quotient(length(x), length(m.value())) + price::pass(length(m.value()));
}
// Euclid's algorithm is priced on the reduced residue, which is no longer than the modulus. With
// 10 limbs against a modulus of 2, the division is priced at 10 by 2 and Euclid at 2 by 2.
double inverse_price(const Integer& x, const Modulus& m) {
  return reduction_price(x, m) + price::euclid(std::min(length(x), length(m.value())), length(m.value()));
}
double products_price(double count, const Modulus& m) { return count * price::modular_product(length(m.value())); }
// Filling a `ModulusTable` is counted as four modular products. The answers that use a table start
// with an empty one, so each of them pays this.
double table_price(const Modulus& m) { return products_price(4, m); }

NumberTheoryResult answer(const request::Gcd& asked, StepMeter meter) {
  // The price is paid before the work starts, so a refused payment costs no computation. The other
  // answers that call routines without a meter keep the same order.
  if (!pay(meter, price::gcd(length(asked.a), length(asked.b)))) return out_of_steps();
  return exact(Integer::gcd(asked.a, asked.b));
}

NumberTheoryResult answer(const request::Lcm& asked, StepMeter meter) {
  if (!pay(meter, 2 * price::gcd(length(asked.a), length(asked.b)))) return out_of_steps();
  return exact(lcm(asked.a, asked.b));
}

NumberTheoryResult answer(const request::ExtendedGcd& asked, StepMeter meter) {
  if (!pay(meter, price::euclid(length(asked.a), length(asked.b)))) return out_of_steps();
  return exact(extended_gcd(asked.a, asked.b));
}

NumberTheoryResult answer(const request::Primality& asked, StepMeter meter) {
  PrimalityOutcome outcome = primality_test(asked.n, asked.rounds, meter);
  // The status is read before the outcome is moved. Within a single call the order of the two
  // arguments would be unspecified, and `status_of` could see an emptied outcome.
  const Status status = status_of(outcome);
  return answered(status, std::move(outcome));
}

NumberTheoryResult answer(const request::Factor& asked, StepMeter meter) {
  Result<Factorization> found = factor_integer(asked.n, asked.options, meter);
  // An error here is blamed on the input. Running into a limit isn't an error but a
  // `Factorization` with a flag set, which `status_of` turns into a status.
  if (!found) return {Status::InvalidInput, std::move(found).error()};
  const Status status = status_of(*found);
  return answered(status, *std::move(found));
}

NumberTheoryResult answer(const request::ModInverse& asked, StepMeter meter) {
  if (!pay(meter, table_price(asked.modulus) + inverse_price(asked.residue, asked.modulus))) return out_of_steps();
  ModulusTable table;
  return exact_or_failed(mod_inverse_with_table(asked.residue, asked.modulus, table));
}

NumberTheoryResult answer(const request::ModPow& asked, StepMeter meter) {
  const auto& [base, exponent, modulus] = asked;
  // A negative exponent needs the inverse of the base, so Euclid's algorithm is paid on top of the
  // reduction. The power itself is priced at one modular product for each bit of the exponent, so
  // 64 products for one of 64 bits.
  const double base_price = exponent.is_negative() ? inverse_price(base, modulus) : reduction_price(base, modulus);
  if (!pay(meter, table_price(modulus) + base_price + products_price(exponent.bits(), modulus))) return out_of_steps();
  ModulusTable table;
  return exact_or_failed(mod_pow_with_table(base, exponent, modulus, table));
}

// Each residue is charged two reductions and six products, but the whole batch only one run of
// Euclid's algorithm, on the product of the residues. That product is capped at the length of the
// modulus: three residues of one limb under a modulus of two limbs give 18 products and a Euclid
// of 2 by 2.
NumberTheoryResult answer(const request::BatchModInverse& asked, StepMeter meter) {
  const auto& [modulus, residues] = asked;
  double steps = table_price(modulus), product_length = 0;
  for (const Integer& residue : residues) {
    steps += 2 * reduction_price(residue, modulus) + products_price(6, modulus);
    product_length += length(residue);
  }
  const double limbs = length(modulus.value());
  if (!pay(meter, steps + price::euclid(std::min(product_length, limbs), limbs))) return out_of_steps();
  ModulusTable table;
  return exact_or_failed(batch_mod_inverse(residues, modulus, table));
}

NumberTheoryResult answer(const request::LinearCongruence& asked, StepMeter meter) {
  const auto& [a, b, modulus] = asked;
  if (!pay(meter, inverse_price(a, modulus) + reduction_price(b, modulus) + products_price(2, modulus))) {
    return out_of_steps();
  }
  // The result is returned as it comes, without `exact` around it, so the status is chosen by the
  // routine.
  return solve_linear_congruence(a, b, modulus);
}

NumberTheoryResult answer(const request::ChineseRemainder& asked, StepMeter meter) {
  const auto& [residues, moduli] = asked;
  double steps = 0, joined = 0;  // the length of the moduli so far, if they are coprime
  // Lists of different lengths skip the loop, which keeps `residues[i]` within range. The price is
  // then 0, and `chinese_remainder` receives the lists as they are.
  for (size_t i = 0; residues.size() == moduli.size() && i < moduli.size(); ++i) {
    const double limbs = length(moduli[i].value());
    steps += reduction_price(residues[i], moduli[i]);
    // Joining starts with the second congruence, as the first has nothing before it to be joined
    // to.
    if (i > 0) steps += 6 * price::quotient(joined + limbs, limbs) + price::euclid(std::min(joined, limbs), limbs);
    // Bits are summed as fractions of a limb, because rounding every modulus up would overprice
    // many small ones. Three moduli of 32 bits come to 1.5 limbs, not 3.
    joined += static_cast<double>(moduli[i].value().bits()) / 64;
  }
  if (!pay(meter, steps)) return out_of_steps();
  return chinese_remainder(residues, moduli);
}

NumberTheoryResult answer(const request::RationalReconstruction& asked, StepMeter meter) {
  const auto& [residue, modulus, numerator_bound, denominator_bound] = asked;
  // Every candidate within both bounds may take a gcd. There are up to three for every two bits that the bounds
  // together have more than the modulus.
  const double bits = modulus.value().bits(), limbs = length(modulus.value());
  // A bound wider than the modulus is cut to its width, since neither the remainders nor the
  // factors grow beyond the modulus. A missing bound is √(M/2), about half the bits.
  const auto width = [&](const std::optional<Integer>& bound) {
    return bound ? std::min<double>(bound->bits(), bits) : bits / 2;
  };
  // For a modulus of 100 bits without bounds, 50 + 50 - 100 leaves no surplus and 3 candidates are
  // priced. With two bounds of 80 bits the surplus is 60, which makes 3 + 90 = 93.
  const double candidates = 3 + 1.5 * std::max(width(numerator_bound) + width(denominator_bound) - bits, 0.);
  // `inverse_price` stands for the reduction and the remainder sequence. The root for a missing
  // bound is charged even when both bounds are given.
  if (!pay(meter, inverse_price(residue, modulus) + price::root(limbs) +
                      candidates * price::gcd(std::min(length(residue), limbs), limbs))) {
    return out_of_steps();
  }
  // The outcome is wrapped whole, so `NoCandidate` and `InvalidBounds` are also values with the
  // status `Exact`, not diagnostics.
  return exact(rational_reconstruction(residue, modulus, numerator_bound ? &*numerator_bound : nullptr,
                                       denominator_bound ? &*denominator_bound : nullptr));
}

NumberTheoryResult answer(const request::Isqrt& asked, StepMeter meter) {
  if (!pay(meter, price::root(length(asked.n)))) return out_of_steps();
  return exact(isqrt(asked.n));
}

NumberTheoryResult answer(const request::PerfectPower& asked, StepMeter meter) {
  auto found = perfect_power_decomposition(asked.n, meter);
  // Without a decomposition the answer is n itself, marked `Inconclusive`. If the steps ran out,
  // `execute_number_theory` replaces that by a failure.
  return found ? exact(*std::move(found)) : answered(Status::Inconclusive, asked.n.clone());
}

NumberTheoryResult answer(const request::Jacobi& asked, StepMeter meter) {
  if (!pay(meter, price::euclid(length(asked.a), length(asked.n)))) return out_of_steps();
  // The condition asks whether there is a symbol, not what it is: a symbol of 0 is an exact
  // answer.
  if (const auto symbol = jacobi_symbol(asked.a, asked.n)) return exact(Integer(*symbol));
  return {Status::InvalidInput, Diagnostic(DiagnosticCode::DomainError)
                                    .detail("operation", "jacobi_symbol")
                                    .detail("reason", "n_must_be_positive_odd")};
}

NumberTheoryResult answer(const request::Kronecker& asked, StepMeter meter) {
  if (!pay(meter, price::euclid(length(asked.a), length(asked.n)))) return out_of_steps();
  return exact(Integer(kronecker_symbol(asked.a, asked.n)));
}

NumberTheoryResult answer(const request::PrimesUpTo& asked, StepMeter meter) {
  // The bound is checked before anything is paid, so one that is too large is `InvalidInput`
  // however few steps are left.
  if (auto allowed = check_sieve_bound(asked.n, "primes_up_to"); !allowed) {
    return {Status::InvalidInput, std::move(allowed).error()};
  }
  if (!pay(meter, price::sieve(asked.n))) return out_of_steps();
  return exact(primes_up_to(asked.n));
}

NumberTheoryResult answer(const request::Algebraic&, StepMeter) {
  return {Status::Failed, Diagnostic(DiagnosticCode::UnsupportedOperation)
                              .detail("domain", "number_theory")
                              .detail("operation", "algebraic")};
}

}  // namespace

NumberTheoryResult execute_number_theory(const NumberTheoryRequest& request, StepMeter meter) {
  NumberTheoryResult result = std::visit([&](const auto& asked) { return answer(asked, meter); }, request.value);
  // The meter is asked once more after the visit, because routines that pay as they go may stop
  // early and still return something, such as a partial factorisation. Whatever they returned is
  // dropped then.
  return meter.gone() ? out_of_steps() : std::move(result);
}

}  // namespace morvex_engine::number_theory
