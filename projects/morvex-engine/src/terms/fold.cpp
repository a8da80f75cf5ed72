// How sums, products and powers of terms are folded.
//
// A sum is a list of like terms, each a coefficient and a rest; plain numbers have the rest 1. A product is a number
// and a list of factors. Rests and bases are alike when their sorted forms are, and are shown as the first one stood.
//
// Multiplying out takes the first sum among the factors apart, multiplies the other factors with each of its summands
// and adds what comes out. Done just so, n sums of two summands would take 2^n products. But many of these products
// differ in a number only: x + 1, x + 2, x + 3, ... leave a power of x and the sums that follow. So the number is taken
// out first, and what the rest comes to is remembered.
#include <algorithm>
#include <cmath>
#include <iterator>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "base/src/hash.hpp"
#include "base/src/stack_guard.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/products.hpp"
#include "morvex-engine/src/prices.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/arithmetic.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-engine/src/terms/number_parts.hpp"
#include "morvex-engine/src/terms/patterns.hpp"
#include "morvex-engine/src/terms/positions.hpp"
#include "morvex-ir/src/budget.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace morvex_engine {

using morvex_ir::TermKind;
namespace kernel_number = morvex_numeric::kernel_number;

bool is_infinity_kernel(const TermStore& terms, TermId term) {
  if (terms.is_kind(term, TermKind::Constant)) return terms.node(term).constant() == Constant::Infinity;
  const Children parts = terms.children(term);
  if (!terms.is_application(term, SemanticOperator::Divide) || parts.size() != 2) return false;
  const NumericValue *dividend = terms.number(parts[0]), *divisor = terms.number(parts[1]);
  return dividend && divisor && !dividend->is_zero() && divisor->is_zero();
}

TermId push_indeterminate(Session& session) { return push_semantic(session, SemanticOperator::Indeterminate, {}); }

namespace {

// Also zero to a negative power, and powers of something infinite.
bool is_infinite(const TermStore& terms, TermId term) {
  if (is_infinity_kernel(terms, term)) return true;
  const Children parts = terms.children(term);
  if (!terms.is_application(term, SemanticOperator::Power) || parts.size() != 2) return false;
  const NumericValue *base = terms.number(parts[0]), *exponent = terms.number(parts[1]);
  if (!exponent) return false;
  if (base) return base->is_zero() && exponent->as_integer_exp().value_or(0) < 0;
  const auto sign = kernel_number::compare(*exponent, 0);
  return is_infinity_kernel(terms, parts[0]) && sign && *sign > 0;
}

// What stands behind the coefficient of a summand is infinite with any of its factors.
bool is_infinite_rest(const TermStore& terms, TermId rest) {
  if (!terms.is_application(rest, SemanticOperator::Multiply)) return is_infinite(terms, rest);
  return std::ranges::any_of(terms.children(rest), [&](TermId factor) { return is_infinite(terms, factor); });
}

bool opposite_signs(const NumericValue& a, const NumericValue& b) {
  const auto x = kernel_number::compare(a, 0), y = kernel_number::compare(b, 0);
  return x && y && ((*x < 0 && *y > 0) || (*x > 0 && *y < 0));
}

bool is_exact(const NumericValue& number) {
  return number.get_if<morvex_numeric::Integer>() || number.get_if<morvex_numeric::Rational>();
}

// A kernel that refuses makes a diagnostic.
constexpr uint64_t refusal_steps = 10;
// A summand or a factor is looked up, taken apart and put together again.
constexpr uint64_t operand_steps = 2;

// Real, or with whole parts.
std::optional<NumericValue> single_number(const linear_algebra::ExactComplex& value) {
  if (value.im.is_zero()) return NumericValue::from_rational_normalized(value.re.clone());
  return has_whole_parts(value) ? machine_complex(value) : std::nullopt;
}

// The sum or product of two numbers, if it is one. Whole parts of complex numbers are exact, so they aren't rounded.
// Only the matrix-surface mode makes 1/2 and the unit a machine number.
template <class Exact, class Kernel>
std::optional<NumericValue> combine(Session& session, const NumericValue& a, const NumericValue& b, Exact exact,
                                    Kernel kernel) {
  if (!spend_on_product(session, a, b)) return std::nullopt;
  std::optional<NumericValue> result;
  const auto x = is_complex(a) || is_complex(b) ? exact_complex(a) : std::nullopt,
             y = x ? exact_complex(b) : std::nullopt;
  if (const auto value = x && y ? std::optional(exact(*x, *y)) : std::nullopt;
      value && (!session.matrix_surface_mode || has_whole_parts(*value))) {
    result = single_number(*value);
  } else {
    result = unless_refused(kernel(a, b));
  }
  if (!result) spend(session, refusal_steps);
  return result;
}

// None when no kernel multiplies them, and when the budget is gone.
std::optional<NumericValue> product_of(Session& session, const NumericValue& a, const NumericValue& b) {
  return combine(session, a, b, linear_algebra::complex_mul, kernel_number::mul);
}

// None also for the two parts of a complex number where it is written as their sum.
std::optional<NumericValue> sum_of(Session& session, const NumericValue& a, const NumericValue& b) {
  if (!session.matrix_surface_mode && is_complex(a) != is_complex(b)) return std::nullopt;
  return combine(session, a, b, linear_algebra::complex_add, kernel_number::add);
}

// Numbers that no kernel brings together stand side by side; each new one joins the first that takes it.
void multiply_into(Session& session, std::vector<NumericValue>& kept, const NumericValue& number) {
  for (NumericValue& one : kept) {
    if (session.meter().gone()) break;
    if (auto product = product_of(session, one, number)) {
      one = *std::move(product);
      return;
    }
  }
  kept.push_back(number.clone());
}

// 2 for 2*I. None for other numbers, and where the parts of a complex number aren't kept apart.
std::optional<NumericValue> factor_of_unit(const Session& session, const NumericValue& number) {
  if (session.matrix_surface_mode || !is_complex(number) || !exact_real_part(number)->is_zero()) return std::nullopt;
  return exact_imaginary_part(number);
}

NumericValue imaginary_unit() { return *machine_complex({{}, morvex_numeric::Rational::one()}); }

struct Summand {
  TermId rest;
  NumericValue coefficient;
};

class LikeTerms {
 public:
  explicit LikeTerms(Session& session) : session_(session) {}

  void reserve(size_t count) { groups_.reserve(count); }
  void add(TermId rest, NumericValue&& coefficient) {
    if (!join(rest, coefficient)) groups_.push_back({rest, std::move(coefficient)});
  }
  void add(TermId rest, const NumericValue& coefficient) {
    if (!join(rest, coefficient)) groups_.push_back({rest, coefficient.clone()});
  }

  // Without what has cancelled out. If infinities have, nothing is known. Lists leave zeros of their shape, 0*{a, b}.
  std::vector<Summand> take() && {
    std::erase_if(groups_, [&](const Summand& group) {
      if (!group.coefficient.is_zero() || may_be_list(session_, group.rest)) return false;
      indeterminate_ |= is_infinite_rest(session_.terms, group.rest);
      return true;
    });
    if (indeterminate_) {
      groups_.clear();
      groups_.push_back({push_indeterminate(session_), 1});
    }
    return std::move(groups_);
  }

 private:
  // Adds to the group of the same rest. False: it becomes a group of its own, at the end.
  bool join(TermId rest, const NumericValue& coefficient) {
    const auto end = static_cast<uint32_t>(groups_.size());
    const bool is_indeterminate = session_.terms.is_application(rest, SemanticOperator::Indeterminate);
    if (coefficient.kind() > morvex_numeric::NumericKind::Complex && !is_indeterminate) return false;  // never added
    uint32_t at = positions_.insert(sorted_form(session_, rest), end);
    if (at == end) return false;
    if (is_indeterminate) return true;
    while (true) {
      Summand& group = groups_[at];
      if (is_infinite_rest(session_.terms, rest) && opposite_signs(group.coefficient, coefficient))
        indeterminate_ = true;
      if (auto sum = sum_of(session_, group.coefficient, coefficient)) {
        group.coefficient = *std::move(sum);
        return true;
      }
      if (session_.meter().gone()) return false;
      const auto [next, is_last] = next_.try_emplace(at, end);
      if (is_last) return false;
      at = next->second;
    }
  }

  Session& session_;
  TermPositions positions_;
  std::vector<Summand> groups_;
  std::unordered_map<uint32_t, uint32_t> next_;  // groups with the same rest whose coefficients can't be added
  bool indeterminate_ = false;
};

// One outermost fold and all that it calls for.
class Fold {
 public:
  explicit Fold(Session& session) : session_(session), terms_(session.terms), one_(push_int(session, 1)) {}

  TermId plus(Terms summands) {
    LikeTerms sum(session_);
    sum.reserve(summands.size());
    for (TermId summand : summands) {
      if (is_sum(summand)) {
        for (TermId inner : terms_.children(summand)) add(sum, inner);
      } else {
        add(sum, summand);
      }
    }
    return sum_term(std::move(sum).take());
  }

  TermId times(Terms factors) {
    Product product = fold_factors(factors);
    if (product.known) return *product.known;
    if (gave_up_ || !has_sum(product.factors)) return product_term(product);
    LikeTerms sum(session_);
    multiply_out(sum, product, is_exact_product(product));
    return gave_up_ ? product_term(product) : sum_term(std::move(sum).take());
  }

  TermId power(TermId base, TermId exponent) {
    while (true) {
      const NumericValue* number = terms_.number(exponent);
      if (number && number->is_zero() && !may_be_list(session_, base)) {
        const NumericValue* zero = terms_.number(base);
        return zero && zero->is_zero() && !session_.matlab_numeric_mode ? push_indeterminate(session_) : one_;
      }
      if (number && (number->is_one() || is_indeterminate(base))) return base;
      if (number && is_complex_number(base)) {
        auto raised = power_of_number(base, exponent);
        if (!raised) break;
        return number_term(*std::move(raised));
      }

      const Children parts = terms_.children(base);
      if (!number || !number->as_integer_exp() || parts.size() < 2 || StackGuard::low()) break;
      if (terms_.is_application(base, SemanticOperator::Multiply)) {
        auto raised = power_of_number(parts[0], exponent);
        if (!raised) break;
        const TermId rest = parts.size() == 2 ? parts[1] : application(SemanticOperator::Multiply, parts.subspan(1));
        const TermId raised_rest = power(rest, exponent);
        return times({number_term(*std::move(raised)), raised_rest});
      }
      if (!terms_.is_application(base, SemanticOperator::Power) || parts.size() != 2) break;
      const NumericValue* inner = terms_.number(parts[1]);
      auto product = inner ? product_of(session_, *inner, *number) : std::nullopt;
      if (!product) break;
      base = parts[0];
      exponent = push_number(session_, *std::move(product));
    }
    return application(SemanticOperator::Power, {base, exponent});
  }

  Summand split(TermId summand) {
    if (const NumericValue* number = terms_.number(summand)) return {one_, number->clone()};
    const Children factors = terms_.children(summand);
    if (!terms_.is_application(summand, SemanticOperator::Multiply) || factors.empty()) return {summand, 1};
    NumericValue coefficient = 1;
    std::vector<TermId> rest;
    for (TermId factor : factors) {
      const NumericValue* number = terms_.number(factor);
      const auto of_unit = number ? factor_of_unit(session_, *number) : std::nullopt;
      auto product = number ? product_of(session_, coefficient, of_unit ? *of_unit : *number) : std::nullopt;
      if (!product) {
        rest.push_back(factor);
        continue;
      }
      coefficient = *std::move(product);
      if (of_unit) rest.push_back(number_term(imaginary_unit()));
    }
    return {list_term(rest), std::move(coefficient)};
  }

 private:
  struct Product {
    std::optional<TermId> known;        // 0 or Indeterminate[]; then there is nothing else
    std::vector<NumericValue> numbers;  // at most one but for numbers that can't be multiplied
    std::vector<TermId> factors;
  };
  struct KeyHash {
    size_t operator()(const std::vector<TermId>& key) const {
      uint64_t hash = fnv_offset;
      for (TermId term : key) hash = fnv_mix(hash, term.value);
      return hash;
    }
  };

  bool is_complex_number(TermId term) const {
    const NumericValue* number = terms_.number(term);
    return number ? is_complex(*number) : has_imaginary_unit_name(session_, term);
  }
  // None unless it is a single number.
  std::optional<NumericValue> power_of_number(TermId base, TermId exponent) {
    if (is_complex_number(base)) {
      const auto power = exact_complex_result(session_, SemanticOperator::Power, {base, exponent});
      return power ? single_number(*power) : std::nullopt;
    }
    const NumericValue *number = terms_.number(base), &power = *terms_.number(exponent);
    if (!number || !spend_on_power(session_, *number, power)) return std::nullopt;
    return unless_refused(kernel_number::pow(*number, power));
  }

  // Long applications are paid for like lists, since they are never freed either.
  TermId application(SemanticOperator head, Children arguments) {
    constexpr size_t free_arguments = 16;
    if (arguments.size() > free_arguments) spend(session_, arguments.size());
    return push_semantic(session_, head, arguments);
  }
  TermId number_term(NumericValue number) {
    spend(session_, pass_steps(limbs_in(number)));
    const double* machine = number.get_if<double>();
    return machine && std::isnan(*machine) ? push_indeterminate(session_) : push_number(session_, std::move(number));
  }
  TermId list_term(Children factors) {
    if (factors.empty()) return one_;
    return factors.size() == 1 ? factors[0] : application(SemanticOperator::Multiply, factors);
  }

  // ---- Sums

  void add(LikeTerms& sum, TermId summand) {
    spend(session_, operand_steps);
    Summand parts = split(summand);
    sum.add(parts.rest, std::move(parts.coefficient));
  }

  TermId sum_term(std::vector<Summand> groups) {
    std::vector<TermId> summands;
    for (Summand& group : groups)
      if (group.rest == one_) summands.push_back(number_term(std::move(group.coefficient)));
    for (Summand& group : groups) {
      if (group.rest == one_) continue;
      summands.push_back(group.coefficient.is_one() ? group.rest
                                                    : times({number_term(std::move(group.coefficient)), group.rest}));
    }
    if (summands.empty()) return push_int(session_, 0);
    return summands.size() == 1 ? summands[0] : application(SemanticOperator::Add, summands);
  }

  // ---- Products

  // Zero, times the lists among the factors, or not to be told when something in the factors' sums and products is
  // infinite or unknown itself.
  TermId zero_times(Children factors) {
    std::vector<TermId> pending(factors.begin(), factors.end());
    std::unordered_set<TermId> seen;
    while (!pending.empty()) {
      const TermId part = pending.back();
      pending.pop_back();
      if (is_infinite(terms_, part) || is_indeterminate(part)) return push_indeterminate(session_);
      if (!is_sum_or_product(terms_, part)) continue;
      if (!seen.insert(part).second) continue;
      const Children inner = terms_.children(part);
      charge_visit(terms_, inner.size());
      pending.insert(pending.end(), inner.begin(), inner.end());
    }
    const TermId zero = push_int(session_, 0);
    std::vector<TermId> zeros{zero};
    std::ranges::copy_if(factors, std::back_inserter(zeros),
                         [&](TermId factor) { return may_be_list(session_, factor); });
    return list_term(zeros);
  }

  // Everything but multiplying out.
  Product fold_factors(Terms given) {
    std::vector<TermId> flat;
    for (TermId factor : given) {
      if (terms_.is_application(factor, SemanticOperator::Multiply)) {
        const Children inner = terms_.children(factor);
        flat.insert(flat.end(), inner.begin(), inner.end());
      } else {
        flat.push_back(factor);
      }
    }
    spend(session_, operand_steps * (1 + flat.size()));
    bool has_zero = false;
    for (TermId factor : flat) {
      if (is_indeterminate(factor)) return {push_indeterminate(session_), {}, {}};
      const NumericValue* number = terms_.number(factor);
      has_zero |= number && number->is_zero();
    }
    if (has_zero) return {zero_times(flat), {}, {}};

    struct Power {
      TermId base, exponent;
    };
    std::vector<Power> powers;
    std::vector<TermId> others;
    TermPositions positions;
    for (TermId factor : flat) {
      Power power{factor, one_};
      if (terms_.is_application(factor, SemanticOperator::Power) && terms_.children(factor).size() == 2) {
        power = {terms_.children(factor)[0], terms_.children(factor)[1]};
      } else if (!terms_.is_kind(factor, TermKind::Symbol)) {
        others.push_back(factor);
        continue;
      }
      const uint32_t at = positions.insert(sorted_form(session_, power.base), static_cast<uint32_t>(powers.size()));
      if (at == powers.size()) {
        powers.push_back(power);
        continue;
      }
      TermId& exponent = powers[at].exponent;
      const NumericValue *old = terms_.number(exponent), *more = terms_.number(power.exponent);
      if (old && more && is_infinite(terms_, power.base) && opposite_signs(*old, *more)) {
        return {push_indeterminate(session_), {}, {}};
      }
      auto sum = old && more && spend_on_product(session_, *old, *more)
                     ? unless_refused(kernel_number::add(*old, *more))
                     : std::nullopt;
      exponent = sum ? push_number(session_, *std::move(sum))
                     : push_semantic(session_, SemanticOperator::Add, {exponent, power.exponent});
    }

    Product product;
    size_t units = 0;  // they come last: 2*I and 1/3 are 2/3 and I
    const auto take = [&](TermId factor) {
      const NumericValue* number = terms_.number(factor);
      if (!number) return product.factors.push_back(factor);
      const auto of_unit = factor_of_unit(session_, *number);
      units += of_unit.has_value();
      const NumericValue& real = of_unit ? *of_unit : *number;
      if (!real.is_one()) multiply_into(session_, product.numbers, real);
    };
    for (const Power& one : powers) {
      const TermId raised = power(one.base, one.exponent);
      if (is_indeterminate(raised)) return {raised, {}, {}};
      take(raised);
    }
    for (TermId factor : others) take(factor);
    if (units % 4 >= 2) multiply_into(session_, product.numbers, -1);
    if (units % 2 != 0) multiply_into(session_, product.numbers, imaginary_unit());
    // A product of machine numbers can come to zero.
    if (std::ranges::any_of(product.numbers, &NumericValue::is_zero)) return {zero_times(product.factors), {}, {}};
    std::erase_if(product.numbers, [](const NumericValue& number) { return number.is_one(); });
    return product;
  }

  bool is_indeterminate(TermId factor) const { return terms_.is_application(factor, SemanticOperator::Indeterminate); }
  bool is_sum(TermId factor) const { return terms_.is_application(factor, SemanticOperator::Add); }
  bool has_sum(Children factors) const {
    return std::ranges::any_of(factors, [&](TermId factor) { return is_sum(factor); });
  }

  std::vector<TermId> factors_of(const Product& product) {
    std::vector<TermId> factors;
    for (const NumericValue& number : product.numbers) factors.push_back(number_term(number.clone()));
    factors.insert(factors.end(), product.factors.begin(), product.factors.end());
    return factors;
  }
  TermId product_term(const Product& product) { return list_term(factors_of(product)); }

  // ---- Multiplying out

  // Whether no rounding can depend on the order of the steps.
  bool is_exact_product(const Product& product) const {
    const auto exact = [&](TermId term) {
      const NumericValue* number = terms_.number(term);
      return !number || is_exact(*number);
    };
    return std::ranges::all_of(product.numbers, is_exact) && std::ranges::all_of(product.factors, [&](TermId factor) {
             if (!is_sum(factor)) return true;
             return std::ranges::all_of(terms_.children(factor), [&](TermId summand) {
               return exact(summand) && (!terms_.is_application(summand, SemanticOperator::Multiply) ||
                                         std::ranges::all_of(terms_.children(summand), exact));
             });
           });
  }

  // The product stays as it stands, and the run ends at its next instruction.
  void give_up() {
    gave_up_ = true;
    spend(session_, UINT64_MAX);
  }

  // Adds the summands of a product that holds sums.
  void multiply_out(LikeTerms& sum, const Product& product, bool all_exact) {
    const NumericValue* number = all_exact && product.numbers.size() == 1 ? &product.numbers[0] : nullptr;
    const std::vector<TermId> factors = number ? product.factors : factors_of(product);
    const bool several = std::ranges::count_if(factors, [&](TermId factor) { return is_sum(factor); }) > 1;

    std::vector<Summand> fresh;
    const std::vector<Summand>* summands = &fresh;
    const auto known = several ? remembered_.find(factors) : remembered_.end();
    if (known != remembered_.end()) {
      summands = &known->second;
    } else {
      fresh = distribute(factors, all_exact);
      if (gave_up_) return;
      if (several && remembered_summands_ + fresh.size() <= max_remembered_summands) {
        remembered_summands_ += fresh.size();
        summands = &remembered_.emplace(factors, std::move(fresh)).first->second;
      }
    }
    if (!spend(session_, sizeof(Summand) / kept_bytes_per_step * summands->size())) return give_up();
    sum.reserve(summands->size() + 1);
    for (const auto& [rest, coefficient] : *summands) {
      if (!number) {
        sum.add(rest, coefficient);
      } else if (auto scaled = product_of(session_, *number, coefficient)) {
        sum.add(rest, *std::move(scaled));
      } else {
        const TermId kept = number_term(coefficient.clone());
        sum.add(rest == one_ ? kept : list_term({{kept, rest}}), *number);
      }
    }
  }

  // Takes the first sum apart.
  std::vector<Summand> distribute(const std::vector<TermId>& factors, bool all_exact) {
    constexpr uint64_t own_budget = 100'000'000;  // where no request sets one
    if (StackGuard::low()) give_up();
    const auto first = std::ranges::find_if(factors, [&](TermId factor) { return is_sum(factor); });
    std::vector<TermId> others(factors.begin(), first);
    others.insert(others.end(), first + 1, factors.end());
    others.emplace_back();

    LikeTerms sum(session_);
    for (TermId summand : terms_.children(*first)) {
      const uint64_t steps = 10 + others.size();
      steps_ += steps;
      if (steps_ > own_budget || !spend(session_, steps)) give_up();
      if (gave_up_) return {};

      others.back() = summand;
      Product product = fold_factors(others);
      if (has_sum(product.factors)) {
        multiply_out(sum, product, all_exact);
      } else if (product.numbers.size() == 1 && !is_complex(product.numbers[0])) {
        sum.add(list_term(product.factors), std::move(product.numbers[0]));
      } else {
        add(sum, product.known ? *product.known : product_term(product));
      }
    }
    return std::move(sum).take();
  }

  static constexpr size_t max_remembered_summands = 4'000'000;

  Session& session_;
  const TermStore& terms_;
  const TermId one_;
  uint64_t steps_ = 0;
  bool gave_up_ = false;
  std::unordered_map<std::vector<TermId>, std::vector<Summand>, KeyHash> remembered_;  // products without a number
  size_t remembered_summands_ = 0;
};

}  // namespace

TermId fold_plus_symbolic(Session& session, Terms summands) { return Fold(session).plus(summands); }

TermId fold_times_symbolic(Session& session, Terms factors) { return Fold(session).times(factors); }

TermId fold_power_symbolic(Session& session, Terms base_and_exponent) {
  if (base_and_exponent.size() != 2) return push_semantic(session, SemanticOperator::Power, base_and_exponent);
  return Fold(session).power(base_and_exponent[0], base_and_exponent[1]);
}

TermId fold_subtract_symbolic(Session& session, Terms operands) {
  if (operands.empty() || operands.size() > 2) return push_semantic(session, SemanticOperator::Subtract, operands);
  Fold fold(session);
  const TermId negated = fold.times({push_int(session, -1), operands.back()});
  return operands.size() == 1 ? negated : fold.plus({operands[0], negated});
}

std::pair<NumericValue, TermId> split_numeric_coeff_session(Session& session, TermId summand) {
  Summand parts = Fold(session).split(summand);
  return {std::move(parts.coefficient), parts.rest};
}

}  // namespace morvex_engine
