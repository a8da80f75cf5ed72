// The table of Z transforms. Each holds outside a circle, or everywhere. UnitStep[n] is 1 from n = 0 on.
#include "morvex-engine/src/domains/calculus/region.hpp"
#include "morvex-engine/src/domains/calculus/transform.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace morvex_engine::calculus {
namespace {

// The rows of `of_pattern` are tried from the top and the first that fits gives the answer; a term
// that fits none gives nothing.
class ZRules final : public TransformRules {
 public:
  using TransformRules::TransformRules;

 private:
  Maybe<Transformed> of_pattern(TermId term) override {
    const TermId n = work_.symbol(from_), one = work_.integer(1);
    // The constant 5 becomes 5 * z / (z - 1), which holds where |z| > 1.
    if (work_.number_of(term)) return outside(one, work_.times({term, TRY(work_.fold(z_over_z_minus(one)))}));
    if (term == n) return outside(one, work_.times({z_, TRY(inverse_square_of_z_minus(one))}));
    if (work_.is_function_of(term, SemanticOperator::KroneckerDelta, from_) ||
        work_.is_function_of(term, SemanticOperator::DiscreteDelta, from_)) {
      return Transformed{one, entire_plane(work_, to_)};
    }
    if (work_.is_function_of(term, SemanticOperator::UnitStep, from_)) return outside(one, z_over_z_minus(one));
    // For (-2)^n the base a is -2, so the answer is z * (z + 2)^-1 for |z| > 2.
    if (const auto a = match_power_base(term)) return outside(*a, z_over_z_minus(*a));
    const auto beside_n = work_.other_factor(term, n);
    // In n * 3^n the factor beside n is 3^n, so a is 3 and the answer is 3 * z / (z - 3)^2 for |z|
    // > 3.
    if (const auto a = beside_n ? match_power_base(*beside_n) : std::nullopt) {
      return outside(*a, work_.times({*a, z_, TRY(inverse_square_of_z_minus(*a))}));
    }
    if (const auto switched_on = split_unit_step(term)) return of(*switched_on);
    return std::nullopt;
  }

  // A sum is good only where all its summands are, so the largest radius counts: 2^n + 3^n needs
  // |z| > 3. If no summand has a bound, the region is the whole plane.
  RegionOfConvergence region_of_sum(std::span<const RegionOfConvergence> regions) const override {
    const auto radius = largest_bound(regions);
    return radius ? abs_z_greater(work_, to_, *radius) : entire_plane(work_, to_);
  }

  // The number a of a^n.
  std::optional<TermId> match_power_base(TermId term) const {
    const auto parts = work_.operands(term, SemanticOperator::Power, 2);
    if (!parts || !work_.number_of((*parts)[0]) || !work_.is_var_symbol((*parts)[1], from_)) return std::nullopt;
    return (*parts)[0];
  }

  TermId z_over_z_minus(TermId a) const { return work_.times({z_, work_.power(work_.difference(z_, a), -1)}); }
  // The square is folded by itself before the reciprocal goes around it, and a fold that fails
  // ends the row.
  Result<TermId> inverse_square_of_z_minus(TermId a) {
    return work_.power(TRY(work_.fold(work_.power(work_.difference(z_, a), 2))), -1);
  }

  // Outside the circle through the pole, which is a number.
  Maybe<Transformed> outside(TermId pole, TermId unfolded) {
    // The number is read without a check, so `pole` must be one: callers pass the integer 1 or a
    // base that `match_power_base` has tested.
    const TermId radius = work_.number(morvex_numeric::kernel_number::abs(*work_.number_of(pole)));
    return Transformed{TRY(work_.fold(unfolded)), abs_z_greater(work_, to_, radius)};
  }

  // Set once the inherited constructor has built the base, so `work_` and `to_` can be read here.
  const TermId z_ = work_.symbol(to_);
};

}  // namespace

Maybe<Transformed> z_one(Workspace& work, TermId term, SymbolId n, SymbolId z) { return ZRules(work, n, z).of(term); }

}  // namespace morvex_engine::calculus
