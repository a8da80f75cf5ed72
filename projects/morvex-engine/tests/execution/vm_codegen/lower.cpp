/*
 * Checks how a verified module becomes a program for the virtual machine, and which modules are
 * turned down. Texts are read into modules; refused ones go to the subset check and must name a
 * reason, while accepted ones are lowered and compared by constants, slots, jump targets and
 * fingerprint. One lowered loop also runs on the interpreter, first with too few steps and then
 * without a limit.
 */
#include "morvex-engine/src/execution/vm_codegen/lower.hpp"

#include <gtest/gtest.h>

#include "../ir/module_text.hpp"
#include "morvex-vm/src/interpreter.hpp"

namespace morvex_engine::execution::vm_codegen {
namespace {

using ir::ModuleText;
using morvex_vm::Opcode;
using morvex_vm::SlotValue;

// Unwraps each result unchecked, so it suits only texts that are expected to verify and lower.
CompiledRequest lower(const std::string& text) {
  return try_lower_verified_cfg_module(ir::VerifiedModule::verify(ModuleText::read(text)).value()).value();
}

TEST(LowerModule, refuses_what_the_machine_cannot_run) {
  // Long enough to overflow the argument count of both the apply row and the collection row.
  const std::string many = " v0 v0 v0 v0 v0 v0 v0 v0 v0 v0 v0 v0 v0 v0 v0 v0 v0";
  const struct {
    std::string text, reason;
  } rows[] = {
      {"b0; return v0", "use_before_def"},  // the verifier speaks first
      {"b0; v0 = true; return v0; region; b0; reject", "lower_requires_single_region"},
      {"b0; reject; b1; v0 = true; return v0; entry b1", "lower_requires_blocks"},
      {"b0; reject", "lower_requires_return"},
      {"b0; v0 = true; return v0 v0", "lower_requires_single_return"},
      {"b0; v0 = true; switch v0 b0 / b0; b1; v1 = payload; reject", "lower_unsupported_terminator"},
      {"b0; v0 = true; suspend v0 / b0", "lower_unsupported_terminator"},
      {"b0; v0 = payload; return v0", "lower_unsupported_operation"},
      {"b0; v0 = true; v1 = unary v0; return v0", "lower_unsupported_operation"},
      {"b0; v0 = true; move v0; return v0", "lower_rejects_unit_only_op"},
      {"b0; v0 = enter; v1 = leave v0; return v0", "lower_rejects_exit_scope_result"},
      {"exit x4; b0; v0 = true; guard v0 #4 #0; return v0", "lower_unsupported_guard_failure"},
      {"b0; v0 = true; v1 = guard v0 #0 #1; return v0", "lower_rejects_guard_result"},
      {"b0; v0 = root #0; return v0", "lower_missing_root"},
      {"b0; v0 = constant #0; return v0", "lower_missing_constant"},
      {"b0; v0 = true; v1 = apply #16" + many + "; return v0", "lower_argc_overflow"},
      {"b0; v0 = true; v1 = collection #2" + many + "; return v0", "lower_collection_argc_overflow"},
  };
  for (const auto& row : rows) {
    const auto outcome = validate_vm_codegen_subset(ModuleText::read(row.text));
    ASSERT_FALSE(outcome) << row.text;
    EXPECT_EQ(outcome.error().details().at("reason").to_string(), row.reason) << row.text;
  }
  // The table reaches a missing root; here the root exists but has a form that is refused. The
  // fingerprint is taken again once the roots have changed, so that it belongs to the altered
  // module.
  ir::ExecutionModule foreign = ModuleText::read("b0; v0 = root #0; return v0");
  foreign.captured_roots = {{.form = 1}};
  foreign.fingerprint = ir::ModuleFingerprint::of_module(foreign);
  EXPECT_EQ(validate_vm_codegen_subset(foreign).error().details().at("reason").to_string(), "lower_root_not_term");
}

TEST(LowerModule, writes_each_operation_and_edge) {
  // Registers v0 and v1 give two slots, and the result sits in slot 1 because v1 is returned.
  const CompiledRequest choice = lower("b0; v0 = true; branch v0 b1 / b2; b1; v1 = term #5; return v1; b2; reject");
  EXPECT_EQ(choice.program.fingerprint, 0x90a6843fbaf8b003u);
  EXPECT_EQ(choice.program.slot_count, 2u);
  EXPECT_EQ(choice.result_slot, 1u);

  // One constant for each load, and arguments moved behind the branch.
  const CompiledRequest moved = lower("b0; v0 = true; v1 = true; branch v0 b1 v1 / b2; b1 v7; return v7; b2; reject");
  EXPECT_EQ(moved.program.constants.size(), 2u);
  EXPECT_EQ(moved.program.slot_count, 8u);
  const auto& code = moved.program.instructions;
  ASSERT_EQ(code.size(), 7u);
  // Instructions 0 and 1 load, 2 branches. Its first target is 3, where the argument moves from v1
  // to v7 before the jump to b1; the edge without arguments goes straight to b2 at 6.
  EXPECT_EQ(code[2].b, 3u);
  EXPECT_EQ(code[2].c, 6u);
  EXPECT_EQ(code[3].opcode, Opcode::Move);
  EXPECT_EQ(code[4].opcode, Opcode::Jump);
}

TEST(LowerModule, swaps_parameters_through_fresh_registers) {
  // Symbols 1 and 2 start in v4 and v5. The back edge hands over v5 v4 v3, so both change places
  // at once and v6 becomes false; the second pass then leaves with v4, now symbol 2. Registers v0
  // to v7 fill eight slots, and two fresh ones make ten.
  const CompiledRequest swap = lower(
      "b0; v0 = true; v1 = symbol #1; v2 = symbol #2; v3 = false; branch v0 b1 v1 v2 v0 / b1 v1 v2 v0;"
      "b1 v4 v5 v6; branch v6 b1 v5 v4 v3 / b2 v4; b2 v7; return v7");
  EXPECT_EQ(swap.program.instructions.size(), 24u);
  EXPECT_EQ(swap.program.slot_count, 10u);
  EXPECT_EQ(swap.program.fingerprint, 0x93bb9b7988ccb0f8u);

  // Makes each host call throw, so the run passes only if the program stays within the
  // interpreter.
  struct NoHost : morvex_vm::VmHost {
    using Outcome = morvex_vm::HostResult;
    using Slots = morvex_vm::SlotArguments;
    static Outcome none() { throw std::logic_error("this program calls no host"); }
    Outcome apply_semantic(uint32_t, Slots) override { return none(); }
    Outcome call_provider(uint32_t, Slots) override { return none(); }
    Outcome read_binding(SlotValue) override { return none(); }
    Outcome write_binding(SlotValue, SlotValue, uint8_t, uint8_t) override { return none(); }
    Outcome enter_scope(std::optional<SlotValue>) override { return none(); }
    Outcome exit_scope(SlotValue) override { return none(); }
    Outcome construct_collection(uint32_t, uint32_t, Slots) override { return none(); }
    Outcome apply_index(uint32_t, SlotValue) override { return none(); }
    Outcome apply_store_index(uint32_t, SlotValue, SlotValue) override { return none(); }
    Outcome apply_extension(uint32_t, Slots) override { return none(); }
    Outcome register_rule_dispatch(SlotValue, uint32_t, SlotValue, SlotValue) override { return none(); }
    Outcome register_compiled_rule(uint32_t, uint32_t) override { return none(); }
  } host;
  morvex_vm::Interpreter machine;
  morvex_vm::VmContext context;
  // The program takes 21 steps, so 20 stop it just before the end. The executor gets the address
  // of this budget, so the reset below lifts the limit for the second run.
  morvex_vm::StepBudget budget = 20;
  const bool cancel = false;
  const auto run = [&] {
    return morvex_vm::VmExecutor::execute_with_context(machine, swap.program, {&budget, &cancel}, host, context)
        ->kind();
  };
  EXPECT_EQ(run(), morvex_vm::VmOutcome::Kind::BudgetExceeded);
  budget.reset();
  EXPECT_EQ(run(), morvex_vm::VmOutcome::Kind::Completed);
  EXPECT_EQ(machine.slots[*machine.return_slot], SlotValue::symbol(morvex_types::SymbolId(2)));
  EXPECT_EQ(machine.steps, 21u);
}

}  // namespace
}  // namespace morvex_engine::execution::vm_codegen
