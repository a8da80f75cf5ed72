/*
 * Differentiates terms by a symbol and folds what comes out. The class Rules walks down a term,
 * reuses derivatives that the workspace already knows, and leaves a Differentiate term where it
 * has no rule. differentiate_checked stands in front of it for a Sqrt or Abs at the top of a term,
 * whose derivative can carry a condition. differentiate_repeatedly runs that once per order, with
 * `collected` in between to merge like summands. Constant operands are sorted out before a rule is
 * applied, since the rule could divide by zero.
 */
#include "morvex-engine/src/domains/calculus/derivative.hpp"

#include <algorithm>
#include <map>
#include <ranges>

#include "base/src/stack_guard.hpp"
#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/calculus/point.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/derivative_rules.hpp"
#include "morvex-engine/src/terms/positions.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace morvex_engine::calculus {
namespace {

using morvex_types::ConditionKind;
namespace kernel_number = morvex_numeric::kernel_number;

// The imaginary unit, or a literal such as 1.5i that a dialect has no number for and keeps as a name.
bool is_imaginary_literal(const Workspace& work, TermId term) {
  const std::string_view name = symbol_name(work.session(), term).value_or("");
  // The position 0 means that the name begins with a digit or a dot: 1.5i counts, x1 doesn't.
  return name.find_first_of(".0123456789") == 0 || work.is_imaginary_name(term);
}

// What mustn't be negative if the term is to be real.
std::optional<TermId> radicand_of(const Workspace& work, TermId term) {
  using enum ElementaryFunction;
  const auto operation = work.operator_of(term);
  const Children parts = work.terms().children(term);
  if (!operation || parts.empty()) return std::nullopt;
  const auto function = operation->elementary();
  // These are real only between -1 and 1, where 1 - x^2 isn't negative. For ArcSin[2] it is -3.
  if (function == ArcSin || function == ArcCos) return work.difference(work.integer(1), work.power(parts[0], 2));
  const bool is_root =
      *operation == SemanticOperator::Sqrt || (*operation == SemanticOperator::Power && !work.int_exp(parts.back()));
  return is_root || function == Log ? std::optional(parts[0]) : std::nullopt;
}

// The rules for Abs and Sign are those of real numbers.
Result<bool> holds_complex(Workspace& work, TermId term, SymbolId variable) {
  std::vector<TermId> radicands;
  const bool is_written = work.any_part(work.session().as_written(term), [&](TermId part) {
    if (const auto radicand = radicand_of(work, part)) radicands.push_back(*radicand);
    if (const NumericValue* number = work.number_of(part))
      return number->kind() == morvex_numeric::NumericKind::Complex;
    if (const auto head = work.terms().head(part)) return work.session().extensions.name(*head) == "Complex";
    // The variable itself doesn't count, whatever its name looks like.
    return !work.is_var_symbol(part, variable) && is_imaginary_literal(work, part);
  });
  if (is_written) return true;
  for (TermId radicand : radicands) {
    // A radicand with the variable in it has no fixed sign, so Sqrt[x] isn't taken for complex,
    // while Sqrt[-2] is.
    if (!contains_symbol(work, radicand, variable) && TRY(sign_of(work, radicand)) == -1) return true;
  }
  return false;
}

// The derivative of Floor[x - x] stays open, but the rule around it would divide by the 0 that it folds to.
Result<bool> is_constant(Workspace& work, TermId term, TermId derivative) {
  // The fold is made just for a derivative that isn't zero.
  return work.is_zero_term(derivative) || work.number_of(TRY(work.fold(term)));
}

// Applies the rules for one variable. `of` is the way in, and the other methods come back to it
// for their operands. Finished derivatives are noted in the workspace under term and variable, so
// a part that occurs several times is worked out once.
class Rules {
 public:
  Rules(Workspace& work, SymbolId variable) : work_(work), variable_(variable) {}

  Result<TermId> of(TermId term) {
    const TermStore& terms = work_.terms();
    if (!terms.contains(term)) return term;
    const bool is_list = terms.is_kind(term, morvex_ir::TermKind::Collection);
    // A term that is neither a list nor an application is a leaf: 1 for the variable, 0 for
    // anything else.
    if (!is_list && !terms.head(term)) return work_.integer(work_.is_var_symbol(term, variable_) ? 1 : 0);
    if (const auto known = work_.known_derivative(term, variable_)) return *known;
    // The recursion goes as deep as the term, so a low stack is reported as a spent budget instead
    // of overflowing. Known derivatives are returned above even then.
    if (StackGuard::low() || work_.session().meter().gone()) return budget_exceeded();
    const TermId derivative = is_list ? work_.list(TRY(of_each(terms.children(term)))) : TRY(of_application(term));
    // A failure leaves before this line, so just complete derivatives are noted.
    work_.note_derivative(term, variable_, derivative);
    return derivative;
  }

 private:
  Result<std::vector<TermId>> of_each(Children parts) {
    TRY(work_.spend(parts.size()));
    std::vector<TermId> derivatives;
    derivatives.reserve(parts.size());
    for (TermId part : parts) derivatives.push_back(TRY(of(part)));
    return derivatives;
  }

  // Chooses the rule by operator and number of operands. What no rule fits stays open.
  Result<TermId> of_application(TermId term) {
    const auto operation = work_.terms().head(term)->semantic();
    const Children parts = work_.terms().children(term);
    if (!operation) return open(term);
    // Must come before the Add and Subtract rules, which would otherwise take a long chain apart
    // one link at a time, with a level of recursion for each.
    if (const auto links = links_of(term); links.size() + 1 > max_uncollected_summands) return of_chain(links);
    if (*operation == SemanticOperator::Add) return work_.fold(work_.add(TRY(of_each(parts))));
    if (*operation == SemanticOperator::Multiply) return of_product(parts);
    if (parts.size() == 1) return of_function(term, *operation, parts[0]);
    if (parts.size() != 2) return open(term);
    if (*operation == SemanticOperator::Power) return of_power(term, parts[0], parts[1]);
    if (*operation != SemanticOperator::Subtract && *operation != SemanticOperator::Divide) return open(term);

    const TermId left = TRY(of(parts[0])), right = TRY(of(parts[1]));
    if (*operation == SemanticOperator::Subtract) return work_.fold(work_.difference(left, right));
    // Returns before a power of the denominator is built, so a constant quotient stays clear of
    // dividing by it.
    if (work_.is_zero_term(left) && work_.is_zero_term(right)) return work_.integer(0);
    // The quotient rule, (u'·v - u·v') · v^-2. For 1/x the numerator comes to -1.
    const TermId numerator =
        work_.add({work_.times({left, parts[1]}), work_.times({work_.integer(-1), parts[0], right})});
    return work_.fold(work_.times({numerator, work_.power(parts[1], -2)}));
  }

  // A typed sum is a chain of sums and differences of two, each the left operand of the next. Its links, the last
  // first, down to one whose derivative is known: chains can share their beginning.
  std::vector<TermId> links_of(TermId term) const {
    // (a + b) - c gives two links, the difference first and then a + b. So there is one summand
    // more than there are links.
    std::vector<TermId> links;
    while (work_.operands(term, SemanticOperator::Add, 2) || work_.operands(term, SemanticOperator::Subtract, 2)) {
      if (work_.known_derivative(term, variable_)) break;
      links.push_back(term);
      term = work_.terms().children(term)[0];
    }
    return links;
  }

  // As one sum: link by link, all that stands to the left would be folded again each time.
  Result<TermId> of_chain(Children links) {
    TRY(work_.spend(links.size()));
    const TermStore& terms = work_.terms();
    // The last link is the innermost. Its left operand either begins the chain or has a known
    // derivative, which `of` returns at once.
    std::vector<TermId> summands{TRY(of(terms.children(links.back())[0]))};
    // Reversed, so that the summands stand in the order in which they were typed.
    for (TermId link : std::views::reverse(links)) {
      const TermId right = TRY(of(terms.children(link)[1]));
      summands.push_back(terms.is_application(link, SemanticOperator::Add) ? right : work_.negative(right));
    }
    return work_.fold(work_.add(summands));
  }

  // The product rule: one summand for each factor, with that factor replaced by its derivative.
  // The vector `summands` starts with the derivatives and is overwritten with the finished
  // products, so x · Sin[x] goes from 1, Cos[x] to 1 · Sin[x], x · Cos[x].
  Result<TermId> of_product(Children factors) {
    std::vector<TermId> summands = TRY(of_each(factors));
    std::vector<TermId> product(factors.begin(), factors.end());
    for (size_t at = 0; at < factors.size(); ++at) {
      if (work_.is_zero_term(summands[at])) continue;
      // Each summand lists all factors, so the work grows with the square of their number and is
      // paid for summand by summand.
      TRY(work_.spend(factors.size()));
      product[at] = summands[at];
      summands[at] = work_.times(product);
      // Puts the factor back, or the next summand would contain two derivatives.
      product[at] = factors[at];
    }
    return work_.fold(work_.add(summands));
  }

  Result<TermId> of_power(TermId term, TermId base, TermId exponent) {
    const NumericValue* number = work_.number_of(exponent);
    if (!number) return open(term);
    const TermId inner = TRY(of(base));
    // Before the exponent is lowered: a base that folds to 0 mustn't end up under a negative
    // power.
    if (TRY(is_constant(work_, base, inner))) return work_.integer(0);
    if (!number->as_integer_exp() && !number->get_if<double>()) return open(term);
    // x^3 becomes 3 · x^2 · 1; the last factor is the derivative of the base.
    const TermId lower = work_.number(TRY(kernel_number::add(*number, -1)));
    return work_.fold(work_.times({exponent, work_.power(base, lower), inner}));
  }

  Result<TermId> of_function(TermId term, SemanticOperator operation, TermId operand) {
    const auto function = operation.elementary();
    if (!function && operation != SemanticOperator::Sqrt && operation != SemanticOperator::Abs) return open(term);
    const TermId inner = TRY(of(operand));
    if (TRY(is_constant(work_, operand, inner))) return work_.integer(0);
    // Just Sqrt and Abs can get here without an elementary function. This class returns bare
    // terms, which have no room for a condition, so it leaves them open.
    if (!function) return open(term);
    const bool is_for_reals = function == ElementaryFunction::Abs || function == ElementaryFunction::Sign;
    if (is_for_reals && TRY(holds_complex(work_, operand, variable_))) return open(term);
    TermBuilder builder(work_.terms());
    // The chain rule: the outer derivative taken at the operand, times the derivative of the
    // operand.
    return work_.fold(work_.times({lookup_unary(operation.byte()).derivative(builder, operand), inner}));
  }

  TermId open(TermId term) const { return residual_diff(work_, term, variable_); }

  Workspace& work_;
  const SymbolId variable_;
};

// The folded derivative under a condition on the operand, unless one of these two kinds is assumed.
Result<ConditionalTerm> under_condition(Workspace& work, TermId derivative, TermId operand,
                                        const CalculusAssumptions& assumptions, ConditionKind needed,
                                        ConditionKind as_good) {
  ConditionalTerm answer{TRY(work.fold(derivative))};
  const bool is_assumed = std::ranges::any_of(
      assumptions.conditions, [&](const auto& assumed) { return assumed.kind == needed || assumed.kind == as_good; });
  if (!is_assumed) answer.conditions.push_back({needed, operand.value});
  return answer;
}

using Powers = std::vector<std::pair<TermId, int64_t>>;

// Equal factors and their integer powers as one power each, in order of first appearance.
Powers powers_of(const Workspace& work, Children factors) {
  Powers powers;
  TermPositions positions;
  for (TermId factor : factors) {
    // Numbers are left out, so 2·x and 3·x have the same powers.
    if (work.number_of(factor)) continue;
    const auto parts = work.operands(factor, SemanticOperator::Power, 2);
    // With an exponent that isn't an integer, the whole factor serves as its own base, to the
    // power 1.
    const auto given = parts ? work.int_exp((*parts)[1]) : std::nullopt;
    const TermId base = given ? (*parts)[0] : factor;
    const int64_t exponent = given.value_or(1);
    const uint32_t at = positions.insert(base, static_cast<uint32_t>(powers.size()));
    int64_t sum;
    // `at` equals the size when the base is new; testing that first keeps powers[at] in range. A
    // sum of exponents that would overflow gets an entry of its own instead.
    if (at == powers.size() || __builtin_add_overflow(powers[at].second, exponent, &sum)) {
      powers.emplace_back(base, exponent);
    } else {
      powers[at].second = sum;
    }
  }
  // Done at the end because erasing earlier would shift the positions already handed out. x · x^-1
  // leaves nothing.
  std::erase_if(powers, [](const auto& power) { return power.second == 0; });
  return powers;
}

}  // namespace

Result<TermId> differentiate_symbol(Workspace& work, TermId term, SymbolId variable) {
  return Rules(work, variable).of(term);
}

// Looks at the operator at the top of the term alone; a Sqrt or Abs further down is left to Rules.
Result<ConditionalTerm> differentiate_checked(Workspace& work, TermId term, SymbolId variable,
                                              const CalculusAssumptions& assumptions) {
  const bool is_root = work.operands(term, SemanticOperator::Sqrt, 1).has_value();
  if (is_root || work.operands(term, SemanticOperator::Abs, 1)) {
    const TermId operand = work.terms().children(term)[0];
    const TermId inner = TRY(differentiate_symbol(work, operand, variable));
    // A constant operand gives 0 with no condition, even where the formulas below would divide by
    // 0.
    if (TRY(is_constant(work, operand, inner))) return ConditionalTerm{work.integer(0)};
    if (is_root) {
      // The derivative of Sqrt[u] is (2 · Sqrt[u])^-1 · u', with the given term used again as the
      // root.
      return under_condition(work, work.times({work.power(work.times({work.integer(2), term}), -1), inner}), operand,
                             assumptions, ConditionKind::NonNegative, ConditionKind::Positive);
    }
    if (!TRY(holds_complex(work, operand, variable))) {
      // |u| · u^-1 is the sign of a real u: for u = -3 it is 3 · (-1/3) = -1. A complex operand
      // goes on to Rules instead, which leaves it open.
      return under_condition(work, work.times({term, work.power(operand, -1), inner}), operand, assumptions,
                             ConditionKind::NonZero, ConditionKind::SymbolNonZero);
    }
  }
  return ConditionalTerm{TRY(work.fold(TRY(differentiate_symbol(work, term, variable))))};
}

// Order 0 gives the term back as it is, without conditions.
Result<ConditionalTerm> differentiate_repeatedly(Workspace& work, TermId term, SymbolId variable, uint32_t order,
                                                 const CalculusAssumptions& assumptions) {
  ConditionalTerm derivative{term};
  for (uint32_t done = 0; done < order; ++done) {
    // Later rounds start from a collected sum; otherwise like summands would pile up from order to
    // order.
    const TermId last = done == 0 ? term : TRY(collected(work, derivative.term));
    derivative = TRY(differentiate_checked(work, last, variable, assumptions));
    derivative.term = TRY(work.fold(derivative.term));
    // Further derivatives of zero are zero, so the remaining rounds can be skipped.
    if (work.is_zero_term(derivative.term) && derivative.conditions.empty()) break;
  }
  return derivative;
}

TermId residual_diff(const Workspace& work, TermId term, SymbolId variable) {
  // Without the variable in the term there is nothing to leave open: the derivative is 0.
  if (!contains_symbol(work, term, variable)) return work.integer(0);
  return work.apply(SemanticOperator::Differentiate, {term, work.symbol(variable)});
}

// Rewrites each product of a long sum so that like ones have their factors spelled alike, then
// folds the sum. Short sums are returned unchanged. For 2·x·y + 3·y·x, the second summand becomes
// 3·x·y.
Result<TermId> collected(Workspace& work, TermId derivative) {
  const auto given = work.operands(derivative, SemanticOperator::Add);
  if (!given || given->size() <= max_uncollected_summands) return derivative;

  // Only the key is sorted, so that no answer depends on the ids of terms.
  std::map<Powers, std::vector<TermId>> first_order;
  std::vector<TermId> summands, factors;
  for (const TermId& summand : *given) {
    // A summand that isn't a product counts as a product of one factor. The view points at the
    // summand itself, which is why the loop takes it by reference.
    const Children parts = work.operands(summand, SemanticOperator::Multiply).value_or(std::span(&summand, 1));
    TRY(work.spend(2 * parts.size()));
    const Powers powers = powers_of(work, parts);
    Powers key = powers;
    std::ranges::sort(key);
    const auto [first, is_new] = first_order.try_emplace(std::move(key));
    // The first summand with these powers fixes the order of factors for all later ones with the
    // same key.
    if (is_new) {
      for (const auto& [base, exponent] : powers)
        first->second.push_back(exponent == 1 ? base : work.power(base, exponent));
    }
    factors.clear();
    std::ranges::copy_if(parts, std::back_inserter(factors), [&](TermId factor) { return work.number_of(factor); });
    factors.insert(factors.end(), first->second.begin(), first->second.end());
    // Nothing is left for a summand such as x · x^-1, which stands for 1.
    summands.push_back(factors.empty() ? work.integer(1) : work.times(factors));
  }
  return work.fold(work.add(summands));
}

}  // namespace morvex_engine::calculus
