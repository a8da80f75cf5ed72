// The table that gives each built-in operator its operation.
//
// Every family of operations fills its rows in a header of its own (dispatch_...hpp). An operator without a row stays
// unevaluated and marks the run.
#pragma once

#include <array>
#include <cassert>
#include <cstdint>
#include <initializer_list>

#include "morvex-engine/src/terms/outcome.hpp"

namespace morvex_engine {

class ExecutionHost;

struct Operation {
  Outcome (*run)(ExecutionHost&, SemanticOperator, Args) = nullptr;
  int8_t operands = -1;  // another number of them is refused; -1: the operation tests
};

using Dispatch = std::array<Operation, 296>;  // by the operator's code

constexpr uint32_t code_of(SemanticOperator operation) {
  switch (operation.byte()) {
#define X(label, byte, code) \
  case byte:                 \
    return code;
    MORVEX_ELEMENTARY_FUNCTIONS(X)
    MORVEX_OPERATORS(X)
#undef X
  }
  return 0;
}

constexpr void add(Dispatch& table, std::initializer_list<SemanticOperator> operators, Operation operation) {
  for (SemanticOperator one : operators) {
    Operation& row = table[code_of(one)];
    assert(!row.run);  // g++ doesn't take `operation.run` itself for a constant under its sanitizers
    row = operation;
  }
}

const Operation& operation_of(SemanticOperator operation);

}  // namespace morvex_engine
