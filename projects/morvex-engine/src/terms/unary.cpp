/*
 * Evaluates operations of one operand on terms and brings terms into the form in which they are
 * compared. evaluate() chooses by operation: some work on the items or the kind of the operand,
 * while numeric ones pay steps_of() and then call compute(), with part_of_complex() tried first
 * for complex numbers and for operands that aren't one number. No value means that the operation
 * can't be computed, and evaluate_unary_term() then builds the call as it was asked; an error is
 * passed on. Normalizer sits on top and evaluates inner operations before outer ones. All of them
 * share the Session, with its terms and its budget.
 */
#include "morvex-engine/src/terms/unary.hpp"

#include <algorithm>
#include <array>
#include <set>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "base/src/stack_guard.hpp"
#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/prices.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/arithmetic.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-engine/src/terms/number_parts.hpp"
#include "morvex-engine/src/terms/patterns.hpp"
#include "morvex-ir/src/budget.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace morvex_engine {

namespace kernel_number = morvex_numeric::kernel_number;
using morvex_ir::TermKind;
using morvex_numeric::NumericKind;
using morvex_numeric::Rational;

namespace {

// What a numeric operation gives. None: it stays.
std::optional<NumericValue> compute(SemanticOperator operation, const NumericValue& number) {
  switch (operation) {
    case SemanticOperator::Abs:
      // Of the other kinds the kernel knows no absolute value.
      return number.kind() <= NumericKind::Complex ? std::optional(kernel_number::abs(number)) : std::nullopt;
    case SemanticOperator::Factorial:
      return unless_refused(kernel_number::factorial(number));
    case SemanticOperator::Sqrt:
      // There are two ways to have no value here, a refusal and a root that the kernel doesn't
      // give. value_or folds them into one.
      return unless_refused(kernel_number::sqrt(number)).value_or(std::nullopt);
    case SemanticOperator::Floor:
      return exact_floor(number);
    case SemanticOperator::Ceiling:
      return exact_ceiling(number);
    case SemanticOperator::Round:
      return exact_round(number);
    case SemanticOperator::Numerator:
      return exact_numerator(number);
    case SemanticOperator::Denominator:
      return exact_denominator(number);
    case SemanticOperator::UnitStep:
      return exact_unit_step(number);
    case SemanticOperator::RealPart:
      return exact_real_part(number);
    case SemanticOperator::ImaginaryPart:
      return exact_imaginary_part(number);
    case SemanticOperator::Conjugate:
      return exact_conjugate(number);
    default:
      return std::nullopt;
  }
}

// The price of compute() in steps. evaluate() spends it before the computation starts, so that a
// huge factorial is turned down before any work is done on it.
uint64_t steps_of(SemanticOperator operation, const NumericValue& number) {
  const uint64_t limbs = limbs_in(number);
  const auto* fraction = number.get_if<morvex_numeric::Rational>();
  // An operand without an exact integer value is priced like 0.
  if (operation == SemanticOperator::Factorial) return factorial_steps(number.as_exact_integer().value_or(0));
  if (operation == SemanticOperator::Sqrt) return root_steps(limbs) + (fraction ? gcd_steps(limbs, limbs) / 16 : 0);
  const bool rounds = operation == SemanticOperator::Floor || operation == SemanticOperator::Ceiling ||
                      operation == SemanticOperator::Round;
  // Rounding a fraction divides its numerator by its denominator, so the price follows the sizes
  // of both. What is left pays for one pass over the limbs.
  if (rounds && fraction) return division_steps(limbs_in(fraction->numerator()), limbs_in(fraction->denominator()));
  return pass_steps(limbs);
}

// The decimal digits without the sign, highest first. For -120 the loop collects 0, 2, 1, which is
// then turned round to {1, 2, 0}.
Maybe<TermId> integer_digits(Session& session, TermId operand) {
  const NumericValue* number = session.terms.number(operand);
  const auto value = number ? number->as_exact_integer() : std::nullopt;
  if (!value) return std::nullopt;
  std::vector<TermId> digits;
  // The subtraction is unsigned because negating the most negative signed value would overflow.
  uint64_t rest = *value < 0 ? 0 - static_cast<uint64_t>(*value) : static_cast<uint64_t>(*value);
  // The body runs before the test, so that 0 gives {0} and not an empty list.
  do {
    digits.push_back(push_int(session, static_cast<int64_t>(rest % 10)));
    rest /= 10;
  } while (rest != 0);
  std::ranges::reverse(digits);
  return TRY(new_list(session, digits));
}

// The operands of a list or of arithmetic in which a name is a variable: the first so many.
size_t operands_with_variables(const TermStore& terms, TermId term) {
  using enum SemanticOperator::Kind;
  const size_t count = terms.children(term).size();
  // Only the base of a power is entered: x^2 has the variable x, while the exponent is left for
  // the caller to check for names.
  if (terms.is_application(term, Power)) return std::min<size_t>(count, 1);
  const auto is_head = [&](SemanticOperator operation) { return terms.is_application(term, operation); };
  // A term without a head, such as a list, is entered whole, like arithmetic. For any other call
  // the answer is 0, so that the caller checks all its operands for names.
  return !terms.head(term) || std::ranges::any_of(std::array{Add, Subtract, Multiply, Divide, Negate}, is_head) ? count
                                                                                                                : 0;
}

// Each name once. None when one stands in an exponent or in a call, since the variable is then more than the name.
Maybe<std::set<std::string_view>> collect_variables_from_term(Session& session, TermId term) {
  const TermStore& terms = session.terms;
  // An ordered set, so the variables come out sorted by their characters, wherever they stand in
  // the term.
  std::set<std::string_view> names;
  // A part that is shared within the term is entered once, which keeps the work in step with the
  // number of distinct parts.
  std::unordered_set<TermId> seen{term};
  std::vector<TermId> pending{term};
  while (!pending.empty()) {
    const TermId next = pending.back();
    pending.pop_back();
    if (!spend(session, 4 + terms.children(next).size())) return budget_exceeded();
    // This comes before names are read, so that the imaginary unit isn't listed as a variable.
    if (is_imaginary_unit(session, next)) continue;
    if (const auto symbol = terms.symbol(next)) names.insert(terms.symbols.name(*symbol));
    const auto head = terms.head(next);
    if (head && session.extensions.name(*head)) return std::nullopt;  // its head is a name
    const Terms operands = terms.children(next);
    const size_t entered = operands_with_variables(terms, next);
    const auto hides_name = [&](TermId operand) { return has_name(session, operand); };
    // The operands that aren't entered must be free of names: x^2 passes with its exponent 2, but
    // x^n gives none, and so does a call such as Sin(x).
    if (std::ranges::any_of(operands.subspan(entered), hides_name)) return std::nullopt;
    for (TermId child : operands.first(entered))
      if (seen.insert(child).second) pending.push_back(child);
  }
  return names;
}

// The items of a nested list, one after the other; none when they are too many. A list that comes again is copied from
// where it came first, so that a small term that stands for a long list takes no longer than that list.
std::optional<std::vector<TermId>> flatten_collections(const TermStore& terms, TermId list) {
  // The range of `leaves` that a finished list has filled.
  struct Part {
    size_t start, length;
  };
  // A list that is still being read: `next` is the position of its next item, `start` the number
  // of leaves there were when it was opened.
  struct Level {
    TermId list;
    size_t next, start;
  };
  std::vector<TermId> leaves;
  std::unordered_map<TermId, Part> finished;
  // An explicit stack in place of recursion, so that deep nesting doesn't use up the thread's
  // stack.
  std::vector<Level> open{{list, 0, 0}};
  while (!open.empty()) {
    Level& level = open.back();
    const Children items = terms.children(level.list);
    if (level.next == items.size()) {
      finished.emplace(level.list, Part{level.start, leaves.size() - level.start});
      open.pop_back();
      continue;
    }
    // The position moves on before the item is opened, so that reading resumes behind it once the
    // inner list is closed. `level` must not be used after the push_back on `open` below, which
    // may move the levels.
    const TermId item = items[level.next++];
    if (terms.is_kind(item, TermKind::Collection)) charge(terms, 1);  // it may have no leaves to pay for it
    const auto known = finished.find(item);
    const size_t more = known == finished.end() ? 1 : known->second.length;
    // Checked before anything is added, so `leaves` never grows past the limit, not even by
    // copying a long finished list.
    if (leaves.size() + more > max_list_items) return std::nullopt;
    if (known != finished.end()) {
      const size_t start = known->second.start;
      // If {1, 2} stands twice in a list as the same term, its first visit fills places 0 and 1
      // and records start 0, length 2. The second visit copies these two places and gives 1, 2, 1,
      // 2 without opening the list again.
      for (size_t at = start; at < start + more; ++at) leaves.push_back(leaves[at]);
    } else if (terms.is_kind(item, TermKind::Collection)) {
      open.push_back({item, 0, leaves.size()});
    } else {
      leaves.push_back(item);
    }
  }
  return leaves;
}

std::optional<std::string_view> head_of_number(const NumericValue& number) {
  switch (number.kind()) {
    case NumericKind::Integer:
      return "Integer";
    case NumericKind::Rational:
      return "Rational";
    case NumericKind::Real:
      return "Real";
    case NumericKind::Complex:
      return "Complex";
    default:
      return std::nullopt;
  }
}

// Whether it is 3 + 4*I or 0.5 + 2*I, each one number though it is kept as a sum.
bool is_complex_sum(const Session& session, TermId term) {
  if (const auto exact = read_exact_complex(session, term)) return !exact->im.is_zero();
  const Terms parts = session.terms.children(term);
  const auto is_number = [&](TermId part) { return session.terms.number(part) != nullptr; };
  const auto has_unit = [&](TermId part) { return is_complex(*session.terms.number(part)); };
  // The test for numbers has to come first, since has_unit dereferences what number() gives and
  // that is null for other terms.
  return session.terms.is_application(term, SemanticOperator::Add) && std::ranges::all_of(parts, is_number) &&
         std::ranges::any_of(parts, has_unit);
}

Maybe<TermId> head_of(Session& session, TermId operand) {
  const TermStore& terms = session.terms;
  if (!terms.contains(operand) || is_unknown_list(session, operand)) return std::nullopt;
  // Asked before the kind is looked at: such a sum is an application and would otherwise get the
  // head of a sum.
  if (is_complex_sum(session, operand)) return push_symbol_name(session, "Complex");
  switch (terms.node(operand).kind()) {
    case TermKind::Number: {
      const auto head = head_of_number(*terms.number(operand));
      return head ? std::optional(push_symbol_name(session, *head)) : std::nullopt;
    }
    case TermKind::String:
      return push_symbol_name(session, "String");
    case TermKind::Constant:
      return push_symbol_name(session,
                              terms.node(operand).constant() == Constant::Infinity ? "DirectedInfinity" : "Symbol");
    case TermKind::Symbol:
    case TermKind::Boolean:
    case TermKind::Null:
      return push_symbol_name(session, "Symbol");
    case TermKind::Collection:
    case TermKind::Application:
      return head_term(session, operand);
  }
  return std::nullopt;
}

// Parts of a list or an application.
Maybe<TermId> part(Session& session, SemanticOperator operation, TermId operand) {
  const auto items = container_items(session, operand);
  if (!items) return std::nullopt;
  // Drops one item and keeps size - 1 of them, starting at `from`. Of {1, 2, 3}, Rest starts at 1
  // and keeps {2, 3}, Most starts at 0 and keeps {1, 2}.
  const auto rest = [&](const char* reason, size_t from) -> Maybe<TermId> {
    // Must come before the subtraction below, because size() - 1 wraps round when there are no
    // items.
    if (items->empty()) return helpers::diag(reason);
    return TRY(with_operands(session, operand, items->subspan(from, items->size() - 1)));
  };
  switch (operation) {
    case SemanticOperator::Length:
      return push_int(session, static_cast<int64_t>(items->size()));
    case SemanticOperator::First:
      if (items->empty()) return helpers::diag("first_empty");
      return items->front();
    case SemanticOperator::Rest:
      return rest("rest_empty", 1);
    case SemanticOperator::Most:
      return rest("most_empty", 0);
    default: {  // Reverse
      // A call with fewer than two operands stays unreversed, while a list that short is still
      // answered with a list.
      if (session.terms.head(operand) && items->size() < 2) return std::nullopt;
      std::vector<TermId> reversed(items->rbegin(), items->rend());
      return TRY(with_items(session, operand, reversed));
    }
  }
}

// The operations that look at the two parts of a complex number. As a rule that isn't one number but a sum.
Maybe<TermId> part_of_complex(Session& session, SemanticOperator operation, TermId operand) {
  using enum SemanticOperator::Kind;
  // This also ends the recursion: Abs asks for a Sqrt below, and if that comes back here it leaves
  // at once.
  if (operation != Abs && operation != RealPart && operation != ImaginaryPart && operation != Conjugate) {
    return std::nullopt;
  }
  if (auto value = read_exact_complex(session, operand)) {
    if (operation == RealPart) return rational_to_term_session(session, std::move(value->re));
    if (operation == ImaginaryPart) return rational_to_term_session(session, std::move(value->im));
    value->im = Rational::neg(value->im);
    const TermId conjugate = complex_exact_to_term_session(session, *std::move(value));
    if (operation == Conjugate) return conjugate;
    const TermId square = TRY(evaluate_arithmetic_terms(session, Multiply, {operand, conjugate}));
    const TermId size = TRY(evaluate_unary_term(session, Sqrt, square));
    if (session.terms.number(size) || !session.terms.number(operand)) return size;
  }
  const auto number = TRY(as_machine_number(session, operand));
  auto part = number ? compute(operation, *session.terms.number(*number)) : std::nullopt;
  if (!part) return std::nullopt;
  return TRY(evaluate_arithmetic_terms(session, Add, {push_number(session, *std::move(part))}));
}

// None: the operation stays as it was asked.
Maybe<TermId> evaluate(Session& session, SemanticOperator operation, TermId operand) {
  const NumericValue* number = session.terms.number(operand);
  switch (operation) {
    case SemanticOperator::Length:
    case SemanticOperator::First:
    case SemanticOperator::Rest:
    case SemanticOperator::Most:
    case SemanticOperator::Reverse:
      return part(session, operation, operand);
    case SemanticOperator::Flatten: {
      if (!is_list(session, operand) || has_unknown_item(session, operand)) return std::nullopt;
      const auto leaves = flatten_collections(session.terms, operand);
      // The list would be too long. The work up to the limit is paid for here; if the budget bears
      // it, Flatten stays as it was asked, otherwise the whole evaluation ends with the budget
      // error.
      if (!leaves) return spend(session, max_list_items) ? Maybe<TermId>() : budget_exceeded();
      return TRY(new_list(session, *leaves));
    }
    case SemanticOperator::Head:
      return head_of(session, operand);
    case SemanticOperator::Variables: {
      const auto found = TRY(collect_variables_from_term(session, operand));
      if (!found) return std::nullopt;
      std::vector<TermId> names;
      for (std::string_view name : *found) names.push_back(push_symbol_name(session, name));
      return TRY(new_list(session, names));
    }
    case SemanticOperator::IntegerDigits:
      return integer_digits(session, operand);
    case SemanticOperator::Sinc: {
      // Sinc is 1 at 0 and 0 at the other whole multiples of pi. Without a multiple of pi the call
      // stays.
      const auto multiple = normalize_pi_angle_session(session.terms, operand);
      return multiple ? std::optional(push_int(session, *multiple == 0 ? 1 : 0)) : std::nullopt;
    }
    case SemanticOperator::Arg:
      return number ? exact_arg(session, *number) : std::nullopt;
    default: {
      if (!number || is_complex(*number)) {
        // Finding nothing here isn't final: a complex number still goes on to compute(), while an
        // operand that isn't a number stays as it was asked.
        if (const auto part = TRY(part_of_complex(session, operation, operand))) return part;
      }
      if (number && !spend(session, steps_of(operation, *number))) return budget_exceeded();
      auto value = number ? compute(operation, *number) : std::nullopt;
      return value ? std::optional(push_number(session, *std::move(value))) : std::nullopt;
    }
  }
}

}  // namespace

Result<TermId> evaluate_unary_term(Session& session, SemanticOperator operation, TermId operand) {
  if (const auto value = TRY(evaluate(session, operation, operand))) return *value;
  return push_semantic(session, operation, {operand});
}

namespace {

// Remembers what it has found, since a term can hold the same part many times.
class Normalizer {
 public:
  explicit Normalizer(Session& session) : session_(session) {}

  // One step can uncover another operation: First of {Abs(-3)} gives Abs(-3), the second pass
  // gives 3, and the third finds no operation and stops. After 16 passes the term is taken as it
  // then is.
  Result<TermId> normalize(TermId term) {
    constexpr int max_passes = 16;
    for (int pass = 0; pass < max_passes; ++pass) {
      const auto next = TRY(step(term));
      if (!next || *next == term) break;
      term = *next;
    }
    return term;
  }

 private:
  Maybe<TermId> step(TermId term) {
    const auto head = session_.terms.head(term);
    const auto operation = head ? head->semantic() : std::nullopt;
    const Children operands = session_.terms.children(term);
    if (!operation) return std::nullopt;
    if (operands.size() == 1 && std::ranges::find(unary_operators, *operation) != unary_operators.end()) {
      // The operand is normalized before the operation sees it, so that nested calls are evaluated
      // from the inside out.
      return TRY(evaluate_unary_term(session_, *operation, part(operands[0])));
    }
    if (operands.size() == 2 && (*operation == SemanticOperator::Mod || *operation == SemanticOperator::Quotient)) {
      const TermId dividend = part(operands[0]), divisor = part(operands[1]);
      return TRY(evaluate_mod_quotient_terms(session_, *operation, {dividend, divisor}));
    }
    return std::nullopt;
  }

  // An operand that fails stays as it is.
  TermId part(TermId term) {
    // Numbers and lists have no head and come back untouched, so operations inside a list aren't
    // evaluated here. When the stack runs low the term is left as it is too, since part(),
    // normalize() and step() call one another once for each level of nesting.
    if (!session_.terms.head(term) || StackGuard::low()) return term;
    if (const auto known = known_.find(term); known != known_.end()) return known->second;
    // value_or drops the error. First of an empty list thus stays as an operand inside Abs, but
    // fails when it is the outermost term.
    const TermId normal = normalize(term).value_or(term);
    known_.emplace(term, normal);
    return normal;
  }

  Session& session_;
  // Maps an operand to its normal form, including one that failed and maps to itself. It lasts for
  // one call of evaluate_compare_operand.
  std::unordered_map<TermId, TermId> known_;
};

}  // namespace

Result<TermId> evaluate_compare_operand(Session& session, TermId term) {
  if (!session.terms.head(term)) return term;
  return Normalizer(session).normalize(term);
}

}  // namespace morvex_engine
