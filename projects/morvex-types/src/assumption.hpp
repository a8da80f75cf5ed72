// A condition under which a result holds.
#pragma once

#include <cstdint>
#include <string_view>

namespace morvex_types {

// Relations of two operands up to GreaterEqual, properties of `lhs` alone from Integer on.
enum class ConditionKind : std::uint32_t {
  Equal,
  NotEqual,
  Less,
  LessEqual,
  Greater,
  GreaterEqual,
  Integer,
  Positive,
  NonNegative,
  Real,
  Complex,
  NonZero,
  SymbolNonZero,
  SymbolReal,
};

std::string_view as_str(ConditionKind kind);  // "NonNegative"

constexpr bool is_relation(ConditionKind kind) { return kind <= ConditionKind::GreaterEqual; }

struct Condition {
  ConditionKind kind = ConditionKind::Equal;
  std::uint32_t lhs = 0;
  std::uint32_t rhs = 0;  // carried, but without meaning for a property
  bool resolved = false;

  friend constexpr bool operator==(const Condition& left, const Condition& right) {
    return left.resolved == right.resolved && left.kind == right.kind && left.lhs == right.lhs &&
           (!is_relation(left.kind) || left.rhs == right.rhs);
  }
};

}  // namespace morvex_types
