/*
 * Tests the way back from a session's terms to forms. The terms are pushed by hand, without
 * parsing or evaluation, so odd shapes and ids that name nothing can be tried too. One test
 * compares the written-out forms, the other checks that shared terms stay shared.
 */
#include <gtest/gtest.h>

#include "dialects/zun-dialect-mathematica/src/lower.hpp"
#include "dialects/zun-dialect-mathematica/src/render.hpp"
#include "dialects/zun-dialect-mathematica/tests/full_form.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"

namespace zun_dialect_mathematica {
namespace {

using namespace morvex_engine;

TEST(FromTerm, Forms) {
  Session session;
  const TermId x = push_symbol_name(session, "x"), one = push_int(session, 1);
  // An operator without operands becomes its bare name, so f and f[] need different terms: x[]
  // comes from "Application" with x as its one operand. The last three rows use ids that the
  // session never gave out, and these still have to yield a form.
  const std::pair<TermId, std::string_view> rows[] = {
      {push_semantic(session, SemanticOperator::Add, {x, one}), "Plus[x, 1]"},
      {push_semantic(session, SemanticOperator::Identical, {x, x}), "Identical[x, x]"},
      {push_extension(session, "Foo", {push_string(session, "a"), push_bool(session, true)}), "Foo['a', True]"},
      {push_extension(session, "f", {}), "f"},
      {push_semantic(session, ElementaryFunction::Sin, {}), "Sin"},
      {push_semantic(session, SemanticOperator::ApplyHead, {push_extension(session, "g", {x}), x, one}), "g[x][x, 1]"},
      {push_extension(session, "Application", {x}), "x[]"},
      {push_semantic(session, SemanticOperator::ApplyHead, {}), "Application"},
      {push_list(session, {push_null(session), push_constant(session, Constant::Pi),
                           push_constant(session, Constant::E), push_constant(session, Constant::Infinity)}),
       "{Null, Pi, E, Infinity}"},
      {push_list(session, {}), "{}"},
      {session.terms.push_collection({.kind = 5}, {x}), "{x}"},
      {TermId(4000000), "TermId(4000000)"},
      {session.terms.push(SymbolId(4000000)), ""},
      {session.terms.push_application(ExtensionOperatorId(4000000), {x}), "?[x]"},
  };
  // full_form shows the heads and puts strings in quotes, so a symbol can't pass for a string.
  for (const auto& [term, form] : rows) EXPECT_EQ(full_form(wexpr_from_session(session, term)), form);
}

// 40 levels of f[x, x] are 10^12 parts, but only 41 terms.
TEST(FromTerm, SharesWhatTheTermShares) {
  Session session;
  TermId term = push_symbol_name(session, "x");
  // Both operands are the same term, so the written-out size at least doubles with each level
  // while the session gains one term.
  for (int i = 0; i < 40; ++i) term = push_extension(session, "f", {term, term});
  const WolframForm form = wexpr_from_session(session, term);
  // Without one node for both operands, the conversion above would have to build all those parts.
  EXPECT_TRUE(form.items()[0].same_node(form.items()[1]));
  // The count stops at the largest 32-bit value and doesn't wrap round, so a limit on parts still
  // catches such a form.
  EXPECT_EQ(form.parts(), UINT32_MAX);
  EXPECT_THROW(render(form), std::bad_alloc);
}

}  // namespace
}  // namespace zun_dialect_mathematica
