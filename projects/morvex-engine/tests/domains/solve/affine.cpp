/*
 * Reads terms as rows of a linear system in x and y, and pins both the rows of the accepted forms
 * and the word that each refusal gives. A row holds one coefficient per unknown, in the order
 * given to the reader, and then the constant. The reader works through a Workspace over the
 * Asker's session, so a step limit set on the Asker bounds the reading too.
 */
#include "morvex-engine/src/domains/solve/affine.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/tests/support/calculus_text.hpp"
#include "outcomes.hpp"

namespace morvex_engine::solve {
namespace {

TEST(SolveAffine, unfolded_terms) {
  calculus::Asker asker;
  const Workspace work(asker.session);
  const AffineReader reader(work, std::vector{asker.x, asker.y});
  // The sum x + 3 - x cancels to the constant 3 and may therefore stand beside y, so the last row
  // is -(y * 3 * 4) = -12y.
  const std::pair<const char*, const char*> read[] = {
      {"Add[]", "0 0 0 "},
      {"Subtract[Multiply[2, x, 3], Negate[Add[y, 4]]]", "6 1 4 "},
      {"Divide[Subtract[Multiply[], y], 2]", "0 -1/2 1/2 "},
      {"Negate[Add[Power[x, 1], Power[y, 0], Power[2, 3], Power[0, 0]]]", "-1 0 -10 "},
      {"Negate[Multiply[y, Add[x, 3, Negate[x]], Power[2, 2]]]", "0 -12 0 "},
  };
  for (const auto& [term, expected] : read) {
    const AffineRow row = reader.row_of(asker.term(term)).value();
    std::string text;
    for (const NumericValue& entry : row) text += entry.to_render_string() + " ";
    EXPECT_EQ(text, expected) << term;
  }
  // A compound factor has to reduce to a constant, so even 2 * (y + 1) is refused, and an inexact
  // 0.0 before x does not make x vanish.
  const std::pair<const char*, std::string> refused[] = {
      {"z", "foreign_symbol"},
      {"Multiply[x, z]", "foreign_symbol"},
      {"Multiply[Pi, x]", "non_affine_constant"},
      {"Sin[x]", "unsupported_term"},
      {"Divide[x]", "unsupported_term"},
      {"Multiply[x, y]", "nonlinear_product"},
      {"Multiply[2, Add[y, 1]]", "nonlinear_factor"},
      {"Multiply[2, Multiply[0.0, x]]", "nonlinear_factor"},
      {"Divide[x, y]", "non_numeric_denominator"},
      {"Divide[x, 0]", "div_failed"},
      {"Power[z, 1]", "unsupported_power"},
      {"Power[2, x]", "non_integer_power"},
      {"Power[x, 1.0]", "non_integer_power"},
      {"Power[2, -1]", "negative_power"},
      {"Power[x, -1]", "nonlinear_power"},
      {"Power[2, 20000]", "pow_overflow"},
  };
  for (const auto& [term, word] : refused) {
    EXPECT_EQ(words_of(reader.row_of(asker.term(term)).error()), "solve linear_equations " + word) << term;
  }
}

TEST(SolveAffine, a_shared_part_is_paid_for_each_time) {
  calculus::Asker asker;
  const Workspace work(asker.session);
  TermId doubled = work.symbol(asker.x);
  for (int level = 0; level < 60; ++level) doubled = work.add({doubled, doubled});
  // Set after the building, so that the reading has to pay: 61 distinct terms unfold to 2^60 uses
  // of x.
  asker.limit_steps(10'000);
  EXPECT_EQ(AffineReader(work, std::vector{asker.x}).row_of(doubled).error(), budget_exceeded());
}

}  // namespace
}  // namespace morvex_engine::solve
