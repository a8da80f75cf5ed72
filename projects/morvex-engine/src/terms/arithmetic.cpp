/*
 * Evaluates sums, differences, products, quotients and powers of terms, from the narrowest case to
 * the widest: integers of 64 bits, real numbers, complex numbers, lists item by item, and at last
 * the symbolic folds. A stage that can't answer gives none and the next one tries, whereas an
 * error or a spent budget ends the evaluation. `compute` is the common way to the number kernels
 * and pays for long operands before it calls them. The integer remainder and quotient at the end
 * stand apart and round down.
 */
#include "morvex-engine/src/terms/arithmetic.hpp"

#include <algorithm>
#include <cmath>
#include <complex>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/prices.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-engine/src/terms/number_parts.hpp"
#include "morvex-engine/src/terms/structure.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"
#include "morvex-numeric/src/value/complex.hpp"

namespace morvex_engine {

namespace kernel_number = morvex_numeric::kernel_number;
using linear_algebra::ExactComplex;
using morvex_numeric::Complex;
using morvex_numeric::Integer;

namespace {

bool is_nan(const NumericValue& number) {
  const double* machine = number.get_if<double>();
  return machine && std::isnan(*machine);
}

// Two integers whose result has 64 bits, which is what most programs compute with.
std::optional<int64_t> short_result(SemanticOperator operation, int64_t a, int64_t b) {
  // None on overflow, as for 2^63 - 1 plus 1, and for operations not listed; the caller then goes
  // on to the kernels for long numbers.
  int64_t result;
  switch (operation) {
    case SemanticOperator::Add:
      if (__builtin_add_overflow(a, b, &result)) return std::nullopt;
      return result;
    case SemanticOperator::Subtract:
      if (__builtin_sub_overflow(a, b, &result)) return std::nullopt;
      return result;
    case SemanticOperator::Multiply:
      if (__builtin_mul_overflow(a, b, &result)) return std::nullopt;
      return result;
    default:
      return std::nullopt;
  }
}

// Real numbers are converted even at a loss, but a complex one must have a machine number in both
// parts. An exact part gives none.
std::optional<std::complex<double>> machine_parts(const NumericValue& number) {
  const auto* complex = number.get_if<Complex>();
  if (!complex) return kernel_number::to_f64_lossy(number);
  const double *re = std::get_if<double>(&complex->re()), *im = std::get_if<double>(&complex->im());
  return re && im ? std::optional(std::complex(*re, *im)) : std::nullopt;
}

// Squares the base and multiplies in the squares that the binary digits of the exponent ask for: 5
// is 101 in binary, so three rounds give base * base^4. A negative exponent inverts the result at
// the end. The smallest int64_t has no absolute value, so callers must bound the exponent first.
std::complex<double> complex_power(std::complex<double> base, int64_t exponent) {
  std::complex<double> result = 1;
  for (int64_t left = std::abs(exponent); left != 0; left /= 2, base *= base) {
    if (left % 2 != 0) result *= base;
  }
  return exponent < 0 ? 1.0 / result : result;
}

// A quotient or a whole power with complex numbers, which the kernels leave out.
std::optional<NumericValue> complex_quotient_or_power(SemanticOperator operation, const NumericValue& left,
                                                      const NumericValue& right) {
  constexpr int64_t limit = Integer::max_exponent;
  const auto a = machine_parts(left), b = machine_parts(right);
  std::complex<double> result;
  if (operation == SemanticOperator::Divide) {
    if (!a || !b || *b == 0.0) return std::nullopt;
    // A divisor on the real line divides the two parts separately, which avoids the extra products
    // of a complex division and their rounding.
    result = b->imag() == 0 ? *a / b->real() : *a / *b;
  } else {
    const auto exponent = right.as_exact_integer();
    if (!a || !exponent || *exponent < -limit || *exponent > limit) return std::nullopt;
    result = complex_power(*a, *exponent);
  }
  // A result without an imaginary part becomes a real number: squaring i gives -1 + 0i and so -1.
  if (result.imag() == 0) return result.real();
  return unless_refused(Complex::try_new(result.real(), result.imag()));
}

// None when a kernel refuses.
Maybe<NumericValue> compute(Session& session, SemanticOperator operation, Terms operands) {
  // Reads operands without a test, so all of them have to be number terms before `compute` is
  // called.
  const auto number = [&](size_t at) -> const NumericValue& { return *session.terms.number(operands[at]); };
  // Every pair is paid for as a product, sums as well. A spent budget is an error here, while a
  // refusal by the kernel is only none.
  const auto combine = [&](auto kernel, const NumericValue& a, const NumericValue& b) -> Maybe<NumericValue> {
    if (!spend_on_product(session, a, b)) return budget_exceeded();
    return unless_refused(kernel(a, b));
  };
  const auto fold = [&](int64_t start, auto kernel) -> Maybe<NumericValue> {
    // The start value stands in for an empty row alone, 0 for a sum and 1 for a product. Otherwise
    // the fold begins with a copy of the first operand.
    if (operands.empty()) return start;
    // A single operand is copied without a call of `combine`, so the copy is charged here.
    if (operands.size() == 1) spend(session, pass_steps(limbs_in(number(0))));
    std::optional<NumericValue> result = number(0).clone();
    for (size_t at = 1; result && at < operands.size(); ++at) result = TRY(combine(kernel, *result, number(at)));
    return result;
  };
  switch (operation) {
    case SemanticOperator::Add:
      return fold(0, kernel_number::add);
    case SemanticOperator::Multiply:
      return fold(1, kernel_number::mul);
    case SemanticOperator::Subtract:
      if (operands.size() == 2) {
        // a - b is computed as a + -1*b, in two steps that are each paid for and can each be
        // refused.
        const auto negative = TRY(combine(kernel_number::mul, -1, number(1)));
        return negative ? combine(kernel_number::add, number(0), *negative) : std::nullopt;
      }
      // A difference with one operand is its negation. With none or more than two it reaches the
      // arity error at the end.
      [[fallthrough]];
    case SemanticOperator::Negate:
      if (operands.size() == 1) return combine(kernel_number::mul, -1, number(0));
      break;
    case SemanticOperator::Divide:
      if (operands.size() != 2) break;
      if (!spend_on_quotient(session, number(0), number(1))) return budget_exceeded();
      if (is_complex(number(0)) || is_complex(number(1)))
        return complex_quotient_or_power(operation, number(0), number(1));
      return unless_refused(kernel_number::div(number(0), number(1)));
    case SemanticOperator::Power: {
      if (operands.size() != 2) break;
      if (!spend_on_power(session, number(0), number(1))) return budget_exceeded();
      if (is_complex(number(0))) return complex_quotient_or_power(operation, number(0), number(1));
      auto power = unless_refused(kernel_number::pow(number(0), number(1)));
      // The root of a negative number isn't indeterminate, it is only no real number.
      if (power && is_nan(*power) && !is_nan(number(0)) && !is_nan(number(1))) return std::nullopt;
      return power;
    }
    default:
      return helpers::diag("semantic_operator_not_implemented");
  }
  return helpers::diag("semantic_operator_arity");
}

// ---- Complex numbers
//
// Beside a machine number that isn't whole, exact ones count with their machine parts.

// Whether a term looks like a complex number as it is written here, so that others are told apart at a glance.
bool may_be_complex(const Session& session, TermId term) {
  using enum SemanticOperator::Kind;
  // 3 + 4*i needs all three: the sum, the product in it, and the unit.
  constexpr int levels = 3;  // a sum of a number and a product with the unit
  const TermStore& terms = session.terms;
  for (int level = 0; level < levels; ++level) {
    if (terms.number(term) || has_imaginary_unit_name(session, term)) return true;
    const auto head = terms.head(term);
    const Children parts = terms.children(term);
    if (!head || parts.empty() || parts.size() > 2) return false;
    if (!head->is(Add) && !head->is(Subtract) && !head->is(Multiply) && !head->is(Negate)) return false;
    // Only the last part is followed, so this is a first guess: x + i passes although x is no
    // number. The exact reading that comes afterwards has the last word.
    term = parts.back();
  }
  return false;
}

// What the kernels have computed, with the two parts apart where exact numbers have them so.
TermId push_machine_number(Session& session, NumericValue value) {
  // Splits 2.0 + 3.0i into a sum of 2.0 and a purely imaginary number. It stays one number in the
  // matrix-surface mode, when its real part is 0, and when that part isn't a machine number.
  if (is_nan(value)) return push_indeterminate(session);
  const auto* complex = session.matrix_surface_mode ? nullptr : value.get_if<Complex>();
  const double* re = complex ? std::get_if<double>(&complex->re()) : nullptr;
  if (!re || *re == 0) return push_number(session, std::move(value));
  const TermId imaginary = push_number(session, *Complex::try_new(0.0, clone(complex->im())));
  return push_semantic(session, SemanticOperator::Add, {push_number(session, *re), imaginary});
}

// In the matrix-surface mode, a real multiple of a number that is typed as one: (3 + 4i)/2.
bool is_scaled_number(const Session& session, SemanticOperator operation, Terms operands) {
  const auto is_single = [&](TermId operand) { return session.terms.number(operand) != nullptr; };
  if (!session.matrix_surface_mode || !std::ranges::all_of(operands, is_single)) return false;
  return operation == SemanticOperator::Multiply ||
         (operation == SemanticOperator::Divide && !is_complex(*session.terms.number(operands[1])));
}

// None: no complex numbers, or none that can be computed.
Maybe<TermId> on_complex_numbers(Session& session, SemanticOperator operation, Terms operands, NumberPlace place) {
  // Every operand has to pass the cheap look first, so ordinary symbolic terms leave before
  // anything is paid.
  const auto looks_complex = [&](TermId operand) { return may_be_complex(session, operand); };
  if (!std::ranges::all_of(operands, looks_complex)) return std::nullopt;
  constexpr uint64_t steps = 10;  // their parts are fractions for a moment
  if (!spend(session, steps * operands.size())) return budget_exceeded();
  // The exact way comes first; machine numbers are used only if it gives nothing.
  if (auto exact = exact_complex_result(session, operation, operands)) {
    const bool is_scaled =
        place == NumberPlace::Alone && !has_whole_parts(*exact) && is_scaled_number(session, operation, operands);
    auto number = is_scaled ? machine_complex(*exact) : std::nullopt;
    return number ? push_number(session, *std::move(number))
                  : complex_exact_to_term_session(session, *std::move(exact));
  }
  std::vector<TermId> numbers;
  for (TermId operand : operands) {
    const auto number = TRY(as_machine_number(session, operand));
    // One operand that can't be converted gives up the whole computation, since `compute` takes
    // numbers only.
    if (!number) return std::nullopt;
    numbers.push_back(*number);
  }
  auto value = TRY(compute(session, operation, numbers));
  return value ? std::optional(push_machine_number(session, *std::move(value))) : std::nullopt;
}

// A number where there is one: not every machine number has an inverse.
Result<TermId> inverse_of(Session& session, TermId divisor) {
  const NumericValue* number = session.terms.number(divisor);
  if (number && !is_complex(*number)) {
    auto inverse = TRY(compute(session, SemanticOperator::Divide, {push_int(session, 1), divisor}));
    const double* machine = inverse ? inverse->get_if<double>() : nullptr;
    // The inverse of a tiny machine number such as 5e-324 overflows to infinity. It isn't pushed
    // as a number then; the divisor goes into a power with the exponent -1, as do symbolic and
    // complex ones.
    if (inverse && (!machine || std::isfinite(*machine))) return push_number(session, *std::move(inverse));
  }
  return fold_power_symbolic(session, {divisor, push_int(session, -1)});
}

// Division is turned into a product with the inverse, so that x/2 is folded as x * 1/2. Zero as
// divisor is settled before that: 0/0 is indeterminate, and anything else over 0 stays a quotient
// as written.
Result<TermId> divide(Session& session, Terms operands) {
  const auto is_zero = [&](TermId term) {
    const NumericValue* number = session.terms.number(term);
    return number && number->is_zero();
  };
  if (operands.size() != 2) return push_semantic(session, SemanticOperator::Divide, operands);
  if (is_zero(operands[1])) {
    return is_zero(operands[0]) ? push_indeterminate(session)
                                : push_semantic(session, SemanticOperator::Divide, operands);
  }
  return fold_times_symbolic(session, {operands[0], TRY(inverse_of(session, operands[1]))});
}

// Matrices are added entry by entry, but multiplied and divided so only by a scalar.
bool goes_by_entries(const Session& session, SemanticOperator operation, TermId left, TermId right) {
  // Only the divisor decides: a list over a scalar goes by entries, while anything over a list
  // doesn't.
  if (operation == SemanticOperator::Divide) return !is_list(session, right);
  return operation != SemanticOperator::Multiply || !is_list(session, left) || !is_list(session, right);
}

// Item by item, one operand after the other. None for a power, and for operands that don't fit together.
Maybe<TermId> on_lists(Session& session, SemanticOperator operation, Terms operands) {
  using enum SemanticOperator::Kind;
  // A negated list is the list times -1, item by item.
  if (operands.size() == 1 && (operation == Negate || operation == Subtract)) {
    return elementwise_zip(session, Multiply, push_int(session, -1), operands[0]);
  }
  const bool is_pair = operands.size() == 2 && (operation == Subtract || operation == Divide);
  if (!is_pair && operation != Add && operation != Multiply) return std::nullopt;
  std::optional<TermId> result = operands[0];
  for (size_t at = 1; result && at < operands.size(); ++at) {
    // Tested against the result so far, not against the operands as given: in 2*A*B the product
    // 2*A is a list already, so the step to B is refused and the whole product is left to the
    // caller.
    if (session.matrix_surface_mode && !goes_by_entries(session, operation, *result, operands[at])) return std::nullopt;
    result = TRY(elementwise_zip(session, operation, *result, operands[at]));
  }
  return result;
}

}  // namespace

// None for a real number, even though it could be read as a complex one. The sum of a single
// operand serves to read the term as it stands.
std::optional<ExactComplex> read_exact_complex(const Session& session, TermId term) {
  const NumericValue* number = session.terms.number(term);
  if ((number && !is_complex(*number)) || !may_be_complex(session, term)) return std::nullopt;
  return exact_complex_result(session, SemanticOperator::Add, {term});
}

// Brings a term to one number term for `compute`. Whole real numbers stay exact and other exact
// ones become machine numbers, so 3 stays 3 and 1/2 becomes 0.5.
Maybe<TermId> as_machine_number(Session& session, TermId term) {
  const TermStore& terms = session.terms;
  if (!may_be_complex(session, term)) return std::nullopt;
  if (auto exact = exact_complex_result(session, SemanticOperator::Add, {term})) {
    if (exact->im.is_zero() && exact->re.is_integer()) return rational_to_term_session(session, std::move(exact->re));
    auto number = machine_complex(*exact);
    if (!number) return std::nullopt;
    return push_number(session, exact->im.is_zero() ? *exact_real_part(*number) : *std::move(number));
  }
  // What has no exact reading may still be a number, which is taken as it is.
  if (terms.number(term)) return term;
  const Children parts = terms.children(term);
  // Puts the sum that `push_machine_number` makes of 2.0 and 3.0i back together into one number.
  const bool is_sum = terms.is_application(term, SemanticOperator::Add) &&
                      std::ranges::all_of(parts, [&](TermId part) { return terms.number(part); });
  auto sum = is_sum ? TRY(compute(session, SemanticOperator::Add, parts)) : std::nullopt;
  return sum ? std::optional(push_number(session, *std::move(sum))) : std::nullopt;
}

Result<TermId> evaluate_arithmetic_terms(Session& session, SemanticOperator operation, Terms operands,
                                         NumberPlace place) {
  const TermStore& terms = session.terms;
  if (operands.size() == 2) {
    const NumericValue *a = terms.number(operands[0]), *b = terms.number(operands[1]);
    const auto x = a ? a->as_exact_integer() : std::nullopt, y = b ? b->as_exact_integer() : std::nullopt;
    if (x && y) {
      // Short integers end here without any charge. On overflow, and for quotients and powers, the
      // general way below takes over.
      if (const auto result = short_result(operation, *x, *y)) return push_int(session, *result);
    }
  }
  // This also holds for no operands at all, so an empty sum reaches `compute` and gives 0, and an
  // empty product 1.
  if (std::ranges::all_of(operands, [&](TermId operand) { return is_real_number(terms, operand); })) {
    // If the kernel refuses, nothing is returned here: the complex branch is passed over and the
    // operands go on to the symbolic folds, for example for the root of a negative number.
    if (auto value = TRY(compute(session, operation, operands))) {
      return is_nan(*value) ? push_indeterminate(session) : push_number(session, *std::move(value));
    }
  } else if (const auto number = TRY(on_complex_numbers(session, operation, operands, place))) {
    return *number;
  }
  if (any_list(session, operands)) {
    const auto list = TRY(on_lists(session, operation, operands));
    // Lists that don't fit together keep the operation as a term and don't reach the folds for
    // scalars.
    return list ? *list : push_semantic(session, operation, operands);
  }
  switch (operation) {
    case SemanticOperator::Add:
      return fold_plus_symbolic(session, operands);
    case SemanticOperator::Multiply:
      return fold_times_symbolic(session, operands);
    case SemanticOperator::Subtract:
      return fold_subtract_symbolic(session, operands);
    case SemanticOperator::Power:
      return fold_power_symbolic(session, operands);
    case SemanticOperator::Negate:
      return operands.size() == 1 ? fold_subtract_symbolic(session, operands)
                                  : push_semantic(session, operation, operands);
    case SemanticOperator::Divide:
      return divide(session, operands);
    default:
      return helpers::diag("semantic_operator_not_implemented");
  }
}

// Puts new items into a container. A sum or product is evaluated again with them, so x + y with
// the items 1 and 2 becomes 3 and not a term 1 + 2.
Result<TermId> with_operands(Session& session, TermId container, Terms items) {
  for (const SemanticOperator operation : {SemanticOperator::Add, SemanticOperator::Multiply}) {
    if (session.terms.is_application(container, operation)) return evaluate_arithmetic_terms(session, operation, items);
  }
  return with_items(session, container, items);
}

Result<TermId> evaluate_mod_quotient_terms(Session& session, SemanticOperator operation, Terms operands) {
  if (operands.size() != 2) return helpers::diag("semantic_operator_arity");
  if (operation != SemanticOperator::Mod && operation != SemanticOperator::Quotient) {
    return helpers::diag("semantic_operator_not_implemented");
  }
  const NumericValue *a = session.terms.number(operands[0]), *b = session.terms.number(operands[1]);
  const auto dividend = a ? a->as_exact_integer() : std::nullopt, divisor = b ? b->as_exact_integer() : std::nullopt;
  // Anything but two exact integers of 64 bits stays as written.
  if (!dividend || !divisor) return push_semantic(session, operation, operands);
  if (*divisor == 0) return push_indeterminate(session);
  const bool quotient = operation == SemanticOperator::Quotient;
  // The one quotient that can have more than 64 bits.
  if (*divisor == -1) return push_number(session, quotient ? Integer::neg(*dividend) : Integer());
  // The divisors 0 and -1 are dealt with above. Otherwise the smallest int64_t with the divisor -1
  // would overflow here.
  const int64_t remainder = *dividend % *divisor;
  // C++ rounds towards zero, but the result has to be rounded down, which differs when the signs
  // differ and something remains. For -7 and 2 it gives -3 and the remainder -1, corrected to -4
  // and 1; for 7 and -2 the results are -4 and -1. So the remainder takes the sign of the divisor.
  const bool rounded_up = remainder != 0 && (remainder < 0) != (*divisor < 0);
  if (quotient) return push_int(session, *dividend / *divisor - rounded_up);
  return push_int(session, rounded_up ? remainder + *divisor : remainder);
}

}  // namespace morvex_engine
