/*
 * Spells a register as its kind, followed by its payload in brackets if it has one, so that scope
 * 6 becomes "Scope(6)".
 */
#include "morvex-vm/src/slot.hpp"

namespace morvex_vm {

std::string to_string(SlotValue slot) {
  using Kind = SlotValue::Kind;
  switch (slot.kind()) {
    case Kind::Empty:
      return "Empty";
    case Kind::Boolean:
      return slot.as_boolean() ? "Boolean(true)" : "Boolean(false)";
    case Kind::Term:
      return "Term(" + to_string(slot.as_term()) + ")";
    case Kind::Symbol:
      return "Symbol(" + to_string(slot.as_symbol()) + ")";
    case Kind::Value:
      return "Value(" + to_string(slot.as_value()) + ")";
    case Kind::Result:
      return "Result(" + to_string(slot.as_result()) + ")";
    case Kind::Scope:
      return "Scope(" + std::to_string(slot.as_scope()) + ")";
    case Kind::Unit:
      return "Unit";
  }
  // Each kind has returned by now. A new kind needs its own case, since arriving here is undefined
  // behaviour.
  __builtin_unreachable();
}

}  // namespace morvex_vm
