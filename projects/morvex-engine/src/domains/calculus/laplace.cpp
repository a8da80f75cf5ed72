// The table of Laplace transforms. Each holds in a half plane.
#include "morvex-engine/src/domains/calculus/region.hpp"
#include "morvex-engine/src/domains/calculus/transform.hpp"

namespace morvex_engine::calculus {
namespace {

// The factorial of the next one has more than 64 bits.
constexpr int64_t max_exponent = 20;

class LaplaceRules final : public TransformRules {
 public:
  using TransformRules::TransformRules;

 private:
  // The wave at the end takes its argument apart only once the top is known to be Sin or Cos.
  Maybe<Transformed> of_pattern(TermId term) override {
    using enum ElementaryFunction;
    if (work_.number_of(term)) return right_of(zero_, work_.times({term, work_.power(s_, -1)}));
    if (work_.is_var_symbol(term, from_)) return Transformed{work_.power(s_, -2), re_s_greater(work_, to_, zero_)};
    if (const auto exponent = work_.exponent_of(term, from_)) return of_power(*exponent);
    if (const auto parts = work_.operands(term, Exp, 1)) return of_exponential((*parts)[0]);
    const bool is_sine = work_.operands(term, Sin, 1).has_value();
    if (!is_sine && !work_.operands(term, Cos, 1)) return std::nullopt;
    const auto k = TRY(match_coeff_times_var(work_.terms().children(term)[0]));
    if (!k) return std::nullopt;
    // Both waves share the denominator s^2 + k^2 and differ only above it: Sin[3 t] gives 3 / (s^2
    // + 9), Cos[3 t] gives s / (s^2 + 9).
    return of_wave(*k, is_sine ? *k : s_);
  }

  // A sum converges where all its summands do, so to the right of the largest bound: bounds 0 and
  // 3 give Re[s] > 3.
  RegionOfConvergence region_of_sum(std::span<const RegionOfConvergence> regions) const override {
    return re_s_greater(work_, to_, largest_bound(regions).value_or(zero_));
  }

  // t^n gives n! / s^(n + 1), so t^3 gives 6 / s^4. A negative power is left out, since its
  // integral diverges at 0.
  Maybe<Transformed> of_power(int64_t exponent) {
    if (exponent < 0 || exponent > max_exponent) return std::nullopt;
    int64_t factorial = 1;
    for (int64_t k = 2; k <= exponent; ++k) factorial *= k;
    return right_of(zero_, work_.times({work_.integer(factorial), work_.power(s_, -(exponent + 1))}));
  }

  // Exp[a t] gives 1 / (s - a) to the right of the real part of a: Exp[2 t] needs Re[s] > 2, and
  // for a = 2 + 3 i the bound is 2 as well, since the imaginary part only turns the value.
  Maybe<Transformed> of_exponential(TermId exponent) {
    const auto a = TRY(match_term_coeff_times_var(exponent));
    if (!a) return std::nullopt;
    const TermId bound = is_complex(*a) ? TRY(work_.fold(work_.apply(SemanticOperator::RealPart, {*a}))) : *a;
    return right_of(bound, work_.power(work_.difference(s_, *a), -1));
  }

  // With a frequency that isn't real, a wave grows.
  Maybe<Transformed> of_wave(TermId k, TermId numerator) {
    using enum SemanticOperator::Kind;
    // Only the size of the imaginary part counts: for k = 2 + 3 i the wave grows like Exp[3 t],
    // and the bound is 3.
    const TermId bound = is_complex(k) ? TRY(work_.fold(work_.apply(Abs, {work_.apply(ImaginaryPart, {k})}))) : zero_;
    const TermId denominator = TRY(work_.fold(work_.add({work_.power(s_, 2), work_.power(k, 2)})));
    return right_of(bound, work_.times({numerator, work_.power(denominator, -1)}));
  }

  // Among terms that aren't numbers only the name of the imaginary unit counts as complex. Any
  // other symbol is taken as real.
  bool is_complex(TermId term) const {
    const NumericValue* number = work_.number_of(term);
    return number ? number->kind() == morvex_numeric::NumericKind::Complex : work_.is_imaginary_name(term);
  }

  // Only the transform is folded here; the bound goes into the region as it comes, so callers fold
  // it first where it needs that.
  Maybe<Transformed> right_of(TermId bound, TermId unfolded) {
    return Transformed{TRY(work_.fold(unfolded)), re_s_greater(work_, to_, bound)};
  }

  const TermId s_ = work_.symbol(to_), zero_ = work_.integer(0);
};

}  // namespace

Maybe<Transformed> laplace_one(Workspace& work, TermId term, SymbolId t, SymbolId s) {
  return LaplaceRules(work, t, s).of(term);
}

}  // namespace morvex_engine::calculus
