/*
 * Flattens comparisons into a list of operands and a list of the operators between them. Nested
 * chains are walked from the outermost application down the first arguments, which yields them
 * backwards, so the new entries are reversed at the end. Joined comparisons are already in order
 * and only have to meet at equal terms. Results are appended to the caller's vectors, which stay
 * untouched when the answer is false.
 */
#include "morvex-engine/src/execution/compiler/chains.hpp"

#include <algorithm>

namespace morvex_engine::execution::compiler {

namespace {

bool is_order(SemanticOperator head) {
  using enum SemanticOperator::Kind;
  return head == Less || head == Greater || head == LessEqual || head == GreaterEqual;
}

// For Less[Less[a, b], c] the loop pushes c, then b, and stops at a, which is pushed last;
// reversing gives a, b, c.
template <class Accepts>
bool collect(const morvex_ir::TermStore& terms, TermId term, Accepts accepts, std::vector<TermId>& operands,
             std::vector<SemanticOperator>* operators) {
  // The vectors may already hold entries of the caller, so only what comes after these positions
  // is reversed.
  const size_t first_operand = operands.size();
  const size_t first_operator = operators ? operators->size() : 0;
  while (true) {
    const auto head = terms.head(term);
    const auto arguments = terms.children(term);
    if (!head || !head->semantic() || !accepts(*head->semantic()) || arguments.size() != 2) break;
    // The second argument is kept whole, even when it is a comparison itself.
    operands.push_back(arguments[1]);
    if (operators) operators->push_back(*head->semantic());
    term = arguments[0];
  }
  // Not one application was accepted. This has to be asked before the leftmost operand is pushed.
  if (operands.size() == first_operand) return false;
  operands.push_back(term);
  std::reverse(operands.begin() + static_cast<std::ptrdiff_t>(first_operand), operands.end());
  if (operators) std::reverse(operators->begin() + static_cast<std::ptrdiff_t>(first_operator), operators->end());
  return true;
}

}  // namespace

bool collect_compare_chain_args(const morvex_ir::TermStore& terms, SemanticOperator head, TermId term,
                                std::vector<TermId>& operands) {
  return collect(
      terms, term, [head](SemanticOperator other) { return other == head; }, operands, nullptr);
}

bool collect_mixed_compare_chain(const morvex_ir::TermStore& terms, TermId term, std::vector<TermId>& operands,
                                 std::vector<SemanticOperator>& operators) {
  return collect(terms, term, is_order, operands, &operators);
}

bool collect_joined_compare_chain(const morvex_ir::TermStore& terms, TermId term, std::vector<TermId>& operands,
                                  std::vector<SemanticOperator>& operators) {
  const auto comparisons = terms.children(term);
  const auto is_comparison = [&](TermId comparison) {
    const auto head = terms.head(comparison);
    const auto operation = head ? head->semantic() : std::nullopt;
    return operation && (is_order(*operation) || *operation == SemanticOperator::Equal) &&
           terms.children(comparison).size() == 2;
  };
  const auto are_apart = [&](TermId left, TermId right) { return terms.children(left)[1] != terms.children(right)[0]; };
  // The order matters: are_apart reads two arguments of each comparison, which is_comparison has
  // to establish first.
  if (comparisons.size() < 2 || !std::ranges::all_of(comparisons, is_comparison) ||
      std::ranges::adjacent_find(comparisons, are_apart) != comparisons.end()) {
    return false;
  }
  // And[Less[a, b], Equal[b, c]] gives a here, then b and c from the second arguments, with the
  // operators Less and Equal.
  operands.push_back(terms.children(comparisons[0])[0]);
  for (TermId comparison : comparisons) {
    operands.push_back(terms.children(comparison)[1]);
    operators.push_back(*terms.head(comparison)->semantic());
  }
  return true;
}

}  // namespace morvex_engine::execution::compiler
