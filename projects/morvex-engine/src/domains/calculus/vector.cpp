/*
 * Builds the vector operators from single partial derivatives. Each computation makes its own
 * Partials, which differentiates, folds and collects conditions, and which finally hands them over
 * together with the value. Requests whose shape or entries don't suit the operator return through
 * refused, with an echo and without conditions. An error in a derivative or a fold ends the
 * request at once.
 */
#include "morvex-engine/src/domains/calculus/vector.hpp"

#include "morvex-engine/src/domains/calculus/derivative.hpp"
#include "morvex-engine/src/terms/containers.hpp"

namespace morvex_engine::calculus {
namespace {

// Takes derivatives and gathers their conditions.
class Partials {
 public:
  Partials(Workspace& work, const CalculusAssumptions& assumptions) : work_(work), assumptions_(assumptions) {}

  Result<TermId> of(TermId term, SymbolId variable) {
    const ConditionalTerm derivative = TRY(differentiate_checked(work_, term, variable, assumptions_));
    // Conditions are appended as they come, and equal ones aren't merged here.
    conditions_.insert(conditions_.end(), derivative.conditions.begin(), derivative.conditions.end());
    return work_.fold(derivative.term);
  }

  Result<std::vector<TermId>> by_each(TermId term, const std::vector<SymbolId>& variables) {
    std::vector<TermId> row;
    for (SymbolId variable : variables) row.push_back(TRY(of(term, variable)));
    return row;
  }

  template <class Value>
  CalculusResult<Value> answer(Value value) {
    // Moves the conditions out, so this must be called once, after the last derivative.
    return {std::move(value), std::move(conditions_)};
  }

 private:
  Workspace& work_;
  const CalculusAssumptions& assumptions_;
  std::vector<morvex_types::Condition> conditions_;
};

// Conditions gathered before a refusal are dropped, since there is no value that they could
// qualify.
template <class Value>
CalculusResult<Value> refused(Value echo) {
  return {std::move(echo), {}, Diagnostic(DiagnosticCode::UnsupportedOperation)};
}

}  // namespace

Result<CalculusResult<value::Gradient>> gradient_checked(Workspace& work, const request::Gradient& asked,
                                                         const CalculusAssumptions& assumptions) {
  Partials partials(work, assumptions);
  std::vector<TermId> components = TRY(partials.by_each(asked.term, asked.variables));
  // Of a field of vectors the rules would give the transpose of what is meant.
  if (any_list(work.session(), components)) return refused(value::Gradient{asked.variables, {}, asked.term});
  return partials.answer(value::Gradient{asked.variables, std::move(components), asked.term});
}

// One row for each function and one column for each variable: x*y and x, taken by x and y, give
// the rows y, x and 1, 0.
Result<CalculusResult<value::Jacobian>> jacobian_checked(Workspace& work, const request::Jacobian& asked,
                                                         const CalculusAssumptions& assumptions) {
  Partials partials(work, assumptions);
  value::Rows rows;
  for (TermId term : asked.terms) rows.push_back(TRY(partials.by_each(term, asked.variables)));
  return partials.answer(value::Jacobian{asked.terms, asked.variables, std::move(rows)});
}

// The row's variable is taken first and the column's second, and the folded first derivative
// serves its whole row. Symmetry isn't used: two variables take 2 + 4 derivatives, and the
// conditions of both mixed ones are kept. For x^2*y the rows are 2*y, 2*x and 2*x, 0.
Result<CalculusResult<value::Hessian>> hessian_checked(Workspace& work, const request::Hessian& asked,
                                                       const CalculusAssumptions& assumptions) {
  Partials partials(work, assumptions);
  value::Rows rows;
  for (SymbolId variable : asked.variables) {
    const TermId first = TRY(partials.of(asked.term, variable));
    rows.push_back(TRY(partials.by_each(first, asked.variables)));
  }
  return partials.answer(value::Hessian{asked.variables, std::move(rows), asked.term});
}

Result<CalculusResult<value::Divergence>> divergence_checked(Workspace& work, const request::Divergence& asked,
                                                             const CalculusAssumptions& assumptions) {
  const auto& [components, variables] = asked;
  // A function, so that the echo term is built only when the request is refused.
  const auto echo = [&] {
    return refused(value::Divergence{asked.components, asked.variables, divergence_echo(work, asked)});
  };
  // Has to come before the loop, which uses the positions of the components for the variables too.
  if (components.size() != variables.size()) return echo();
  Partials partials(work, assumptions);
  std::vector<TermId> summands;
  for (size_t at = 0; at < components.size(); ++at) summands.push_back(TRY(partials.of(components[at], variables[at])));
  if (any_list(work.session(), summands)) return echo();  // it would go by the columns of a matrix
  // An empty field has divergence 0. After this there is at least one summand, and a single one is
  // folded already and needs no sum.
  if (summands.empty()) summands.push_back(work.integer(0));
  const TermId sum = summands.size() == 1 ? summands[0] : TRY(work.fold(work.add(summands)));
  return partials.answer(value::Divergence{components, variables, sum});
}

Result<CalculusResult<value::Curl>> curl_checked(Workspace& work, const request::Curl& asked,
                                                 const CalculusAssumptions& assumptions) {
  const auto& [components, variables] = asked;
  const size_t dimensions = variables.size();
  value::Curl found{components, variables, {}};
  // Settled before the loop, since the positions used there exist only if both lists have the full
  // 2 or 3 entries.
  if (components.size() != dimensions || (dimensions != 2 && dimensions != 3)) return refused(std::move(found));
  Partials partials(work, assumptions);
  // The curl of a plane field is the last component of that in space.
  for (size_t axis = dimensions == 2 ? 2 : 0; axis < 3; ++axis) {
    // The other two axes in cyclic order. Axis 2 takes 0 and 1, so the plane case never reaches
    // for a third component: {-y, x} gives 1 - (-1) = 2.
    const size_t from = (axis + 1) % 3, to = (axis + 2) % 3;
    const TermId forward = TRY(partials.of(components[to], variables[from]));
    const TermId backward = TRY(partials.of(components[from], variables[to]));
    found.curl.push_back(TRY(work.fold(work.difference(forward, backward))));
  }
  return partials.answer(std::move(found));
}

TermId divergence_echo(const Workspace& work, const request::Divergence& asked) {
  return work.apply(SemanticOperator::Divergence, {work.list(asked.components), work.symbol_list(asked.variables)});
}

}  // namespace morvex_engine::calculus
