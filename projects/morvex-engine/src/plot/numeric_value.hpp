// The machine value of a term that was evaluated exactly, such as Sin[2*Pi*0.3]/3.
#pragma once

#include <optional>

#include "morvex-engine/src/names.hpp"

namespace morvex_engine {

class Session;

namespace plot {

// Of a number, Pi or E, and of sums, differences, products, quotients, powers, square roots, absolute values, negations
// and elementary functions of what has one; nothing for any other term. Every value on the way is finite and real, so
// what overflows, ends in a pole or leaves the real numbers has none. Nothing is evaluated.
std::optional<double> numeric_value(const Session& session, TermId term);

}  // namespace plot
}  // namespace morvex_engine
