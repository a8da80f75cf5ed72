/*
 * Compares the workspace's own folding with that of the context, which serves as the reference, on
 * random terms and on long sums and products. A second test checks that shared parts are folded
 * only once and that each call still costs a step of the budget.
 */
#include "morvex-engine/src/domains/calculus/workspace.hpp"

#include <gtest/gtest.h>

#include "base/src/random.hpp"
#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/tests/support/calculus_text.hpp"

namespace morvex_engine::calculus {
namespace {

// Makes terms for the comparison. It keeps a reference to the asker, which has to outlive it.
// Names such as known, alias and row mean something only once the test has bound them.
class RandomTerms {
 public:
  explicit RandomTerms(Asker& asker) : asker_(asker), work_(asker.session) {}

  TermId term(int levels) {
    using enum SemanticOperator::Kind;
    if (levels == 0 || random_() % 5 == 0) {
      return asker_.term(pick({"x", "x", "y", "known", "alias", "row", "0", "1", "-1", "2", "1/3", "0.5", "Pi", "E",
                               "Infinity", "True", "{1, 2}", "{x, 2}"}));
    }
    const TermId first = term(levels - 1);
    switch (random_() % 6) {
      case 0:
        // Puts one of the first sixteen operators on a single operand, whether or not it takes
        // just one.
        return work_.apply(SemanticOperator::from_byte(random_() % 16), {first});
      case 1:
        return work_.apply(pick({Negate, Sqrt, Abs, Floor}), {first});
      case 2:
        return work_.power(first, asker_.term(pick({"-1", "-2", "0", "2", "1/2", "y"})));
      case 3:
        return work_.apply(pick({Add, Multiply}), {first, term(levels - 1), term(levels - 1)});
      default:
        return work_.apply(pick({Add, Subtract, Multiply, Divide}), {first, term(levels - 1)});
    }
  }

  // Without sums, which a long product would multiply out.
  TermId factor() {
    return asker_.term(pick({"x", "y", "2", "-1/3", "0.5", "Sin[x]", "Cos[y]", "Power[x, -1]", "Power[Sin[x], 2]"}));
  }

 private:
  template <class T>
  T pick(std::initializer_list<T> choices) {
    return choices.begin()[random_() % choices.size()];
  }

  Asker& asker_;
  Workspace work_;
  Random random_;
};

TEST(CalculusWorkspace, folds_as_a_request_does) {
  for (bool matrix_surface : {false, true}) {
    Asker asker;
    asker.session.matrix_surface_mode = asker.session.matlab_numeric_mode = matrix_surface;
    // alias leads to 3 only by way of known, so folding has to follow a chain of definitions, and
    // row brings in a list.
    for (const auto& [name, value] : {std::pair("alias", "known"), {"known", "3"}, {"row", "{4, 5}"}}) {
      asker.session.definitions.write_binding(asker.session.terms.symbols.intern(name), asker.term(value));
    }
    Workspace work(asker.session);
    RandomTerms random(asker);
    std::vector<TermId> terms;
    for (int i = 0; i < 1500; ++i) terms.push_back(random.term(3));
    for (size_t count : {16, 17, 33, 300}) {
      std::vector<TermId> factors, summands;
      while (factors.size() < count) {
        factors.push_back(random.factor());
        summands.push_back(work.times({random.factor(), random.factor()}));
      }
      terms.insert(terms.end(), {work.times(factors), work.add(summands)});
    }
    for (TermId term : terms) {
      // Refusals are compared only as such; two different errors count as the same.
      const auto shown = [&](Result<TermId> folded) { return folded ? asker.text(*folded) : "refused"; };
      ASSERT_EQ(shown(work.fold(term)), shown(work.context().fold_term(term))) << asker.text(term);
    }
  }
}

TEST(CalculusWorkspace, folds_a_shared_part_once_and_pays_for_every_call) {
  Asker asker;
  Workspace work(asker.session);
  TermId term = asker.term("x");
  // Each round doubles the term and uses the last one twice. That makes 100 sums but 2^100 paths
  // down to x, so 2000 steps suffice only if a shared part is folded once.
  for (int i = 0; i < 100; ++i) term = work.add({term, term});
  asker.limit_steps(2000);
  EXPECT_EQ(asker.text(work.fold(term).value()), "Multiply[1267650600228229401496703205376, x]");
  asker.limit_steps(2);
  // Two steps pay for exactly two calls, although the result is known by now. The third call has
  // to fail.
  EXPECT_TRUE(work.fold(term) && work.fold(term));
  EXPECT_EQ(work.fold(term).error(), budget_exceeded());
}

}  // namespace
}  // namespace morvex_engine::calculus
