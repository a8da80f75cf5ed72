// What a session keeps of the requests inside terms, and how the domains see them.
#include <gtest/gtest.h>

#include "dialects/zun-dialect-mathematica/src/lower.hpp"
#include "dialects/zun-dialect-mathematica/src/parse.hpp"
#include "dialects/zun-dialect-mathematica/src/render.hpp"
#include "morvex-engine/src/api/engine.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace zun_dialect_mathematica {
namespace {

using namespace morvex_engine;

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
  EXPECT_EQ(session.embedded.entries.size(), 1);
  EXPECT_EQ(evaluate(session, "1 + If[y > 2, 1, 2]"), "3");
}

// Shadowing parameters give the same text another meaning.
TEST(Embedded, TheSameTextInsideAndOutsideOfAFunction) {
  Session session;
  EXPECT_EQ(evaluate(session, "h[x_] := x + 1; {If[2 > 1, h[2]], Function[h, {If[2 > 1, h[2]]}][#^2 &]}"), "{3, {4}}");
  // Only the body of a function can return.
  EXPECT_EQ(evaluate(session, "{Map[Function[x, If[x > 3, Return[0]]; x], {1, 5}], 1 + (If[2 > 3, Return[0]]; 2)}"),
            "{{1, 0}, 1 + CompoundExpression[If[False, Return[0]], 2]}");
}

// Nested calls are lowered once each, whatever declines them.
TEST(Embedded, NestedCallsAreLoweredOnce) {
  std::string source = "x";
  for (int level = 0; level < 60; ++level) source = "Div[{If[x > 0, " + source + "]}, 1]";
  Session session;
  lower_request(session, parse_mathematica(source).value());
  EXPECT_LT(session.terms.size(), 5000);
}

}  // namespace
}  // namespace zun_dialect_mathematica
