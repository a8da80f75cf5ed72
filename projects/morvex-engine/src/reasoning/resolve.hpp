// What the names in a matrix request stand for in a session.
#pragma once

#include "morvex-engine/src/domains/linear_algebra/request.hpp"

namespace morvex_engine {
class Session;
}

namespace morvex_engine::linear_algebra {

// Looks up names that are bound to a matrix. It refers to the session.
MatrixLookup matrix_lookup(const Session& session);

// A name that is bound to a matrix, or to a list that can be read as one, becomes a reference; every other operand
// stays.
MatrixOperand resolve_matrix_operand(Session& session, const MatrixOperand& operand);
// The same for every operand of a request. Goes before each run of the provider.
LinearAlgebraRequest resolve_own_numeric_bindings(Session& session, const LinearAlgebraRequest& request);
// Whether every operand is a matrix. Decides if x*y, x/y, x^y or Dot[x, y] runs as a matrix request.
bool operands_are_matrices(Session& session, const LinearAlgebraRequest& request);

}  // namespace morvex_engine::linear_algebra
