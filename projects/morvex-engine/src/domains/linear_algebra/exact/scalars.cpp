/*
 * Sums a diagonal, or the squares of a vector, in exact fractions, paying the meter before each
 * step whose cost grows with the numbers. Matrices of machine numbers are refused first, so no
 * rounded value enters an exact result. The norm goes on to perfect_sqrt_rational, and a root that
 * isn't a fraction becomes a refusal, not an approximation.
 */
#include "morvex-engine/src/domains/linear_algebra/exact/scalars.hpp"

#include <algorithm>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/element.hpp"
#include "morvex-engine/src/prices.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace morvex_engine::linear_algebra {

using enum DiagnosticCode;

Result<ExactScalarResult> trace_exact(const MatrixValue& matrix, StepMeter meter) {
  return matrix.visit([&]<class T>(const StridedView<T>& entries) -> Result<ExactScalarResult> {
    if constexpr (std::same_as<T, double>) {
      return refusal(TypeMismatch, "trace_exact_rejects_machine");
    } else {
      Rational sum;
      // A 2 by 3 matrix adds two entries, and an empty one gives 0.
      for (uint64_t i = 0; i < std::min(entries.rows(), entries.cols()); ++i) {
        // Refused inside the loop, so a complex matrix with an empty diagonal still has trace 0.
        if constexpr (std::same_as<T, ExactComplex>) {
          return refusal(UnsupportedOperation, "trace_entry_complex_pending");
        } else {
          const Rational entry = widened<Rational>(entries(i, i));
          if (!meter.spend(fraction_steps(sum, entry))) return budget_exceeded();
          sum = Rational::add(sum, entry);
        }
      }
      return ExactScalarResult{std::move(sum)};
    }
  });
}

Result<ExactScalarResult> norm2_exact(const MatrixValue& vector, StepMeter meter) {
  if (vector.is_machine()) return refusal(TypeMismatch, "norm2_exact_rejects_machine");
  // A 1 by 1 matrix passes as a vector.
  if (vector.is_empty() || (vector.rows() != 1 && vector.cols() != 1)) {
    return refusal(ShapeMismatch, "norm_requires_vector").detail("shape", to_string(vector.shape()));
  }
  if (vector.parent() == ElementParentKind::ComplexExact) {
    return refusal(UnsupportedOperation, "norm_entry_complex_pending");
  }
  Rational squares;
  for (const Rational& entry : TRY(vector.to_rationals_row_major())) {
    // The square is about twice as long as the entry, hence the doubled price of adding it.
    if (!meter.spend(2 + fraction_steps(entry, entry) + 2 * fraction_steps(squares, entry))) return budget_exceeded();
    squares = Rational::add(squares, Rational::mul(entry, entry));
  }
  if (!meter.spend(root_steps(limbs_in(squares)))) return budget_exceeded();
  // Entries 3 and 4 give 25 and the norm 5, while 1 and 1 give 2 and are refused.
  auto norm = perfect_sqrt_rational(squares);
  if (!norm) return refusal(UnsupportedOperation, "norm2_non_perfect_square");
  return ExactScalarResult{*std::move(norm)};
}

std::optional<Rational> perfect_sqrt_rational(const Rational& square) {
  auto root = morvex_numeric::kernel_number::sqrt(NumericValue(square.clone()));
  // A failed computation and an irrational root both end as none.
  if (!root || !*root) return {};
  // The root of 9 may come back as an Integer, that of 4/9 as the Rational 2/3.
  if (auto* integer = (*root)->get_if<Integer>()) return std::move(*integer);
  return std::move(*(*root)->get_if<Rational>());
}

}  // namespace morvex_engine::linear_algebra
