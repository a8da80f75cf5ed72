/*
 * Reads numbers and exact scalars out of forms without evaluating them. literal_number and
 * literal_integer accept a number as written or behind a minus sign. form_scalar_complex walks a
 * tree of sums, differences and two-factor products and folds it from the leaves up into one exact
 * complex value. scalar_of_call is the folding step by itself; it relies on is_scalar_call having
 * accepted the call, because it takes every head but Plus and Times for a subtraction.
 */
#include "dialects/zun-dialect-mathematica/src/lower/literal.hpp"

#include <algorithm>
#include <new>

#include "base/src/stack_guard.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/products.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace zun_dialect_mathematica {

namespace linear_algebra = morvex_engine::linear_algebra;
using linear_algebra::ExactComplex;
using morvex_numeric::Integer;
using morvex_numeric::NumericKind;
using morvex_numeric::NumericValue;
using morvex_numeric::Rational;

namespace {

// The number behind a minus sign.
const NumericValue* negated_number(const WolframForm& form) {
  // The last item is the operand in both Minus[3] and Times[-1, 3]. Times[3, -1] isn't read, since
  // the -1 has to come first.
  const auto items = form.items();
  const NumericValue* number = items.empty() ? nullptr : items.back().number();
  // Only these kinds have a negative that is a number of its own.
  if (!number || number->kind() > NumericKind::Complex) return nullptr;
  if (form.is_call("Minus", 1)) return number;
  if (!form.is_call("Times", 2) || !items[0].number()) return nullptr;
  const auto* factor = items[0].number()->get_if<Integer>();
  return factor && factor->to_i64() == -1 ? number : nullptr;
}

// A machine number such as 2.5 gives nothing, and that makes the whole expression around it give
// nothing too.
std::optional<ExactScalar> scalar_of_number(const NumericValue& number) {
  if (const auto* integer = number.get_if<Integer>()) return ExactScalar{{integer->clone(), {}}};
  if (const auto* rational = number.get_if<Rational>()) return ExactScalar{{rational->clone(), {}}};
  return std::nullopt;
}

std::optional<ExactScalar> scalar_of_atom(const WolframForm& form) {
  if (const NumericValue* number = form.number()) return scalar_of_number(*number);
  if (form.is_symbol("I")) return ExactScalar{{{}, Integer(1)}, false};
  return std::nullopt;
}

}  // namespace

std::optional<NumericValue> literal_number(const WolframForm& form) {
  if (const NumericValue* number = form.number()) return number->clone();
  if (const NumericValue* number = negated_number(form)) return morvex_numeric::kernel_number::neg(*number);
  return std::nullopt;
}

std::optional<int64_t> literal_integer(const WolframForm& form) {
  const auto number = literal_number(form);
  return number ? number->as_exact_integer() : std::nullopt;
}

bool is_scalar_call(const WolframForm& call) {
  return call.is_call("Plus") || call.is_call("Times", 2) || call.is_call("Subtract", 2) || call.is_call("Minus", 1) ||
         call.is_call("Minus", 2);
}

ExactScalar scalar_of_call(const WolframForm& call, std::vector<ExactScalar> arguments) {
  // Plus[] has the value zero but doesn't count as rational, so form_scalar_rational gives nothing
  // for it.
  const bool is_rational = !arguments.empty() && std::ranges::all_of(arguments, &ExactScalar::is_rational);
  // Minus[3] is computed as 0 - 3, so one subtraction serves both forms of Minus.
  if (arguments.size() == 1 && call.is_call("Minus")) arguments.insert(arguments.begin(), ExactScalar());
  ExactComplex value = arguments.empty() ? ExactComplex() : std::move(arguments[0].value);
  const auto operation = call.is_call("Plus")    ? linear_algebra::complex_add
                         : call.is_call("Times") ? linear_algebra::complex_mul
                                                 : linear_algebra::complex_sub;
  for (size_t at = 1; at < arguments.size(); ++at) value = operation(value, arguments[at].value);
  return {std::move(value), is_rational};
}

std::optional<ExactScalar> form_scalar_complex(const WolframForm& form) {
  // The depth of the recursion follows the nesting of the input, so it ends in an exception before
  // the stack runs out.
  if (StackGuard::low()) throw std::bad_alloc();
  if (!form.head()) return scalar_of_atom(form);
  if (!is_scalar_call(form)) return std::nullopt;
  std::vector<ExactScalar> arguments;
  // Plus[1, Times[2, I]] folds Times to 0 + 2I first, then Plus to 1 + 2I.
  for (const WolframForm& item : form.items()) {
    auto argument = form_scalar_complex(item);
    if (!argument) return std::nullopt;
    arguments.push_back(*std::move(argument));
  }
  return scalar_of_call(form, std::move(arguments));
}

std::optional<Rational> form_scalar_rational(const WolframForm& form) {
  auto scalar = form_scalar_complex(form);
  if (!scalar || !scalar->is_rational) return std::nullopt;
  return std::move(scalar->value.re);
}

}  // namespace zun_dialect_mathematica
