/*
 * Checks how calculus requests behave as a whole: which answers are noted, and what happens with
 * terms that are very deep, widely shared or costly. Two helpers turn one term into a range of
 * questions, so that the same term passes through limits, series, integrals, equations and
 * transforms. Most tests set a step limit first and then look at whether a question is answered or
 * refused within it.
 */
#include "morvex-engine/src/domains/calculus/provider.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/calculus/derivative.hpp"
#include "morvex-engine/src/reasoning/state.hpp"
#include "morvex-engine/tests/support/calculus_text.hpp"
#include "morvex-engine/tests/support/small_stack.hpp"

namespace morvex_engine::calculus {
namespace {

std::vector<Asker::Question> questions_about(Asker& asker, TermId term) {
  const TermId one = asker.term("1");
  const SymbolId x = asker.x;
  return {request::Derivative{term, x, 2},
          request::Limit{term, x, FinitePoint{one}},
          request::Limit{term, x, PositiveInfinity{}},
          request::Taylor{term, x, one, 1},
          request::Asymptotic{term, x, 1},
          request::Residue{term, x, one}};
}

std::vector<Asker::Question> integrals_of(Asker& asker, TermId term) {
  // The equation is built from the term itself, not from text, since a term with shared parts
  // could be far too long to write out.
  const TermId slope =
      Workspace(asker.session).apply(SemanticOperator::Equal, {asker.term("Differentiate[y, x]"), term});
  return {request::Integral{term, asker.x}, request::DefiniteIntegral{term, asker.x, asker.term("0"), asker.term("1")},
          request::DSolve{slope, asker.y, asker.x, {}},
          request::Transform{TransformKind::Laplace, term, asker.x, asker.y},
          request::Transform{TransformKind::Z, term, asker.x, asker.y}};
}

TEST(CalculusProvider, notes_plain_terms_only_and_echoes_the_term_when_it_breaks_off) {
  Asker asker;
  DomainState& state = asker.session.domains();
  const auto run = [&](const char* term) {
    const CalculusRequest asked{request::Derivative{asker.term(term), asker.x, {}}, {}};
    // Called directly with the session's own stores, so that the map of noted answers can be
    // inspected afterwards.
    return execute_calculus(asker.session, asked, state.series, state.calculus_answers);
  };
  // This derivative holds only under a condition, so it must not be noted. Neither must the failed
  // one below, which leaves the map empty until Sin[x] is asked.
  run("Sqrt[x]");
  const auto broken = run("g[x, First[{}]]");
  EXPECT_TRUE(broken.failure);
  // The value after a failure is the term as it was given, not a partly differentiated one.
  EXPECT_EQ(broken.value, CalculusValue{asker.term("g[x, First[{}]]")});
  EXPECT_TRUE(state.calculus_answers.empty());
  run("Sin[x]");
  ASSERT_EQ(state.calculus_answers.size(), 1u);
  EXPECT_EQ(asker.text(state.calculus_answers.begin()->second), "Cos[x]");
}

TEST(CalculusProvider, deep_terms_are_answered_or_refused_on_a_small_stack) {
  run_on_small_stack([] {
    for (int shape = 0; shape < 3; ++shape) {
      Asker asker;
      const Workspace work(asker.session);
      TermId term = asker.term("x");
      for (int level = 0; level < 4000; ++level) {
        // Three ways to nest 4000 levels: a function, a sum and a quotient. Recursion without a
        // bound would run off the small stack on them.
        term = shape == 0   ? work.apply(ElementaryFunction::Sin, {term})
               : shape == 1 ? work.add({term, work.integer(1)})
                            : work.divide(work.integer(2), term);
      }
      for (const auto& questions : {questions_about(asker, term), integrals_of(asker, term)}) {
        for (const auto& question : questions) {
          // Each question gets its own budget, so one that runs out doesn't spoil the next. The
          // answers are dropped: coming back at all is what counts.
          asker.limit_steps(100'000);
          asker.answer(question);
        }
      }
      asker.limit_steps(100'000);
      // The session must still work after the refusals.
      EXPECT_EQ(asker.ask(request::Derivative{asker.term("Sin[x]"), asker.x, {}}), "Cos[x]");
    }
  });
}

// Each item is searched for the variable, and nothing is folded in between.
TEST(CalculusProvider, a_list_of_open_terms_stops_with_the_budget) {
  Asker asker;
  Workspace work(asker.session);
  const TermId shared = work.list(std::vector(100, asker.term("Sin[y]")));
  std::vector<TermId> items;
  // The number k sets the items apart while they share one list of 100 entries. Going through it
  // anew for each item takes 10000 visits, well over the 2000 steps allowed.
  for (int k = 0; k < 100; ++k) items.push_back(work.apply(SemanticOperator::Max, {work.integer(k), shared}));
  asker.limit_steps(2000);
  EXPECT_EQ(differentiate_symbol(work, work.list(items), asker.x), std::unexpected(budget_exceeded()));
}

// No coefficient holds the long factor, but every derivative is searched and has the point put in.
TEST(CalculusProvider, a_series_pays_for_the_size_of_each_derivative) {
  Asker asker;
  Workspace work(asker.session);
  TermId factor = asker.term("y");
  for (int level = 0; level < 1000; ++level) factor = work.apply(ElementaryFunction::Sin, {factor});
  // Derivatives of x^101 up to order 100 vanish at 0, so the coefficients stay small. Each
  // derivative still carries the factor of 1000 levels, and 101 of them exceed the 100000 steps.
  const TermId term = work.times({asker.term("Power[x, 101]"), factor});
  asker.limit_steps(100'000);
  EXPECT_TRUE(asker.answer(request::Taylor{term, asker.x, work.integer(0), 100}).failure);
}

// Written out, the term would have 2^100 parts.
TEST(CalculusProvider, shared_parts_are_visited_once) {
  Asker asker;
  const Workspace work(asker.session);
  TermId term = asker.term("x");
  // Each level uses the previous one twice, so 100 levels stand for 2^100 x while adding only one
  // sum each.
  for (int level = 0; level < 100; ++level) term = work.add({term, term});
  asker.limit_steps(100'000);
  for (const auto& questions :
       {questions_about(asker, work.divide(term, asker.term("x"))), integrals_of(asker, term)}) {
    // The index tells which kind of request failed.
    for (const auto& question : questions) EXPECT_FALSE(asker.answer(question).failure) << question.index();
  }
}

}  // namespace
}  // namespace morvex_engine::calculus
