// What the machine asks of its surroundings. Every instruction with a meaning in mathematics is a call of the host;
// the machine itself only moves registers and branches.
//
// The machine passes only defined slots, at most 16 of them in a list, and calls from one thread, in program order.
// Between and during calls the host may do anything with the session, run other programs included.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <utility>

#include "morvex-types/src/diagnostic.hpp"
#include "morvex-types/src/result.hpp"
#include "morvex-vm/src/slot.hpp"

namespace morvex_vm {

// What a host operation that worked gives back.
class HostOutcome {
 public:
  enum class Kind : uint8_t {
    Value,     // the result
    Residual,  // an unevaluated form as the result; marks the whole run
    Fault,     // ends the run, as an outcome of the run
  };

  static HostOutcome value(SlotValue slot) { return HostOutcome(Kind::Value, slot); }
  static HostOutcome residual(SlotValue slot) { return HostOutcome(Kind::Residual, slot); }
  static HostOutcome fault(morvex_types::Diagnostic diagnostic) {
    HostOutcome made(Kind::Fault, {});
    made.fault_.emplace(std::move(diagnostic));
    return made;
  }

  Kind kind() const { return kind_; }
  SlotValue slot() const { return slot_; }  // Empty for a fault
  const morvex_types::Diagnostic& diagnostic() const& { return *fault_; }
  morvex_types::Diagnostic&& diagnostic() && { return *std::move(fault_); }

 private:
  HostOutcome(Kind kind, SlotValue slot) : kind_(kind), slot_(slot) {}

  Kind kind_;
  SlotValue slot_;
  std::optional<morvex_types::Diagnostic> fault_;
};

using HostResult = morvex_types::Result<HostOutcome>;  // a failure ends the run and becomes the run's own failure
using SlotArguments = std::span<const SlotValue>;

class VmHost {
 public:
  virtual ~VmHost() = default;

  virtual HostResult apply_semantic(uint32_t operator_code, SlotArguments arguments) = 0;
  virtual HostResult call_provider(uint32_t provider_call, SlotArguments arguments) = 0;
  virtual HostResult read_binding(SlotValue key) = 0;
  virtual HostResult write_binding(SlotValue key, SlotValue value, uint8_t mode, uint8_t delayed) = 0;
  virtual HostResult enter_scope(std::optional<SlotValue> parent) = 0;
  virtual HostResult exit_scope(SlotValue scope) = 0;  // only a fault counts
  virtual HostResult construct_collection(uint32_t kind, uint32_t parameter, SlotArguments items) = 0;
  virtual HostResult apply_index(uint32_t spec_row, SlotValue target) = 0;
  virtual HostResult apply_store_index(uint32_t spec_row, SlotValue target, SlotValue value) = 0;
  virtual HostResult apply_extension(uint32_t extension, SlotArguments arguments) = 0;
  virtual HostResult register_rule_dispatch(SlotValue head, uint32_t dispatch, SlotValue pattern,
                                            SlotValue replacement) = 0;
  virtual HostResult register_compiled_rule(uint32_t first, uint32_t second) = 0;
};

}  // namespace morvex_vm
