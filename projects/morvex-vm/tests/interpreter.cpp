/*
 * Runs short handwritten programs against a host that records its calls, then checks how each run
 * ended, what the host was given and what state was left. `program` supplies a fixed set of
 * constants and a fitting fingerprint, and `TestRun::ending` reduces every way of ending to a
 * string that can be compared. A `TestRun` keeps its budget, registers, record and counters from
 * one run to the next, and several tests build on that. The fingerprint tests at the end construct
 * modules without running them.
 */
#include "morvex-vm/src/interpreter.hpp"

#include <gtest/gtest.h>

#include <functional>

#include "morvex-vm/src/lease.hpp"

namespace morvex_vm {
namespace {

using morvex_types::Diagnostic;
using morvex_types::DiagnosticCode;
using morvex_types::SymbolId;
using morvex_types::TermId;
using I = Instruction;

// Adds up the numbers of the terms it is given, and notes each call.
struct CountingHost : VmHost {
  // One line for each call, in order, and never cleared between runs.
  std::string calls;
  // Tests replace this to make the host return a scope, a residual, a fault or a failure, or to
  // change the run's cells in the middle of an instruction.
  std::function<HostResult()> answer = [] { return HostOutcome::value(SlotValue::unit()); };

  // The line is complete before `answer` is asked, so a call that the host refuses is on record
  // too.
  HostResult note(std::string call, SlotArguments slots) {
    for (SlotValue slot : slots) call += " " + to_string(slot);
    calls += call + "\n";
    return answer();
  }
  HostResult apply_semantic(uint32_t code, SlotArguments slots) override {
    return note("semantic " + std::to_string(code), slots);
  }
  HostResult call_provider(uint32_t call, SlotArguments slots) override {
    return note("provider " + std::to_string(call), slots);
  }
  HostResult read_binding(SlotValue key) override { return note("read", {{key}}); }
  HostResult write_binding(SlotValue key, SlotValue value, uint8_t mode, uint8_t delayed) override {
    // Mode and delay stand side by side: mode 2 with delay 1 reads "write 21".
    return note("write " + std::to_string(mode) + std::to_string(delayed), {{key, value}});
  }
  HostResult enter_scope(std::optional<SlotValue> parent) override {
    return parent ? note("enter", {{*parent}}) : note("enter", {});
  }
  HostResult exit_scope(SlotValue scope) override { return note("exit", {{scope}}); }
  HostResult construct_collection(uint32_t kind, uint32_t parameter, SlotArguments items) override {
    return note("collection " + std::to_string(kind) + " " + std::to_string(parameter), items);
  }
  HostResult apply_index(uint32_t row, SlotValue target) override {
    return note("index " + std::to_string(row), {{target}});
  }
  HostResult apply_store_index(uint32_t row, SlotValue target, SlotValue value) override {
    return note("store " + std::to_string(row), {{target, value}});
  }
  HostResult apply_extension(uint32_t extension, SlotArguments slots) override {
    return note("extension " + std::to_string(extension), slots);
  }
  HostResult register_rule_dispatch(SlotValue head, uint32_t dispatch, SlotValue pattern, SlotValue to) override {
    return note("dispatch " + std::to_string(dispatch), {{head, pattern, to}});
  }
  HostResult register_compiled_rule(uint32_t first, uint32_t second) override {
    return note("rule " + std::to_string(first) + " " + std::to_string(second), {});
  }
};

// The budget and the cancel flag live here and the machine gets their addresses, so a test can
// change them between runs and the host can change them during one.
struct TestRun {
  StepBudget budget;
  bool cancel = false;
  uint8_t collection_policy = 0;
  Interpreter interpreter;
  CountingHost host;
  VmContext context;

  morvex_types::Result<VmOutcome> operator()(const VmModule& module) {
    // The collection policy is copied as it stands at this call, while budget and cancel stay
    // shared through pointers.
    return VmExecutor::execute_with_context(interpreter, module, {&budget, &cancel, collection_policy}, host, context);
  }
  // The reason of a fault, else the number of the ending.
  std::string ending(const VmModule& module) {
    const auto outcome = (*this)(module);
    // The prefix separates a failed result from a fault whose diagnostic has the same reason.
    if (!outcome) return "failure " + outcome.error().to_string();
    if (outcome->kind() != VmOutcome::Kind::Faulted) return std::to_string(static_cast<int>(outcome->kind()));
    return outcome->diagnostic().details().at("reason").to_string();
  }
};

// The numbers of `VmOutcome::Kind` as text; reordering that enumeration changes them.
const std::string completed = "0", rejected = "1", cancelled = "3", exceeded = "4";

// Constants 0 and 1 are true and false, 2 is Term 7, 3 is Symbol 8 and 4 is the unit, so index 5
// is the first one missing. Programs declare four registers unless told otherwise.
VmModule program(std::vector<Instruction> code, ArgumentArray arguments = {}, uint32_t slots = 4) {
  return VmModule::from_parts(std::move(code), std::move(arguments),
                              {SlotValue::boolean(true), SlotValue::boolean(false), SlotValue::term(TermId(7)),
                               SlotValue::symbol(SymbolId(8)), SlotValue::unit()},
                              slots);
}

TEST(Interpreter, refuses_what_a_program_gets_wrong) {
  // Shared by all the cases: an instruction with an argument list finds its slots by their place
  // in this array, so every program is given the whole of it.
  ArgumentArray list;
  // Seventeen arguments are more than a host operation may take. The collection case passes just
  // the first one, register 0, which is still empty.
  const uint32_t many[17] = {};
  const struct {
    std::vector<Instruction> code;
    std::string ending;
  } cases[] = {
      {{}, "empty_module"},
      {{I::load_const(0, 0)}, "unterminated_module"},
      {{I::load_const(0, 5)}, "missing_constant"},
      {{I::move(0, 1)}, "move_src_undefined"},
      {{I::move(0, 99)}, "move_src_undefined"},
      {{I::guard(0)}, "guard_undefined"},
      {{I::load_const(0, 2), I::guard(0)}, "guard_not_boolean"},
      {{I::load_const(0, 1), I::guard(0)}, rejected},
      {{I::reject()}, rejected},
      {{I::jump(1)}, "jump_oob"},
      {{I::branch(0, 0, 0)}, "branch_undefined"},
      {{I::load_const(0, 3), I::branch(0, 0, 0)}, "branch_not_boolean"},
      {{I::load_const(0, 0), I::branch(0, 9, 2), I::halt()}, "branch_oob"},
      {{I::load_const(0, 0), I::branch(0, 2, 9), I::halt()}, completed},  // the other way out is never looked at
      {{I::apply_semantic(0, 1, many, list)}, "host_argc_overflow"},
      {{I::construct_collection(0, 2, 0, {many, 1}, list)}, "host_arg_undefined"},
      {{I::read_binding(0, 1)}, "read_binding_key_undefined"},
      {{I::load_const(0, 3), I::write_binding(1, 0, 2, 2, 0)}, "write_binding_value_undefined"},
      {{I::write_binding(1, 0, 2, 2, 0)}, "write_binding_key_undefined"},
      {{I::enter_scope(0, 1)}, "enter_scope_parent_undefined"},
      {{I::exit_scope(0)}, "exit_scope_undefined"},
      {{I::apply_index(0, 1, 0)}, "index_target_undefined"},
      {{I::apply_store_index(0, 1, 2, 0)}, "store_index_target_undefined"},
      {{I::load_const(1, 2), I::apply_store_index(0, 1, 2, 0)}, "store_index_value_undefined"},
      {{I::register_rule_dispatch(0, 1, 0, 2, 3, list)}, "register_rule_head_undefined"},
      {{I::load_const(1, 3), I::register_rule_dispatch(0, 1, 0, 2, 3, list)}, "register_rule_pattern_undefined"},
      {{I::load_const(1, 3), I::load_const(2, 3), I::register_rule_dispatch(0, 1, 0, 2, 3, list)},
       "register_rule_replacement_undefined"},
      {{I::return_(3)}, completed},  // an empty register may be returned; whoever reads it refuses
  };
  for (const auto& [code, ending] : cases) {
    TestRun run;
    EXPECT_EQ(run.ending(program(code, list)), ending);
    // No case may reach the host: operands are checked before the call, so a refused instruction
    // has no outside effect.
    EXPECT_EQ(run.host.calls, "") << ending;
  }

  // The stored fingerprint was taken with four registers. Raising the count afterwards changes the
  // first number hashed, so the program no longer fits it.
  VmModule changed = program({I::halt()});
  changed.slot_count = 5;
  EXPECT_EQ(TestRun().ending(changed), "fingerprint_mismatch");
}

TEST(Interpreter, stops_for_budget_and_cancel) {
  const VmModule four = program({I::load_const(0, 0), I::move(1, 0), I::move(2, 1), I::return_(2)});
  TestRun run;
  // Three steps cover the load and both moves. The return is begun and refused, which makes
  // `steps` 4, while register 2 already holds the value moved there.
  run.budget = 3;
  EXPECT_EQ(run.ending(four), exceeded);
  EXPECT_EQ(run.interpreter.steps, 4u);
  EXPECT_EQ(run.interpreter.slots[2], SlotValue::boolean(true));
  // The run before used up the cell, so it has to be filled again; four steps are exactly enough.
  run.budget = 4;
  EXPECT_EQ(run.ending(four), completed);
  EXPECT_EQ(run.interpreter.return_slot, 2u);
  run.cancel = true;  // wins over the spent budget
  EXPECT_EQ(run.ending(four), cancelled);
  // The cancel flag is still set here, so an empty program is refused before the flag is looked
  // at.
  EXPECT_EQ(run.ending(program({})), "empty_module");

  // What the host spends or cancels counts at the next step.
  TestRun inner;
  // A hundred steps would be plenty for two instructions, but the host empties the cell during the
  // first, and `halt` is refused.
  inner.budget = 100;
  inner.host.answer = [&] { return inner.budget = 0, HostOutcome::value(SlotValue::unit()); };
  EXPECT_EQ(inner.ending(program({I::register_compiled_rule(0, 1, 2), I::halt()})), exceeded);
}

TEST(Interpreter, passes_operands_to_the_host) {
  ArgumentArray list;
  TestRun run;
  // Every call answers with Scope 6, so `enter_scope` leaves a real scope in register 2 for the
  // later instructions that need one.
  run.host.answer = [] { return HostOutcome::value(SlotValue::scope(6)); };
  // Registers 0, 1 and 2 hold Term 7, Symbol 8 and Scope 6, and register 3 takes the other
  // results. The semantic call lists its registers as 1, 0, so the record shows that arguments
  // keep the order of the list and aren't sorted by register.
  const std::vector<Instruction> code = {
      I::load_const(0, 2),
      I::load_const(1, 3),
      I::enter_scope(2, {}),
      I::apply_semantic(3, 18, {{1, 0}}, list),
      I::call_provider(3, 5, {}, list),
      I::apply_extension(3, 4, {{0}}, list),
      I::construct_collection(3, 8, 9, {{0, 1}}, list),
      I::read_binding(3, 1),
      I::write_binding(3, 1, 0, 2, 1),
      I::enter_scope(3, 2),
      I::apply_index(3, 0, 7),
      I::apply_store_index(3, 1, 0, 7),
      I::register_rule_dispatch(3, 1, 9, 0, 2, list),
      I::register_compiled_rule(3, 1, 2),
      I::exit_scope(2),
      I::return_(3),
  };
  EXPECT_EQ(run.ending(program(code, list)), completed);
  EXPECT_EQ(run.host.calls,
            "enter\nsemantic 18 Symbol(SymbolId(8)) Term(TermId(7))\nprovider 5\nextension 4 Term(TermId(7))\n"
            "collection 8 9 Term(TermId(7)) Symbol(SymbolId(8))\nread Symbol(SymbolId(8))\n"
            "write 21 Symbol(SymbolId(8)) Term(TermId(7))\nenter Scope(6)\nindex 7 Term(TermId(7))\n"
            "store 7 Symbol(SymbolId(8)) Term(TermId(7))\ndispatch 9 Symbol(SymbolId(8)) Term(TermId(7)) Scope(6)\n"
            "rule 1 2\nexit Scope(6)\n");
}

TEST(Interpreter, keeps_the_three_answers_of_the_host_apart) {
  // Register 100 lies far beyond the four declared ones. Writing it grows the register file to 101
  // cells, and those skipped over stay empty.
  const VmModule far = program({I::register_compiled_rule(100, 0, 0), I::return_(100)});
  TestRun run;
  // A residual is stored like a value and the run goes on; only the flag tells them apart
  // afterwards.
  run.host.answer = [] { return HostOutcome::residual(SlotValue::term(TermId(3))); };
  EXPECT_EQ(run.ending(far), completed);
  EXPECT_TRUE(run.interpreter.residual);
  ASSERT_EQ(run.interpreter.slots.size(), 101u);
  EXPECT_FALSE(run.interpreter.slots[99].defined());

  // The flag was left true by the run before, so this also shows that a new run clears it.
  EXPECT_EQ(run.ending(program({I::load_const(0, 4), I::exit_scope(0), I::halt()})), completed);
  EXPECT_FALSE(run.interpreter.residual);  // leaving a scope gives no result

  const auto refusal = [] { return Diagnostic(DiagnosticCode::DomainError).detail("reason", "word"); };
  // A fault becomes an ordinary outcome that carries the host's own reason. The same diagnostic
  // returned as an error, further down, makes the whole call fail instead.
  run.host.answer = [&] { return HostOutcome::fault(refusal()); };
  EXPECT_EQ(run.ending(far), "word");
  run.host.answer = [&]() -> HostResult { return refusal(); };
  EXPECT_EQ(run.ending(far), "failure MORVEX_DOMAIN_ERROR details={reason=word}");
}

TEST(Interpreter, collects_only_where_a_lease_and_the_policy_allow_it) {
  const morvex_gc::HeapHandle heap = morvex_gc::GcHeap::new_shared();
  ExecutionLease lease(heap);
  TestRun run;
  // Requests a collection before each run and returns the running total, so an unchanged number
  // means that the latest run collected nothing.
  const auto collections = [&] {
    heap->controller().collection_requested = true;
    EXPECT_EQ(run.ending(program({I::safepoint(), I::halt()})), completed);
    return run.context.collections;
  };
  // Without a lease nothing is collected, even though a collection was requested.
  EXPECT_EQ(collections(), 0u);
  run.context.lease = &lease;
  run.collection_policy = 1;
  // The lease is there now, but a policy other than 0 forbids collecting.
  EXPECT_EQ(collections(), 0u);
  run.collection_policy = 0;
  EXPECT_EQ(collections(), 1u);
  // In this mode the heap doesn't count as due despite the request, so the total stays at 1.
  heap->controller().mode = morvex_gc::GcController::session_heap;
  EXPECT_EQ(collections(), 1u);
  // All four runs count their safepoint, including those that had no lease or were forbidden to
  // collect.
  EXPECT_EQ(run.context.safepoints, 4u);

  heap->controller().mode = morvex_gc::GcController::normal;
  // The request from the session-heap run was never met, so a collection is due once the mode is
  // normal again. This borrow lasts to the end of the test and keeps the safepoint from getting
  // the heap exclusively.
  const auto borrow = morvex_gc::HeapBorrow::exclusive(*heap);
  EXPECT_EQ(run.ending(program({I::safepoint(), I::halt()})), "safepoint_collect_failed");
}

// The expected numbers are fixed, so a change to an opcode's byte, a constant's tag or the order
// of writing shows up here.
TEST(ModuleFingerprint, is_the_same_everywhere) {
  // An empty program still hashes its register count, four zero bytes.
  EXPECT_EQ(VmModule::from_parts({}, {}, {}, 0).fingerprint, 0x4d25767f9dce13f5u);
  EXPECT_EQ(VmModule::from_parts({I::load_const(0, 0), I::return_(0)}, {}, {SlotValue::boolean(true)}, 1).fingerprint,
            0x60d22b336f64e80au);
  EXPECT_EQ(
      VmModule::from_parts({I::load_const(0, 0), I::branch(0, 2, 4), I::load_const(1, 1), I::return_(1), I::reject()},
                           {}, {SlotValue::boolean(true), SlotValue::term(TermId(5))}, 2)
          .fingerprint,
      0x90a6843fbaf8b003u);
}

// Every operand counts, except the parameter of a collection and what lies beyond an argument list.
TEST(ModuleFingerprint, sees_every_operand) {
  const auto of = [](auto make) {
    ArgumentArray list;
    const Instruction made = make(list);
    // Added after the instruction has taken its slots, so it lies past the end of its list and
    // must not affect the hash.
    list.push_back(77);
    return VmModule::from_parts({made}, list, {}, 0).fingerprint;
  };
  const auto dispatch = [&](uint32_t head, uint32_t number, uint32_t pattern) {
    return of([&](ArgumentArray& list) { return I::register_rule_dispatch(0, head, number, pattern, 3, list); });
  };
  // Swapping neighbouring operands must show: the numbers after the destination are 1, 2, 4, 3 in
  // one program and 2, 1, 4, 3 in the other.
  EXPECT_NE(dispatch(1, 2, 4), dispatch(2, 1, 4));
  EXPECT_NE(dispatch(1, 2, 4), dispatch(1, 4, 2));
  const auto scope = [&](std::optional<uint32_t> parent) {
    return of([&](ArgumentArray&) { return I::enter_scope(0, parent); });
  };
  // Having no parent must not look like having register 0 as the parent.
  EXPECT_NE(scope({}), scope(0));
  const auto collection = [&](uint8_t kind, uint32_t parameter, std::vector<uint32_t> items) {
    return of([&](ArgumentArray& list) { return I::construct_collection(0, kind, parameter, items, list); });
  };
  // Parameters 1 and 4 give the same fingerprint, while another kind or another order of the items
  // gives a different one.
  EXPECT_EQ(collection(8, 1, {2, 3}), collection(8, 4, {2, 3}));
  EXPECT_NE(collection(8, 1, {2, 3}), collection(7, 1, {2, 3}));
  EXPECT_NE(collection(8, 1, {2, 3}), collection(8, 1, {3, 2}));
}

}  // namespace
}  // namespace morvex_vm
