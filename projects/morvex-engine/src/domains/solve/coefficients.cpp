/*
 * Reads a term as a polynomial in one unknown and gives its coefficients by power. collect hands
 * each arithmetic operator to a helper, and the helpers call collect again on the operands and
 * join the maps that come back. Sums and differences meet in merge_into, products and negation in
 * convolve, and what they add goes through accum, which charges for it. The first part that
 * doesn't fit ends the whole reading with a diagnostic.
 */
#include "morvex-engine/src/domains/solve/coefficients.hpp"

#include <limits>

#include "morvex-engine/src/domains/polynomial/cost.hpp"
#include "morvex-engine/src/domains/solve/problem.hpp"

namespace morvex_engine::solve {
namespace {

constexpr uint32_t max_power = std::numeric_limits<uint32_t>::max();
// Finding the place of a power and adding there.
constexpr uint64_t steps_per_entry = 4;
constexpr uint64_t bytes_per_entry = sizeof(CoefficientMap::value_type) + 6 * sizeof(void*);

CoefficientMap monomial(NumericValue coefficient, uint32_t power) {
  CoefficientMap map;
  map.emplace(power, std::move(coefficient));
  return map;
}

class Collector : Reader {
 public:
  Collector(const Workspace& work, SymbolId unknown) : Reader(work, diag), unknown_(unknown) {}

  Result<CoefficientMap> collect(TermId term) const {
    TRY(enter());
    if (const NumericValue* number = work_.number_of(term)) return monomial(number->clone(), 0);
    // Stands before the test for symbols, which would refuse the unknown too.
    if (work_.is_var_symbol(term, unknown_)) return monomial(1, 1);
    if (work_.terms().symbol(term) || work_.terms().is_kind(term, morvex_ir::TermKind::Constant)) {
      return diag("non_univariate_symbol");
    }
    // arithmetic_of has checked the operand count, so operands[0] and operands[1] exist wherever
    // they are used below.
    const SemanticOperator operation = TRY(arithmetic_of(term));
    const Children operands = work_.terms().children(term);
    switch (operation) {
      case SemanticOperator::Add:
        return collect_sum(operands);
      case SemanticOperator::Subtract:
        return collect_difference(operands[0], operands[1]);
      case SemanticOperator::Multiply:
        return collect_product(operands);
      case SemanticOperator::Divide:
        return collect_quotient(operands[0], operands[1]);
      case SemanticOperator::Power:
        return collect_power(operands[0], operands[1]);
      default:
        return collect_negative(operands[0]);
    }
  }

 private:
  Result<CoefficientMap> collect_sum(Children summands) const {
    CoefficientMap sum;
    for (TermId summand : summands) TRY(merge_into(sum, TRY(collect(summand))));
    return sum;
  }

  Result<CoefficientMap> collect_negative(TermId term) const { return scale_map(TRY(collect(term)), -1); }

  Result<CoefficientMap> collect_difference(TermId left, TermId right) const {
    CoefficientMap difference = TRY(collect(left));
    TRY(merge_into(difference, TRY(collect_negative(right))));
    return difference;
  }

  Result<CoefficientMap> collect_product(Children factors) const {
    CoefficientMap whole = monomial(1, 0);
    for (TermId factor : factors) whole = TRY(convolve(whole, TRY(collect(factor))));
    return whole;
  }

  Result<CoefficientMap> collect_quotient(TermId dividend, TermId divisor) const {
    // Judged before the dividend is read, so a division by the unknown is refused without
    // expanding the rest.
    const NumericValue& denominator = *TRY(denominator_of(divisor));
    const CoefficientMap numerator = TRY(collect(dividend));
    CoefficientMap result;
    for (const auto& [power, coefficient] : numerator)
      TRY(accum(result, power, TRY(quotient(coefficient, denominator))));
    return result;
  }

  // A number gives a constant, 2^3 becoming {0: 8}, and the unknown gives one entry, x^3 becoming
  // {3: 1}. Other bases are refused, as in (x + 1)^2.
  Result<CoefficientMap> collect_power(TermId base, TermId exponent) const {
    if (const NumericValue* number = work_.number_of(base)) {
      const int64_t count = TRY(exponent_of(exponent));
      if (count < 0) return diag("negative_numeric_power");
      return monomial(TRY(power(*number, count)), 0);
    }
    if (!work_.is_var_symbol(base, unknown_)) return diag("unsupported_power");
    // Comes before exponent_of, so that an integer too large for 64 bits is reported as
    // pow_overflow and not as a non-integer power.
    if (is_beyond_max_power(exponent)) return diag("pow_overflow");
    const int64_t count = TRY(exponent_of(exponent));
    if (count < 0) return diag("negative_power");
    return monomial(1, static_cast<uint32_t>(count));
  }

  bool is_beyond_max_power(TermId exponent) const {
    const NumericValue* number = work_.number_of(exponent);
    const auto* integer = number ? number->get_if<morvex_numeric::Integer>() : nullptr;
    // An empty int_exp compares as less than any number, so an exponent that isn't an integer
    // gives false here and is left for exponent_of to refuse.
    return integer ? *integer > morvex_numeric::Integer(max_power) : work_.int_exp(exponent) > int64_t{max_power};
  }

  // Charges and checks the size before the map can grow. Terms that cancel leave their entry
  // behind: x - x gives {1: 0}.
  Result<void> accum(CoefficientMap& map, uint32_t power, const NumericValue& value) const {
    TRY(work_.spend(steps_per_entry));
    TRY(polynomial::check_size(map.size() + 1, bytes_per_entry));
    return add_to(map[power], value);
  }

  Result<void> merge_into(CoefficientMap& target, const CoefficientMap& source) const {
    for (const auto& [power, coefficient] : source) TRY(accum(target, power, coefficient));
    return {};
  }

  Result<CoefficientMap> scale_map(const CoefficientMap& map, NumericValue scalar) const {
    return convolve(map, monomial(std::move(scalar), 0));
  }

  // (x + 1)(x - 1) is {0: 1, 1: 1} times {0: -1, 1: 1}. Power 1 gets 1 and then -1, so the result
  // is {0: -1, 1: 0, 2: 1}.
  Result<CoefficientMap> convolve(const CoefficientMap& left, const CoefficientMap& right) const {
    CoefficientMap result;
    for (const auto& [i, a] : left) {
      for (const auto& [j, b] : right) {
        // Compares without adding, since i + j could wrap round: with i = 4294967295 only j = 0
        // passes.
        if (j > max_power - i) return diag("pow_overflow");
        TRY(accum(result, i + j, TRY(product(a, b))));
      }
    }
    return result;
  }

  const SymbolId unknown_;
};

}  // namespace

Result<CoefficientMap> collect_coeffs(const Workspace& work, TermId term, SymbolId unknown) {
  return Collector(work, unknown).collect(term);
}

}  // namespace morvex_engine::solve
