// It makes no difference whether names get their values before or after an expression is evaluated. Random expressions
// of numbers and flat lists; whatever stays undecided in one of the two ways isn't compared.
#include <gtest/gtest.h>

#include <span>
#include <string>
#include <string_view>

#include "../../support/term_text.hpp"
#include "base/src/random.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/patterns.hpp"

namespace morvex_engine {
namespace {

// The second x is deliberate weight: x is drawn twice as often as y, and its value is the one that
// varies between rounds.
constexpr std::string_view atoms[] = {"x", "y", "x", "0", "1", "2", "-1", "3", "-2/3", "1/2"};
// # stands for a number and @ for a list.
constexpr std::string_view numbers[] = {"Add[#, #]",
                                        "Add[#, #, #]",
                                        "Multiply[#, #]",
                                        "Multiply[#, #, #]",
                                        "Subtract[#, #]",
                                        "Divide[#, #]",
                                        "Negate[#]",
                                        "Power[#, 2]",
                                        "Power[#, -1]",
                                        "Power[#, 1/2]",
                                        "First[@]",
                                        "Length[@]",
                                        "Mean[@]",
                                        "Extract[@, 2]",
                                        "Apply[Add[], @]",
                                        "Sum[#, {k, 3}]",
                                        "Max[#, #]",
                                        "Mod[#, #]",
                                        "Abs[#]",
                                        "Product[Add[#, k], {k, 2}]",
                                        "Floor[#]",
                                        "Simplify[#]",
                                        "Sqrt[Power[#, 2]]",
                                        "Expand[#]",
                                        "ApplyHead[Function[y, #], #]"};
// The first three patterns must stay the ones without @. expression takes only these once its
// depth is used up, so a list pattern among them would let lists nest on past the limit.
constexpr std::string_view lists[] = {"{#}",
                                      "{#, #}",
                                      "{#, #, #}",
                                      "Reverse[@]",
                                      "Accumulate[@]",
                                      "Differences[@]",
                                      "Join[@, @]",
                                      "Append[@, #]",
                                      "Rest[@]",
                                      "Take[@, 2]",
                                      "Drop[@, 1]",
                                      "Map[Function[y, #], @]",
                                      "Riffle[@, @]",
                                      "PadLeft[@, 2]",
                                      "ListConvolve[@, @]",
                                      "ElementwiseMultiply[@, @]",
                                      "ElementwisePower[@, 2]"};

// Draws a pattern and fills each # with a fresh number and each @ with a fresh list, one level
// less deep. At depth 1 a number may come out as Length[@]; its list is then drawn at depth 0, say
// {#, #}, and the entries at depth -1, giving Length[{1/2, y}]. Depth can thus fall below zero, so
// it has to be signed.
std::string expression(Random& random, bool list, int depth) {
  // The three arrays differ in length and so in type; as spans they can stand in one conditional
  // expression.
  const std::span<const std::string_view> all_lists = lists, all_numbers = numbers, all_atoms = atoms;
  const auto patterns = list ? (depth > 0 ? all_lists : all_lists.first(3)) : depth > 0 ? all_numbers : all_atoms;
  const std::string_view pattern = patterns[random.below(patterns.size())];
  std::string text;
  for (char letter : pattern) {
    if (letter == '#' || letter == '@') {
      text += expression(random, letter == '@', depth - 1);
    } else {
      text += letter;
    }
  }
  return text;
}

// Each round takes one text along two ways in one session: values put in before evaluation, and
// names evaluated first with the values put into the result. A pattern such as Function[y, #] can
// draw y for its body, so the function's own y also meets the y that gets 11.
TEST(LateValues, change_no_answer) {
  Random random;
  int compared = 0;
  for (int round = 0; round < 20'000; ++round) {
    Session session;
    // Depth runs from 0 to 3, so bare atoms and short flat lists come up as well as nested calls.
    const std::string text = expression(random, random.one_in(2), static_cast<int>(random.below(4)));
    const auto term = [&](std::string_view source) { return read_term(session, source); };
    // x is either a positive integer or a negative fraction, so roots, Floor, Mod and Abs meet
    // both kinds.
    const morvex_rewriter::BindingMap values{{*session.terms.symbol(term("x")), term(random.one_in(2) ? "5" : "-7/3")},
                                             {*session.terms.symbol(term("y")), term("11")}};
    const auto at_once = session.evaluate(substitute_binds(session, term(text), values));
    const auto with_names = session.evaluate(term(text));
    // An error in either first evaluation drops the round, as does an early answer that is no
    // literal.
    if (!at_once || !with_names || !session.terms.is_literal(*at_once)) continue;
    const auto later = session.evaluate(substitute_binds(session, *with_names, values));
    // Only a successful but undecided answer is skipped here. An error goes on to the check below
    // and fails it, because the early way did reach a literal.
    if (later && !session.terms.is_literal(*later)) continue;
    ++compared;
    // later has to be tested first, since an error holds no term to compare.
    EXPECT_TRUE(later && session.terms.structural_eq(*later, *at_once))
        << text << "\nat once: " << write_term(session, *at_once)
        << "\nwith names: " << write_term(session, *with_names)
        << "\nlater: " << (later ? write_term(session, *later) : later.error().to_string());
  }
  // Rounds that are skipped prove nothing, so more than half of the 20,000 must have reached the
  // comparison. Patterns that mostly fail or stay undecided would otherwise let the test pass
  // unnoticed.
  EXPECT_GT(compared, 10'000);
}

}  // namespace
}  // namespace morvex_engine
