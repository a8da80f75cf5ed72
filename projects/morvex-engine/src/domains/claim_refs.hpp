// How the claim graph names what it holds.
#pragma once

#include <cstddef>
#include <cstdint>

namespace morvex_engine {

struct FactId {  // a relation in the session's claim graph
  size_t index = 0;
  bool operator==(const FactId&) const = default;
};

struct ScopeRef {
  uint32_t value = 0;  // 0 is the root
  bool operator==(const ScopeRef&) const = default;
};

enum class PredicateId : uint32_t {
  None,
  Rewrite,  // what a polynomial request came to
  Congruence,
  Equality,
  Unused,
  DerivativeOf,
  SeriesExpansion,
  IntegralOf,
};

// What kind of number an argument is.
enum class ArgumentSort : uint32_t { None, Polynomial, Residue, Term, Calculus };

struct ClaimArgument {
  uint64_t value = 0;
  ArgumentSort sort = ArgumentSort::None;
  bool operator==(const ClaimArgument&) const = default;
};

}  // namespace morvex_engine
