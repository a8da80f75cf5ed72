#include "morvex-engine/src/execution/compiler/chains.hpp"

#include <algorithm>

namespace morvex_engine::execution::compiler {

namespace {

bool is_order(SemanticOperator head) {
  using enum SemanticOperator::Kind;
  return head == Less || head == Greater || head == LessEqual || head == GreaterEqual;
}

template <class Accepts>
bool collect(const morvex_ir::TermStore& terms, TermId term, Accepts accepts, std::vector<TermId>& operands,
             std::vector<SemanticOperator>* operators) {
  const size_t first_operand = operands.size();
  const size_t first_operator = operators ? operators->size() : 0;
  while (true) {
    const auto head = terms.head(term);
    const auto arguments = terms.children(term);
    if (!head || !head->semantic() || !accepts(*head->semantic()) || arguments.size() != 2) break;
    operands.push_back(arguments[1]);
    if (operators) operators->push_back(*head->semantic());
    term = arguments[0];
  }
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

}  // namespace morvex_engine::execution::compiler
