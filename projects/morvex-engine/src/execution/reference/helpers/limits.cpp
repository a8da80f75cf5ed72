/*
 * Charges work to the step budget of the running request, so that large lists, matrices and exact
 * numbers have their price. The makers of lists and matrices and the estimates for arithmetic all
 * go through `spend`, which alone changes the budget. The estimates look only at the length of the
 * operands and say whether the work may go ahead; the arithmetic itself is left to the caller.
 */
#include "morvex-engine/src/execution/reference/helpers/limits.hpp"

#include <algorithm>
#include <cmath>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {

using morvex_numeric::Integer;
using morvex_numeric::Rational;

// No control or an empty budget means no limit. A charge that doesn't fit takes what is left: with
// 10 steps, a charge of 12 leaves 0 and returns false, so later charges above zero fail too.
bool spend(Session& session, uint64_t steps) {
  if (!session.control) return true;
  std::optional<uint64_t>& budget = *session.control->budget;
  if (!budget) return true;
  const bool enough = steps <= *budget;
  *budget = enough ? *budget - steps : 0;
  return enough;
}

Result<TermId> new_list(Session& session, Children items) {
  if (!spend(session, items.size())) return budget_exceeded();
  return push_list(session, items);
}

Result<TermId> with_items(Session& session, TermId container, Children items) {
  if (!session.terms.head(container)) return new_list(session, items);
  if (!spend(session, items.size())) return budget_exceeded();
  return session.terms.push_like(container, items);
}

MatrixRef new_matrix(Session& session, linear_algebra::MatrixValue matrix) {
  const uint64_t words = matrix.visit(
      []<class T>(const linear_algebra::StridedView<T>&) -> uint64_t { return sizeof(T) / sizeof(uint64_t); });
  // Should the budget end here, this matrix is the last one.
  spend(session, words * matrix.rows() * matrix.cols());
  return session.matrices().intern(std::move(matrix));
}

namespace {

// The length of an exact number; others have a fixed size.
double limbs(const NumericValue& number) {
  uint64_t bits = 0;
  if (const auto* integer = number.get_if<Integer>()) bits = integer->bits();
  if (const auto* fraction = number.get_if<Rational>()) {
    bits = fraction->numerator().bits() + fraction->denominator().bits();
  }
  return static_cast<double>(bits) / 64;
}

constexpr double short_number = 100;

// Multiplying numbers of so many limbs takes about as long as this many instructions.
bool spend_on_limbs(Session& session, double longer, double shorter) {
  // 400 limbs by 100 cost 400 * 10 / 8 = 500 steps; up to 100 limbs nothing is charged.
  return longer <= short_number || spend(session, static_cast<uint64_t>(longer * std::sqrt(shorter) / 8));
}

}  // namespace

bool spend_on_product(Session& session, const NumericValue& left, const NumericValue& right) {
  if (left.get_if<Rational>() || right.get_if<Rational>()) return spend_on_quotient(session, left, right);
  // The braces matter: this form of minmax returns copies, while the one of two arguments would
  // return references to temporaries that are gone after this line.
  const auto [shorter, longer] = std::minmax({limbs(left), limbs(right)});
  return spend_on_limbs(session, longer, shorter);
}

// Most of the time goes into the common factors of numerator and denominator.
bool spend_on_quotient(Session& session, const NumericValue& left, const NumericValue& right) {
  const auto [shorter, longer] = std::minmax({limbs(left), limbs(right)});
  // The floor of 1 keeps a long number against one of 0 limbs from being free: 200 limbs then cost
  // 200 / 25 = 8 steps.
  return longer <= short_number || spend(session, static_cast<uint64_t>(longer * std::max(shorter, 1.0) / 25));
}

bool spend_on_power(Session& session, const NumericValue& base, const NumericValue& exponent) {
  const int64_t power = exponent.as_exact_integer().value_or(0);
  if (power < -int64_t{Integer::max_exponent} || power > int64_t{Integer::max_exponent}) return true;  // refused anyway
  // The power grows to about this length: 2 limbs to the 300th give 600, charged as 600 *
  // sqrt(600) / 8, or 1837 steps.
  const double result = limbs(base) * std::fabs(static_cast<double>(power));
  return spend_on_limbs(session, result, result);
}

}  // namespace morvex_engine
