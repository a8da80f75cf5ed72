// What a session keeps of the requests inside terms, and how the domains see them.
#include <gtest/gtest.h>

#include "base/src/random.hpp"
#include "dialects/zun-dialect-mathematica/src/lower.hpp"
#include "dialects/zun-dialect-mathematica/src/parse.hpp"
#include "dialects/zun-dialect-mathematica/src/render.hpp"
#include "morvex-engine/src/api/engine.hpp"
#include "morvex-engine/src/domains/calculus/value.hpp"
#include "morvex-engine/src/reasoning/providers.hpp"
#include "morvex-engine/src/reasoning/state.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace zun_dialect_mathematica {
namespace {

using namespace morvex_engine;

// The caller's session is used, so definitions last from one call to the next. Only errors that
// the engine returns become "! " text; a source that doesn't parse has no such answer.
std::string evaluate(Session& session, std::string_view source) {
  const MorvexRequest request = lower_request(session, parse_mathematica(source).value());
  const auto result = MorvexEngine::execute_request(session, request);
  if (!result) return "! " + result.error().to_string();
  return render(wexpr_from_session(session, session.results.require_symbolic_term(*result).value()));
}

TEST(Embedded, OneEntryForEachText) {
  Session session;
  for (const char* y : {"1", "5", "z", "1"}) {
    evaluate(session, std::string("y = ") + y);
    for (int round = 0; round < 100; ++round) evaluate(session, "1 + If[y > 2, 1, 2]");
  }
  // The text was evaluated 400 times under changing values of y, so the entry has to depend on the
  // text and not on the value. The last y is 1, and 1 > 2 is false, so the answer below is 1 + 2.
  EXPECT_EQ(session.embedded.entries.size(), 1);
  EXPECT_EQ(evaluate(session, "1 + If[y > 2, 1, 2]"), "3");
}

// Shadowing parameters give the same text another meaning.
TEST(Embedded, TheSameTextInsideAndOutsideOfAFunction) {
  Session session;
  // Outside, h[2] is 2 + 1 = 3. Inside, h is the parameter and stands for #^2 &, so the same If
  // gives 4. An entry found by its text alone would give the first meaning to both.
  EXPECT_EQ(evaluate(session, "h[x_] := x + 1; {If[2 > 1, h[2]], Function[h, {If[2 > 1, h[2]]}][#^2 &]}"), "{3, {4}}");
  // Only the body of a function can return.
  EXPECT_EQ(evaluate(session, "{Map[Function[x, If[x > 3, Return[0]]; x], {1, 5}], 1 + (If[2 > 3, Return[0]]; 2)}"),
            "{{1, 0}, 1 + CompoundExpression[If[False, Return[0]], 2]}");
}

TEST(Embedded, ClearOfATextHeedsEarlierInputs) {
  for (const char* definition : {"u = 2", "u[x_] := 2"}) {
    Session session;
    evaluate(session, definition);
    // While u has a definition from an earlier input, of a value or of a function, the answer
    // still holds the Clear statement. Once Clear[u] has removed it, the same text gives Null.
    EXPECT_TRUE(evaluate(session, "Clear[\"u\"]").contains("statement=Clear")) << definition;
    evaluate(session, "Clear[u]");
    EXPECT_EQ(evaluate(session, "Clear[\"u\"]"), "Null") << definition;
  }
}

// Nested calls are lowered once each, whatever declines them.
TEST(Embedded, NestedCallsAreLoweredOnce) {
  std::string source = "x";
  for (int level = 0; level < 60; ++level) source = "Div[{If[x > 0, " + source + "]}, 1]";
  Session session;
  lower_request(session, parse_mathematica(source).value());
  // Lowering the inner call just twice at each level would double the work 60 times over, to about
  // 2^60. The bound leaves some 80 terms for a level.
  EXPECT_LT(session.terms.size(), 5000);
}

// Tables and sums put the value into their body, a loop only assigns it. The body can't tell the difference.
TEST(Embedded, TablesAndSumsAgreeWithALoop) {
  Random random;
  // The parentheses let a negative number follow any operator.
  const auto number = [&](int lowest, int highest) {
    return "(" + std::to_string(random.between(lowest, highest)) + ")";
  };
  for (int round = 0; round < 60 && !HasFailure(); ++round) {
    Session session;
    // Four ways to reach i without naming it in the body: a stored value, a delayed one, a
    // function without parameters and one with. They have to come before i = 100, or p would store
    // a number in place of i^2.
    evaluate(session, "p = i^2 + " + number(-3, 3) + "; q := 2*i; g[] := i - 7; h[k_] := k*i");
    if (random.one_in(2)) evaluate(session, "i = 100");
    constexpr const char* readings[] = {
        "i", "p", "q", "g[]", "h[i]", "If[i > 1, p, i]", "Sum[p*j, {j, 2}]", "Total[Table[h[j], {j, i}]]"};
    const auto reading = [&] { return std::string(readings[random.below(std::size(readings))]); };
    const std::string body = number(-3, 3) + "*" + reading() + (random.one_in(2) ? " + " + reading() : "");

    std::string iterator = "{i";
    // Puts either the name or the number into the iterator, so bounds are also read from
    // variables.
    const auto add_bound = [&](const std::string& name, const std::string& value) {
      evaluate(session, name + " = " + value);
      iterator += ", " + (random.one_in(3) ? name : value);
    };
    // One bound is the last value, two are first and last, three add a step. {i, 2, -1, -2} runs
    // through 2 and 0. Many ranges are empty, where the loops leave {} and 0.
    const uint64_t bounds = 1 + random.below(3);
    if (bounds > 1) add_bound("first", number(-2, 3));
    add_bound("last", random.one_in(8) ? "20" : number(-2, 5));
    if (bounds > 2) add_bound("step", random.one_in(3) ? number(-2, -1) : number(1, 3));
    iterator += "}";

    // Already holds the closing bracket, so each use adds only the head and "[".
    const std::string over = body + ", " + iterator + "]";
    const std::string list = evaluate(session, "l = {}; Do[l = Append[l, " + body + "], " + iterator + "]; l");
    const std::string sum = evaluate(session, "s = 0; Do[s = s + " + over + "; s");
    // Two answers left unevaluated could agree with each other, so the loops must first have come
    // out as plain integers.
    ASSERT_EQ((list + sum).find_first_not_of("{}0123456789-, "), std::string::npos) << over << list << sum;
    EXPECT_EQ(evaluate(session, "Table[" + over), list) << over;
    // The same table again as a part of a list, where it is embedded in a term and isn't the whole
    // request.
    EXPECT_EQ(evaluate(session, "{Table[" + over + "}"), "{" + list + "}") << over;
    EXPECT_EQ(evaluate(session, "Sum[" + over), sum) << over;
  }
}

// Calculus that answers with the term it is asked about.
TEST(Embedded, QuestionsAreAskedWithTheArgumentsOfTheirFunctions) {
  Providers providers = standard_providers();
  // Stands in for real calculus by returning the subject unchanged, so the answers show what was
  // asked: 2*D[x^2, x] becomes 2*x^2.
  providers[Domain::Calculus] = [](Session&, const DomainRequest& request) -> DomainResult {
    using Answer = calculus::CalculusResult<calculus::CalculusValue>;
    const auto& question = std::get<std::shared_ptr<const calculus::CalculusRequest>>(request.value);
    return {std::make_shared<const Answer>(Answer{{question->subject()->first}})};
  };
  // In f[3] the variable has become 3, so the call is left as it is. With x = 3 the inner D is
  // still asked about x^3, and the value goes in only afterwards, which gives 27.
  const std::pair<std::string_view, std::string_view> rows[] = {
      {"2*D[x^2, x]", "2*x^2"},
      {"Table[D[x^k, x], {k, 3}]", "{x^1, x^2, x^3}"},
      {"f[x_] := {D[x^2 + k, x]}; k = 7; f[t]", "{t^2 + 7}"},
      {"f[x_] := {D[x^2, x]}; f[3]", "{D[3^2, 3]}"},
      {"x = 3; {D[D[x^3, x], x], x}", "{27, 3}"},
      {"y = x^2; {D[y, x], D[If[2 > 1, y, 0], x]}", "{x^2, x^2}"},
  };
  for (const auto& [source, answer] : rows) {
    Session session;
    // The session gets a pointer, so providers has to outlive it.
    session.domains().providers = &providers;
    EXPECT_EQ(evaluate(session, source), answer) << source;
  }
}

}  // namespace
}  // namespace zun_dialect_mathematica
