// Algebra on sums and products as they stand. It knows a few shapes, such as (x^2 - 1)/(x - 1), and the powers of one
// variable in a sum; nothing here builds a polynomial. None means that the shape isn't known.
#pragma once

#include "morvex-engine/src/terms/outcome.hpp"

namespace morvex_engine {

class Session;

std::optional<TermId> cancel(Session& session, TermId expression);
std::optional<TermId> expand(Session& session, TermId expression);
std::optional<TermId> factor(Session& session, TermId expression);
std::optional<TermId> simplify(Session& session, TermId expression);

// The variable must be a name; any other term gives none.
std::optional<TermId> collect(Session& session, TermId expression, TermId variable);
std::optional<TermId> exponent(Session& session, TermId expression, TermId variable);  // none for 0
std::optional<TermId> coefficient(Session& session, TermId expression, TermId variable);
std::optional<TermId> discriminant(Session& session, TermId expression, TermId variable);

std::optional<TermId> polynomial_gcd(Session& session, TermId left, TermId right);
std::optional<TermId> resultant(Session& session, TermId left, TermId right, TermId variable);
std::optional<TermId> polynomial_remainder(Session& session, TermId dividend, TermId divisor, TermId variable);

}  // namespace morvex_engine
