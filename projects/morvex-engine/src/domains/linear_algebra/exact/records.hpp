// What the exact algorithms answer.
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "morvex-engine/src/domains/linear_algebra/matrix_result.hpp"
#include "morvex-engine/src/domains/linear_algebra/status.hpp"
#include "morvex-engine/src/domains/linear_algebra/value.hpp"

namespace morvex_engine::linear_algebra {

struct RankResult {
  uint64_t rank = 0;
  AlgorithmGuarantee guarantee = AlgorithmGuarantee::Exact;
  bool operator==(const RankResult&) const = default;
};

struct RrefResult {
  MatrixResult matrix;               // of fractions
  std::vector<uint64_t> pivot_cols;  // ascending
  AlgorithmGuarantee guarantee = AlgorithmGuarantee::Exact;
  bool operator==(const RrefResult&) const = default;

  uint64_t rank() const { return pivot_cols.size(); }
};

struct ExactScalarResult {
  Rational value;
  AlgorithmGuarantee guarantee = AlgorithmGuarantee::Exact;
  bool operator==(const ExactScalarResult&) const = default;
};

struct SolveDisposition {
  enum class Kind : uint8_t { Unique, Infinite, Inconsistent, Singular, ResourceLimited };

  Kind kind = Kind::Unique;
  std::vector<uint64_t> free_vars = {};  // of an infinite family: the columns that may have any value, ascending
  bool operator==(const SolveDisposition&) const = default;
};

// The enumerator's name.
inline std::string_view as_str(SolveDisposition::Kind kind) {
  constexpr std::string_view names[] = {"Unique", "Infinite", "Inconsistent", "Singular", "ResourceLimited"};
  return names[static_cast<size_t>(kind)];
}

struct ExactSolveOutcome {
  std::optional<MatrixResult> solution;  // when unique, or one member of an infinite family
  SolveDisposition disposition;
  AlgorithmGuarantee guarantee = AlgorithmGuarantee::Exact;
  bool operator==(const ExactSolveOutcome&) const = default;
};

struct NullSpaceResult {
  MatrixResult basis;               // a vector in each row
  std::vector<uint64_t> free_cols;  // ascending
  AlgorithmGuarantee guarantee = AlgorithmGuarantee::Exact;
  bool operator==(const NullSpaceResult&) const = default;

  uint64_t nullity() const { return free_cols.size(); }
};

}  // namespace morvex_engine::linear_algebra
