// The entry of number theory: a request goes in, a status with a value or a diagnostic comes out. Nothing is kept
// between requests.
#pragma once

#include <cstdint>
#include <variant>

#include "morvex-engine/src/domains/number_theory/request.hpp"
#include "morvex-engine/src/domains/number_theory/value.hpp"

namespace morvex_engine::number_theory {

enum class NumberTheoryStatus : uint8_t {
  Exact,
  Probable,         // something rests on a probable prime
  Partial,          // a factorisation left a residual
  ResourceLimited,  // a factorisation stopped at a limit of its options
  Inconclusive,
  // These two come with a diagnostic, all others with a value.
  InvalidInput,
  Failed,
};

struct NumberTheoryResult {
  NumberTheoryStatus status;
  std::variant<NumberTheoryValue, Diagnostic> payload;

  // Null for what the result doesn't hold.
  const NumberTheoryValue* value() const { return std::get_if<NumberTheoryValue>(&payload); }
  const Diagnostic* diagnostic() const { return std::get_if<Diagnostic>(&payload); }
  template <class T>
  const T* get_if() const {
    return value() ? std::get_if<T>(&value()->value) : nullptr;
  }
  bool operator==(const NumberTheoryResult&) const = default;
};

// Steps never change an answer. When they are gone, it is `Failed` with `budget_exceeded()`.
NumberTheoryResult execute_number_theory(const NumberTheoryRequest& request, StepMeter meter = {});

}  // namespace morvex_engine::number_theory
