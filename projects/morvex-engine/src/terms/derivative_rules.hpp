// The derivatives of the elementary functions, as terms.
#pragma once

#include <cstdint>

#include "morvex-ir/src/build/builder.hpp"

namespace morvex_engine {

struct UnaryDerivativeRule {
  uint64_t arity;
  // f'(u) as it stands: nothing is folded, and the derivative of u isn't in it.
  morvex_ir::TermId (*derivative)(morvex_ir::TermBuilder& terms, morvex_ir::TermId u);
  uint8_t function;  // its own number
  uint8_t class_;    // 2: there is none at zero
};

// By the number of the elementary function, 0 to 15.
const UnaryDerivativeRule& lookup_unary(uint8_t function);

}  // namespace morvex_engine
