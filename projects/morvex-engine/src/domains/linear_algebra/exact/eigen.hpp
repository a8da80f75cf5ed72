// Eigenvalues, eigenvectors and exponentials where they have a closed form; everything else is refused.
#pragma once

#include "morvex-engine/src/domains/linear_algebra/value.hpp"

namespace morvex_engine::linear_algebra {

// Of diagonal matrices, and of symmetric 2 x 2 ones with rational eigenvalues: a row, the largest first.
Result<MatrixValue> eigenvalues_exact(const MatrixValue& matrix);
// One in each row, in the order of the eigenvalues.
Result<MatrixValue> eigenvectors_exact(const MatrixValue& matrix);
// Of diagonal matrices and of [[0, t], [-t, 0]], as machine numbers.
Result<MatrixValue> matrix_exp_exact(const MatrixValue& matrix);

}  // namespace morvex_engine::linear_algebra
