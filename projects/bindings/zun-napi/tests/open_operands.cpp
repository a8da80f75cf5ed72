// A request that stays open stands in terms under a head without a name, and every head can get it as an operand.
#include <gtest/gtest.h>

#include <set>

#include "bindings/zun-napi/src/expression.hpp"
#include "dialects/zun-dialect-mathematica/src/lower/lowering.hpp"
#include "dialects/zun-dialect-mathematica/src/surface.hpp"
#include "morvex-engine/src/domains/linear_algebra/request.hpp"

namespace zun_napi {
namespace {

// Collects the head names from four sources: the written list, the request heads, the semantic
// operators and the linear algebra operations. The set keeps each name once, and it holds views,
// so their text has to live elsewhere for as long as the set is used.
std::set<std::string_view> wolfram_heads() {
  // Those that are neither an operator's own name, nor a request, nor a question about matrices.
  std::set<std::string_view> heads{"Apart",
                                   "ArrayReshape",
                                   "Blank",
                                   "Clip",
                                   "Complex",
                                   "CubeRoot",
                                   "Derivative",
                                   "DirectedInfinity",
                                   "HeavisideTheta",
                                   "HoldComplete",
                                   "HoldForm",
                                   "Inequality",
                                   "List",
                                   "Normalize",
                                   "Pattern",
                                   "Rescale",
                                   "SameQ",
                                   "Slot",
                                   "Span",
                                   "Surd",
                                   "SymmetricMatrixQ",
                                   "TensorProduct",
                                   "Together",
                                   "Total",
                                   "Unevaluated",
                                   "UnsameQ"};
  for (const std::string_view head : zun_dialect_mathematica::request_heads()) heads.insert(head);
  // Codes without an operator are skipped, so gaps in the numbering do no harm. An operator
  // numbered 1000 or higher would not be reached.
  for (uint32_t code = 0; code < 1000; ++code) {
    if (const auto semantic = morvex_ir::SemanticOperator::from_discriminant(code)) {
      // Both the internal label and the surface name go in, as either can be typed as a head.
      heads.insert({semantic->debug_label(), zun_dialect_mathematica::semantic_to_surface(*semantic)});
    }
  }
#define X(name, operands, head) heads.insert(head);
  // The list expands to one insert for each operation, and only its third argument, the head, is
  // used.
  LINEAR_ALGEBRA_OPERATIONS(X)
#undef X
  heads.erase("");
  return heads;
}

// Each source gets a new session, and 1 + 1 then runs in that same session, so damage left by the
// source would show in the second answer.
void expect_session_goes_on_after(const std::string& source) {
  SCOPED_TRACE(source);
  const auto session = std::make_shared<session::Session>();
  const auto text_of = [&](const std::string& input) -> std::string {
    const auto outcome = evaluate_source(*session, input, Dialect::Mathematica);
    // A refusal counts as an answer too, so its message is returned in place of a result.
    if (!outcome) return outcome.error().message;
    return Expression::from_outcome(session, Dialect::Mathematica, *outcome, false)->to_string().value();
  };
  EXPECT_NE(text_of(source), "");
  EXPECT_EQ(text_of("1 + 1"), "2");
}

TEST(OpenOperands, EveryHeadAnswersOrRefuses) {
  for (const std::string_view head : wolfram_heads()) {
    // c has no value in a new session, so the condition of the If can't be decided.
    for (const std::string open : {"If[c > 1, 2, x]", "Integrate[Sin[2 y], y]"}) {
      // Seven operand shapes, two open requests and two sources for each call make 28 sessions per
      // head. With Table, the sixth shape gives Table[If[c > 1, 2, x], {x, 0, 2}].
      for (const std::string& operands : {open, "x*" + open, open + ", x", "x, " + open, "{" + open + ", x}",
                                          open + ", {x, 0, 2}", open + ", x, " + open}) {
        const std::string call = std::string(head) + "[" + operands + "]";
        expect_session_goes_on_after(call);
        // Here the call itself becomes an operand, so what the head left open meets a request
        // around it.
        expect_session_goes_on_after("D[" + call + ", x]");
      }
    }
  }
}

}  // namespace
}  // namespace zun_napi
