// Stands in for what isn't built yet: everything here refuses. Whoever writes a function takes it out.
#include "morvex-engine/src/domains/linear_algebra/exact/eigen.hpp"
#include "morvex-engine/src/domains/linear_algebra/exact/eliminate.hpp"
#include "morvex-engine/src/domains/linear_algebra/exact/scalars.hpp"
#include "morvex-engine/src/domains/linear_algebra/exact/solve.hpp"

namespace morvex_engine::linear_algebra {
namespace {

// One helper serves every return type here, because a Diagnostic converts to a Result of any of
// them. The detail tells this refusal from others with the same code.
Diagnostic not_built() { return Diagnostic(DiagnosticCode::UnsupportedOperation).detail("reason", "not_built"); }

}  // namespace

// The parameters have no names because nothing reads them: an empty or wrongly shaped matrix gets
// the same answer as a good one.
Result<RrefResult> rref_rational(const MatrixValue&) { return not_built(); }
Result<RankResult> rank_exact(const MatrixValue&) { return not_built(); }
Result<ExactScalarResult> det_bareiss(const MatrixValue&) { return not_built(); }

// Even a system without a solution gets a refusal here, not an outcome with a disposition.
Result<ExactSolveOutcome> solve_exact(const MatrixValue&, const MatrixValue&) { return not_built(); }
Result<ExactSolveOutcome> right_solve_exact(const MatrixValue&, const MatrixValue&) { return not_built(); }
Result<ExactSolveOutcome> invert_exact(const MatrixValue&) { return not_built(); }
Result<NullSpaceResult> nullspace_exact(const MatrixValue&) { return not_built(); }

Result<ExactScalarResult> trace_exact(const MatrixValue&) { return not_built(); }
Result<ExactScalarResult> norm2_exact(const MatrixValue&) { return not_built(); }

Result<MatrixValue> eigenvalues_exact(const MatrixValue&) { return not_built(); }
Result<MatrixValue> eigenvectors_exact(const MatrixValue&) { return not_built(); }
Result<MatrixValue> matrix_exp_exact(const MatrixValue&) { return not_built(); }

}  // namespace morvex_engine::linear_algebra
