/*
 * Runs the rules of the transform asked for and packs the term with its region, or the echo with a
 * failure when the rules find nothing. The rules work down a term by linearity: of looks for a
 * known answer, by_shape takes sums and numeric multiples apart, and their parts go back through
 * of. What can't be taken apart goes to of_pattern of the table at hand. The matchers further down
 * read coefficients and bounds for such tables.
 */
#include "morvex-engine/src/domains/calculus/transform.hpp"

#include <vector>

#include "base/src/stack_guard.hpp"
#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/calculus/point.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace morvex_engine::calculus {
namespace {

namespace kernel_number = morvex_numeric::kernel_number;

// The rules and the head of the echo are chosen together, so the two can't disagree.
struct Kind {
  decltype(laplace_one)* rules;
  SemanticOperator head;
};

Kind kind_of(const request::Transform& asked) {
  if (asked.kind == TransformKind::Laplace) return {laplace_one, SemanticOperator::LaplaceTransform};
  if (asked.kind == TransformKind::Fourier) return {fourier_one, SemanticOperator::FourierTransform};
  return {z_one, SemanticOperator::ZTransform};
}

}  // namespace

Result<CalculusResult<value::Transform>> transform_checked(Workspace& work, const request::Transform& asked) {
  const auto found = TRY(kind_of(asked).rules(work, asked.term, asked.from, asked.to));
  // The empty region of an echo has no condition and isn't marked as known.
  const auto [term, region] = found ? *found : Transformed{echo_transform(work, asked), {}};
  CalculusResult<value::Transform> answer{{region, term, asked.from, asked.to, asked.kind}};
  if (!found) answer.failure = Diagnostic(DiagnosticCode::TransformRocUnknown);
  return answer;
}

TermId echo_transform(const Workspace& work, const request::Transform& asked) {
  return work.apply(kind_of(asked).head, {asked.term, work.symbol(asked.from), work.symbol(asked.to)});
}

// Comes back to itself through by_shape at each level of a nested term, hence the look at the
// stack. A term that is already known is answered before that.
Maybe<Transformed> TransformRules::of(TermId term) {
  if (const auto known = known_.find(term); known != known_.end()) return known->second;
  if (StackGuard::low()) return budget_exceeded();
  const auto found = TRY(by_shape(term));
  if (found) known_.emplace(term, *found);  // without a transform the whole term has none
  return found;
}

// Only a product of exactly two factors gives up its number. For 3*f the transform of f is
// multiplied by 3 and folded, and its region stays as it is; 3*a*f as one product of three goes to
// of_pattern whole.
Maybe<Transformed> TransformRules::by_shape(TermId term) {
  if (const auto summands = work_.operands(term, SemanticOperator::Add)) return of_sum(*summands);
  const auto scaled = work_.split_numeric_factor(term);
  if (!scaled) return of_pattern(term);
  auto found = TRY(of(scaled->rest));
  if (found) found->term = TRY(work_.fold(work_.times({scaled->number, found->term})));
  return found;
}

Maybe<Transformed> TransformRules::of_sum(Children summands) {
  TRY(work_.spend(summands.size()));
  std::vector<TermId> terms;
  std::vector<RegionOfConvergence> regions;
  for (TermId summand : summands) {
    const auto found = TRY(of(summand));
    if (!found) return std::nullopt;
    terms.push_back(found->term);
    regions.push_back(found->region);
  }
  return Transformed{terms.size() == 1 ? terms[0] : TRY(work_.fold(work_.add(terms))), region_of_sum(regions)};
}

Maybe<TermId> TransformRules::match_term_coeff_times_var(TermId term) const {
  size_t negations = 0;
  for (; work_.operands(term, SemanticOperator::Negate, 1); ++negations) term = work_.terms().children(term)[0];
  const Children factors = work_.operands(term, SemanticOperator::Multiply).value_or(std::span(&term, 1));
  std::vector<TermId> others(factors.begin(), factors.end());
  // Exactly one factor may be the variable itself: t*t loses two and fails. A bare t leaves no
  // factor and gives 1; -(2*t) leaves 2, which is negated again below.
  if (std::erase(others, work_.symbol(from_)) != 1) return std::nullopt;
  TermId coefficient = others.empty() ? work_.integer(1) : others.size() == 1 ? others[0] : work_.times(others);
  for (; negations > 0; --negations) coefficient = work_.negative(coefficient);
  // The variable may still sit inside another factor, as in t*Sin[t]. Finiteness is asked before
  // and after folding, and both forms have to pass; the caller gets the unfolded one.
  if (contains_symbol(work_, coefficient, from_) || contains_symbol(work_, coefficient, to_) ||
      !is_finite(work_, coefficient) || !is_finite(work_, TRY(work_.fold(coefficient)))) {
    return std::nullopt;
  }
  return coefficient;
}

Maybe<TermId> TransformRules::match_coeff_times_var(TermId term) const {
  const auto coefficient = TRY(match_term_coeff_times_var(term));
  return coefficient && work_.number_of(*coefficient) ? coefficient : std::nullopt;
}

std::optional<TermId> TransformRules::split_unit_step(TermId term) const {
  return work_.other_factor(term, work_.apply(SemanticOperator::UnitStep, {work_.symbol(from_)}));
}

// Each region must have a condition, as it is read without asking. A condition that isn't a
// Greater adds no bound.
std::optional<TermId> TransformRules::largest_bound(std::span<const RegionOfConvergence> regions) const {
  std::vector<TermId> bounds;  // the largest number, then what can't be compared with it
  for (const RegionOfConvergence& region : regions) {
    const auto sides = work_.operands(*region.condition, SemanticOperator::Greater, 2);
    if (!sides) continue;
    // The first place always holds a number, so the comparison below can rely on it. Bounds 2, a
    // and -1 give Max[2, a], and a lone -1 gives 0.
    if (bounds.empty()) bounds.push_back(work_.integer(0));
    const TermId bound = (*sides)[1];
    const NumericValue* number = work_.number_of(bound);
    const auto order = number ? kernel_number::compare(*number, *work_.number_of(bounds[0])) : std::nullopt;
    if (!order) bounds.push_back(bound);
    if (order == std::strong_ordering::greater) bounds[0] = bound;
  }
  if (bounds.empty()) return std::nullopt;
  return bounds.size() == 1 ? bounds[0] : work_.apply(SemanticOperator::Max, bounds);
}

}  // namespace morvex_engine::calculus
