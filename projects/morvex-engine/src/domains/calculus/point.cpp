/*
 * Decides whether a point may be put into a term, and puts it in. is_regular_at walks the term
 * from its operands upwards, replaces the variables by their values, and asks RegularityTest about
 * each application that changed. That test reduces its questions to signs, which Signs answers
 * from an exact fold or from a machine value that is clear of its rounding. An unknown sign counts
 * as a no throughout, so a doubtful point is refused. value_at makes none of these checks.
 */
#include "morvex-engine/src/domains/calculus/point.hpp"

#include <algorithm>
#include <cmath>
#include <unordered_map>
#include <vector>

#include "base/src/hash.hpp"
#include "morvex-engine/src/terms/machine_value.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace morvex_engine::calculus {
namespace {

using morvex_numeric::Integer;
using morvex_numeric::Rational;
using Sign = std::optional<int>;

// A number that can't be compared with 0 has no sign, which differs from the sign 0.
Sign sign_of_number(const NumericValue& number) {
  const auto order = morvex_numeric::kernel_number::compare(number, 0);
  if (!order) return std::nullopt;
  return *order > 0 ? 1 : *order < 0 ? -1 : 0;
}

// From the text, so that it is the same in every session.
double general_value(const Workspace& work, TermId name) {
  if (work.is_imaginary_name(name)) return NAN;
  // The shift leaves 52 bits, and scaling by 2^-52 brings them into [0, 1), so the result lies in
  // [1, 2) and a double holds it exactly. If the shifted hash is 2^51, the name counts as 1.5.
  const uint64_t hash = SipHash13().bytes(work.terms().symbols.name(*work.terms().symbol(name))).finish();
  return 1 + std::ldexp(static_cast<double>(hash >> 12), -52);
}

// Signs of terms that share parts.
class Signs {
 public:
  // The callback keeps a reference to the workspace, which therefore has to outlive this object.
  explicit Signs(Workspace& work)
      : work_(work), values_(work.terms(), [&work](TermId name) { return general_value(work, name); }) {}

  Result<Sign> of(TermId term) {
    const NumericValue* number = work_.number_of(TRY(work_.fold(term)));
    // Only exact numbers and a folded zero are judged here. Any other inexact number goes on to
    // the machine value below, where its rounding is taken into account.
    if (number && (number->get_if<Integer>() || number->get_if<Rational>() || number->is_zero())) {
      return sign_of_number(*number);
    }
    const auto machine = values_.of(term);
    // A value inside its own doubt could be a zero or have either sign. With a doubt of 1e-15, 0.3
    // gives 1, but 1e-17 gives nothing, and never 0.
    if (!machine || std::fabs(machine->value) <= machine->doubt()) return std::nullopt;
    return machine->value > 0 ? 1 : -1;
  }

 private:
  Workspace& work_;
  MachineValues values_;
};

// Looks at the outermost application only; is_finite and is_regular_at bring it to the parts. Any
// power of 0 counts, whatever its exponent, so 0^2 is refused as well. A machine number counts
// when it is infinite or NaN.
bool is_infinite_at_top(const Workspace& work, TermId term) {
  if (const NumericValue* number = work.number_of(term)) {
    const double* machine = number->get_if<double>();
    return machine && !std::isfinite(*machine);
  }
  const auto operation = work.operator_of(term);
  if (!operation) return work.context().is_positive_infinity_term(term);
  const Children parts = work.terms().children(term);
  if (*operation == SemanticOperator::Divide) return parts.size() == 2 && work.is_zero_term(parts[1]);
  if (*operation == SemanticOperator::Power) return parts.size() == 2 && work.is_zero_term(parts[0]);
  if (operation->elementary() == ElementaryFunction::Log) return parts.size() == 1 && work.is_zero_term(parts[0]);
  return *operation == SemanticOperator::Indeterminate;
}

// By its head.
bool may_be_infinite(const Workspace& work, TermId term) {
  return work.operands(term, SemanticOperator::Divide) || work.operands(term, SemanticOperator::Power) ||
         work.operands(term, ElementaryFunction::Log);
}

// Judges one application at a time, whose operands have the point put in.
class RegularityTest {
 public:
  RegularityTest(Workspace& work, Regularity need) : work_(work), signs_(work), need_(need) {}

  // `given` is the application as it stands in the term, `operands` are its operands after the
  // point was put in. Sums and products pass with any number of operands, because their parts were
  // tested before them. Heads that aren't known here fail.
  Result<bool> passes(TermId given, Children operands) {
    const auto operation = work_.operator_of(given);
    if (!operation) return work_.terms().is_kind(given, morvex_ir::TermKind::Collection);
    if (*operation == SemanticOperator::Add || *operation == SemanticOperator::Multiply) return true;
    if (operands.size() == 1) return function_passes(*operation, operands[0]);
    if (operands.size() != 2) return false;
    if (*operation == SemanticOperator::Divide) return is_not_zero(operands[1]);
    // The exponent is taken from `given` and not from `operands`: in x^x at 2 both would show a
    // number, but only the original tells that the exponent varies.
    if (*operation == SemanticOperator::Power) return power_passes(operands[0], work_.terms().children(given)[1]);
    return *operation == SemanticOperator::Subtract;
  }

 private:
  Result<bool> function_passes(SemanticOperator operation, TermId u) {
    if (const auto function = operation.elementary()) return elementary_passes(*function, u);
    switch (operation) {
      case SemanticOperator::Negate:
        return true;
      case SemanticOperator::Sqrt:
        return has_root(u);
      case SemanticOperator::Abs:
        // Abs has a corner at 0: it is continuous there, but not smooth.
        return need_ == Regularity::Continuous ? true : is_not_zero(u);
      case SemanticOperator::UnitStep:
        return is_not_zero(u);
      case SemanticOperator::Floor:
      case SemanticOperator::Ceiling:
        // Both functions jump at the integers, so neither kind of regularity holds there.
        return is_no_integer(u);
      default:
        return false;
    }
  }

  Result<bool> elementary_passes(ElementaryFunction function, TermId u) {
    using enum ElementaryFunction;
    switch (function) {
      case Exp:
      case Sin:
      case Cos:
      case Sinh:
      case Cosh:
      case Erf:
        return true;
      case ElementaryFunction::Sign:
        return is_not_zero(u);
      case Log:
        return is_positive(u);
      case ArcSin:
      case ArcCos:
        // Inside the interval 1 - u^2 is positive: u = 1/2 gives 3/4. At u = 1 it is 0, which is
        // enough for continuity but not for smoothness, and u = 2 gives -3 and fails.
        return has_root(work_.difference(work_.integer(1), work_.power(u, 2)));
      case Tan:
        // The poles of Tan are the zeros of Cos. Near such a zero the machine value may be within
        // its doubt, and then the missing sign refuses the point.
        return is_not_zero(work_.apply(Cos, {u}));
      case Tanh:
        return is_not_zero(work_.apply(Cosh, {u}));
      case ArcTan:
        return is_positive(work_.add({work_.integer(1), work_.power(u, 2)}));
      // The poles are at 0 and the negative integers. A positive u passes at once, and any other
      // must be shown not to be an integer: -1/2 passes, -2 doesn't.
      case Gamma:
        return TRY(is_positive(u)) || TRY(is_no_integer(u));
      default:
        return false;
    }
  }

  // The exponent as it was given: one that only becomes a number at the point varies beside it.
  Result<bool> power_passes(TermId base, TermId exponent) {
    const NumericValue* number = work_.number_of(exponent);
    if (!number) return is_positive(base);
    const bool above_zero = sign_of_number(*number) == 1;
    // Integer exponents put no condition on the sign of the base: x^2 passes everywhere, while
    // x^-2 and x^0 need a base that isn't 0.
    if (number->get_if<Integer>() || number->as_integer_exp()) return above_zero ? true : is_not_zero(base);
    // For other exponents the base must not be negative. An exponent of 1/2 allows a base of 0 if
    // only continuity is asked; -1/2 never does.
    return above_zero ? has_root(base) : is_positive(base);
  }

  Result<bool> is_not_zero(TermId u) { return TRY(signs_.of(u)).value_or(0) != 0; }
  Result<bool> is_positive(TermId u) { return TRY(signs_.of(u)) == 1; }
  Result<bool> has_root(TermId u) {
    const Sign sign = TRY(signs_.of(u));
    return sign == 1 || (sign == 0 && need_ == Regularity::Continuous);
  }
  // Sin[Pi*u] is 0 exactly at the integers: u = 1/2 gives 1 and passes, u = 3 can't be shown to
  // differ from 0 and fails.
  Result<bool> is_no_integer(TermId u) {
    return is_not_zero(work_.apply(ElementaryFunction::Sin, {work_.times({work_.constant(Constant::Pi), u})}));
  }

  Workspace& work_;
  Signs signs_;
  const Regularity need_;
};

}  // namespace

Result<std::optional<int>> sign_of(Workspace& work, TermId term) { return Signs(work).of(term); }

bool is_finite(const Workspace& work, TermId term) {
  return !work.any_part(term, [&](TermId part) { return is_infinite_at_top(work, part); });
}

TermId infinity_term(const Workspace& work, Infinite which) {
  const TermId infinity = work.constant(Constant::Infinity);
  return which == Infinite::Positive ? infinity : work.negative(infinity);
}

Result<std::optional<Infinite>> infinity_of(Workspace& work, TermId term) {
  const TermId folded = TRY(work.fold(term));
  if (work.context().is_positive_infinity_term(folded)) return Infinite::Positive;
  // A signed infinity is recognized as a product of exactly two factors, a number and then
  // Infinity. -3*Infinity gives Negative; a symbol as the factor gives nothing, since its sign
  // isn't known.
  const auto factors = work.operands(folded, SemanticOperator::Multiply, 2);
  if (!factors || !work.context().is_positive_infinity_term((*factors)[1])) return std::nullopt;
  const NumericValue* factor = work.number_of((*factors)[0]);
  const int sign = factor ? sign_of_number(*factor).value_or(0) : 0;
  if (sign == 0) return std::nullopt;
  return sign > 0 ? Infinite::Positive : Infinite::Negative;
}

Result<bool> is_regular_at(Workspace& work, TermId term, const Point& point, Regularity need) {
  for (const auto& [variable, value] : point) {
    if (!is_finite(work, TRY(work.fold(value)))) return false;
  }
  TermStore& terms = work.terms();
  RegularityTest test(work, need);
  // Also marks the parts that are done, so a part that occurs several times is tested once.
  std::unordered_map<TermId, std::optional<TermId>> at_point;  // nothing for a part without a variable
  std::vector<std::pair<TermId, bool>> pending{{term, false}};
  std::vector<TermId> operands;
  while (!pending.empty()) {
    // Each part comes up twice: first to put its operands on the stack, then, with `parts_done`
    // set, after all of them have an entry in `at_point`. This order is what lets the lookups
    // below use at() without a check.
    const auto [next, parts_done] = pending.back();
    pending.pop_back();
    const Children given = terms.children(next);
    if (!parts_done) {
      if (at_point.contains(next)) continue;
      TRY(work.spend(1 + given.size()));
      // A constant such as Log[0] is regular nowhere, and the fold would let a factor 0 swallow it.
      if (is_infinite_at_top(work, next)) return false;
      pending.emplace_back(next, true);
      for (TermId operand : given) pending.emplace_back(operand, false);
      continue;
    }
    std::optional<TermId> found;
    if (const auto name = terms.symbol(next)) {
      // A name that the point doesn't bind stays without a value and is treated as a constant.
      if (const TermId* value = point.find(*name)) found = *value;
    } else if (std::ranges::any_of(given, [&](TermId operand) { return at_point.at(operand).has_value(); })) {
      operands.clear();
      for (TermId operand : given) operands.push_back(at_point.at(operand).value_or(operand));
      if (!TRY(test.passes(next, operands))) return false;
      // The rebuilt application isn't folded, so nothing cancels before the applications around it
      // are tested.
      found = terms.push_like(next, operands);
    } else if (may_be_infinite(work, next) && is_infinite_at_top(work, TRY(work.fold(next)))) {
      return false;
    }
    at_point.emplace(next, found);
  }
  return true;
}

// The result can be taken for the value of the term at the point only where is_regular_at has
// agreed.
Result<TermId> value_at(Workspace& work, TermId term, SymbolId variable, TermId point) {
  return work.fold(replace_symbol(work, term, variable, point));
}

}  // namespace morvex_engine::calculus
