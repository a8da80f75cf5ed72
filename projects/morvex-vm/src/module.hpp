// A program of the register machine: instructions, their argument slots, constants, and the number of registers.
//
// Built by the code generator and not changed afterwards; execution begins at instruction 0. The fingerprint is the
// same in every process and seals the program between its construction and its first run.
#pragma once

#include <cstdint>
#include <span>
#include <vector>

#include "morvex-vm/src/instruction.hpp"
#include "morvex-vm/src/slot.hpp"

namespace morvex_vm {

// What `LoadConst` puts into a register: a Boolean, Term, Symbol, Value or Unit, never another kind.
using VmConstant = SlotValue;

struct VmModule {
  std::vector<Instruction> instructions;
  ArgumentArray arguments;
  std::vector<VmConstant> constants;
  uint64_t fingerprint = 0;
  uint32_t slot_count = 0;

  // Stores the fingerprint and checks nothing else.
  static VmModule from_parts(std::vector<Instruction> instructions, ArgumentArray arguments,
                             std::vector<VmConstant> constants, uint32_t slot_count);

  // The slots of an instruction's list, at most `max_arguments`; short when the array ends earlier.
  std::span<const uint32_t> arguments_of(const Instruction& instruction) const;
};

struct ModuleFingerprint {
  // FNV-1a over the program's parts. The parameter of a collection and the stored fingerprint don't count.
  static uint64_t of_module(const VmModule& module);
};

}  // namespace morvex_vm
