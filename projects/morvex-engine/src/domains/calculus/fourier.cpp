// The table of Fourier transforms: exponentials that decay on both sides. Each holds on the real line.
#include "morvex-engine/src/domains/calculus/region.hpp"
#include "morvex-engine/src/domains/calculus/transform.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace morvex_engine::calculus {
namespace {

namespace kernel_number = morvex_numeric::kernel_number;

class FourierRules final : public TransformRules {
 public:
  using TransformRules::TransformRules;

 private:
  // The step is looked for first and its answer is final: if the factor beside UnitStep[t] doesn't
  // fit, the patterns below aren't tried. For Exp[-3 t^2] the exponent splits into -3 and t^2, so
  // a is 3 and the Gaussian rule applies.
  Maybe<Transformed> of_pattern(TermId term) override {
    if (const auto switched_on = split_unit_step(term)) return fourier_causal_exp(*switched_on);
    const auto exponent = work_.operands(term, ElementaryFunction::Exp, 1);
    const auto scaled = exponent ? work_.split_numeric_factor((*exponent)[0]) : std::nullopt;
    const auto a = scaled ? decay_rate(scaled->number) : std::nullopt;
    if (!a) return std::nullopt;
    if (work_.is_function_of(scaled->rest, SemanticOperator::Abs, from_)) return of_two_sided(*a);
    if (work_.exponent_of(scaled->rest, from_) == 2) return of_gaussian(*a);
    return std::nullopt;
  }

  // on_real_line gives each summand this same region, so there are no bounds to combine.
  RegionOfConvergence region_of_sum(std::span<const RegionOfConvergence>) const override {
    return real_line(work_, to_);
  }

  // The opposite of a negative number.
  std::optional<TermId> decay_rate(TermId coefficient) const {
    // The coefficient must be a number term, since the pointer is used unchecked. -3 gives 3; 0
    // gives nothing, as an exponential that doesn't decay has no entry in this table.
    const NumericValue& number = *work_.number_of(coefficient);
    if (kernel_number::compare(number, 0) != std::strong_ordering::less) return std::nullopt;
    return work_.number(kernel_number::neg(number));
  }

  // Exp[-a Abs[t]]
  Maybe<Transformed> of_two_sided(TermId a) {
    // 2 a / (a^2 + w^2): for a = 3 this is 6 / (9 + w^2).
    const TermId denominator = TRY(work_.fold(work_.add({work_.power(a, 2), work_.power(w_, 2)})));
    return on_real_line(work_.times({work_.times({work_.integer(2), a}), work_.power(denominator, -1)}));
  }

  // Exp[-a t^2]
  Maybe<Transformed> of_gaussian(TermId a) {
    // Sqrt[Pi / a] Exp[-w^2 / (4 a)]: for a = 1 the rate is -1/4 and the area is Pi.
    const TermId rate = work_.negative(work_.power(work_.times({work_.integer(4), a}), -1));
    const TermId exponent = TRY(work_.fold(work_.times({work_.power(w_, 2), rate})));
    const TermId area = work_.times({work_.constant(Constant::Pi), work_.power(a, -1)});
    return on_real_line(
        work_.times({work_.apply(SemanticOperator::Sqrt, {area}), work_.apply(ElementaryFunction::Exp, {exponent})}));
  }

  // The factor beside UnitStep[t], if it is Exp[-a t].
  Maybe<Transformed> fourier_causal_exp(TermId factor) {
    // The result is 1 / (a + i w). The step cuts off the side on which the exponential would grow,
    // so a positive a is enough: Exp[-2 t] gives a = 2.
    const auto exponent = work_.operands(factor, ElementaryFunction::Exp, 1);
    const auto coefficient = exponent ? TRY(match_coeff_times_var((*exponent)[0])) : std::nullopt;
    const auto a = coefficient ? decay_rate(*coefficient) : std::nullopt;
    if (!a) return std::nullopt;
    const TermId unit = work_.symbol(imaginary_unit_name(work_.session()));
    return on_real_line(work_.power(TRY(work_.fold(work_.add({*a, work_.times({unit, w_})}))), -1));
  }

  Maybe<Transformed> on_real_line(TermId unfolded) {
    return Transformed{TRY(work_.fold(unfolded)), real_line(work_, to_)};
  }

  // work_ and to_ belong to the base, which is built before this member, so the inherited
  // constructors suffice.
  const TermId w_ = work_.symbol(to_);
};

}  // namespace

Maybe<Transformed> fourier_one(Workspace& work, TermId term, SymbolId t, SymbolId w) {
  return FourierRules(work, t, w).of(term);
}

}  // namespace morvex_engine::calculus
