// The machine value of a term that was evaluated exactly, such as Sin[2*Pi*0.3]/3.
#pragma once

#include <optional>

#include "morvex-engine/src/names.hpp"

namespace morvex_engine {

class Session;

namespace plot {

// Of a number, Pi or E, and of sums, differences, products, quotients, powers, square roots, absolute values, negations
// and elementary functions of what has one; nothing for any other term. Every value on the way is finite and real, so
// what overflows, ends in a pole or leaves the real numbers has none. Odd roots are real, except in the
// matrix-surface mode. Nothing is evaluated.
std::optional<double> numeric_value(const Session& session, TermId term);

// Whether the term may have a value that `numeric_value` doesn't find: it holds a call like Sec[0.3] or Floor[0.3*Pi].
// A built-in operator of a pole, an overflow, Null or what isn't real is no such call: it has no value either.
bool is_undecided(const Session& session, TermId term);

}  // namespace plot
}  // namespace morvex_engine
