/*
 * Collects the coefficients of a polynomial in one symbol into a map from power to coefficient,
 * and checks which terms are turned away and with which word. The first test compares maps as text
 * in ascending order of power. The second shows that neither a very deep term nor a product with a
 * huge expansion can exhaust the stack or run on: each ends in its own error.
 */
#include "morvex-engine/src/domains/solve/coefficients.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/tests/support/calculus_text.hpp"
#include "morvex-engine/tests/support/small_stack.hpp"
#include "outcomes.hpp"

namespace morvex_engine::solve {
namespace {

TEST(SolveCoefficients, unfolded_terms) {
  calculus::Asker asker;
  const Workspace work(asker.session);
  // A power that cancels keeps its entry, so x - x is "1:0" while an empty sum is an empty map.
  // Powers reach 2^32 - 1: here x * x^4294967294 just fits, and one more is the pow_overflow
  // below.
  const std::pair<const char*, const char*> read[] = {
      {"Add[Multiply[2, x], -1]", "0:-1 1:2 "},
      {"Subtract[x, x]", "1:0 "},
      {"Add[]", ""},
      {"Multiply[]", "0:1 "},
      {"Multiply[Subtract[x, 1], Add[x, 2]]", "0:-2 1:1 2:1 "},
      {"Negate[Divide[Add[x, 4], 2]]", "0:-2 1:-1/2 "},
      {"Add[Power[0, 0], Power[2, 10], Power[x, 0]]", "0:1026 "},
      {"Multiply[0.5, x, Power[x, 4294967294]]", "4294967295:0.5 "},
  };
  for (const auto& [term, expected] : read) {
    const CoefficientMap map = collect_coeffs(work, asker.term(term), asker.x).value();
    std::string text;
    for (const auto& [power, coefficient] : map)
      text += std::to_string(power) + ":" + coefficient.to_render_string() + " ";
    EXPECT_EQ(text, expected) << term;
  }
  // The word depends on where a number stands: 2^-1 and x^-1 are refused differently, and 2.0 is
  // no integer power. An inexact 0.5 does not combine with 1/3, by sum or by product.
  const std::pair<const char*, std::string> refused[] = {
      {"Add[x, y]", "non_univariate_symbol"},
      {"Pi", "non_univariate_symbol"},
      {"{x}", "unsupported_term"},
      {"f[x]", "unsupported_term"},
      {"Sin[x]", "unsupported_term"},
      {"Subtract[x, 1, 2]", "unsupported_term"},
      {"Negate[x, 1]", "unsupported_term"},
      {"Power[x]", "unsupported_term"},
      {"Divide[y, x]", "non_numeric_denominator"},
      {"Divide[x, 0]", "div_failed"},
      {"Power[Add[x, 1], 2]", "unsupported_power"},
      {"Power[x, -1]", "negative_power"},
      {"Power[2, -1]", "negative_numeric_power"},
      {"Power[x, 1/2]", "non_integer_power"},
      {"Power[x, 2.0]", "non_integer_power"},
      {"Power[2, x]", "non_integer_power"},
      {"Multiply[x, Power[x, 4294967295]]", "pow_overflow"},
      {"Add[0.5, 1/3]", "add_overflow"},
      {"Multiply[0.5, 1/3]", "mul_overflow"},
  };
  for (const auto& [term, word] : refused) {
    EXPECT_EQ(words_of(collect_coeffs(work, asker.term(term), asker.x).error()), "solve univariate_equation " + word)
        << term;
  }
  // An id that names no term in the store is refused like an unknown form.
  EXPECT_EQ(words_of(collect_coeffs(work, TermId(1'000'000), asker.x).error()),
            "solve univariate_equation unsupported_term");
}

TEST(SolveCoefficients, products_and_depth_are_bounded) {
  run_on_small_stack([] {
    calculus::Asker asker;
    const Workspace work(asker.session);
    const TermId x = work.symbol(asker.x);
    TermId deep = x;
    // The nest is built by a loop, so only the collecting could recurse 100'000 levels on the
    // small stack.
    for (int level = 0; level < 100'000; ++level) deep = work.apply(SemanticOperator::Negate, {deep});
    EXPECT_EQ(collect_coeffs(work, deep, asker.x).error(), too_deep());

    std::vector<TermId> factors;  // of 2^31 summands
    // The product of 1 + x^(2^k) gives each power from 0 to 2^31 - 1 exactly once, as three
    // factors give 1 + x + ... + x^7. No summands merge and no power overflows, so only the budget
    // can stop it.
    for (int k = 0; k < 31; ++k) factors.push_back(work.add({work.integer(1), work.power(x, int64_t{1} << k)}));
    asker.limit_steps(10'000);
    EXPECT_EQ(collect_coeffs(work, work.times(factors), asker.x).error(), budget_exceeded());
  });
}

}  // namespace
}  // namespace morvex_engine::solve
