// Applied functions, rules, patterns and algebra, and their rows.
#pragma once

#include "morvex-engine/src/execution/execution_host/dispatch.hpp"

namespace morvex_engine {

Outcome apply_apply(ExecutionHost&, SemanticOperator, Args);
Outcome apply_apply_head(ExecutionHost&, SemanticOperator, Args);
Outcome apply_map(ExecutionHost&, SemanticOperator, Args);
Outcome apply_map_indexed(ExecutionHost&, SemanticOperator, Args);
Outcome apply_map_thread(ExecutionHost&, SemanticOperator, Args);
Outcome apply_map_at(ExecutionHost&, SemanticOperator, Args);
Outcome apply_map_all(ExecutionHost&, SemanticOperator, Args);
Outcome apply_form(ExecutionHost&, SemanticOperator, Args);
Outcome apply_function(ExecutionHost&, SemanticOperator, Args);
Outcome apply_replace_all(ExecutionHost&, SemanticOperator, Args);
Outcome apply_collect_matches(ExecutionHost&, SemanticOperator, Args);
Outcome apply_matches(ExecutionHost&, SemanticOperator, Args);
Outcome apply_algebra(ExecutionHost&, SemanticOperator, Args);

// Operators that share a row share the routine, which can tell them apart by the operator it is
// passed. The table lets a new operator be added here without touching the lookup.
constexpr void add_functions(Dispatch& table) {
  using enum SemanticOperator::Kind;
  add(table, {Apply}, {apply_apply, 2});
  // Without a count, so the routine itself has to deal with any number of operands. The same holds
  // for Function below.
  add(table, {ApplyHead}, {apply_apply_head});
  add(table, {Map}, {apply_map, 2});
  add(table, {MapIndexed}, {apply_map_indexed, 2});
  add(table, {MapThread}, {apply_map_thread, 2});
  add(table, {MapAt}, {apply_map_at, 3});
  add(table, {MapAll}, {apply_map_all, 2});

  add(table, {Rule, RuleDeferred}, {apply_form, 2});
  add(table, {Function}, {apply_function});
  add(table, {ReplaceAll}, {apply_replace_all, 2});
  add(table, {CollectMatches}, {apply_collect_matches, 2});
  add(table, {Matches}, {apply_matches, 2});

  // One routine serves three rows because the count belongs to the row: Factor is held to one
  // operand, Collect to two and Resultant to three. Moving an operator to another of these rows
  // changes how many operands apply_algebra gets for it.
  add(table, {Cancel, Expand, Factor, Simplify}, {apply_algebra, 1});
  add(table, {Collect, Exponent, Coefficient, Discriminant, PolynomialGCD}, {apply_algebra, 2});
  add(table, {Resultant, PolynomialRemainder}, {apply_algebra, 3});
}

}  // namespace morvex_engine
