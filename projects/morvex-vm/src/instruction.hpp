// The machine's instructions: 20 bytes each, with lists of argument slots in an array of the module.
//
// An instruction is built by the function of its name. Slots, constants and program counters are indexes; nothing
// is checked here: the code generator checks before a run and the interpreter during it.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <vector>

namespace morvex_vm {

// One row per instruction: name, and the byte that stands for it in a module's fingerprint.
#define MORVEX_VM_OPCODES(ROW)    \
  ROW(Halt, 0x0A)                 \
  ROW(Safepoint, 0x0B)            \
  ROW(LoadConst, 0x0C)            \
  ROW(Move, 0x0D)                 \
  ROW(Guard, 0x0E)                \
  ROW(Reject, 0x0F)               \
  ROW(Jump, 0x12)                 \
  ROW(Branch, 0x13)               \
  ROW(Return, 0x14)               \
  ROW(ApplySemantic, 0x10)        \
  ROW(CallProvider, 0x11)         \
  ROW(ReadBinding, 0x15)          \
  ROW(WriteBinding, 0x16)         \
  ROW(EnterScope, 0x17)           \
  ROW(ExitScope, 0x18)            \
  ROW(ConstructCollection, 0x19)  \
  ROW(ApplyIndex, 0x1A)           \
  ROW(ApplyStoreIndex, 0x24)      \
  ROW(ApplyExtension, 0x1B)       \
  ROW(RegisterRuleDispatch, 0x1C) \
  ROW(RegisterCompiledRule, 0x1D)

enum class Opcode : uint8_t {
#define ROW(name, byte) name,
  MORVEX_VM_OPCODES(ROW)
#undef ROW
};

constexpr uint32_t max_arguments = 16;

// Slots named by the instructions of one module, one list after the other.
using ArgumentArray = std::vector<uint32_t>;

struct Instruction {
  Opcode opcode = Opcode::Halt;
  uint8_t count = 0;             // of the argument list; EnterScope: 1 with a parent, else 0
  uint8_t mode = 0;              // WriteBinding; ConstructCollection: the collection kind
  uint8_t delayed = 0;           // WriteBinding
  uint32_t destination = 0;      // the slot written, where there is one
  uint32_t a = 0, b = 0, c = 0;  // operands as the functions below place them

  static Instruction halt() { return {}; }
  static Instruction safepoint() { return {.opcode = Opcode::Safepoint}; }
  static Instruction load_const(uint32_t destination, uint32_t constant) {
    return {.opcode = Opcode::LoadConst, .destination = destination, .a = constant};
  }
  static Instruction move(uint32_t destination, uint32_t source) {
    return {.opcode = Opcode::Move, .destination = destination, .a = source};
  }
  static Instruction guard(uint32_t condition) { return {.opcode = Opcode::Guard, .a = condition}; }
  static Instruction reject() { return {.opcode = Opcode::Reject}; }
  static Instruction jump(uint32_t target) { return {.opcode = Opcode::Jump, .a = target}; }
  static Instruction branch(uint32_t condition, uint32_t then_pc, uint32_t else_pc) {
    return {.opcode = Opcode::Branch, .a = condition, .b = then_pc, .c = else_pc};
  }
  static Instruction return_(uint32_t slot) { return {.opcode = Opcode::Return, .a = slot}; }

  // Calls with an argument list: a is its place in the module's array, b what is called.
  static Instruction apply_semantic(uint32_t destination, uint32_t operator_code, std::span<const uint32_t> slots,
                                    ArgumentArray& arguments) {
    return call(Opcode::ApplySemantic, destination, operator_code, slots, arguments);
  }
  static Instruction call_provider(uint32_t destination, uint32_t provider_call, std::span<const uint32_t> slots,
                                   ArgumentArray& arguments) {
    return call(Opcode::CallProvider, destination, provider_call, slots, arguments);
  }
  static Instruction apply_extension(uint32_t destination, uint32_t extension, std::span<const uint32_t> slots,
                                     ArgumentArray& arguments) {
    return call(Opcode::ApplyExtension, destination, extension, slots, arguments);
  }
  static Instruction construct_collection(uint32_t destination, uint8_t kind, uint32_t parameter,
                                          std::span<const uint32_t> items, ArgumentArray& arguments) {
    Instruction made = call(Opcode::ConstructCollection, destination, parameter, items, arguments);
    made.mode = kind;
    return made;
  }

  static Instruction read_binding(uint32_t destination, uint32_t key) {
    return {.opcode = Opcode::ReadBinding, .destination = destination, .a = key};
  }
  static Instruction write_binding(uint32_t destination, uint32_t key, uint32_t value, uint8_t mode, uint8_t delayed) {
    return {.opcode = Opcode::WriteBinding,
            .mode = mode,
            .delayed = delayed,
            .destination = destination,
            .a = key,
            .b = value};
  }
  static Instruction enter_scope(uint32_t destination, std::optional<uint32_t> parent) {
    return {
        .opcode = Opcode::EnterScope, .count = parent.has_value(), .destination = destination, .a = parent.value_or(0)};
  }
  static Instruction exit_scope(uint32_t scope) { return {.opcode = Opcode::ExitScope, .a = scope}; }
  static Instruction apply_index(uint32_t destination, uint32_t target, uint32_t spec_row) {
    return {.opcode = Opcode::ApplyIndex, .destination = destination, .a = target, .b = spec_row};
  }
  static Instruction apply_store_index(uint32_t destination, uint32_t target, uint32_t value, uint32_t spec_row) {
    return {.opcode = Opcode::ApplyStoreIndex, .destination = destination, .a = target, .b = value, .c = spec_row};
  }
  // The three slots go into the array: head, pattern, replacement.
  static Instruction register_rule_dispatch(uint32_t destination, uint32_t head, uint32_t dispatch, uint32_t pattern,
                                            uint32_t replacement, ArgumentArray& arguments) {
    const uint32_t slots[] = {head, pattern, replacement};
    return call(Opcode::RegisterRuleDispatch, destination, dispatch, slots, arguments);
  }
  static Instruction register_compiled_rule(uint32_t destination, uint32_t first, uint32_t second) {
    return {.opcode = Opcode::RegisterCompiledRule, .destination = destination, .a = first, .b = second};
  }

 private:
  static Instruction call(Opcode opcode, uint32_t destination, uint32_t callee, std::span<const uint32_t> slots,
                          ArgumentArray& arguments) {
    const auto place = static_cast<uint32_t>(arguments.size());
    arguments.insert(arguments.end(), slots.begin(), slots.end());
    // A longer list keeps a count that the interpreter refuses.
    const auto count = static_cast<uint8_t>(slots.size() < 255 ? slots.size() : 255);
    return {.opcode = opcode, .count = count, .destination = destination, .a = place, .b = callee};
  }
};
static_assert(sizeof(Instruction) == 20);

}  // namespace morvex_vm
