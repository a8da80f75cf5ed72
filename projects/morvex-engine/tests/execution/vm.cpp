/*
 * Runs small hand-written modules on the virtual machine and checks how they end and what they
 * leave behind. A text is read, verified and lowered to a program, which then runs inside a scope
 * of its own. Whether it returns, rejects, runs out of steps or throws, the session must be as
 * before. The last test turns machine values into stored results directly, without running a
 * program.
 */
#include "morvex-engine/src/execution/vm.hpp"

#include <gtest/gtest.h>

#include "../support/test_host.hpp"
#include "ir/module_text.hpp"
#include "morvex-engine/src/execution/vm_codegen/lower.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-ir/src/build/builder.hpp"

namespace morvex_engine {
namespace {

using execution::ir::ModuleText;
using execution::ir::VerifiedModule;
using morvex_vm::SlotValue;

// Stops at value() if the text breaks a rule of the verifier or can't be lowered, so the texts
// here have to be valid modules.
CompiledRequest program(const Session& session, const std::string& text) {
  const auto module = VerifiedModule::verify(ModuleText::read(text)).value();
  return execution::vm_codegen::generate_program(session.terms, module).value();
}

// Gives the value as text, or else the "reason" of the error. The scope closes on return and also
// when an exception passes, so a caller can check the session right after.
std::string ending(Session& session, const CompiledRequest& request) {
  const RunScope scope(session, RunScope::Budget::Root);
  const auto answer = execute_verified_cfg_on_vm(session, request, request.program.constants);
  return answer ? to_string(answer->value) : answer.error().details().at("reason").to_string();
}

// Only meaningful with no RunScope open, since an open one keeps session.control set.
bool is_clean(const Session& session) {
  return !session.control && session.frames.depth() == 0 && session.open_requests == 0 && !session.terms.running_budget;
}

TEST(ExecuteOnVm, leaves_the_session_clean_however_a_run_ends) {
  Session session;
  session.make_host = make_test_host;
  // The guard has false to look at and 1 as its second number, so the run is rejected with a scope
  // still open. In the last row both edges of b0 lead back to b0, so only the budget can end it.
  const struct {
    std::string text, ending;
  } rows[] = {
      {"b0; v0 = true; return v0", "Boolean(true)"},
      {"b0; v0 = enter; v1 = enter; return v1", "Scope(2)"},  // returns out of two open scopes
      {"b0; v0 = enter; v1 = false; guard v1 #0 #1; return v0", "rejected"},
      {"b0; v0 = enter; v1 = symbol #0; v2 = dispatch v1 v1 v1; return v2", "register_rule_dispatch"},
      {"b0; v0 = true; branch v0 b0 / b0; b1; return v0", "budget_exceeded"},
  };
  for (const auto& row : rows) {
    const CompiledRequest request = program(session, row.text);
    if (row.ending == "budget_exceeded") {
      // A budget of 1000 keeps the endless loop short. It has to be set on an outer scope, because
      // ending() opens the inner one itself.
      const RunScope scope(session, RunScope::Budget::Unlimited);
      *session.control->budget = 1000;
      EXPECT_EQ(ending(session, request), row.ending);  // a run inside spends what the outer one has
      EXPECT_EQ(*session.control->budget, 0u);
    } else {
      EXPECT_EQ(ending(session, request), row.ending);
    }
    EXPECT_TRUE(is_clean(session)) << row.text;
  }
  {
    // Cancelled before the start, so even a program that would return at once must not give its
    // value.
    const RunScope scope(session, RunScope::Budget::Unlimited);
    *session.control->cancel = true;
    EXPECT_EQ(ending(session, program(session, "b0; v0 = true; return v0")), "cancelled");
  }

  // Exceptions pass, and nothing stays behind.
  session.make_host = [](Session&, const CompiledRequest&) -> std::unique_ptr<morvex_vm::VmHost> {
    throw std::bad_alloc();
  };
  // ending() has a scope open around the run, so the exception isn't turned into an answer as it
  // would be for an outermost request.
  EXPECT_THROW(ending(session, program(session, "b0; v0 = enter; return v0")), std::bad_alloc);
  EXPECT_TRUE(is_clean(session));
}

TEST(ExecuteOnVm, refuses_terms_of_another_session) {
  Session here, there;
  there.make_host = make_test_host;
  // The program would give Boolean(true) in its own session. Which reason the other session gives
  // is left open; what counts is that it doesn't run the program.
  EXPECT_NE(ending(there, program(here, "b0; v0 = true; return v0")), "Boolean(true)");
}

TEST(Materialize, stores_every_kind_of_answer) {
  Session session;
  morvex_ir::TermBuilder terms(session.terms);
  const TermId one = terms.int_(1);
  const SymbolId x = session.terms.symbols.intern("x");
  // A row without a term is one that can't be stored: an empty slot, or a term id that the session
  // doesn't have. Unit and scope have no term of their own and are stored as null.
  const struct {
    SlotValue slot;
    std::optional<TermId> term;
  } rows[] = {
      {SlotValue::boolean(true), terms.boolean(true)},
      {SlotValue::term(one), one},
      {SlotValue::symbol(x), terms.symbol_id(x)},
      {SlotValue::unit(), terms.null()},
      {SlotValue::scope(3), terms.null()},
      {SlotValue(), std::nullopt},
      {SlotValue::term(TermId(999)), std::nullopt},
  };
  for (const auto& [slot, term] : rows) {
    for (const bool residual : {false, true}) {
      const auto result = materialize_verified_vm_outcome(session, {slot, residual}, ResultLabel::Machine);
      // Asserts instead of expecting, because the lines below read the result and would have
      // nothing to read if the two disagreed.
      ASSERT_EQ(result.has_value(), term.has_value()) << to_string(slot);
      if (!result) continue;
      const ResultRecord& record = *session.results.get(*result);
      EXPECT_EQ(record.symbolic(), term);
      EXPECT_EQ(std::get<TermId>(*session.values.find(*record.value())), term);
      // A residual answer is stored with the same term, but marked as unknown and partial.
      EXPECT_EQ(record.status, residual ? ResultStatus::Unknown : ResultStatus::Exact);
      EXPECT_EQ(record.coverage, residual ? ResultCoverage::Partial : ResultCoverage::Full);
    }
  }
  // A stored result is the answer itself.
  const size_t before = session.results.size();
  // Result 0 was stored by the loop above. It comes back under its own id although the outcome is
  // marked residual, and no second record is made for it.
  EXPECT_EQ(materialize_verified_vm_outcome(session, {SlotValue::result(ResultId(0)), true}, ResultLabel::Machine),
            ResultId(0));
  EXPECT_EQ(session.results.size(), before);
}

}  // namespace
}  // namespace morvex_engine
