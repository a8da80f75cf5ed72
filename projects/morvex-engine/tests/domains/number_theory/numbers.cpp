/*
 * Builds operands and turns the answers of number theory into text, so that tests can compare them
 * with a literal. Showing a compound answer calls show on its parts, and variants are visited
 * through the overloads of evidence or show. Some of these functions also expect invariants of the
 * answer while formatting it, so a test can fail there even when the text matches.
 */
#include "morvex-engine/tests/domains/number_theory/numbers.hpp"

#include "morvex-engine/src/domains/number_theory/integers.hpp"

namespace morvex_engine::number_theory {
namespace {

std::string bases_text(const std::vector<uint32_t>& bases) {
  // The full set of twelve bases gets a short name; a shorter or different set is listed, as in
  // [2].
  if (bases == std::vector<uint32_t>{2, 3, 5, 7, 11, 13, 17, 19, 23, 29, 31, 37}) return "2..37";
  return show(std::vector<Integer>(bases.begin(), bases.end()));
}

std::string evidence(const PrimeCertificate& proof) {
  if (const auto* trial = std::get_if<certificate::TrialDivision>(&proof)) return "trial " + show(trial->bound);
  const auto* test = std::get_if<certificate::DeterministicMillerRabin>(&proof);
  return test ? "bases " + bases_text(test->bases) + " for " + show(test->bits) : "small";
}

std::string evidence(const ProbablePrime& probable) {
  EXPECT_EQ(probable.rounds, probable.bases.size());
  return "probable " + bases_text(probable.bases);
}

std::string evidence(const CompositeWitness& reason) {
  if (const auto* found = std::get_if<witness::Divisor>(&reason)) return "divisor " + show(found->divisor);
  if (const auto* found = std::get_if<witness::MillerRabinBase>(&reason)) return "witness " + show(found->base);
  return std::holds_alternative<witness::Even>(reason) ? "even" : "not above one";
}

std::string evidence(std::monostate) { return "inconclusive"; }

}  // namespace

Integer power(Integer base, uint32_t exponent, int64_t plus) {
  // The power is taken of the limbs alone, so the sign comes back below for a negative base and an
  // odd exponent: -2 to the 3rd is 8, then -8, and plus is added last.
  const Integer magnitude = from_limbs(morvex_numeric::kernel::pow(base.limbs(), exponent));
  return Integer::add(Integer::mul(magnitude, base.is_negative() && exponent % 2 == 1 ? -1 : 1), plus);
}

Integer random_integer(Random& random) {
  LimbVector limbs(1 + random.below(3));
  // A top limb of 0 leaves a shorter number, and all limbs 0 give zero, so callers that need a
  // nonzero value must check.
  for (uint64_t& limb : limbs) limb = random.one_in(2) ? random.corner() : random();
  return Integer::mul(from_limbs(std::move(limbs)), random.one_in(2) ? -1 : 1);
}

Modulus random_modulus(Random& random) {
  Integer value = Integer::abs(random_integer(random));
  // 0 and 1 become 2, the smallest modulus drawn here.
  return modulus(value < 2 ? Integer(2) : std::move(value));
}

std::string show(const Integer& n) { return n.to_decimal_string(); }

std::string show(const ExtendedGcd& found) { return show(found.gcd) + " " + show(found.x) + " " + show(found.y); }

std::string show(const PrimalityOutcome& outcome) {
  return std::visit([](const auto& each) { return evidence(each); }, outcome.value);
}

std::string show(const Factorization& found) {
  std::string text = show(found.unit);
  for (const auto& [status, prime, multiplicity] : found.components) {
    text += " * " + show(prime) + (multiplicity == 1 ? "" : "^" + show(multiplicity));
    text += " (" + std::visit([](const auto& each) { return evidence(each); }, status) + ")";
  }
  // A residual of 1 means nothing is left, and just then its kind must be None.
  EXPECT_EQ(found.residual_kind == ResidualKind::None, found.residual.is_one());
  if (!found.residual.is_one()) {
    text += (found.residual_kind == ResidualKind::Composite ? " * composite " : " * undecided ") + show(found.residual);
  }
  return text + (found.too_large ? ", too large" : "") + (found.budget_exhausted ? ", exhausted" : "");
}

std::string show(const ModularValue& value) {
  // The value carries either its modulus or the id of an interned one; without the table the id is
  // all that can be shown.
  const auto* embedded = std::get_if<Modulus>(&value.binding());
  return show(value.residue()) + " mod " +
         (embedded ? show(embedded->value()) : "#" + show(std::get<morvex_types::ModulusId>(value.binding()).value));
}

std::string show(const LinearCongruenceSolution& solution) {
  if (const auto* unique = std::get_if<LinearCongruenceSolution::Unique>(&solution.value)) return show(unique->value);
  if (const auto* none = std::get_if<LinearCongruenceSolution::NoSolution>(&solution.value)) {
    return "gcd " + show(none->gcd) + " leaves " + show(none->remainder);
  }
  // 4x = 6 modulo 10 shows as "2 from 4 by 5 mod 10", the solutions being 4 and 9.
  const auto& [base, step, whole, count] = std::get<LinearCongruenceSolution::Family>(solution.value);
  return show(count) + " from " + show(base) + " by " + show(step.value()) + " mod " + show(whole.value());
}

std::string show(const CongruenceSolution& solution) {
  if (const auto* found = std::get_if<CongruenceSolution::Solution>(&solution.value)) {
    // The modulus is stored twice, in the value and beside it, and both must agree; a value bound
    // to an id would make std::get throw.
    EXPECT_TRUE(std::get<Modulus>(found->value.binding()) == found->modulus);
    return show(found->value);
  }
  const auto& [first, second, gcd, difference] = std::get<CongruenceSolution::Inconsistent>(solution.value);
  return show(first) + " against " + show(second) + ", gcd " + show(gcd) + ", difference " + show(difference);
}

std::string show(const ReconstructionOutcome& outcome) {
  if (outcome) return show(outcome->numerator()) + "/" + show(outcome->denominator());
  return outcome.error() == ReconstructionFailure::InvalidBounds ? "invalid bounds" : "no candidate";
}

std::string show(const PerfectPower& found) { return show(found.base) + "^" + show(found.exponent); }

std::string show(const NumberTheoryResult& result) {
  // Indexed by the numeric value of the status, so the order must follow the enum.
  constexpr const char* statuses[] = {"Exact",        "Probable",     "Partial", "ResourceLimited",
                                      "Inconclusive", "InvalidInput", "Failed"};
  // Without a value the result must carry a diagnostic, as it is dereferenced.
  return statuses[static_cast<size_t>(result.status)] + std::string(": ") +
         (result.value() ? std::visit([](const auto& each) { return show(each); }, result.value()->value)
                         : result.diagnostic()->to_string());
}

}  // namespace morvex_engine::number_theory
