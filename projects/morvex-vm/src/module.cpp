/*
 * Assembles a program and hashes it into its fingerprint. One running hash takes the register
 * count, then the constants, then the instructions in order, so changing the order or width of
 * anything written changes the fingerprints. Argument lists are read through `arguments_of`, which
 * clips them to the array, so even a malformed instruction can be hashed before anything has
 * validated it.
 */
#include "morvex-vm/src/module.hpp"

#include <algorithm>

#include "base/src/hash.hpp"

namespace morvex_vm {
namespace {

// Indexed by the opcode's number, so the rows must stand in the order of the enumerators. The hash
// takes the row's byte, not that number.
constexpr uint8_t fingerprint_bytes[] = {
#define ROW(name, byte) byte,
    MORVEX_VM_OPCODES(ROW)
#undef ROW
};

// FNV-1a, fed with bytes and with numbers of four bytes, least significant first.
class Stream {
 public:
  void byte(uint32_t value) { hash_ = fnv_mix(hash_, value & 0xff); }
  // The number 0x0102 goes in as the bytes 02 01 00 00; `byte` masks off what the shift leaves
  // above the low eight bits.
  void number(uint32_t value) {
    for (int shift = 0; shift < 32; shift += 8) byte(value >> shift);
  }
  void numbers(std::initializer_list<uint32_t> values) {
    for (uint32_t value : values) number(value);
  }
  void list(std::span<const uint32_t> values) {
    for (uint32_t value : values) number(value);
  }
  uint64_t hash() const { return hash_; }

 private:
  uint64_t hash_ = fnv_offset;
};

// The leading byte keeps equal numbers of different kinds apart: Term 5 is written as 4 5 0 0 0,
// Symbol 5 as 5 5 0 0 0. A Boolean needs no payload, as each truth value has its own byte.
void write_constant(Stream& stream, VmConstant constant) {
  using Kind = SlotValue::Kind;
  switch (constant.kind()) {
    case Kind::Boolean:
      return stream.byte(constant.as_boolean() ? 2 : 1);
    case Kind::Unit:
      return stream.byte(3);
    case Kind::Term:
      return stream.byte(4), stream.number(constant.as_term().value);
    case Kind::Symbol:
      return stream.byte(5), stream.number(constant.as_symbol().value);
    case Kind::Value:
      return stream.byte(6), stream.number(constant.as_value().value);
    case Kind::Empty:
    case Kind::Result:
    case Kind::Scope:
      assert(false && "no constant of a module");
      return;
  }
}

void write_instruction(Stream& stream, const VmModule& module, const Instruction& i) {
  stream.byte(fingerprint_bytes[static_cast<size_t>(i.opcode)]);
  switch (i.opcode) {
    case Opcode::Halt:
    case Opcode::Safepoint:
    case Opcode::Reject:
      return;
    case Opcode::Guard:
    case Opcode::Jump:
    case Opcode::Return:
    case Opcode::ExitScope:
      return stream.number(i.a);
    case Opcode::LoadConst:
    case Opcode::Move:
    case Opcode::ReadBinding:
      return stream.numbers({i.destination, i.a});
    case Opcode::Branch:
      return stream.numbers({i.a, i.b, i.c});
    case Opcode::ApplyIndex:
    case Opcode::RegisterCompiledRule:
      return stream.numbers({i.destination, i.a, i.b});
    case Opcode::ApplyStoreIndex:
      return stream.numbers({i.destination, i.a, i.b, i.c});
    case Opcode::ApplySemantic:
    case Opcode::CallProvider:
    case Opcode::ApplyExtension:
      stream.numbers({i.destination, i.b});
      stream.byte(i.count);
      return stream.list(module.arguments_of(i));
    case Opcode::WriteBinding:
      stream.numbers({i.destination, i.a, i.b});
      stream.byte(i.mode + 1u);
      return stream.byte(i.delayed + 1u);
    case Opcode::EnterScope:
      stream.number(i.destination);
      stream.byte(i.count);
      // The count goes in first, so an absent parent and a parent in register 0 give different
      // bytes.
      if (i.count != 0) stream.number(i.a);
      return;
    case Opcode::ConstructCollection:
      stream.number(i.destination);
      stream.byte(i.mode + 1u);
      stream.byte(i.count);
      return stream.list(module.arguments_of(i));
    // The dispatch number goes between the first slot and the rest: after the destination, slots
    // 1, 4, 3 with number 2 are written as 1, 2, 4, 3. The two minimums keep `first` and `subspan`
    // valid when the list was clipped to nothing.
    case Opcode::RegisterRuleDispatch: {
      const auto slots = module.arguments_of(i);
      stream.number(i.destination);
      stream.list(slots.first(std::min<size_t>(1, slots.size())));
      stream.number(i.b);
      return stream.list(slots.subspan(std::min<size_t>(1, slots.size())));
    }
  }
}

}  // namespace

VmModule VmModule::from_parts(std::vector<Instruction> instructions, ArgumentArray arguments,
                              std::vector<VmConstant> constants, uint32_t slot_count) {
  VmModule made{.instructions = std::move(instructions),
                .arguments = std::move(arguments),
                .constants = std::move(constants),
                .fingerprint = 0,
                .slot_count = slot_count};
  made.fingerprint = ModuleFingerprint::of_module(made);
  return made;
}

std::span<const uint32_t> VmModule::arguments_of(const Instruction& instruction) const {
  const std::span<const uint32_t> all(arguments);
  const size_t place = std::min<size_t>(instruction.a, all.size());
  // With five slots in the array, place 3 and count 4 give the two slots that remain; place 9
  // gives an empty list.
  return all.subspan(place, std::min<size_t>({instruction.count, max_arguments, all.size() - place}));
}

uint64_t ModuleFingerprint::of_module(const VmModule& module) {
  Stream stream;
  stream.number(module.slot_count);
  for (VmConstant constant : module.constants) write_constant(stream, constant);
  for (const Instruction& instruction : module.instructions) write_instruction(stream, module, instruction);
  return stream.hash();
}

}  // namespace morvex_vm
