/*
 * Runs a module's instructions in a loop over numbered slots. The loop itself handles moves,
 * constants, jumps and endings, and hands the other opcodes to call_host, which checks the
 * operands and calls the host. A bad operand or jump ends the run with a fault, which is an
 * outcome, whereas a failed host result becomes the failure of the whole call. Slots, steps,
 * position, return slot and the residual mark live in the Interpreter, so the caller can read them
 * after the run.
 */
#include "morvex-vm/src/interpreter.hpp"

#include <algorithm>
#include <array>
#include <limits>

#include "morvex-vm/src/lease.hpp"

namespace morvex_vm {
namespace {

using morvex_types::Diagnostic;
using morvex_types::DiagnosticCode;
using morvex_types::Result;

// Stops at the maximum instead of wrapping to zero.
void count(uint64_t& counter) {
  if (counter != std::numeric_limits<uint64_t>::max()) ++counter;
}

// The safepoint counts even without a lease or when the lease fails. A collection counts only when
// the lease answers true.
Result<void> safepoint(const VmConfig& config, VmContext& context) {
  count(context.safepoints);
  if (context.lease == nullptr) return {};
  if (TRY(context.lease->enter_safepoint(config.collection_policy != 0))) count(context.collections);
  return {};
}

// One instruction that calls the host. A wrong operand is a fault, as if the host had refused it.
HostResult call_host(const Instruction& i, const VmModule& module, const std::vector<SlotValue>& slots,
                     const VmConfig& config, VmHost& host, VmContext& context) {
  // Slot numbers come from the module unchecked, so the range is tested before the slot is read.
  const auto defined = [&](uint32_t slot) { return slot < slots.size() && slots[slot].defined(); };
  const auto fault = [](std::string_view reason) { return HostOutcome::fault(Interpreter::diagnostic(reason)); };

  std::array<SlotValue, max_arguments> arguments;
  // Copies the listed slots into arguments and returns the reason for a fault, or null when all
  // are there. The count is tested first because the array has room for max_arguments only.
  const auto collect = [&]() -> const char* {
    if (i.count > max_arguments) return "host_argc_overflow";
    const auto indices = module.arguments_of(i);
    if (indices.size() < i.count) return "host_arg_undefined";
    for (size_t at = 0; at < indices.size(); ++at) {
      if (!defined(indices[at])) return "host_arg_undefined";
      arguments[at] = slots[indices[at]];
    }
    return nullptr;
  };
  // A view of the array, made before collect fills it, so it may be used only after collect has
  // returned null. The minimum keeps the view inside the array for a count such as 255.
  const SlotArguments collected(arguments.data(), std::min<size_t>(i.count, max_arguments));

  switch (i.opcode) {
    case Opcode::ApplySemantic:
      if (const char* reason = collect()) return fault(reason);
      return host.apply_semantic(i.b, collected);
    case Opcode::ApplyExtension:
      if (const char* reason = collect()) return fault(reason);
      return host.apply_extension(i.b, collected);
    case Opcode::ConstructCollection:
      if (const char* reason = collect()) return fault(reason);
      return host.construct_collection(i.mode, i.b, collected);
    case Opcode::CallProvider:
      // The safepoint comes before the operands are read. Its failure turns into a fault here,
      // just as for the Safepoint instruction, and not into a failure of the run.
      if (auto collection = safepoint(config, context); !collection) {
        return HostOutcome::fault(std::move(collection).error());
      }
      if (const char* reason = collect()) return fault(reason);
      return host.call_provider(i.b, collected);
    case Opcode::ReadBinding:
      if (!defined(i.a)) return fault("read_binding_key_undefined");
      return host.read_binding(slots[i.a]);
    case Opcode::WriteBinding:
      if (!defined(i.a)) return fault("write_binding_key_undefined");
      if (!defined(i.b)) return fault("write_binding_value_undefined");
      return host.write_binding(slots[i.a], slots[i.b], i.mode, i.delayed);
    case Opcode::EnterScope:
      // The count tells whether there is a parent; a is 0 without one and would otherwise be taken
      // for slot 0.
      if (i.count == 0) return host.enter_scope(std::nullopt);
      if (!defined(i.a)) return fault("enter_scope_parent_undefined");
      return host.enter_scope(slots[i.a]);
    case Opcode::ExitScope:
      if (!defined(i.a)) return fault("exit_scope_undefined");
      return host.exit_scope(slots[i.a]);
    case Opcode::ApplyIndex:
      if (!defined(i.a)) return fault("index_target_undefined");
      return host.apply_index(i.b, slots[i.a]);
    case Opcode::ApplyStoreIndex:
      if (!defined(i.a)) return fault("store_index_target_undefined");
      if (!defined(i.b)) return fault("store_index_value_undefined");
      return host.apply_store_index(i.c, slots[i.a], slots[i.b]);
    case Opcode::RegisterRuleDispatch: {
      // In the order of the argument list, so that the fault can name the operand that is absent.
      // A list that is too short gives the reason of its first absent entry.
      constexpr const char* reasons[] = {"register_rule_head_undefined", "register_rule_pattern_undefined",
                                         "register_rule_replacement_undefined"};
      const auto indices = module.arguments_of(i);
      for (size_t at = 0; at < std::size(reasons); ++at) {
        if (at >= indices.size() || !defined(indices[at])) return fault(reasons[at]);
        arguments[at] = slots[indices[at]];
      }
      return host.register_rule_dispatch(arguments[0], i.b, arguments[1], arguments[2]);
    }
    case Opcode::RegisterCompiledRule:
      return host.register_compiled_rule(i.a, i.b);
    // An opcode added to the list needs a case here or in the loop, since reaching this line is
    // undefined behaviour.
    default:
      __builtin_unreachable();  // the loop runs the others itself
  }
}

VmOutcome fault(std::string_view reason) { return VmOutcome::faulted(Interpreter::diagnostic(reason)); }

}  // namespace

Diagnostic Interpreter::diagnostic(std::string_view reason) {
  return Diagnostic(DiagnosticCode::UnsupportedOperation).detail("component", "morvex-vm").detail("reason", reason);
}

Result<VmOutcome> VmExecutor::execute_with_context(Interpreter& interpreter, const VmModule& module,
                                                   const VmConfig& config, VmHost& host, VmContext& context) {
  // Computes the fingerprint anew on each call, before anything runs. After a mismatch the
  // interpreter still holds the state of its previous run.
  if (ModuleFingerprint::of_module(module) != module.fingerprint) return fault("fingerprint_mismatch");
  return execute_tested(interpreter, module, module.constants, config, host, context);
}

// Compares no fingerprint, and takes the constants apart from the module, so a caller can supply
// others than the module's own.
Result<VmOutcome> VmExecutor::execute_tested(Interpreter& interpreter, const VmModule& module,
                                             std::span<const VmConstant> constants, const VmConfig& config,
                                             VmHost& host, VmContext& context) {
  using Kind = VmOutcome::Kind;
  const std::span<const Instruction> code = module.instructions;
  if (code.empty()) return fault("empty_module");

  std::vector<SlotValue>& slots = interpreter.slots;
  // Overwrites what an earlier run left, so that no old value passes for a defined one, and reuses
  // the vector's memory.
  slots.assign(module.slot_count, SlotValue());
  interpreter.return_slot.reset();
  interpreter.residual = false;
  interpreter.steps = 0;

  const auto defined = [&](uint32_t slot) { return slot < slots.size() && slots[slot].defined(); };
  const auto write = [&](uint32_t slot, SlotValue value) {
    // A destination past the end makes the slots grow. Widening before the addition keeps slot
    // 4294967295 from wrapping to size 0. The value is taken as a copy because it may come from
    // the vector that is being resized.
    if (slot >= slots.size()) slots.resize(size_t{slot} + 1);
    slots[slot] = value;
  };

  for (uint32_t pc = 0;;) {
    // Counted before the tests below, so a run that they end has counted one step that it didn't
    // execute.
    ++interpreter.steps;
    if (*config.cancel) return Kind::Cancelled;
    // Without a value there is no limit. The budget is counted down in place, so the remainder
    // outlasts the run. With a budget of 2, two instructions run and the third pass ends with
    // steps at 3.
    if (StepBudget& budget = *config.budget) {
      if (*budget == 0) return Kind::BudgetExceeded;
      --*budget;
    }
    interpreter.pc = pc;

    // pc moves on at once, while interpreter.pc keeps the place of the current instruction. Jumps
    // then simply overwrite pc.
    const Instruction& i = code[pc++];
    switch (i.opcode) {
      case Opcode::Halt:
        return Kind::Completed;
      case Opcode::Reject:
        return Kind::Rejected;
      case Opcode::Return:
        // Only the slot's number is stored, without a test that the slot is defined. Halt leaves
        // it unset.
        interpreter.return_slot = i.a;
        return Kind::Completed;
      case Opcode::Safepoint:
        if (auto collection = safepoint(config, context); !collection) {
          return VmOutcome::faulted(std::move(collection).error());
        }
        break;
      case Opcode::LoadConst:
        if (i.a >= constants.size()) return fault("missing_constant");
        write(i.destination, constants[i.a]);
        break;
      case Opcode::Move:
        if (!defined(i.a)) return fault("move_src_undefined");
        write(i.destination, slots[i.a]);
        break;
      case Opcode::Guard:
        if (!defined(i.a)) return fault("guard_undefined");
        if (!slots[i.a].is(SlotValue::Kind::Boolean)) return fault("guard_not_boolean");
        // A false condition rejects, which is an ordinary outcome; a slot that isn't Boolean is a
        // fault.
        if (!slots[i.a].as_boolean()) return Kind::Rejected;
        break;
      case Opcode::Jump:
        if (i.a >= code.size()) return fault("jump_oob");
        pc = i.a;
        // The target has been tested already, so the test at the end of the loop can be skipped.
        continue;
      case Opcode::Branch: {
        if (!defined(i.a)) return fault("branch_undefined");
        if (!slots[i.a].is(SlotValue::Kind::Boolean)) return fault("branch_not_boolean");
        // Only the side that is taken gets tested, so a bad target on the other side goes
        // unnoticed in this run.
        const uint32_t target = slots[i.a].as_boolean() ? i.b : i.c;
        if (target >= code.size()) return fault("branch_oob");
        pc = target;
        continue;
      }
      default: {
        HostResult answer = call_host(i, module, slots, config, host, context);
        if (!answer) return std::move(answer).error();
        // Operand faults from call_host arrive here in the same form as the host's own.
        if (answer->kind() == HostOutcome::Kind::Fault) return VmOutcome::faulted((*std::move(answer)).diagnostic());
        // Leaves before the write: exit_scope sets no destination, so the field is 0 and slot 0
        // would be overwritten.
        if (i.opcode == Opcode::ExitScope) break;
        write(i.destination, answer->slot());
        // Once set, the mark stays for the rest of the run, whatever later calls return.
        interpreter.residual |= answer->kind() == HostOutcome::Kind::Residual;
      }
    }
    // Together with the tests on jumps, branches and empty code, this keeps pc inside the code at
    // the top of the loop. It catches a last instruction that neither ends the run nor jumps.
    if (pc >= code.size()) return fault("unterminated_module");
  }
}

}  // namespace morvex_vm
