// Ranges of integers, and the values that a body takes over an iterator: {n}, {i, n}, {i, a, b} or {i, a, b, s}.
#pragma once

#include <vector>

#include "morvex-engine/src/terms/outcome.hpp"

namespace morvex_engine {

class Session;

// The integers from 1 to n, from a to b, or from a to b by steps of s: {n}, {a, b} or {a, b, s}. None for other bounds
// and for a range that is too long.
std::optional<std::vector<TermId>> range_between(Session& session, Terms bounds);

// None for an iterator of another shape. The body is evaluated for each value in order.
Maybe<std::vector<TermId>> table_values_session(Session& session, TermId body, TermId iterator);

}  // namespace morvex_engine
