/*
 * Builds the table of built-in operations as a constant from the rows of three families, and finds
 * an operator's row in it by the operator's code.
 */
#include "morvex-engine/src/execution/execution_host/dispatch.hpp"

#include "morvex-engine/src/execution/execution_host/dispatch_arithmetic.hpp"
#include "morvex-engine/src/execution/execution_host/dispatch_functions.hpp"
#include "morvex-engine/src/execution/execution_host/dispatch_lists.hpp"

namespace morvex_engine {
namespace {

constexpr Dispatch dispatch = [] {
  Dispatch table;
  add_arithmetic(table);
  add_lists(table);
  add_functions(table);
  return table;
}();

}  // namespace

const Operation& operation_of(SemanticOperator operation) { return dispatch[operation.discriminant()]; }

}  // namespace morvex_engine
