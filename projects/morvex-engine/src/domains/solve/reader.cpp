/*
 * Holds what the readers of terms share: the zero form they start from, the checks on a term's
 * shape, and arithmetic that is paid for. Each arithmetic method first charges the session by the
 * size of its numbers, then calls the kernel, and passes the outcome to or_refused. That and the
 * shape checks fail through refusal_, so the same code reports in the words of the reader that
 * uses it.
 */
#include "morvex-engine/src/domains/solve/reader.hpp"

#include <algorithm>
#include <cassert>
#include <vector>

#include "base/src/stack_guard.hpp"
#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/solve/problem.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace morvex_engine::solve {

namespace kernel_number = morvex_numeric::kernel_number;

namespace {

// a + b - c + ... is parsed pair by pair, and a fold of that would make every partial sum.
Result<TermId> as_one_sum(const Workspace& work, TermId side) {
  // a + b - c yields -c, then b, then the remaining a, and the reversal restores a, b, -c. Only
  // left operands are opened, so in a - (b + c) the bracket stays one summand.
  std::vector<TermId> summands;
  while (true) {
    const auto sum = work.operands(side, SemanticOperator::Add, 2);
    const auto pair = sum ? sum : work.operands(side, SemanticOperator::Subtract, 2);
    if (!pair) break;
    TRY(work.spend(1));
    summands.push_back(sum ? (*pair)[1] : work.negative((*pair)[1]));
    side = (*pair)[0];
  }
  if (summands.empty()) return side;
  summands.push_back(side);
  std::ranges::reverse(summands);
  return work.add(summands);
}

}  // namespace

Result<TermId> equation_to_zero_form(Workspace& work, TermId equation) {
  const Constraint constraint = TRY(normalize_relational_application(work.terms(), equation));
  if (constraint.relation != ConstraintRelation::Equal) return diag("expected_equation");
  const TermId left = TRY(as_one_sum(work, constraint.lhs)), right = TRY(as_one_sum(work, constraint.rhs));
  return work.fold(TRY(work.fold(work.difference(left, right))));
}

// Meant for the start of each recursive step: a deep term ends in a diagnostic before the stack
// runs out, and each visit costs one step.
Result<void> Reader::enter() const {
  if (StackGuard::low()) return too_deep();
  return work_.spend(1);
}

Result<SemanticOperator> Reader::arithmetic_of(TermId term) const {
  using enum SemanticOperator::Kind;
  const auto operation = work_.operator_of(term);
  if (operation && calculus::is_arithmetic(*operation)) {
    const size_t count = work_.terms().children(term).size();
    // Add and Multiply may have any number of operands, Negate has one and the rest have two.
    // Callers index the operands without a check of their own and rely on this one.
    if (*operation == Add || *operation == Multiply || count == (*operation == Negate ? 1 : 2)) return *operation;
  }
  return refusal_("unsupported_term");
}

Result<int64_t> Reader::exponent_of(TermId term) const {
  if (const auto exponent = work_.int_exp(term)) return *exponent;
  return refusal_("non_integer_power");
}

// The pointer isn't null on success, so a caller may dereference it at once.
Result<const NumericValue*> Reader::denominator_of(TermId term) const {
  if (const NumericValue* number = work_.number_of(term)) return number;
  return refusal_("non_numeric_denominator");
}

Result<void> Reader::add_to(NumericValue& sum, const NumericValue& summand) const {
  // Priced as a product, since adding fractions multiplies their parts: 1/3 + 1/7 is (7 + 3)/21.
  if (!spend_on_product(work_.session(), sum, summand)) return budget_exceeded();
  // A failure returns before the assignment, so sum then keeps its old value.
  sum = TRY(or_refused(kernel_number::add(sum, summand), "add_overflow"));
  return {};
}

Result<NumericValue> Reader::product(const NumericValue& left, const NumericValue& right) const {
  if (!spend_on_product(work_.session(), left, right)) return budget_exceeded();
  return or_refused(kernel_number::mul(left, right), "mul_overflow");
}

Result<NumericValue> Reader::quotient(const NumericValue& dividend, const NumericValue& divisor) const {
  if (!spend_on_quotient(work_.session(), dividend, divisor)) return budget_exceeded();
  return or_refused(kernel_number::div(dividend, divisor), "div_failed");
}

Result<NumericValue> Reader::power(const NumericValue& base, int64_t exponent) const {
  assert(exponent >= 0);
  // Gives an exact 1 for any base, 0 and machine numbers included, and charges nothing.
  if (exponent == 0) return NumericValue(1);
  if (!spend_on_power(work_.session(), base, exponent)) return budget_exceeded();
  return or_refused(kernel_number::pow(base, exponent), "pow_overflow");
}

Result<NumericValue> Reader::or_refused(Result<NumericValue> outcome, std::string_view reason) const {
  if (auto value = unless_refused(std::move(outcome))) return *std::move(value);
  return refusal_(reason);
}

}  // namespace morvex_engine::solve
