/*
 * Checks how a session looks up a name, first in its open frames and then in the definitions that
 * outlast them. It also checks that clearing a name drops the request rules of the extension
 * operator spelled the same, and leaves those of other names.
 */
#include "morvex-engine/src/runtime/session.hpp"

#include <gtest/gtest.h>

namespace morvex_engine {
namespace {

TEST(Session, FramesHideDefinitions) {
  Session session;
  const SymbolId x = session.terms.symbols.intern("x");
  EXPECT_EQ(session.find_binding(x), std::nullopt);
  session.definitions.write_residual_binding(x, TermId(1));
  session.frames.open();
  // A frame that doesn't declare x lets the definition show through.
  EXPECT_EQ(session.find_binding(x), LocalBinding::residual(TermId(1)));
  session.frames.declare(x, LocalBinding::of(MatrixRef(2)));
  EXPECT_EQ(session.find_binding(x), LocalBinding::of(MatrixRef(2)));
  // A binding cleared in the frame still hides the definition, so nothing is found until the frame
  // closes.
  session.frames.assign(x, LocalBinding::cleared());
  EXPECT_EQ(session.find_binding(x), std::nullopt);
  session.frames.close_to(0);
  EXPECT_EQ(session.find_binding(x), LocalBinding::residual(TermId(1)));
}

TEST(Session, ClearingANameForgetsTheFunctionOfTheSameName) {
  Session session;
  const SymbolId name = session.terms.symbols.intern("f"), other = session.terms.symbols.intern("g");
  const ExtensionOperatorId head = session.extensions.intern("f");
  const auto rule = std::make_shared<RequestRule>(RequestRule{{}, std::make_shared<MorvexRequest>(EvaluateTerm{}), {}});
  session.definitions.register_extension_request_rule(session.terms, head, rule);
  session.clear_definition(other);
  EXPECT_EQ(session.extensions.size(), 1u);  // looked up, not made
  EXPECT_EQ(session.definitions.extension_request_dispatch_rules(head)->size(), 1u);
  session.clear_definition(name);
  EXPECT_TRUE(session.definitions.extension_request_dispatch_rules(head)->empty());
}

}  // namespace
}  // namespace morvex_engine
