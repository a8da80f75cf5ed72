/*
 * Reads exact complex numbers, signed numbers and integer ranges from forms. form_scalar_complex
 * walks down an arithmetic form, lets scalar_of_atom read the leaves and scalar_of_call join them.
 * Each value carries a kind that tells how it was written, and a Compound one can't be an argument
 * again: 2 + 3i is taken, but (2 + 3i) * 2 is not. form_scalar_rational and is_complex_literal
 * then narrow down what their callers accept.
 */
#include "dialects/zun-dialect-matlab/src/lower/scalar.hpp"

#include <algorithm>
#include <charconv>
#include <new>
#include <vector>

#include "base/src/stack_guard.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/products.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace zun_dialect_matlab {

namespace linear_algebra = morvex_engine::linear_algebra;
using morvex_numeric::Integer;
using Kind = ExactScalar::Kind;

namespace {

bool is_unit_letter(char letter) { return letter == 'i' || letter == 'j'; }
bool is_unit(const MatlabForm& form) {
  return form.symbol() && form.symbol()->size() == 1 && is_unit_letter(form.symbol()->front());
}

// 3i gives 3.
std::optional<int64_t> matlab_imag_suffix_symbol(std::string_view name) {
  if (name.empty() || !is_unit_letter(name.back())) return std::nullopt;
  int64_t factor = 0;
  // The digits must reach right up to the last letter. 2.5i stops at the dot and x2i has no number
  // at its start, so both give nullopt, as does a factor beyond int64_t. A bare i has no digits
  // and fails too; scalar_of_atom handles it.
  const auto [end, error] = std::from_chars(name.data(), &name.back(), factor);
  return error == std::errc() && end == &name.back() ? std::optional(factor) : std::nullopt;
}

bool is_product(const MatlabForm& call) { return call.is_call("Times", 2) || call.is_call("Multiply", 2); }
// A sum may have any number of terms except none. With the fixed counts of the others, an
// arithmetic call has at least one argument, which scalar_of_call needs for max_element and
// arguments[0].
bool is_sum(const MatlabForm& call) { return (call.is_call("Plus") || call.is_call("Add")) && !call.items().empty(); }
bool is_difference(const MatlabForm& call) { return call.is_call("Subtract", 2) || call.is_call("Minus", 2); }
bool is_arithmetic(const MatlabForm& call) {
  return is_sum(call) || is_product(call) || is_difference(call) || call.is_call("Minus", 1);
}

}  // namespace

std::optional<ExactScalar> scalar_of_atom(const Names& names, const MatlabForm& atom) {
  if (const auto* number = atom.number()) {
    if (const auto* integer = number->get_if<Integer>()) return ExactScalar{{integer->clone(), {}}};
    if (const auto* fraction = number->get_if<morvex_numeric::Rational>()) return ExactScalar{{fraction->clone(), {}}};
  }
  const std::string* name = atom.symbol();
  if (!name) return std::nullopt;
  // A bare i or j is the unit only while no variable or function has that name. 3i needs no such
  // test, as no variable can be called so.
  const bool is_free_unit = is_unit(atom) && !names.is_variable(*name) && !names.is_function(*name);
  const auto factor = is_free_unit ? 1 : matlab_imag_suffix_symbol(*name);
  if (!factor) return std::nullopt;
  return ExactScalar{{{}, Integer(*factor)}, Kind::Component};
}

std::optional<ExactScalar> scalar_of_call(const MatlabForm& call, std::span<ExactScalar> arguments) {
  if (!is_arithmetic(call)) return std::nullopt;
  // The greatest kind speaks for all arguments, which relies on the order of the enumerators.
  const Kind kind = std::ranges::max_element(arguments, {}, &ExactScalar::kind)->kind;
  if (kind == Kind::Compound) return std::nullopt;
  // A sign keeps the kind: -3i can still be a term in 2 + -3i, which a Compound value couldn't.
  if (call.is_call("Minus", 1)) return ExactScalar{linear_algebra::complex_sub({}, arguments[0].value), kind};
  const auto operation = is_sum(call)       ? linear_algebra::complex_add
                         : is_product(call) ? linear_algebra::complex_mul
                                            : linear_algebra::complex_sub;
  // Takes the value out of the first argument, so the caller's span is used up afterwards.
  linear_algebra::ExactComplex value = std::move(arguments[0].value);
  // Folds from the left: 1 + 2 + 3i as one Plus goes from 1 to 3 to 3 + 3i.
  for (const ExactScalar& argument : arguments.subspan(1)) value = operation(value, argument.value);
  return ExactScalar{std::move(value), kind == Kind::Rational ? Kind::Rational : Kind::Compound};
}

std::optional<ExactScalar> form_scalar_complex(const Names& names, const MatlabForm& form) {
  if (StackGuard::low()) throw std::bad_alloc();
  if (!form.head()) return scalar_of_atom(names, form);
  if (!is_arithmetic(form) || !names.is_builtin(form)) return std::nullopt;
  std::vector<ExactScalar> arguments;
  for (const MatlabForm& item : form.items()) {
    auto argument = form_scalar_complex(names, item);
    // One argument without an exact value makes the whole form inexact.
    if (!argument) return std::nullopt;
    arguments.push_back(*std::move(argument));
  }
  return scalar_of_call(form, arguments);
}

std::optional<morvex_numeric::Rational> form_scalar_rational(const Names& names, const MatlabForm& form) {
  auto scalar = form_scalar_complex(names, form);
  // The kind decides, not the value: i * i is -1, but Compound, and gives nothing.
  if (!scalar || scalar->kind != Kind::Rational) return std::nullopt;
  return std::move(scalar->value.re);
}

bool is_complex_literal(const MatlabForm& form, const ExactScalar& scalar) {
  if (scalar.value.im.is_zero() || is_unit(form)) return false;
  // 1 + 2i is a literal; a Plus that has the bare unit as a term, such as 1 + i, isn't.
  return !form.is_call("Plus") || std::ranges::none_of(form.items(), is_unit);
}

std::optional<int64_t> exact_integer(const MatlabForm& form) {
  return form.number() ? form.number()->as_exact_integer() : std::nullopt;
}

std::optional<double> machine_value(const MatlabForm& form) {
  return form.number() ? morvex_numeric::kernel_number::to_f64_lossy(*form.number()) : std::nullopt;
}

std::optional<int64_t> signed_integer(const MatlabForm& form) {
  // Only a written sign is looked through. A Minus typed as a function call goes to exact_integer
  // as it is.
  if (!form.is_call("Minus", 1) || form.typed()) return exact_integer(form);
  const auto size = exact_integer(form.items()[0]);
  // INT64_MIN has no positive counterpart, so negating it would overflow.
  return size && *size != INT64_MIN ? std::optional(-*size) : std::nullopt;
}

std::optional<double> signed_machine_value(const MatlabForm& form) {
  if (!form.is_call("Minus", 1) || form.typed()) return machine_value(form);
  const auto size = machine_value(form.items()[0]);
  return size ? std::optional(-*size) : std::nullopt;
}

std::optional<Progression> expand_span(int64_t start, int64_t step, int64_t end) {
  if (step == 0) return std::nullopt;
  // An end on the wrong side of the start is a valid but empty range, unlike a step of 0.
  if (step > 0 ? start > end : start < end) return Progression{start, step, 0};
  // From 1 to 8 in steps of 2 the count is 7 / 2 + 1 = 4, for 1, 3, 5 and 7, and behind is 9. In
  // 64 bits end - start could overflow.
  const __int128 count = (static_cast<__int128>(end) - start) / step + 1, behind = start + count * step;
  // The value one step after the last must fit as well, not just the last one.
  if (behind < INT64_MIN || behind > INT64_MAX) return std::nullopt;
  return Progression{start, step, static_cast<uint64_t>(count)};
}

std::optional<Progression> range_from_form(const Names& names, const MatlabForm& form,
                                           std::optional<int64_t> (*read)(const MatlabForm&)) {
  if (!is_range(names, form)) return std::nullopt;
  const Forms items = form.items();
  // The form holds start, end and then the step, though MATLAB writes the step in the middle.
  // Whether a signed bound is accepted depends on read.
  const auto start = read(items[0]), end = read(items[1]), step = items.size() == 3 ? read(items[2]) : 1;
  return start && end && step ? expand_span(*start, *step, *end) : std::nullopt;
}

bool is_range(const Names& names, const MatlabForm& form) {
  const size_t count = form.items().size();
  return (form.is_call("Range") || form.is_call("Span")) && (count == 2 || count == 3) && names.is_builtin(form);
}

}  // namespace zun_dialect_matlab
