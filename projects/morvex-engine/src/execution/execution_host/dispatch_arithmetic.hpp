// Arithmetic, comparison, logic, predicates and the functions of one argument, and their rows.
#pragma once

#include "morvex-engine/src/execution/execution_host/dispatch.hpp"

namespace morvex_engine {

Outcome apply_arithmetic(ExecutionHost&, SemanticOperator, Args);
Outcome apply_mod_quotient(ExecutionHost&, SemanticOperator, Args);
Outcome apply_min_max(ExecutionHost&, SemanticOperator, Args);

constexpr void add_arithmetic(Dispatch& table) {
  using enum SemanticOperator::Kind;
  add(table, {Add, Subtract, Multiply, Divide, Power, Negate}, {apply_arithmetic});
  add(table, {Mod, Quotient}, {apply_mod_quotient});
  add(table, {Max, Min}, {apply_min_max});
}

}  // namespace morvex_engine
