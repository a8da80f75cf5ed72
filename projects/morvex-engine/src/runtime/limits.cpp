/*
 * Charges the session's meter for lists, matrices and arithmetic. The list makers charge before
 * they build and give up when the budget doesn't reach; new_matrix charges too but still makes its
 * matrix.
 */
#include "morvex-engine/src/runtime/limits.hpp"

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/domains/linear_algebra/price.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {

bool spend(Session& session, uint64_t steps) { return session.meter().spend(steps); }

Result<TermId> new_list(Session& session, Children items) {
  if (!spend(session, items.size())) return budget_exceeded();
  return push_list(session, items);
}

Result<TermId> with_items(Session& session, TermId container, Children items) {
  // new_list makes its own charge, so this line comes before the one below and the items are paid
  // for once.
  if (!session.terms.head(container)) return new_list(session, items);
  if (!spend(session, items.size())) return budget_exceeded();
  return session.terms.push_like(container, items);
}

MatrixRef new_matrix(Session& session, linear_algebra::MatrixValue matrix) {
  // Should the budget end here, this matrix is the last one.
  spend(session, bytes_in(matrix) / sizeof(uint64_t) + linear_algebra::passing_steps(matrix));
  // The charge reads the matrix, so it comes before the move. 800 bytes cost 100 steps, besides
  // those of passing_steps.
  return session.matrices().intern(std::move(matrix));
}

bool spend_on_product(Session& session, const NumericValue& left, const NumericValue& right) {
  return session.meter().spend_on_product(left, right);
}

bool spend_on_quotient(Session& session, const NumericValue& left, const NumericValue& right) {
  return session.meter().spend_on_quotient(left, right);
}

bool spend_on_power(Session& session, const NumericValue& base, const NumericValue& exponent) {
  return session.meter().spend_on_power(base, exponent);
}

}  // namespace morvex_engine
