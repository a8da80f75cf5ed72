/*
 * Checks for which y a transform is said to hold, by comparing the region's condition as text.
 * Both tests go through region_of, which asks the question and shows either the condition or the
 * failure. The table covers sums, symbolic rates and refusals; the second test covers complex
 * rates.
 */
#include "morvex-engine/src/domains/calculus/transform.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/support/calculus_text.hpp"
#include "morvex-numeric/src/value/complex.hpp"

namespace morvex_engine::calculus {
namespace {

std::string region_of(Asker& asker, TransformKind kind, TermId term) {
  const auto answer = asker.answer(request::Transform{kind, term, asker.x, asker.y});
  const auto& found = std::get<value::Transform>(answer.value.value);
  EXPECT_EQ(found.region.known, !answer.failure);
  EXPECT_EQ(found.kind, kind);
  // A result without a condition must carry a failure, whose code is read next. The text then
  // shows the code and the transform left as it was asked.
  if (found.region.condition) return asker.text(*found.region.condition);
  return std::string(as_str(answer.failure->code())) + " " + asker.text(found.term);
}

TEST(CalculusTransform, holds_where_all_its_summands_do) {
  using enum TransformKind;
  // A sum takes the largest bound of its summands: 1, 3 and 0 give 3. The bound of a sum doesn't
  // go below 0, even with a single summand: Exp[-2x] inside Add gives 0, while its multiple by 3
  // gives -2.
  const std::tuple<TransformKind, const char*, const char*> rows[] = {
      {Laplace, "Sin[x]", "Greater[RealPart[y], 0]"},
      {Laplace, "Multiply[Exp[Multiply[-2, x]], 3]", "Greater[RealPart[y], -2]"},
      {Laplace, "Add[Exp[Multiply[-2, x]]]", "Greater[RealPart[y], 0]"},
      {Laplace, "Add[Exp[x], Exp[Multiply[3, x]], 1]", "Greater[RealPart[y], 3]"},
      {Laplace, "Exp[Multiply[a, x, b]]", "Greater[RealPart[y], Multiply[a, b]]"},
      {Laplace, "Exp[Negate[x]]", "Greater[RealPart[y], Multiply[-1, 1]]"},
      {Laplace, "Add[Exp[Multiply[b, x]], Exp[x]]", "Greater[RealPart[y], Max[1, b]]"},
      {Laplace, "Sin[Negate[x]]", "MORVEX_TRANSFORM_ROC_UNKNOWN LaplaceTransform[Sin[Negate[x]], x, y]"},
      {Fourier, "Add[Exp[Multiply[Abs[x], -1]], Exp[Multiply[-1, Power[x, 2]]]]", "MemberOf[y, Reals]"},
      {Fourier, "UnitStep[x]", "MORVEX_TRANSFORM_ROC_UNKNOWN FourierTransform[UnitStep[x], x, y]"},
      {Z, "Add[KroneckerDelta[x], DiscreteDelta[x]]", "MemberOf[y, Complexes]"},
      {Z, "Add[Power[1/2, x], KroneckerDelta[x]]", "Greater[Abs[y], 1/2]"},
      {Z, "Add[Multiply[Power[-3, x], x], 1]", "Greater[Abs[y], 3]"},
      {Z, "Add[1, Log[x]]", "MORVEX_TRANSFORM_ROC_UNKNOWN ZTransform[Add[1, Log[x]], x, y]"},
  };
  Asker asker;
  for (const auto& [kind, term, region] : rows) EXPECT_EQ(region_of(asker, kind, asker.term(term)), region) << term;
}

TEST(CalculusTransform, a_complex_rate_has_a_real_bound) {
  Asker asker;
  const Workspace work(asker.session);
  const TermId rate = work.number(morvex_numeric::Complex::try_new(3.0, -4.0).value()), x = work.symbol(asker.x);
  const auto laplace = [&](ElementaryFunction function) {
    return region_of(asker, TransformKind::Laplace, work.apply(function, {work.times({rate, x})}));
  };
  // The rate is 3 - 4i. Exp grows with its real part, 3. Cos is made of Exp with i times the rate,
  // 4 + 3i, and its opposite, so 4 counts. Powers of the rate grow with its size, 5.
  EXPECT_EQ(laplace(ElementaryFunction::Exp), "Greater[RealPart[y], 3]");
  EXPECT_EQ(laplace(ElementaryFunction::Cos), "Greater[RealPart[y], 4]");
  EXPECT_EQ(region_of(asker, TransformKind::Z, work.power(rate, x)), "Greater[Abs[y], 5]");
}

}  // namespace
}  // namespace morvex_engine::calculus
