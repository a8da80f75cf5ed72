/*
 * Answers a handful of algebra questions by comparing how terms are written, with no general
 * polynomial behind them. Nested sums and products are first laid out in a row by `flat_operands`;
 * `Shapes` then finds the x in forms such as x - 1 or x^2 - 1, and `Powers` reads a sum summand by
 * summand as powers of one variable. The public functions combine these readers and build the
 * answer from the x or the coefficients found. Terms are compared by id throughout, so the
 * matching counts on equal terms having one id.
 */
#include "morvex-engine/src/terms/algebra.hpp"

#include <algorithm>
#include <unordered_set>
#include <vector>

#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/arithmetic.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-ir/src/budget.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace morvex_engine {

using morvex_numeric::Integer;
using enum SemanticOperator::Kind;

namespace {

// ---- Sums and products taken apart

// The operands of nested sums or products in one row. None when there are too many, since a small term can hold a sum
// very many times.
std::optional<std::vector<TermId>> flat_operands(Session& session, SemanticOperator operation, TermId term) {
  // A stack, onto which the operands of a nested term go in reverse, so that they come out from
  // left to right: a + (b + c) gives a, b, c.
  std::vector<TermId> pending{term}, operands;
  uint64_t seen = 0;
  while (!pending.empty()) {
    const TermId next = pending.back();
    pending.pop_back();
    if (!session.terms.is_application(next, operation)) {
      operands.push_back(next);
      continue;
    }
    const Terms inner = session.terms.children(next);
    // The extra one counts the application itself, so that nested sums without operands use up the
    // limit too.
    seen += inner.size() + 1;
    if (seen > max_list_items || !spend(session, inner.size() + 1)) return std::nullopt;
    pending.insert(pending.end(), inner.rbegin(), inner.rend());
  }
  return operands;
}

// Besides the number itself, -1 can stand as the negation of 1 or as a product of 1 and -1 in
// either order. The number of parts is tested first each time, because `part` indexes without a
// check.
bool is_exact_neg_one(const TermStore& terms, TermId term) {
  const Terms parts = terms.children(term);
  const auto part = [&](size_t at) { return exact_integer(terms, parts[at]); };
  if (terms.is_application(term, Negate)) return parts.size() == 1 && part(0) == 1;
  if (terms.is_application(term, Multiply)) {
    return parts.size() == 2 && ((part(0) == -1 && part(1) == 1) || (part(0) == 1 && part(1) == -1));
  }
  return exact_integer(terms, term) == -1;
}

// a and b of a - b, also when it is written as a + -1*b.
std::optional<std::pair<TermId, TermId>> parse_subtract_pair(const TermStore& terms, TermId term) {
  // For a sum only the second summand may be the negated one: a + -1*b gives a and b, but -1*b + a
  // gives none. A bare number as in x + -1 isn't taken apart either, which is why the readers in
  // `Shapes` also look for the constant -1 in a sum.
  const Terms parts = terms.children(term);
  if (parts.size() != 2) return std::nullopt;
  if (terms.is_application(term, Subtract)) return std::pair(parts[0], parts[1]);
  if (!terms.is_application(term, Add)) return std::nullopt;
  const Terms negated = terms.children(parts[1]);
  if (terms.is_application(parts[1], Negate) && negated.size() == 1) return std::pair(parts[0], negated[0]);
  if (!terms.is_application(parts[1], Multiply) || negated.size() != 2) return std::nullopt;
  if (exact_integer(terms, negated[0]) == -1) return std::pair(parts[0], negated[1]);
  if (exact_integer(terms, negated[1]) == -1) return std::pair(parts[0], negated[0]);
  return std::nullopt;
}

// The base of a power with this exponent.
std::optional<TermId> base_of_power(const TermStore& terms, TermId term, int64_t exponent) {
  const Terms parts = terms.children(term);
  if (!terms.is_application(term, Power) || parts.size() != 2) return std::nullopt;
  // An exponent that is no exact integer reads as none, which equals no number, so x^y never
  // matches.
  return exact_integer(terms, parts[1]) == exponent ? std::optional(parts[0]) : std::nullopt;
}

// What `read` finds in one of exactly two summands, when the other one is the constant.
template <class Read, class IsConstant>
std::optional<TermId> beside_constant(Session& session, TermId sum, Read read, IsConstant is_constant) {
  const auto summands = flat_operands(session, Add, sum);
  if (!summands || summands->size() != 2) return std::nullopt;
  // Both orders are tried, so x + 1 and 1 + x read alike. The constant is tested only once `read`
  // has found something in the other summand.
  for (size_t at : {0, 1}) {
    if (const std::optional<TermId> found = read((*summands)[at]); found && is_constant((*summands)[1 - at]))
      return found;
  }
  return std::nullopt;
}

// Readers that each know one form and give back the x in it, or none. Callers compare the x of two
// readings to learn whether two terms belong together.
struct Shapes {
  Session& session;
  // Initialised from `session`, so it has to be declared after it.
  const TermStore& terms = session.terms;

  std::optional<TermId> name(TermId term) const { return terms.symbol(term) ? std::optional(term) : std::nullopt; }
  bool is_one(TermId term) const { return exact_integer(terms, term) == 1; }

  // x of x + 1 and x - 1. Only the second takes more than names, when it is written as a difference.
  std::optional<TermId> x_plus_one(TermId term) const {
    return beside_constant(
        session, term, [&](TermId x) { return name(x); }, [&](TermId one) { return is_one(one); });
  }
  std::optional<TermId> x_minus_one(TermId term) const {
    // A difference takes any term as x, so (a*b) - 1 gives a*b. The sum x + -1 is read below and
    // needs a name there.
    if (const auto pair = parse_subtract_pair(terms, term); pair && is_one(pair->second)) return pair->first;
    return beside_constant(
        session, term, [&](TermId x) { return name(x); }, [&](TermId one) { return is_exact_neg_one(terms, one); });
  }
  std::optional<TermId> x_squared_minus_one(TermId term) const {
    // The square can stand in a difference, x^2 - 1, or in a sum with -1 on either side, which the
    // second reading covers. In both the base may be any term.
    if (const auto pair = parse_subtract_pair(terms, term); pair && is_one(pair->second)) {
      if (const auto base = base_of_power(terms, pair->first, 2)) return base;
    }
    return beside_constant(
        session, term, [&](TermId square) { return base_of_power(terms, square, 2); },
        [&](TermId one) { return is_exact_neg_one(terms, one); });
  }
  std::optional<TermId> x_cubed_plus_one(TermId term) const {
    return beside_constant(
        session, term, [&](TermId cube) { return base_of_power(terms, cube, 3); },
        [&](TermId one) { return is_one(one); });
  }
  // Whether they are x - 1 and x^2 - 1 with the same x.
  bool divides(TermId divisor, TermId square) const {
    // Two empty optionals are equal, so without the test of `x` two terms of unknown shape would
    // count as divisible.
    const auto x = x_minus_one(divisor);
    return x && x == x_squared_minus_one(square);
  }
};

}  // namespace

// ---- Known shapes

namespace {

// A quotient in two parts, whichever way it was written.
struct Fraction {
  TermId numerator, denominator;
};

// Reads a/b, a * b^-1 and b^-1 * a. When both factors are inverse powers, the second one gives the
// denominator: a^-1 * b^-1 has the numerator a^-1 and the denominator b.
std::optional<Fraction> read_fraction(const TermStore& terms, TermId term) {
  const Terms parts = terms.children(term);
  if (parts.size() != 2) return std::nullopt;
  if (terms.is_application(term, Divide)) return Fraction{parts[0], parts[1]};
  if (!terms.is_application(term, Multiply)) return std::nullopt;
  if (const auto denominator = base_of_power(terms, parts[1], -1)) return Fraction{parts[0], *denominator};
  if (const auto denominator = base_of_power(terms, parts[0], -1)) return Fraction{parts[1], *denominator};
  return std::nullopt;
}

// A sum whose summands all have the factor 1/d.
std::optional<Fraction> common_fraction(Session& session, TermId sum) {
  const TermStore& terms = session.terms;
  // A summand that is no product counts as a row of one factor. That row is a view of the summand
  // itself, so the parameter has to be a reference: a copy would be gone when the lambda returns.
  const auto factors = [&](const TermId& summand) {
    return terms.is_application(summand, Multiply) ? terms.children(summand) : Terms(&summand, 1);
  };
  const auto summands = flat_operands(session, Add, sum);
  if (!summands || summands->size() < 2) return std::nullopt;
  const Terms first = factors(summands->front());
  // Starts with the factors of the first summand and loses those that another summand lacks. For
  // x^2 * (x - 1)^-1 + -1 * (x - 1)^-1 only (x - 1)^-1 is left; the numerators are then x^2 and
  // -1, and the fraction is their sum over x - 1.
  std::vector<TermId> common(first.begin(), first.end());
  for (const TermId& summand : *summands) {
    const Terms own = factors(summand);
    const std::unordered_set<TermId> present(own.begin(), own.end());
    std::erase_if(common, [&](TermId factor) { return !present.contains(factor); });
    if (common.empty()) return std::nullopt;
  }
  // Just the first common factor is looked at, in the order of the first summand, and it has to be
  // an inverse power.
  const auto denominator = base_of_power(terms, common.front(), -1);
  if (!denominator) return std::nullopt;

  std::vector<TermId> numerators;
  for (const TermId& summand : *summands) {
    const Terms own = factors(summand);
    std::vector<TermId> rest(own.begin(), own.end());
    // The search can't miss, since the loop above has kept only factors that occur in every
    // summand. One occurrence is taken out, so a factor that stands twice remains once.
    rest.erase(std::ranges::find(rest, common.front()));
    numerators.push_back(fold_times_symbolic(session, rest));
  }
  return Fraction{fold_plus_symbolic(session, numerators), *denominator};
}

}  // namespace

// Divides x^2 - 1 by x - 1 and answers 1 + x; any other fraction gives none. The fraction can be
// one quotient or, failing that, a sum whose summands share the denominator, such as x^2 * (x -
// 1)^-1 + -1 * (x - 1)^-1.
std::optional<TermId> cancel(Session& session, TermId expression) {
  const Shapes shapes{session};
  auto fraction = read_fraction(session.terms, expression);
  if (!fraction) fraction = common_fraction(session, expression);
  if (!fraction || !shapes.divides(fraction->denominator, fraction->numerator)) return std::nullopt;
  return push_semantic(session, Add, {push_int(session, 1), *shapes.x_minus_one(fraction->denominator)});
}

// Turns (x + 1)^2 into 1 + 2*x + x^2. The x must be a name, as `x_plus_one` accepts nothing else,
// and other exponents than 2 give none.
std::optional<TermId> expand(Session& session, TermId expression) {
  const auto base = base_of_power(session.terms, expression, 2);
  const auto x = base ? Shapes{session}.x_plus_one(*base) : std::nullopt;
  if (!x) return std::nullopt;
  const TermId two = push_int(session, 2);
  return fold_plus_symbolic(session, {push_int(session, 1), push_semantic(session, Multiply, {two, *x}),
                                      push_semantic(session, Power, {*x, two})});
}

// Turns x^2 - 1 into (x - 1) * (x + 1), where x may be any term. The two sums are folded, but
// their product is pushed as it stands.
std::optional<TermId> factor(Session& session, TermId expression) {
  const auto x = Shapes{session}.x_squared_minus_one(expression);
  if (!x) return std::nullopt;
  const auto x_plus = [&](int64_t constant) { return fold_plus_symbolic(session, {push_int(session, constant), *x}); };
  const TermId less = x_plus(-1), more = x_plus(1);
  return push_semantic(session, Multiply, {less, more});
}

// Replaces sin(t)^2 + cos(t)^2, in either order, by 1. Unlike its neighbours it hands a term of
// any other shape back unchanged instead of giving none.
std::optional<TermId> simplify(Session& session, TermId expression) {
  const TermStore& terms = session.terms;
  const Terms summands = terms.children(expression);
  if (!terms.is_application(expression, Add) || summands.size() != 2) return expression;
  const auto are = [&](size_t sine, size_t cosine) {
    return is_trig_sq_session(terms, summands[sine], ElementaryFunction::Sin) &&
           is_trig_sq_session(terms, summands[cosine], ElementaryFunction::Cos);
  };
  // The arguments are compared as well, since sin(x)^2 + cos(y)^2 isn't 1.
  const bool is_one = (are(0, 1) || are(1, 0)) && same_trig_arg_session(terms, summands[0], summands[1]);
  return is_one ? push_int(session, 1) : expression;
}

// When one of the two divides the other, the divisor is the common one: x - 1 and x^2 - 1 give x -
// 1. That is the one relation known here, so other pairs give none and not 1.
std::optional<TermId> polynomial_gcd(Session& session, TermId left, TermId right) {
  const Shapes shapes{session};
  if (shapes.divides(right, left)) return right;
  return shapes.divides(left, right) ? std::optional(left) : std::nullopt;
}

// Two polynomials with a common root have the resultant 0. With x - 1 as the common divisor both
// are 0 at x = 1, so nothing has to be computed.
std::optional<TermId> resultant(Session& session, TermId left, TermId right, TermId variable) {
  const Shapes shapes{session};
  if (!session.terms.symbol(variable)) return std::nullopt;
  const auto common = polynomial_gcd(session, left, right);
  // The x of the divisor must be the variable itself. An empty reading also differs from
  // `variable` and ends here.
  if (!common || shapes.x_minus_one(*common) != variable) return std::nullopt;
  return push_int(session, 0);
}

// Knows that x + 1 divides x^3 + 1, because (-1)^3 + 1 is 0, and so answers 0.
std::optional<TermId> polynomial_remainder(Session& session, TermId dividend, TermId divisor, TermId variable) {
  const Shapes shapes{session};
  if (!session.terms.symbol(variable)) return std::nullopt;
  const auto pair = parse_subtract_pair(session.terms, divisor);
  const bool is_difference = pair && is_exact_neg_one(session.terms, pair->second);
  // The divisor may also be written as x - -1, where x can be any term; as a sum it needs a name.
  const auto x = is_difference ? std::optional(pair->first) : shapes.x_plus_one(divisor);
  // Without the test of `x`, two failed readings would be equal and give the answer 0.
  if (!x || x != shapes.x_cubed_plus_one(dividend)) return std::nullopt;
  return push_int(session, 0);
}

// ---- Powers of one variable

namespace {

// Reads a sum as one in the powers of a variable.
class Powers {
 public:
  Powers(Session& session, TermId variable) : session_(session), terms_(session.terms), variable_(variable) {}

  // Calls `take` with each summand's numeric coefficient, the rest and the variable's exponent in it. False when the
  // variable is no name, when it occurs in any other way than as a power, for a list, and as soon as `take` says so.
  template <class Take>
  bool each_summand(TermId expression, Take take) {
    // A list is turned down before anything is taken apart, and so is a variable that is no name.
    if (!terms_.symbol(variable_) || may_be_list(session_, expression)) return false;
    const auto summands = flat_operands(session_, Add, expression);
    if (!summands) return false;
    for (TermId summand : *summands) {
      // For 3*x^2 this parts the 3 from x^2; the exponent is then read from the kernel alone.
      const auto [coefficient, kernel] = split_numeric_coeff_session(session_, summand);
      const auto exponent = exponent_in_product(kernel);
      if (!exponent || !take(coefficient, kernel, *exponent)) return false;
    }
    return true;
  }

 private:
  // Exponents of the factors add up: x * y * x^3 gives 1 + 0 + 3 = 4. One factor that can't be
  // read, or a total beyond 64 bits, makes the whole product unreadable.
  std::optional<int64_t> exponent_in_product(TermId product) {
    const auto factors = flat_operands(session_, Multiply, product);
    if (!factors) return std::nullopt;
    int64_t total = 0;
    for (TermId factor : *factors) {
      const auto exponent = exponent_in_factor(factor);
      if (!exponent || __builtin_add_overflow(total, *exponent, &total)) return std::nullopt;
    }
    return total;
  }

  // The variable counts as 1, its power with an exact integer as that integer, which can be
  // negative, and a factor without the variable as 0. None is left for x^y, and for terms that
  // hold the variable deeper down, such as (x + 1)^2 or sin(x).
  std::optional<int64_t> exponent_in_factor(TermId factor) {
    if (factor == variable_) return 1;
    const Terms parts = terms_.children(factor);
    if (terms_.is_application(factor, Power) && parts.size() == 2 && parts[0] == variable_) {
      return exact_integer(terms_, parts[1]);
    }
    return depends(factor) ? std::nullopt : std::optional(0);
  }

  // A variable that is found ends the whole reading, so everything seen before is free of it.
  bool depends(TermId term) {
    std::vector<TermId> pending{term};
    while (!pending.empty()) {
      const TermId next = pending.back();
      pending.pop_back();
      if (next == variable_) return true;
      const Terms parts = terms_.children(next);
      // A term with parts is walked once for the whole reading, over all factors and summands, so
      // one that is shared many times costs no more than one that occurs once.
      if (parts.empty() || !free_.insert(next).second) continue;
      charge_visit(terms_, parts.size());
      pending.insert(pending.end(), parts.begin(), parts.end());
    }
    return false;
  }

  Session& session_;
  const TermStore& terms_;
  const TermId variable_;
  // Holds terms that `depends` has walked. After a failed reading some of them can contain the
  // variable after all, so an object mustn't be used for another reading then; the functions below
  // make a new one each time.
  std::unordered_set<TermId> free_;
};

}  // namespace

std::optional<TermId> collect(Session& session, TermId expression, TermId variable) {
  // Only what is collected already is answered.
  std::unordered_set<int64_t> seen;
  // Each power other than 0 may occur in one summand only: x^2 + 3*x + y + 2 is collected already,
  // but x + 3*x gives none. Summands without the variable may be several.
  const auto is_alone = [&](const NumericValue&, TermId, int64_t power) {
    return power == 0 || seen.insert(power).second;
  };
  return Powers(session, variable).each_summand(expression, is_alone) ? std::optional(expression) : std::nullopt;
}

// The largest power with a coefficient that isn't zero: 3*x^2 + x gives 2.
std::optional<TermId> exponent(Session& session, TermId expression, TermId variable) {
  std::optional<int64_t> largest;
  const bool known =
      Powers(session, variable).each_summand(expression, [&](const NumericValue& factor, TermId, int64_t power) {
        // The first power found is the start, not 0, so that x^-3 alone gives -3.
        if (!factor.is_zero()) largest = std::max(largest.value_or(power), power);
        return true;
      });
  return known && largest ? std::optional(push_int(session, *largest)) : std::nullopt;
}

// Adds up the numbers in front of the bare variable: 3*x + 2*x + 7 gives 5, and a sum without the
// variable gives 0.
std::optional<TermId> coefficient(Session& session, TermId expression, TermId variable) {
  NumericValue sum = 0;
  const bool known =
      Powers(session, variable).each_summand(expression, [&](const NumericValue& factor, TermId kernel, int64_t power) {
        if (power != 1) return true;
        // In 3*x*y the coefficient of x would be 3*y, which is no number, so the whole question is
        // given up instead of answered with a part of it.
        if (kernel != variable) return false;
        // An addition that is refused leaves `next` empty, which ends the reading with none.
        auto next = unless_refused(morvex_numeric::kernel_number::add(sum, factor));
        if (next) sum = *std::move(next);
        return next.has_value();
      });
  return known ? std::optional(push_number(session, std::move(sum))) : std::nullopt;
}

// Computes b^2 - 4*a*c for a*x^2 + b*x + c with integer coefficients: x^2 + 5*x + 6 gives 25 - 24
// = 1.
std::optional<TermId> discriminant(Session& session, TermId expression, TermId variable) {
  // The place of a kernel here is the place of its sum in `sums`: constants, then x, then x^2. The
  // names c, b, a below follow the same order, so the three have to change together.
  const TermId kernels[] = {push_int(session, 1), variable,
                            push_semantic(session, Power, {variable, push_int(session, 2)})};
  Integer sums[3];
  const bool known =
      Powers(session, variable).each_summand(expression, [&](const NumericValue& factor, TermId kernel, int64_t) {
        const auto* place = std::ranges::find(kernels, kernel);
        const auto integer = factor.as_exact_integer();
        // A summand with another kernel, such as x^3 or y, or with a coefficient that is no exact
        // integer, ends the reading.
        if (place == std::end(kernels) || !integer) return false;
        Integer& sum = sums[place - kernels];
        sum = Integer::add(sum, *integer);
        return true;
      });
  const auto& [c, b, a] = sums;
  // Without a square the term isn't quadratic and has no answer here, also when the squares cancel
  // as in x^2 + -1*x^2 + x.
  if (!known || a.is_zero()) return std::nullopt;
  const Integer product = Integer::mul(a, c);
  return push_number(session, Integer::sub(Integer::mul(b, b), Integer::mul(4, product)));
}

}  // namespace morvex_engine
