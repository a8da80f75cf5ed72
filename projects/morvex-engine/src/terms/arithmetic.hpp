// Arithmetic on terms: exact on numbers, folded as far as it goes on everything else. A fold never fails; what it can't
// bring together stays as it stands.
#pragma once

#include <optional>
#include <utility>

#include "morvex-engine/src/domains/linear_algebra/value.hpp"
#include "morvex-engine/src/terms/outcome.hpp"

namespace morvex_engine {

class Session;

// Like summands and like bases are brought together in order of first appearance, the number first. A product of sums
// is multiplied out. Nothing is sorted.
TermId fold_plus_symbolic(Session& session, Terms summands);
TermId fold_times_symbolic(Session& session, Terms factors);
TermId fold_power_symbolic(Session& session, Terms base_and_exponent);
TermId fold_subtract_symbolic(Session& session, Terms operands);  // a difference of two, a negation of one

// The numeric coefficient of a summand, and the rest.
std::pair<NumericValue, TermId> split_numeric_coeff_session(Session& session, TermId summand);

// The constant Infinity, or a number divided by zero.
bool is_infinity_kernel(const TermStore& terms, TermId term);
TermId push_indeterminate(Session& session);

// The exact complex number that a term stands for. None for real numbers.
std::optional<linear_algebra::ExactComplex> read_exact_complex(const Session& session, TermId term);
// A number, or a sum such as 0.5 + 2*I, as the one number that the kernels take beside machine numbers: without
// fractions. None where it would be rounded.
Maybe<TermId> as_machine_number(Session& session, TermId term);

// In the matrix-surface mode 1i/2 by itself is the machine number 0.5i. In a list it stays exact, since no matrix
// operation takes one that holds 0.5i beside 1/2.
enum class NumberPlace { Alone, InList };
// One of the six operators of arithmetic. All but the power take lists item by item; with lists that don't fit the
// operation stays as it was asked.
Result<TermId> evaluate_arithmetic_terms(Session& session, SemanticOperator operation, Terms operands,
                                         NumberPlace place = NumberPlace::Alone);
// The list or application with other items. A sum or a product is computed anew: one of a single operand is that
// operand.
Result<TermId> with_operands(Session& session, TermId container, Terms items);
// Mod or Quotient, rounded down: the remainder has the sign of the divisor.
Result<TermId> evaluate_mod_quotient_terms(Session& session, SemanticOperator operation, Terms operands);

}  // namespace morvex_engine
