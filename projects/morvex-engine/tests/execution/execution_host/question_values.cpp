/*
 * Checks which values are put into a question before its domain sees it. The fixture replaces the
 * calculus and solve providers with ones that note the term they receive, so a test can compare
 * what was asked with what came back. The variable of the question must stay a name while it is
 * asked, even if it has a value, and gets that value again in the answer.
 */
#include "morvex-engine/src/execution/execution_host/question_values.hpp"

#include <gtest/gtest.h>

#include "../../support/script.hpp"
#include "../../support/term_text.hpp"
#include "morvex-engine/src/domains/calculus/value.hpp"
#include "morvex-engine/src/domains/solve/request.hpp"
#include "morvex-engine/src/domains/solve/solution.hpp"
#include "morvex-engine/src/reasoning/providers.hpp"
#include "morvex-engine/src/reasoning/state.hpp"

namespace morvex_engine {
namespace {

using calculus::CalculusRequest;
using Answer = calculus::CalculusResult<calculus::CalculusValue>;

// A session whose calculus and solving write down what they are asked. Calculus answers with the same term.
class QuestionValues : public testing::Test {
 protected:
  QuestionValues() {
    // Returns the subject itself as the derivative, so the answer shows nothing but the values put
    // in before and after the call. Both lambdas write to this fixture through the captured
    // pointer.
    providers_[Domain::Calculus] = [this](Session&, const DomainRequest& request) -> DomainResult {
      const auto& question = std::get<std::shared_ptr<const CalculusRequest>>(request.value);
      const TermId term = question->subject()->first;
      asked = write_term(script.session, term);
      return {std::make_shared<const Answer>(Answer{{term}})};
    };
    providers_[Domain::Solve] = [this](Session&, const DomainRequest& request) -> DomainResult {
      const auto& question = std::get<std::shared_ptr<const solve::SolveRequest>>(request.value);
      const TermId equation = std::get<solve::UnivariateEquation>(question->value).equation;
      asked = write_term(script.session, equation);
      return {
          std::make_shared<const solve::SolveOutcome>(solve::SolveOutcome{equation, solve::CoverageStatus::Complete})};
    };
    // Members are all built before the constructor's body runs, so the table is complete when the
    // session gets its address.
    script.session.domains().providers = &providers_;
  }

  // Asks for the derivative by x, and gives the answer.
  std::string derive(const char* term) {
    const CalculusRequest request{calculus::request::Derivative{read_term(script.session, term), x, {}}, {}};
    return script.run(DomainQuestion{{std::make_shared<const CalculusRequest>(request)}});
  }

  Script script;
  const SymbolId x = script.session.terms.symbols.intern("x");
  std::string asked;

 private:
  // Starts from the standard table so that domains other than the two replaced ones still answer
  // as usual.
  Providers providers_ = standard_providers();
};

TEST_F(QuestionValues, go_in_for_names_and_for_calls_that_are_no_plain_algebra) {
  script.run("y = 4; u = {1, 2}; f[x_] := Power[x, 3]; late := Add[x, y]");
  // p has to be assigned before x: it then holds Power[x, 2], where the other order would store 9.
  // late is defined with := and looks up x and y only when it is used.
  script.run("p = Power[x, 2]; x = 3");
  const struct {
    const char *term, *asked, *answer;
  } rows[] = {
      {"p", "Power[x, 2]", "9"},
      {"f[x]", "Power[x, 3]", "27"},
      {"late", "Add[4, x]", "7"},
      {"Sin[Multiply[y, x, Power[x, 2]]]", "Sin[Multiply[4, x, Power[x, 2]]]", "Sin[108]"},
      {"{Equal[Add[x, x], y], u}", "{Equal[Add[x, x], 4], {1, 2}}", "{False, {1, 2}}"},
      {"Add[Sum[Power[x, k], {k, 3}], Mod[7, y]]", "Add[Add[x, Power[x, 2], Power[x, 3]], 3]", "42"},
      {"g[x, z]", "g[x, z]", "g[3, z]"},
      // What stays unevaluated is still about x.
      {"Add[Differentiate[g[x], x], y]", "Add[Differentiate[g[x], x], 4]", "Add[Differentiate[g[x], x], 4]"},
  };
  // In the Sin row y goes in as 4 while x stays, and afterwards x = 3 gives 4*3*9 = 108. Sum and
  // Mod are worked out before the question is asked: the sum is written out in powers of x and
  // Mod[7, 4] is 3, so the answer is 3 + 9 + 27 + 3 = 42.
  for (const auto& [term, expected, answer] : rows) {
    EXPECT_EQ(derive(term), answer) << term;
    EXPECT_EQ(asked, expected);
    // x is without its value only during the question, and each row must find it restored.
    EXPECT_EQ(script.run("x"), "3");
  }
}

// First has nothing to take from an empty list, and that error becomes the answer. Even on this
// way out x must get its value back.
TEST_F(QuestionValues, end_the_question_when_there_are_none) {
  script.run("x = 3");
  EXPECT_EQ(derive("First[{}]").substr(0, 1), "!");
  EXPECT_EQ(asked, "");
  EXPECT_EQ(script.run("x"), "3");
}

// x is the unknown here and stays a name despite its value 3. a becomes 2, and Length[{x, x}] is 2
// whatever x may be.
TEST_F(QuestionValues, belong_to_equations_too) {
  script.run("x = 3; a = 2");
  const solve::SolveRequest request{
      solve::UnivariateEquation{read_term(script.session, "Equal[Multiply[a, x], Length[{x, x}]]"), x}};
  script.run(DomainQuestion{{std::make_shared<const solve::SolveRequest>(request)}});
  EXPECT_EQ(asked, "Equal[Multiply[2, x], 2]");
}

}  // namespace
}  // namespace morvex_engine
