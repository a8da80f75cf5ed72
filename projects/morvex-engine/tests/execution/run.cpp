/*
 * Checks what surrounds a run: what becomes of exhausted memory, how deep a result may be, and how
 * steps are budgeted for requests and for plans run with local values. The tests swap the
 * session's host factory to make a run fail or to look at its state at the moment the host is
 * made. Requests nest through RunScope, and an inner one shares the control and budget of the
 * outer.
 */
#include "morvex-engine/src/runtime/run.hpp"

#include <gtest/gtest.h>

#include "../support/term_text.hpp"
#include "../support/test_host.hpp"
#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/execution/parameterized.hpp"
#include "morvex-engine/src/execution/vm.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-numeric/src/policy/context.hpp"

namespace morvex_engine {
namespace {

// The answer when a run gives out without a diagnostic of its own.
constexpr const char* spent =
    "MORVEX_UNSUPPORTED_OPERATION details={backend=morvex-vm, cause=budget_exceeded, component=execute_ir_request, "
    "reason=vm_backend_failed_no_fallback}";

// Gives each test a new session with a working host; a test may replace the factory on the way.
struct Runs : testing::Test {
  Runs() { session.make_host = make_test_host; }

  std::string run(TermId term) {
    const auto answer = session.evaluate(term);
    return answer ? write_term(session, *answer) : answer.error().to_string();
  }
  std::string run(std::string_view text) { return run(read_term(session, text)); }

  Session session;
};

TEST_F(Runs, memory_that_runs_out_ends_the_outermost_request_only) {
  // Throwing from the factory brings the exception up in the middle of a request without really
  // using up memory.
  const HostFactory heap_is_full = [](Session&, const CompiledRequest&) -> std::unique_ptr<morvex_vm::VmHost> {
    throw morvex_numeric::HeapExhausted(Diagnostic(DiagnosticCode::NumericResourceLimit).detail("kind", "arena_bytes"));
  };
  const HostFactory no_memory = [](Session&, const CompiledRequest&) -> std::unique_ptr<morvex_vm::VmHost> {
    throw std::bad_alloc();
  };
  session.make_host = heap_is_full;
  // The diagnostic inside the exception keeps its code and its "kind", and the details of the run
  // are added to it.
  EXPECT_EQ(run("Add[1, 2]"),
            "MORVEX_NUMERIC_RESOURCE_LIMIT details={backend=morvex-vm, cause=budget_exceeded, "
            "component=execute_ir_request, kind=arena_bytes, "
            "reason=vm_backend_failed_no_fallback}");
  {
    // With this scope open the request below is no longer the outermost, so the exception has to
    // reach the caller instead of becoming an answer. The braces close the scope again before the
    // next case.
    const RunScope outer(session, RunScope::Budget::Root);
    EXPECT_THROW(run("Add[1, 2]"), morvex_numeric::HeapExhausted);
  }
  session.make_host = no_memory;
  EXPECT_EQ(run("Add[1, 2]"), spent);
  session.make_host = make_test_host;
  // The same session still computes after both failures.
  EXPECT_EQ(run("Add[1, 2]"), "3");
}

TEST_F(Runs, no_result_is_deeper_than_its_readers_can_follow) {
  // Counts x as the first level, so nested(3) is f[f[x]].
  const auto nested = [&](uint32_t levels) {
    TermId term = read_term(session, "x");
    for (uint32_t level = 1; level < levels; ++level) term = push_extension(session, "f", {term});
    return term;
  };
  const auto held = [&](TermId term) { return push_semantic(session, morvex_ir::SemanticOperator::Hold, {term}); };
  // Hold adds a level of its own: 4999 and one make 5000, which is still allowed, and 5001 is too
  // deep.
  EXPECT_TRUE(session.evaluate(held(nested(4999))));
  EXPECT_TRUE(run(held(nested(5000))).contains("cause=too_deep"));
}

TEST_F(Runs, a_parameterized_plan_runs_with_other_values_each_time) {
  const SymbolId x = session.terms.symbols.intern("x"), y = session.terms.symbols.intern("y");
  // Compiled once, before y has a value. The runs below therefore show that y is looked up when
  // the plan runs.
  const auto plan = ParameterizedTermPlan::compile(session, read_term(session, "Add[x, y]")).value();
  const auto with = [&](std::vector<ParameterizedTermPlan::Local> locals) {
    const ResultId result = plan.execute_with_locals(session, locals).value();
    EXPECT_EQ(session.results.get(result)->label, ResultLabel::Parameterized);
    return write_term(session, session.results.require_symbolic_term(result).value());
  };
  const TermId one = read_term(session, "1"), two = read_term(session, "2"), five = read_term(session, "5");
  run("Null");
  session.definitions.write_binding(y, five);
  // x is 1 from the locals and y is 5 from the session, which gives 6.
  EXPECT_EQ(with({{x, one}}), "6");
  EXPECT_EQ(with({{x, two}}), "7");
  // A local y of 1 hides the 5 of the session, so 2 and 1 make 3.
  EXPECT_EQ(with({{x, one}, {y, one}, {x, two}}), "3");  // the later value of x
  // No value of x is left over from the runs before, so x stays a symbol.
  EXPECT_EQ(with({}), "Add[x, 5]");
  EXPECT_EQ(session.frames.depth(), 0u);
  EXPECT_FALSE(ParameterizedTermPlan::compile(session, TermId(1'000'000)));

  // Alone it has no limit; inside a request it spends the request's steps.
  static std::optional<uint64_t> budget;
  // The budget is static so that this lambda can write to it without a capture. It is noted when
  // the host is made, before the program takes its first step.
  session.make_host = [](Session& session, const CompiledRequest& request) {
    budget = *session.control->budget;
    return make_test_host(session, request);
  };
  with({{x, one}});
  EXPECT_FALSE(budget);
  run("Add[1, 2]");
  run("Add[1, 2]");  // compiled by now
  EXPECT_EQ(budget, 100'000'000u);
  const RunScope outer(session, RunScope::Budget::Root);
  *session.control->budget = 3;
  // Three steps aren't enough for the plan. It fails and leaves the budget of the outer scope at
  // 0, which shows that it spent those steps and not some of its own.
  EXPECT_FALSE(plan.execute_with_locals(session, std::array{ParameterizedTermPlan::Local{x, one}}));
  EXPECT_EQ(*session.control->budget, 0u);
}

TEST(Diagnostics, of_an_index) {
  EXPECT_EQ(invalid_index_diagnostic(-1).to_string(), "MORVEX_INVALID_INDEX args={index=-1}");
  EXPECT_EQ(invalid_index_diagnostic(-1, 3).to_string(), "MORVEX_INVALID_INDEX args={index=-1, length=3}");
}

}  // namespace
}  // namespace morvex_engine
