// One register of the machine: empty, a truth value, the number of something that the session keeps, or the unit.
#pragma once

#include <cassert>
#include <cstdint>
#include <string>

#include "morvex-types/src/ids.hpp"

namespace morvex_vm {

// A kind and a 32-bit payload, copied by value. Outside code gets one only from the default
// constructor or a named factory, since the constructor that takes both parts is private; this
// keeps the payload fitting its kind. A payload that is an id only names its object and doesn't
// keep it alive.
class SlotValue {
 public:
  enum class Kind : uint8_t { Empty, Boolean, Term, Symbol, Value, Result, Scope, Unit };

  constexpr SlotValue() = default;
  static constexpr SlotValue boolean(bool value) { return {Kind::Boolean, value}; }
  static constexpr SlotValue term(morvex_types::TermId id) { return {Kind::Term, id.value}; }
  static constexpr SlotValue symbol(morvex_types::SymbolId id) { return {Kind::Symbol, id.value}; }
  static constexpr SlotValue value(morvex_types::ValueId id) { return {Kind::Value, id.value}; }
  static constexpr SlotValue result(morvex_types::ResultId id) { return {Kind::Result, id.value}; }
  static constexpr SlotValue scope(uint32_t handle) { return {Kind::Scope, handle}; }
  static constexpr SlotValue unit() { return {Kind::Unit, 0}; }

  constexpr Kind kind() const { return kind_; }
  constexpr bool is(Kind kind) const { return kind_ == kind; }
  constexpr bool defined() const { return kind_ != Kind::Empty; }

  // Each reads the payload of its own kind only.
  constexpr bool as_boolean() const { return payload_of(Kind::Boolean) != 0; }
  constexpr morvex_types::TermId as_term() const { return morvex_types::TermId{payload_of(Kind::Term)}; }
  constexpr morvex_types::SymbolId as_symbol() const { return morvex_types::SymbolId{payload_of(Kind::Symbol)}; }
  constexpr morvex_types::ValueId as_value() const { return morvex_types::ValueId{payload_of(Kind::Value)}; }
  constexpr morvex_types::ResultId as_result() const { return morvex_types::ResultId{payload_of(Kind::Result)}; }
  constexpr uint32_t as_scope() const { return payload_of(Kind::Scope); }

  // Kind and payload must both match, so Term 5 differs from Symbol 5. Empty and Unit carry
  // payload 0, which makes any two of the same kind equal.
  friend constexpr bool operator==(SlotValue, SlotValue) = default;

 private:
  constexpr SlotValue(Kind kind, uint32_t payload) : kind_(kind), payload_(payload) {}
  // The assertion is the only check of the kind, so callers test `kind()` or `is()` first. Builds
  // without assertions leave the parameter unused, hence the attribute.
  constexpr uint32_t payload_of([[maybe_unused]] Kind kind) const {
    assert(kind_ == kind);
    return payload_;
  }

  Kind kind_ = Kind::Empty;
  uint32_t payload_ = 0;
};
// One byte of kind, three of padding, four of payload.
static_assert(sizeof(SlotValue) == 8);

// "Unit", "Boolean(true)", "Term(TermId(5))".
std::string to_string(SlotValue slot);

}  // namespace morvex_vm
