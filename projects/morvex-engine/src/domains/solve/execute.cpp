/*
 * Answers a solve request with rules, or gives the question back with the reason. execute_solve
 * sends the single equation or the system to its solver, and answer lets the set found through
 * only if it holds for the equations as they were asked, not just for their zero forms. A
 * diagnostic from the solver or from answer ends in question_term.
 */
#include "morvex-engine/src/domains/solve/execute.hpp"

#include <algorithm>
#include <string>

#include "morvex-engine/src/domains/calculus/point.hpp"
#include "morvex-engine/src/domains/solve/linear.hpp"
#include "morvex-engine/src/domains/solve/univariate.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine::solve {
namespace {

// The fold cancels x^2/x and 1/x - 1/x, so a root of the zero form need not be a solution.
Result<bool> is_defined_at(Workspace& work, std::span<const TermId> equations, const SolutionSet& set,
                           const SolutionBranch& branch) {
  calculus::Point point;
  // values[i] belongs to unknowns[i], so a branch must have a value for each unknown.
  for (size_t i = 0; i < set.unknowns.size(); ++i) point.insert(set.unknowns[i], work.number(branch.values[i].clone()));
  // All sides in one list, so that what they share is judged once.
  std::vector<TermId> sides;
  for (TermId equation : equations) std::ranges::copy(work.terms().children(equation), std::back_inserter(sides));
  // x^2/x == 0 folds to x with the root 0, but its left side isn't regular at 0, so that branch
  // fails here.
  return is_regular_at(work, work.list(sides), point, calculus::Regularity::Continuous);
}

// Machine numbers that cancel in the fold take exact ones with them: 2e20 + 1 - 2e20 is 0.
bool holds_machine_number(const Workspace& work, std::span<const TermId> equations) {
  // A number that is neither an Integer nor a Rational counts, wherever it stands in the
  // equations.
  return work.any_part(work.list(equations), [&](TermId part) {
    const NumericValue* number = work.number_of(part);
    return number && !number->get_if<Integer>() && !number->get_if<Rational>();
  });
}

// The branches in the order of their values as text: 10 comes before 9.
TermId materialize_solution_rules(const Workspace& work, const SolutionSet& set) {
  std::vector<std::pair<std::string, TermId>> keyed;
  for (const SolutionBranch& branch : set.branches) {
    std::string key;
    std::vector<TermId> rules;
    for (size_t i = 0; i < set.unknowns.size(); ++i) {
      const NumericValue& value = branch.values[i];
      // A single branch needs no key. The bar keeps the values of several unknowns apart: 1 and 12
      // give 1|12, while 11 and 2 give 11|2.
      if (set.branches.size() > 1) key += (i > 0 ? "|" : "") + value.to_render_string();
      rules.push_back(work.apply(SemanticOperator::Rule, {work.symbol(set.unknowns[i]), work.number(value.clone())}));
    }
    keyed.emplace_back(std::move(key), work.list(rules));
  }
  std::ranges::stable_sort(keyed, {}, &std::pair<std::string, TermId>::first);
  std::vector<TermId> entries;
  for (const auto& [key, entry] : keyed) entries.push_back(entry);
  return work.list(entries);
}

Result<SolveOutcome> answer(Workspace& work, std::span<const TermId> equations, Result<SolutionSet> found,
                            Diagnostic no_answer) {
  const SolutionSet set = TRY(std::move(found));
  // An empty set means that there is no solution only when its coverage is complete. Short of that
  // it shows nothing, and the question goes back.
  if (set.branches.empty() && set.coverage != CoverageStatus::Complete) return no_answer;
  if (holds_machine_number(work, equations)) return no_answer;
  for (const SolutionBranch& branch : set.branches) {
    // One undefined branch gives up the whole set, the other branches with it.
    if (!TRY(is_defined_at(work, equations, set, branch))) return no_answer;
  }
  return SolveOutcome{materialize_solution_rules(work, set), set.coverage};
}

}  // namespace

TermId question_term(Session& session, const SolveRequest& request) {
  const Workspace work(session);
  if (const auto* one = std::get_if<UnivariateEquation>(&request.value)) {
    return push_extension(session, "Solve", {one->equation, work.symbol(one->unknown)});
  }
  const auto& system = std::get<LinearEquations>(request.value);
  return push_extension(session, "Solve", {work.list(system.equations), work.symbol_list(system.unknowns)});
}

SolveOutcome execute_solve(Session& session, const SolveRequest& request, polynomial::RingTable& rings) {
  Workspace work(session);
  const auto* one = std::get_if<UnivariateEquation>(&request.value);
  const auto* system = std::get_if<LinearEquations>(&request.value);
  // The span of one equation points into request, which outlives the call. system is dereferenced
  // only when one is null.
  Result<SolveOutcome> outcome = one ? answer(work, {&one->equation, 1}, solve_univariate_equation(work, *one, rings),
                                              diag("unsupported_root_set"))
                                     : answer(work, system->equations, solve_linear_equations(work, *system),
                                              diag_linear("unsupported_linear_set"));
  if (outcome) return *std::move(outcome);
  return {question_term(session, request), std::move(outcome).error()};
}

}  // namespace morvex_engine::solve
