/*
 * Finds the residue of a term at a point, by a short way first and by a series where that doesn't
 * apply. The short way splits the term into numerator and denominator, checks both at the point,
 * and divides the value of the one by the slope of the other. What it can't settle comes back as
 * nothing rather than as a failure, and the request then goes on to laurent. When the series
 * fails, the answer holds the echo and the failure of the series.
 */
#include "morvex-engine/src/domains/calculus/residue.hpp"

#include <algorithm>
#include <vector>

#include "morvex-engine/src/domains/calculus/derivative.hpp"
#include "morvex-engine/src/domains/calculus/expansion.hpp"
#include "morvex-engine/src/domains/calculus/point.hpp"
#include "morvex-engine/src/terms/outcome.hpp"

namespace morvex_engine::calculus {
namespace {

// Numerator and denominator of a quotient, a reciprocal, or a product with just one reciprocal among its factors.
std::optional<std::pair<TermId, TermId>> split_at_pole_factor(const Workspace& work, const TermId& term) {
  if (const auto parts = work.operands(term, SemanticOperator::Divide, 2)) return std::pair((*parts)[0], (*parts)[1]);
  std::optional<TermId> denominator;
  std::vector<TermId> others;
  // A term that is no product counts as its own single factor, so x^-1 gives the pair 1 and x, and
  // a*x^-1 gives a and x.
  for (TermId factor : work.operands(term, SemanticOperator::Multiply).value_or(std::span(&term, 1))) {
    const auto base = work.reciprocal_base(factor);
    if (base && denominator) return std::nullopt;
    base ? void(denominator = base) : others.push_back(factor);
  }
  if (!denominator) return std::nullopt;
  if (others.empty()) return std::pair(work.integer(1), *denominator);
  return std::pair(others.size() == 1 ? others[0] : work.times(others), *denominator);
}

Maybe<TermId> at_simple_pole(Workspace& work, const request::Residue& asked) {
  const auto& [term, variable, point] = asked;
  const auto quotient = split_at_pole_factor(work, term);
  if (!quotient || contains_symbol(work, point, variable)) return std::nullopt;
  const auto [numerator, denominator] = *quotient;
  for (TermId part : {denominator, numerator}) {
    if (!TRY(is_regular_at(work, part, {{variable, point}}, Regularity::Smooth))) return std::nullopt;
  }
  if (!work.is_zero_term(TRY(value_at(work, denominator, variable, point)))) return std::nullopt;
  const TermId above = TRY(value_at(work, numerator, variable, point));
  if (!is_finite(work, above)) return std::nullopt;

  const TermId derivative = TRY(differentiate_symbol(work, denominator, variable));
  if (work.is_open(derivative)) return std::nullopt;
  const TermId slope = replace_symbol(work, derivative, variable, point);
  // An unknown sign counts as zero, since N/D' needs a slope that is surely not zero. This has to
  // come before a zero numerator is used: x/x^2 at 0 has numerator 0 and slope 0, yet its residue
  // is 1, so it is left to the series.
  if (TRY(sign_of(work, slope)).value_or(0) == 0) return std::nullopt;
  if (work.is_zero_term(above)) return work.integer(0);
  const TermId below = TRY(work.fold(slope));
  if (work.number_of(below) && work.number_of(below)->is_one()) return above;
  // For x/(x^2 - 1) at 1 the numerator is 1 and the slope is 2, so the residue is 1/2.
  return TRY(work.fold(work.times({above, work.power(below, -1)})));
}

}  // namespace

Result<CalculusResult<value::Residue>> residue_checked(Workspace& work, const request::Residue& asked) {
  CalculusResult<value::Residue> answer{{asked.term, asked.variable, asked.point, work.integer(0)}};
  if (const auto residue = TRY(at_simple_pole(work, asked))) {
    answer.value.residue = *residue;
    answer.value.order = 1;
    return answer;
  }
  const CalculusResult<Series> series = TRY(laurent(work, asked.term, asked.variable, asked.point, 0));
  if (series.failure) {
    answer.value.residue = residue_echo(work, asked);
    answer.failure = series.failure;
    return answer;
  }
  for (const auto& [coefficient, power] : series.value.terms) {
    if (power == -1) answer.value.residue = coefficient;
    // Powers must be at most 0 here, as a positive one would wrap to a huge order. Powers -2 and
    // -1 give order 2; without a negative power the order and the residue keep their initial 0.
    answer.value.order = std::max(answer.value.order, static_cast<uint32_t>(-power));
  }
  return answer;
}

TermId residue_echo(const Workspace& work, const request::Residue& asked) {
  return work.apply(SemanticOperator::Residue, {asked.term, work.list({work.symbol(asked.variable), asked.point})});
}

}  // namespace morvex_engine::calculus
