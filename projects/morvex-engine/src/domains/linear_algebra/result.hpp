// The linear-algebra provider: answers requests about the matrices of a session.
//
// Machine matrices go to the machine algorithms, all others to the exact ones; some questions have no machine
// answer and are refused. Nothing is converted between the two.
#pragma once

#include <cstdint>
#include <variant>

#include "morvex-engine/src/domains/linear_algebra/exact/records.hpp"
#include "morvex-engine/src/domains/linear_algebra/machine.hpp"
#include "morvex-engine/src/domains/linear_algebra/request.hpp"
#include "morvex-engine/src/step_meter.hpp"

namespace morvex_engine::linear_algebra {

struct LinearAlgebraValue {
  // With the payload that each has. An Array is shown as a flat list, or as its entry, where its shape allows it.
  enum class Kind : uint8_t {
    Matrix,             // MatrixResult
    Rank,               // RankResult
    NumericalRank,      // RankResult
    ConditionEstimate,  // ConditionNumberResult
    Determinant,        // ExactScalarResult
    Trace,              // ExactScalarResult
    TwoNorm,            // ExactScalarResult
    Array,              // MatrixResult
    RowReduced,         // RrefResult
    NullBasis,          // NullSpaceResult
    InverseOutcome,     // ExactSolveOutcome
    ExactSolve,         // ExactSolveOutcome
    MachineSolve,       // MachineSolveOutcome
  };
  using Payload = std::variant<MatrixResult, RankResult, ConditionNumberResult, ExactScalarResult, RrefResult,
                               NullSpaceResult, ExactSolveOutcome, MachineSolveOutcome>;

  Kind kind;
  Payload payload;
  bool operator==(const LinearAlgebraValue&) const = default;

  // The matrix in the answer: the result, the reduced form, the basis or the solution. Null when there is none.
  const MatrixResult* matrix() const;
  MatrixResult* matrix() { return const_cast<MatrixResult*>(std::as_const(*this).matrix()); }
};

struct LinearAlgebraResult : Result<LinearAlgebraValue> {
  using Result::Result;
};

// Names among the operands are given to `lookup`. The work is paid for (price.hpp), and fails when the budget ends.
LinearAlgebraResult execute_linear_algebra_with_bindings(const LinearAlgebraRequest& request,
                                                         const MatrixObjectStore& store, const MatrixLookup& lookup,
                                                         StepMeter meter = {});

}  // namespace morvex_engine::linear_algebra
