// Hostile text from parsing to printing, where the sanitizers watch. What programs answer is in tests/cases/matlab.txt.
#include "dialects/zun-dialect-matlab/src/lower.hpp"

#include <gtest/gtest.h>

#include "base/src/random.hpp"
#include "dialects/zun-dialect-matlab/src/parse.hpp"
#include "dialects/zun-dialect-matlab/src/render.hpp"
#include "morvex-engine/src/api/engine.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/tests/support/small_stack.hpp"

namespace zun_dialect_matlab {
namespace {

// The session outlives a single answer: what one text defines is still there for the next one of
// the same test, unless the test clears it.
class Hostile : public testing::Test {
 protected:
  Hostile() { session.matlab_numeric_mode = session.matrix_surface_mode = true; }

  // Gives the parser's message, the printed result, or "refused" when the run fails or its result
  // is no symbolic term. Each call gets a new control with its own budget of steps, set after
  // lowering and taken away before printing, so an exhausted budget isn't carried into the next
  // call.
  std::string answer(std::string_view source, uint64_t steps = 200'000) {
    const auto form = parse_matlab_form(source);
    if (!form) return form.error().message;
    const morvex_engine::MorvexRequest request = lower_request(session, *form);
    session.control = morvex_engine::SharedExecutionControl::new_root();
    *session.control->budget = steps;
    const auto result = morvex_engine::MorvexEngine::execute_request(session, request);
    session.control.reset();
    const auto term = result ? session.results.get(*result)->symbolic() : std::nullopt;
    return term ? render_matlab(session, *term) : "refused";
  }

  morvex_engine::Session session;
};

std::string repeated(std::string_view text, size_t count) {
  std::string all;
  while (count-- > 0) all += text;
  return all;
}

TEST_F(Hostile, DeepAndEndlessTexts) {
  // The start and the end are repeated equally often around one middle: "v(", "2", ")" and 2 give
  // "v(v(2))".
  const auto nested = [](std::string_view start, const char* middle, std::string_view end, size_t count) {
    return repeated(start, count) + middle + repeated(end, count);
  };
  // The first two rows sit on both sides of the parser's limit: 4,999 additions make 5,000 levels,
  // one more is an error. As v(2) is 2, nested subscripts answer 2 at any depth that is still
  // evaluated. The 4,000 minus signs cancel out since their number is even.
  const std::pair<std::string, std::string_view> rows[] = {
      {"x" + repeated(" + 1", 4999), "4999 + x"},
      {"x" + repeated(" + 1", 5000), "matlab(vek): error node"},
      {repeated("-", 4000) + "2i", "2i"},
      {"y = true" + repeated(" && true", 2000), "true"},
      {"v = [1 2]; " + nested("v(", "2", ")", 200), "2"},
      {"v = [1 2]; " + nested("v(", "2", ")", 2000), "refused"},
      // Neither an object nor a body may be written out once for each use.
      {"v = [1 2]; v" + repeated("(end-0)", 200), "2"},
      {"if 0, " + nested("for k = 1:16, ", "s = 1", "; end", 50) + "; end; 2", "2"},
      {"s = 0; " + nested("for k = 1:1, ", "s = s + 1", "; end", 1000) + "; s", "1"},
      {"for k = 1:1e12, end", "refused"},
      {"function r = f(n), r = f(n); end; f(1)", "refused"},
      {"A = 1; while 1, A = [A A]; end", "refused"},
      {"v = [1 2]; v(1000000000) = 1", "refused"},
  };
  run_on_small_stack([&] {
    for (const auto& [source, expected] : rows) {
      EXPECT_EQ(answer(source), expected) << source.substr(0, 60);
      // The same session must still work after each row, refused or not.
      EXPECT_EQ(answer("k = 20; k + 1"), "21") << source.substr(0, 60);
    }
  });
}

// A copy would be a further entry of the store, and would use up the steps.
TEST_F(Hostile, ReadingAndMeasuringDontMakeTheNextStoreCopy) {
  // numel(v) and length(v) cancel out, size(v, 1) is 1, and v(end-1) stays 0 until k is 999. So
  // v(k) is k - 1 up to there, and v(999) is 998.
  EXPECT_EQ(answer("v = zeros(1, 1000); for k = 2:1000, v(k) = v(k-1) + v(end-1) + numel(v) + size(v, 1) - length(v); "
                   "end; v(999)"),
            "998");
  EXPECT_LE(session.matrices().size(), 2u);
}

TEST_F(Hostile, AStoreIntoAListOfRowsPaysForOneRow) {
  // Entry 200 lies in row 20 of column 4, so the stores into row 60 leave it alone. At one step an
  // entry, 400 stores that each copied all 3,600 entries would need 1,440,000 steps, far above the
  // 200,000 of the budget.
  EXPECT_EQ(answer("function A = f(A), for k = 1:200, A(k) = k; A(60, :) = 1:60; end; end; A = f(zeros(60)); A(200)"),
            "200");
}

// Operands and operators mostly take turns, or hardly a text would get past the parser.
TEST_F(Hostile, RandomTokens) {
  // clang-format off
  const std::vector<std::string_view> operands{
      "x", "v", "A", "f", "i", "0", "1", "2", "2.5", "3i", "'t'", "[]", "true", "Inf", "NaN", "(end)", "(:)", "(1)",
      "(x, 2)", "()", "[1 2]", "[x; 1]", "v(end-1)", "diff(x, x)", "sum(A)", "size(v)", "floor(x)", "error(1)"};
  const std::vector<std::string_view> operators{
      "+", "-", "*", "/", "\\", "^", ".*", "./", ".^", ".\\", "'", ".'", "=", "==", "~=", "<", ">=", "&", "|", "&&",
      "||", "~", ":", ",", ";", "\n", " "};
  const std::vector<std::string_view> others{
      "(", ")", "[", "]", "{", "}", "@", "@(x)", ".", "%", "...", " if ", " else ", " elseif ", " end ", " for x = ",
      " while ", " switch ", " case ", " otherwise ", " try ", " catch ", " function ", " return ", " break ", " global "};
  const std::vector<std::string_view> frames{
      "_", "_", "v(_)", "A(_) = 2", "[_]", "y = _", "if _, 1, end", "while _, end", "for x = _, v(2) = x; end",
      "try, _; catch, 1, end", "function y = g(x), y = _; end; g(v)"};
  // clang-format on
  Random random;
  const auto pick = [&](const std::vector<std::string_view>& choices) { return choices[random.below(choices.size())]; };

  int answered = 0;
  for (int round = 0; round < 10'000; ++round) {
    std::string tokens, source(pick(frames));
    for (uint64_t at = 0, count = 1 + random.below(8); at < count; ++at) {
      // One token in twelve comes from the others. The rest begin with an operand and alternate,
      // except that an operator's place takes an operand one time in twelve.
      tokens += pick(random.below(12) == 0 ? others : at % 2 == 0 || random.below(12) == 0 ? operands : operators);
    }
    // Each frame has exactly one underscore, which the tokens replace.
    source.replace(source.find('_'), 1, tokens);
    // Otherwise a variable or function of an earlier round could change what this one means.
    session.clear_definitions();
    const std::string text = answer("v = [1 2 3]; A = [1 2; 3 4]; f = @(t) t + 1; " + source, 2000);
    answered += text != "refused" && !text.starts_with("matlab");
    // A round that is refused in the middle of a call must also leave no frame behind.
    ASSERT_EQ(session.frames.depth(), 0u) << source;
  }
  // Guards the test itself: if nearly all texts were refused, the rounds would say little about
  // evaluation.
  EXPECT_GT(answered, 1000);
}

}  // namespace
}  // namespace zun_dialect_matlab
