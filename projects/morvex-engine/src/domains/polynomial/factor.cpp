// All rational roots are found at once. The rounds only decide in which order they are divided out, and that order is
// the one in which a search among small fractions would meet them:
//
// With c and a the numerators of the constant and of the leading coefficient of what is left, the candidates are
// -p/q and p/q for the divisors p of c and q of a, by p, then by sign, then by q. Of 0 only the divisor 1 is tried, and
// of a number from 2^63 on only 1 and itself. Roots that are no candidates come after those that are.
#include "morvex-engine/src/domains/polynomial/factor.hpp"

#include <algorithm>
#include <optional>

#include "morvex-engine/src/domains/number_theory/integers.hpp"
#include "morvex-engine/src/domains/polynomial/content.hpp"
#include "morvex-engine/src/domains/polynomial/rational_roots.hpp"

namespace morvex_engine::polynomial {
namespace {

Diagnostic not_univariate() {
  return refusal(DiagnosticCode::PolynomialVariableMismatch, "factor_requires_univariate");
}

struct Shape {
  uint32_t degree = 0;
  std::optional<size_t> variable;  // the first that was met
  bool has_second_variable = false;
};

// Refuses a term in which two variables occur.
Result<Shape> shape_of(const CanonicalPolynomial& polynomial) {
  Shape shape;
  for (const MonomialTerm& term : polynomial.terms) {
    const auto occurs = [](uint32_t exponent) { return exponent != 0; };
    if (std::ranges::count_if(term.exponents, occurs) > 1) return not_univariate();
    const auto exponent = std::ranges::find_if(term.exponents, occurs);
    if (exponent == term.exponents.end()) continue;
    const size_t index = exponent - term.exponents.begin();
    if (!shape.variable) shape.variable = index;
    shape.has_second_variable |= index != *shape.variable;
    shape.degree = std::max(shape.degree, *exponent);
  }
  return shape;
}

// Where a root stands in the order of one round.
struct Turn {
  bool is_no_candidate;
  Integer numerator;  // its magnitude
  bool is_positive;
  Integer denominator;
  auto operator<=>(const Turn&) const = default;
};

bool is_tried_divisor(const Integer& divisor, const Integer& magnitude) {
  if (divisor.is_one()) return true;
  if (magnitude.is_zero()) return false;
  return magnitude.to_i64() ? number_theory::residue_of(magnitude, divisor).is_zero() : divisor == magnitude;
}

// The root u/v is first met as (k·|u|)/(k·v) with the least k for which both numbers are tried. If that isn't 1, one of
// them is tried only as c or a itself.
Turn turn_of(const Rational& root, const Integer& c, const Integer& a) {
  const Integer u = Integer::abs(root.numerator());
  const Integer& v = root.denominator();
  const bool is_positive = root.numerator().is_positive();
  Turn first{true, u.clone(), is_positive, v.clone()};
  if (u.is_zero()) return first;
  for (const Integer& k : {Integer(1), number_theory::quotient(c, u), number_theory::quotient(a, v)}) {
    if (k.is_zero()) continue;
    Turn turn{false, Integer::mul(k, u), is_positive, Integer::mul(k, v)};
    if (is_tried_divisor(turn.numerator, c) && is_tried_divisor(turn.denominator, a) && turn < first) {
      first = std::move(turn);
    }
  }
  return first;
}

PolynomialFactorization nothing_yet(RingId ring) { return {1, {}, {{}, ring}, ring}; }

PolynomialFactorization with_residual(PolynomialFactorization result, CanonicalPolynomial residual) {
  result.residual = std::move(residual);
  result.has_residual = true;
  return result;
}

// The rounds on one polynomial of degree 2 or more.
class RootRounds {
 public:
  RootRounds(Variable variable, Work& work)
      : variable_(variable), work_(work), result_(nothing_yet(variable.ring.id)) {}

  Result<PolynomialFactorization> run(CanonicalPolynomial polynomial, uint32_t max_rounds) && {
    left_ = TRY(primitive_part(TRY(to_dense(polynomial, variable_, sizeof(Integer), work_)), work_));
    roots_ = TRY(rational_roots(left_.integers, work_));

    while (degree() >= 2 && !result_.round_limited) {
      const std::optional<DividedRoot> divided = TRY(divide_out_next_root());
      if (!divided) break;
      if (degree() == 1 && !divided->was_candidate) return split_quadratic(divided->root);
      TRY(add_linear_factor(divided->root));
      result_.round_limited = result_.components.size() == max_rounds;
    }

    if (!result_.components.empty()) polynomial = TRY(what_is_left());
    if (result_.round_limited || degree() > 2) return with_residual(std::move(result_), std::move(polynomial));
    result_.components.push_back({std::move(polynomial)});
    return std::move(result_);
  }

 private:
  struct DividedRoot {
    Rational root;
    bool was_candidate;
  };

  size_t degree() const { return left_.integers.size() - 1; }

  Result<Integer> numerator_of(const Integer& entry) const {
    return Integer::abs(as_rational(TRY(scaled(entry, left_.scale, work_))).numerator());
  }

  // A root is forgotten only when its turn comes and it divides no more.
  Result<std::optional<DividedRoot>> divide_out_next_root() {
    const Integer c = TRY(numerator_of(left_.integers.front())), a = TRY(numerator_of(left_.integers.back()));
    std::vector<Turn> turns;
    for (const Rational& root : roots_) {
      TRY(work_.pay(4 * length(root) * (length(c) + length(a)) + roots_.size()));
      turns.push_back(turn_of(root, c, a));
    }
    while (!roots_.empty()) {
      const auto first = std::ranges::min_element(turns) - turns.begin();
      if (auto quotient = TRY(divide_by_root(left_.integers, roots_[first], work_))) {
        left_.integers = *std::move(quotient);
        return DividedRoot{roots_[first].clone(), !turns[first].is_no_candidate};
      }
      roots_.erase(roots_.begin() + first);
      turns.erase(turns.begin() + first);
    }
    return std::nullopt;
  }

  // Of a quadratic whose roots are no candidates; `root` is divided out already. The root (-b + √D)/2a comes first, and
  // the content goes into the unit.
  Result<PolynomialFactorization> split_quadratic(const Rational& root) {
    const Integer &constant = left_.integers[0], &leading = left_.integers[1];
    TRY(work_.pay(length(constant) * length(leading) + 2 * length(root) * total_length(left_.integers)));
    const Rational other = Rational::make(Integer::neg(constant), leading.clone());
    const bool root_is_first = (root > other) == leading.is_positive();
    TRY(add_linear_factor(root_is_first ? root : other));
    TRY(add_linear_factor(root_is_first ? other : root));
    result_.unit = TRY(scaled(leading.is_positive() ? 1 : -1, left_.scale, work_));
    return std::move(result_);
  }

  // v·x - u for the root u/v.
  Result<void> add_linear_factor(const Rational& root) {
    TRY(components_size_.add(1, sizeof(PolynomialFactorComponent) + 2 * term_bytes(variable_.ring.variables.size())));
    TRY(components_size_.add_limbs(root));
    result_.components.push_back({TRY(from_dense(2, variable_, work_, [&](size_t power) -> Result<NumericValue> {
      return NumericValue(power == 1 ? root.denominator().clone() : Integer::neg(root.numerator()));
    }))});
    return {};
  }

  Result<CanonicalPolynomial> what_is_left() const {
    return from_dense(left_.integers.size(), variable_, work_,
                      [&](size_t power) { return scaled(left_.integers[power], left_.scale, work_); });
  }

  Variable variable_;
  Work& work_;
  PrimitivePart left_;           // the polynomial over its components so far
  std::vector<Rational> roots_;  // all that it has, and some that it had
  PolynomialFactorization result_;
  Footprint components_size_;
};

}  // namespace

Result<PolynomialFactorization> factor_univariate(const CanonicalPolynomial& given, const RingTable& rings,
                                                  uint32_t max_degree, uint32_t max_rounds, StepMeter meter) {
  CanonicalPolynomial polynomial = TRY(canonicalize_polynomial(given.clone(), rings, meter));
  const RingDescriptor& ring = *rings.get(polynomial.ring);
  drop_vanishing_terms(polynomial, ring);
  if (polynomial.terms.empty()) return refusal(DiagnosticCode::DomainError, "factor_zero_polynomial");
  const Shape shape = TRY(shape_of(polynomial));

  PolynomialFactorization result = nothing_yet(ring.id);
  result.degree_limited = shape.degree > max_degree;
  if (result.degree_limited) return with_residual(std::move(result), std::move(polynomial));
  if (shape.degree == 0) result.unit = std::move(polynomial.terms.front().coefficient);
  if (shape.degree == 1) result.components.push_back({std::move(polynomial)});
  if (shape.degree <= 1) return result;

  if (shape.has_second_variable) return not_univariate();
  const bool has_roots_to_find = rings.coefficient_domain_for_descriptor(ring).is_integer_or_rational();
  result.round_limited = has_roots_to_find && max_rounds == 0;
  if (!has_roots_to_find || result.round_limited) return with_residual(std::move(result), std::move(polynomial));
  Work work(meter);
  return RootRounds({ring, *shape.variable}, work).run(std::move(polynomial), max_rounds);
}

}  // namespace morvex_engine::polynomial
