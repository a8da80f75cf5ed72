// Sums, products, differences and powers of terms, folded as far as they can be.
#pragma once

#include <utility>

#include "morvex-engine/src/execution/execution_host/outcome.hpp"

namespace morvex_engine {

class Session;

TermId fold_plus_symbolic(Session& session, Terms summands);
TermId fold_times_symbolic(Session& session, Terms factors);
TermId fold_power_symbolic(Session& session, Terms base_and_exponent);
TermId fold_subtract_symbolic(Session& session, Terms operands);  // a difference of two, a negation of one

// The numeric coefficient of a summand, and the rest.
std::pair<NumericValue, TermId> split_numeric_coeff_session(Session& session, TermId summand);

// One of the six operators of arithmetic.
Result<TermId> evaluate_arithmetic_terms(Session& session, SemanticOperator operation, Terms operands);

}  // namespace morvex_engine
