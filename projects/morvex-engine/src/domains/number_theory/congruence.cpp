/*
 * Both questions come down to `solve`, which uses a gcd with a cofactor to turn a·x ≡ b into a
 * base and a step, or into a nonzero remainder that rules an answer out. For a single congruence,
 * `described` puts that outcome into words. A system is folded from the left: it starts as its
 * first congruence, and `chinese_remainder_pair` joins the next one to the solution so far, whose
 * modulus becomes the least common multiple of those joined. The fold stops at the first
 * contradiction.
 */
#include "morvex-engine/src/domains/number_theory/congruence.hpp"

#include "morvex-engine/src/domains/number_theory/euclid.hpp"
#include "morvex-engine/src/domains/number_theory/integers.hpp"

namespace morvex_engine::number_theory {
namespace {

NumberTheoryResult invalid_system(std::string_view reason) {
  return {NumberTheoryStatus::InvalidInput, Diagnostic(DiagnosticCode::DomainError)
                                                .detail("domain", "number_theory")
                                                .detail("operation", "chinese_remainder")
                                                .detail("reason", reason)};
}

// The x with a·x ≡ b modulo m are those that are `base` modulo `step`. There are none unless `remainder` is 0.
struct Solutions {
  Integer gcd, remainder;
  Integer base = 0, step = 0;
};

// Since gcd ≡ factor·a modulo m, multiplying by b / gcd gives a solution, and adding m / gcd to it
// gives the next. For 6·x ≡ 4 modulo 10 the gcd is 2 and the factor 2, so `times` is 2, `step` 5
// and `base` 4; the solutions are 4 and 9.
Solutions solve(const Integer& a, const Integer& b, const Modulus& m) {
  auto [gcd, factor] = gcd_with_cofactor(m.value(), m.reduce(a));
  auto [times, remainder] = value_or_exhausted(Integer::div_rem_trunc(m.reduce(b), gcd));
  // `base` and `step` keep their zeros here and mean nothing, so callers must look at `remainder`
  // first.
  if (!remainder.is_zero()) return {std::move(gcd), std::move(remainder)};
  Integer step = quotient(m.value(), gcd);
  Integer base = residue_of(Integer::mul(times, factor), step);
  return {std::move(gcd), 0, std::move(base), std::move(step)};
}

CongruenceSolution solution(Integer residue, Modulus modulus) {
  ModularValue value = ModularValue::new_embedded(std::move(residue), modulus.clone());
  return {CongruenceSolution::Solution{std::move(value), std::move(modulus)}};
}

LinearCongruenceSolution described(Solutions found, const Modulus& modulus) {
  using Answer = LinearCongruenceSolution;
  if (!found.remainder.is_zero()) return {Answer::NoSolution{std::move(found.gcd), std::move(found.remainder)}};
  if (found.gcd.is_one() || found.step.is_one()) {
    return {Answer::Unique{ModularValue::new_embedded(std::move(found.base), modulus.clone())}};
  }
  return {Answer::Family{std::move(found.base), Modulus::make(std::move(found.step)).value(), modulus.clone(),
                         std::move(found.gcd)}};
}

}  // namespace

// x = a1 + m1·t, where m1·t ≡ a2 − a1 modulo m2.
CongruenceSolution chinese_remainder_pair(const Integer& r1, const Modulus& m1, const Integer& r2, const Modulus& m2) {
  // For 3 modulo 4 and 5 modulo 6, 4·t ≡ 2 modulo 6 gives t = 2 with step 3, hence 11 modulo 12.
  // As a1 < m1 and t < step, the sum is already below the new modulus.
  const Integer a1 = m1.reduce(r1), a2 = m2.reduce(r2);
  Solutions t = solve(m1.value(), Integer::sub(a2, a1), m2);
  if (!t.remainder.is_zero()) return {CongruenceSolution::Inconsistent{0, 1, std::move(t.gcd), Integer::sub(a1, a2)}};
  return solution(Integer::add(a1, Integer::mul(m1.value(), t.base)),
                  Modulus::make(Integer::mul(m1.value(), t.step)).value());
}

NumberTheoryResult chinese_remainder(std::span<const Integer> residues, std::span<const Modulus> moduli) {
  if (residues.size() != moduli.size()) return invalid_system("residues_moduli_length_mismatch");
  if (residues.empty()) return invalid_system("empty_system");
  CongruenceSolution joined = solution(moduli[0].reduce(residues[0]), moduli[0].clone());
  for (size_t i = 1; i < residues.size(); ++i) {
    // This refers into `joined`, which is replaced only after the pair has been computed from it.
    const auto& so_far = std::get<CongruenceSolution::Solution>(joined.value);
    joined = chinese_remainder_pair(so_far.value.residue(), so_far.modulus, residues[i], moduli[i]);
    if (auto* contradiction = std::get_if<CongruenceSolution::Inconsistent>(&joined.value)) {
      // The pair numbers its two congruences 0 and 1; the second is really entry i of the lists.
      // The loop must end here, because `joined` no longer holds a Solution for the next round to
      // read.
      contradiction->second = i;
      break;
    }
  }
  return {NumberTheoryStatus::Exact, NumberTheoryValue{std::move(joined)}};
}

NumberTheoryResult solve_linear_congruence(const Integer& a, const Integer& b, const Modulus& modulus) {
  return {NumberTheoryStatus::Exact, NumberTheoryValue{described(solve(a, b, modulus), modulus)}};
}

}  // namespace morvex_engine::number_theory
