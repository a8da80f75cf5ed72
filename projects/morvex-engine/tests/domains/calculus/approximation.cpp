/*
 * Evaluates terms in complex long double arithmetic and carries a radius of error along, so that a
 * result has a bound or turns undefined. `approximate` walks a term from the leaves up, joining
 * several parts by the operators and a single part by the table in `of_function`. The functions
 * there reduce mostly to exp, log, sin, cos and sign, and a NAN from one of them spreads through
 * the arithmetic after it. `quadrature` and `mean_around` sample a function of balls and add up
 * the samples with the same operators, so their results carry bounds too.
 */
#include "approximation.hpp"

#include <algorithm>
#include <numbers>
#include <stdexcept>

#include "morvex-engine/tests/support/term_text.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"
#include "morvex-numeric/src/value/complex.hpp"

namespace morvex_engine::calculus {
namespace {

// Relative errors: one for a long double operation, one for a number that came in as a double. The
// first presumes a 64-bit significand, where half a unit is about 5.4e-20.
constexpr long double pi = std::numbers::pi_v<long double>, rounding = 4e-19, double_rounding = 1e-15;
const Ball undefined(NAN), i(Ball::Number(0, 1));

Ball rounded(Ball::Number value, long double error) { return {value, error + rounding * Ball(value).size()}; }
// The margin of 100 keeps the relative error under 1% wherever this is false, which the error
// formulas of `log` and division need. An exact 0 also counts, as 0 <= 0.
bool may_be_zero(Ball a) { return a.size() <= 100 * a.error; }
bool is_integer(Ball a) { return a.error == 0 && a.value == std::floor(a.value.real()); }

Ball log(Ball a) {
  if (may_be_zero(a)) return undefined;
  const Ball::Number principal = std::log(a.value);
  // Angles below -2.5 go up by a full turn, so values just above and just below -1 both get about
  // pi i. The cut lies at angle -2.5 instead.
  return rounded(principal + (principal.imag() < -2.5 ? 2 * pi * i.value : 0), 2 * a.error / a.size());
}

// Near 0 the true value is at most 101 errors in size, whose root is about 10.05 times the root of
// the error; 20 covers that.
Ball sqrt(Ball a) { return may_be_zero(a) ? Ball(0, 20 * std::sqrt(a.error)) : exp(log(a) * 0.5); }

Ball wave(Ball::Number value, Ball a) {
  // The slope of sine and cosine is at most cosh of the imaginary part. The factor 2 covers its
  // growth within the ball, which holds for small radii only.
  return a.error > 0.01 ? undefined : rounded(value, 2 * std::cosh(a.value.imag()) * a.error);
}
Ball sin(Ball a) { return wave(std::sin(a.value), a); }
Ball cos(Ball a) { return wave(std::cos(a.value), a); }

// At a jump. Off the real line that is one of the continuation only, and the value is merely unknown.
Ball at_jump(Ball a) { return std::fabs(a.value.imag()) > 100 * a.error ? Ball(a.value, 1 + a.size()) : undefined; }

Ball floor(Ball a) {
  const long double low = std::floor(a.value.real() - 2 * a.error);
  // Both ends must share a floor: 2.3 with a small error gives an exact 2, while 2 with any error
  // reaches down to 1 and goes to `at_jump`. An exact 2 passes.
  return low == std::floor(a.value.real() + 2 * a.error) ? Ball(low) : at_jump(a);
}

Ball sign(Ball a) {
  if (a.size() == 0 && a.error == 0) return 0;
  return std::fabs(a.value.real()) > 2 * a.error ? Ball(a.value.real() > 0 ? 1 : -1) : at_jump(a);
}

// Multiplying by the sign continues Abs analytically: -2 + i gives 2 - i, not the modulus. Near 0
// the radius is the 100 errors of `may_be_zero` plus one.
Ball abs(Ball a) { return may_be_zero(a) ? Ball(0, 101 * a.error) : a * sign(a); }

Ball of_number(const NumericValue& number) {
  // Integers come first because they carry no error, which `is_integer` asks for. Fractions are
  // divided in long double and so escape the coarser bound of doubles below.
  if (const auto integer = number.as_exact_integer()) return *integer;
  if (const auto* fraction = number.get_if<morvex_numeric::Rational>()) {
    return of_number(fraction->numerator().clone()) / of_number(fraction->denominator().clone());
  }
  const auto* complex = number.get_if<morvex_numeric::Complex>();
  const Ball machine = complex ? Ball::Number(std::get<double>(complex->re()), std::get<double>(complex->im()))
                               : morvex_numeric::kernel_number::to_f64_lossy(number).value_or(NAN);
  return {machine.value, double_rounding * machine.size()};
}

Ball of_function(std::string_view name, Ball u) {
  static const std::map<std::string_view, Ball (*)(Ball)> functions = {
      {"Negate", [](Ball u) { return 0 - u; }},
      {"Exp", exp},
      {"Log", log},
      {"Sqrt", sqrt},
      {"Sin", sin},
      {"Cos", cos},
      {"Tan", [](Ball u) { return sin(u) / cos(u); }},
      {"Sinh", [](Ball u) { return sin(i * u) / i; }},
      {"Cosh", [](Ball u) { return cos(i * u); }},
      {"Tanh", [](Ball u) { return sin(i * u) / (i * cos(i * u)); }},
      {"ArcSin", [](Ball u) { return log(i * u + sqrt(1 - u * u)) / i; }},
      {"ArcTan", [](Ball u) { return (log(1 + i * u) - log(1 - i * u)) / (2 * i); }},
      {"Abs", abs},
      {"Sign", sign},
      {"Floor", floor},
      {"Ceiling", [](Ball u) { return 0 - floor(0 - u); }},
      {"UnitStep", [](Ball u) { return sign(sign(u) + 1); }},
      {"KroneckerDelta", [](Ball u) { return 1 - abs(sign(u)); }},
      {"RealPart", [](Ball u) { return Ball(u.value.real(), u.error); }},
      {"", [](Ball u) { return u + sign(u) + 3; }},
  };
  // A name missing from the table throws std::out_of_range. UnitStep applies sign twice: -2 gives
  // sign(-1 + 1) = 0, and 0 gives sign(0 + 1) = 1.
  return functions.at(name)(u);
}

}  // namespace

Ball operator+(Ball a, Ball b) {
  const Ball sum = a.value + b.value;
  // Small integers stay exact, so an exponent computed as 1 + 1 still takes the squaring loop in
  // `power`.
  return is_integer(a) && is_integer(b) && sum.size() < 1e15 ? sum : rounded(sum.value, a.error + b.error);
}

Ball operator-(Ball a, Ball b) { return a + Ball(-b.value, b.error); }

Ball operator*(Ball a, Ball b) {
  const Ball product = a.value * b.value;
  if (is_integer(a) && is_integer(b) && product.size() < 1e15) return product;
  return rounded(product.value, a.size() * b.error + b.size() * a.error + a.error * b.error);
}

Ball operator/(Ball a, Ball b) {
  if (may_be_zero(b)) return undefined;
  const Ball quotient = a.value / b.value;
  // Quotients get an error even for integers, so 6 / 3 no longer passes `is_integer`. The factor 2
  // covers a divisor smaller than its centre and `size` exceeding the modulus.
  return rounded(quotient.value, 2 * (a.error + quotient.size() * b.error) / b.size());
}

Ball exp(Ball a) {
  const Ball value = std::exp(a.value);
  return a.error > 0.01 ? undefined : rounded(value.value, 2 * value.size() * a.error);
}

Ball power(Ball base, Ball exponent) {
  // A base that may be 0 needs a positive exponent, so 0 to the power 0 is undefined here.
  if (!base.is_defined() || (may_be_zero(base) && exponent.value.real() <= 0)) return undefined;
  if (!is_integer(exponent) || exponent.size() > 1000) {
    if (!may_be_zero(base)) return exp(exponent * log(base));
    return {0, std::pow(101 * base.error, exponent.value.real())};
  }
  Ball product = 1;
  // Squares the base while halving the exponent: for 5, `left` runs 5, 2, 1 and the product takes
  // base and base^4. The sign waits for the end, where -5 gives 1 / base^5.
  for (int left = static_cast<int>(exponent.size()); left > 0; left /= 2, base = base * base) {
    if (left % 2 == 1) product = product * base;
  }
  return exponent.value.real() < 0 ? 1 / product : product;
}

Ball approximate(const TermContext& context, TermId term, const NamedValues& names) {
  const TermStore& terms = context.terms;
  if (const NumericValue* number = terms.number(term)) return of_number(*number);
  // A symbol without a value in `names` throws from `at`.
  if (const auto name = terms.symbol(term)) return terms.symbols.name(*name) == "I" ? i : names.at(*name);
  if (!terms.head(term)) {
    const std::string constant = write_term(context, term);
    return constant == "Pi" ? rounded(pi, 0) : constant == "E" ? exp(1) : undefined;
  }
  const auto operation = terms.head(term)->semantic();
  const Children parts = terms.children(term);
  if (parts.empty()) return undefined;
  Ball value = approximate(context, parts[0], names);
  if (parts.size() == 1) {
    // An undefined argument stops here, before the table is asked.
    return value.is_defined() ? of_function(operation ? operation->debug_label() : "", value) : undefined;
  }
  // Folds from the left, so Subtract[a, b, c] is (a - b) - c. A head without an operator throws at
  // `value()` once it has two defined arguments.
  for (TermId part : parts.subspan(1)) {
    const Ball next = approximate(context, part, names);
    if (!next.is_defined() || !value.is_defined()) return undefined;
    switch (operation.value()) {
      case SemanticOperator::Add:
        value = value + next;
        break;
      case SemanticOperator::Subtract:
        value = value - next;
        break;
      case SemanticOperator::Multiply:
        value = value * next;
        break;
      case SemanticOperator::Divide:
        value = value / next;
        break;
      case SemanticOperator::Power:
        value = power(value, next);
        break;
      case SemanticOperator::Max:
        if (next.value.real() > value.value.real()) value = next;
        break;
      default:
        throw std::invalid_argument(std::string(operation->debug_label()));
    }
  }
  return value;
}

// Gauss's rule with five points, on panels that halve towards 0.
Ball quadrature(const Function& f, long double lower, long double upper, long double reach) {
  if (lower > upper) return 0 - quadrature(f, upper, lower, reach);
  constexpr long double nearest = 0x1p-30;
  constexpr std::pair<long double, long double> rule[] = {{0, 128.0 / 225},
                                                          {-0.5384693101056831, 0.4786286704993665},
                                                          {0.5384693101056831, 0.4786286704993665},
                                                          {-0.9061798459386640, 0.2369268850561891},
                                                          {0.9061798459386640, 0.2369268850561891}};
  Ball sum = 0;
  for (const long double side : {-1, 1}) {
    // The negative half is mirrored onto positive `at`: for -2 to 3, side -1 runs from `nearest`
    // to 2 and side 1 to 3. A half outside the interval has from >= to.
    const long double from = std::max(side > 0 ? lower : -upper, nearest);
    const long double to = std::min(side > 0 ? upper : -lower, reach);
    if (from >= to) continue;
    for (long double at = from, width; at < to; at += width) {
      width = std::min(to - at, at < 64 ? std::min(at / 2, 0.5L) : at / 2);
      for (const auto& [node, weight] : rule) {
        const Ball part = f(side * (at + width * (1 + node) / 2)) * (weight * width / 2);
        // A millionth of each part stands for the error of the rule itself, on top of the
        // rounding.
        sum = sum + Ball(part.value, 1e-6 * part.size() + part.error);
      }
    }
    // What is cut off is about as large as x f(x) at the cut.
    for (const long double end : {from, to}) {
      // Only ends made by cutting need this. For 1/x the product is 1, so the integral counts as
      // infinite; for 1/Sqrt[x] at 2^-30 it is about 3e-5 and widens the error.
      if (end != nearest && end != reach) continue;
      const Ball rest = f(side * end) * end;
      if (rest.size() > 0.01 + 100 * rest.error) return INFINITY;
      sum.error += 10 * (rest.size() + rest.error);
    }
  }
  return sum;
}

Ball mean_around(const Function& f, Ball centre, Ball radius) {
  constexpr int points = 16;
  Ball sum = 0;
  for (int k = 0; k < points; ++k) {
    // Odd multiples of pi/16 keep the points off both axes for a real radius. At each point 1/(z -
    // centre) times the step is 1, while other powers of the step average to 0 unless their
    // exponent is a multiple of 16.
    const Ball step = radius * exp(i * rounded(pi * (2 * k + 1) / points, 0));
    sum = sum + f(centre + step) * step;
  }
  return sum / points;
}

}  // namespace morvex_engine::calculus
