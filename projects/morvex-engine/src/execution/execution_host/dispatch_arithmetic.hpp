// Arithmetic, comparison, logic, predicates and the functions of one argument, and their rows.
#pragma once

#include "morvex-engine/src/execution/execution_host/dispatch.hpp"
#include "morvex-engine/src/terms/unary.hpp"

namespace morvex_engine {

Outcome apply_arithmetic(ExecutionHost&, SemanticOperator, Args);
Outcome apply_mod_quotient(ExecutionHost&, SemanticOperator, Args);
Outcome apply_min_max(ExecutionHost&, SemanticOperator, Args);
Outcome apply_compare(ExecutionHost&, SemanticOperator, Args);
Outcome apply_equality(ExecutionHost&, SemanticOperator, Args);
Outcome apply_identity(ExecutionHost&, SemanticOperator, Args);
Outcome apply_logical(ExecutionHost&, SemanticOperator, Args);
Outcome apply_predicate(ExecutionHost&, SemanticOperator, Args);
Outcome apply_member_of(ExecutionHost&, SemanticOperator, Args);
Outcome apply_unary(ExecutionHost&, SemanticOperator, Args);
Outcome apply_special_unary(ExecutionHost&, SemanticOperator, Args);

// A row with a count lets its routine rely on it: apply_equality and apply_identity read slots[0]
// and slots[1] without a test. Rows without one keep -1.
constexpr void add_arithmetic(Dispatch& table) {
  using enum SemanticOperator::Kind;
  add(table, {Add, Subtract, Multiply, Divide, Power, Negate}, {apply_arithmetic});
  add(table, {Mod, Quotient}, {apply_mod_quotient});
  add(table, {Max, Min}, {apply_min_max});

  // No count, because chains such as a < b < c are allowed; apply_compare itself refuses fewer
  // than two operands.
  add(table, {Less, Greater, LessEqual, GreaterEqual}, {apply_compare});
  add(table, {Equal, Unequal}, {apply_equality, 2});
  add(table, {Identical, Unidentical}, {apply_identity, 2});
  // And and Or take any number of operands, so the row has no count, and apply_logical checks for
  // Not and TrueQ that there is exactly one.
  add(table, {And, Or, Not, TrueQ}, {apply_logical});
  add(table,
      {EvenQ, IntegerQ, AtomQ, ListQ, NumericQ, NumberQ, PossibleZeroQ, StringQ, Positive, VectorQ, MatrixQ, BooleanQ},
      {apply_predicate, 1});
  add(table, {MemberOf}, {apply_member_of, 2});

  for (SemanticOperator operation : unary_operators) add(table, {operation}, {apply_unary, 1});
  // The operators with bytes 0 to 15. None of them may have a row already, since add asserts that
  // the row is still empty.
  for (uint8_t function = 0; function < 16; ++function) {
    add(table, {SemanticOperator::from_byte(function)}, {apply_special_unary});
  }
}

}  // namespace morvex_engine
