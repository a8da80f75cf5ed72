/*
 * Asks for residues at 0 and compares both the residue and the order found with a table.
 */
#include "morvex-engine/src/domains/calculus/residue.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/support/calculus_text.hpp"

namespace morvex_engine::calculus {
namespace {

TEST(CalculusResidue, comes_with_the_order_of_the_pole) {
  // Near 0 the third row is 3/(2x), hence 3/2, and Exp[x]/x^4 takes 1/6 from the x^3 term of Exp.
  // Order 0 stands for no pole, but also for the question about g that is given back unanswered.
  const std::tuple<const char*, const char*, uint32_t> rows[] = {
      {"Power[x, -1]", "1", 1},
      {"Divide[Sin[x], x]", "0", 1},
      {"Multiply[3, Power[Sin[Multiply[2, x]], -1], Cos[x]]", "3/2", 1},
      {"Multiply[2, Power[x, -1], Power[Add[x, 1], -1]]", "2", 1},
      {"Divide[1, Power[x, 2]]", "0", 2},
      {"Divide[Exp[x], Power[x, 4]]", "1/6", 4},
      {"Divide[Divide[Exp[x], x], x]", "1", 2},
      {"Divide[1, Add[x, 1]]", "0", 0},
      {"Divide[g[x], x]", "Residue[Divide[g[x], x], {x, 0}]", 0},
  };
  Asker asker;
  for (const auto& [term, residue, order] : rows) {
    const auto answer = asker.answer(request::Residue{asker.term(term), asker.x, asker.term("0")});
    const auto& found = std::get<value::Residue>(answer.value.value);
    EXPECT_EQ(std::pair(asker.text(found.residue), found.order), std::pair(std::string(residue), order)) << term;
    // Only an expected text that starts with R, the question itself given back, must come with a
    // failure.
    EXPECT_EQ(answer.failure.has_value(), *residue == 'R') << term;
  }
}

}  // namespace
}  // namespace morvex_engine::calculus
