/*
 * Copies intervals and writes them as text, branching on which of the three forms is held. Only a
 * bounded interval has reals inside, so only its copy goes through the context and can fail.
 */
#include "morvex-numeric/src/value/interval.hpp"

namespace morvex_numeric {

namespace {
const char* decoration_text(IntervalDecoration decoration) {
  // The enum's value is the index, so the order here must follow IntervalDecoration: Trivial is 2
  // and picks the third name.
  static constexpr const char* names[] = {"Certain", "Defined", "Trivial", "Ill"};
  return names[static_cast<int>(decoration)];
}
}  // namespace

Interval Interval::clone() const {
  if (const auto* bounded = std::get_if<Bounded>(&form_)) {
    return Bounded{morvex_numeric::clone(bounded->lower), morvex_numeric::clone(bounded->upper), bounded->decoration};
  }
  if (const auto* entire = std::get_if<Entire>(&form_)) return *entire;
  return {};
}

Result<Interval> Interval::try_clone_in(NumericContext& context) const {
  const auto* bounded = std::get_if<Bounded>(&form_);
  if (!bounded) return clone();
  // If either copy fails, TRY returns that failure and no half-made interval is left.
  Real lower = TRY(morvex_numeric::try_clone_in(bounded->lower, context));
  return Interval(
      Bounded{std::move(lower), TRY(morvex_numeric::try_clone_in(bounded->upper, context)), bounded->decoration});
}

std::string Interval::structural_text() const {
  if (const auto* bounded = std::get_if<Bounded>(&form_)) {
    return "Bounded { lower: " + morvex_numeric::structural_text(bounded->lower) +
           ", upper: " + morvex_numeric::structural_text(bounded->upper) +
           ", decoration: " + decoration_text(bounded->decoration) + " }";
  }
  const auto* entire = std::get_if<Entire>(&form_);
  return entire ? std::string("Entire { decoration: ") + decoration_text(entire->decoration) + " }" : "Empty";
}

}  // namespace morvex_numeric
