#include "morvex-engine/src/terms/compare.hpp"

#include <algorithm>

#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/structure.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace morvex_engine {

using morvex_ir::TermKind;

std::optional<bool> compare_numbers(SemanticOperator comparison, const NumericValue& left, const NumericValue& right) {
  const auto a = left.as_exact_integer(), b = right.as_exact_integer();
  const auto order = a && b ? std::optional(*a <=> *b) : morvex_numeric::kernel_number::compare(left, right);
  if (!order) return std::nullopt;
  switch (comparison) {
    case SemanticOperator::Less:
      return *order < 0;
    case SemanticOperator::Greater:
      return *order > 0;
    case SemanticOperator::LessEqual:
      return *order <= 0;
    case SemanticOperator::GreaterEqual:
      return *order >= 0;
    case SemanticOperator::Equal:
      return *order == 0;
    case SemanticOperator::Unequal:
      return *order != 0;
    default:
      return std::nullopt;
  }
}

Maybe<TermId> compare_list_broadcast(Session& session, SemanticOperator comparison, TermId left, TermId right) {
  const TermStore& terms = session.terms;
  if (!terms.is_kind(left, TermKind::Collection) && !terms.is_kind(right, TermKind::Collection)) return std::nullopt;
  const auto undecided = [&](TermId x, TermId y) { return push_semantic(session, comparison, {x, y}); };
  return thread_over_lists(
      session, left, right,
      [&](TermId x, TermId y) -> Maybe<TermId> {
        const NumericValue *a = terms.number(x), *b = terms.number(y);
        if (!a || !b) return undecided(x, y);
        const auto holds = compare_numbers(comparison, *a, *b);
        if (!holds) return helpers::diag("compare_failed");
        return push_bool(session, *holds);
      },
      undecided);
}

std::optional<bool> collection_structural_equal(const TermStore& terms, TermId left, TermId right) {
  if (!terms.is_kind(left, TermKind::Collection) || !terms.is_kind(right, TermKind::Collection)) return std::nullopt;
  return std::ranges::equal(terms.children(left), terms.children(right),
                            [&](TermId x, TermId y) { return terms.structural_eq(x, y); });
}

}  // namespace morvex_engine
