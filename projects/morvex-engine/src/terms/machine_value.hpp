// Terms computed with machine numbers: numbers, Pi and E, and sums, differences, products, quotients, powers, square
// roots, absolute values, negations and elementary functions of them.
//
// Every value on the way is finite and real, so what overflows, ends in a pole or leaves the real numbers has none.
// Nothing is evaluated.
#pragma once

#include <functional>
#include <optional>
#include <unordered_map>
#include <utility>

#include "morvex-engine/src/runtime/values/arena.hpp"

namespace morvex_engine {

struct MachineValue {
  // So much of the largest size may be rounding.
  static constexpr double doubtful_share = 1e-9;

  double value;
  double largest;  // size met on the way, times what later operations have magnified its rounding by

  double doubt() const { return doubtful_share * largest; }
};

// Remembers what a shared part gave.
class MachineValues {
 public:
  using OfName = std::function<double(TermId)>;  // NaN: this name has no value

  // Whether a negative number to a fraction with an odd denominator has a value.
  enum class OddRoots : uint8_t { Complex, Real };

  explicit MachineValues(const TermStore& terms, OfName of_name = {}, OddRoots odd_roots = OddRoots::Complex)
      : terms_(terms), of_name_(std::move(of_name)), odd_roots_(odd_roots) {}

  // Whether this is one of the operations: if it has no value though its operands have, there is no finite real one.
  static bool computes(SemanticOperator operation, size_t operand_count);

  std::optional<MachineValue> of(TermId term);

 private:
  const TermStore& terms_;
  OfName of_name_;
  OddRoots odd_roots_;
  std::unordered_map<TermId, std::optional<MachineValue>> known_;
};

}  // namespace morvex_engine
