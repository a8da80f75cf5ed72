// Parentheses follow from levels: each printed text has one, the looser its outermost operator the lower, and each
// place where an operand stands asks for a least level. Both are known before anything is written.
#include "dialects/zun-dialect-mathematica/src/render.hpp"

#include <new>
#include <utility>

#include "base/src/stack_guard.hpp"
#include "dialects/zun-dialect-mathematica/src/number_literal.hpp"
#include "morvex-numeric/src/format/long_texts.hpp"

namespace zun_dialect_mathematica {
namespace {

// The order of the values carries the meaning, since levels are compared with <. A new one has to
// go between the operators that bind looser and those that bind tighter. Level{} is 0, below them
// all, and so asks for no parentheses.
enum Level : uint8_t {
  replacement = 1,  // a /. b
  function,         // body &, and a call of it: body &[x]
  rule,             // a -> b
  sum,              // a + b, a - b, 1 + 2*I
  product,          // a*b, a/b, -a, 1/x, 3/2
  power,            // a^b
  composition,      // f@*g
  negative,         // -3
  message,          // a::b
  whole,
};

// Atom, List and Brackets are written by Renderer::write, the rest by write_operator. Some shapes
// are special cases of one head: a Plus can be a Sum, a MinusNegated or a CommonQuotient, and a
// Times a Product or a Negated.
enum class Shape : uint8_t {
  Atom,
  List,
  Brackets,  // head[arguments]
  Sum,
  Difference,      // a - b
  MinusNegated,    // a - b, of a sum with a negated operand
  CommonQuotient,  // (p + q)/d, of two quotients
  Product,
  Negated,
  Quotient,
  Reciprocal,  // 1/x
  Power,
  Rule,
  RuleDelayed,
  ReplaceAll,
  MessageName,
  Part,
  Derivative,
  Function,
  Slot,
  SlotSequence,
  Composition,
  RightComposition,
};

struct Style {
  Shape shape;
  Level level;
  // Whether an operator stands in the open. A name or a text in brackets has the level of its name, and some places
  // don't ask for that.
  bool open = true;
};

// A bare name, or a call of it in brackets, takes the level of its operator. So Times[Plus, x] is
// written (Plus)*x. Such a style isn't open, and therefore a rule leaves the name bare: Function
// -> x.
Level name_level(std::string_view name) {
  static constexpr std::pair<std::string_view, Level> levels[] = {
      {"ReplaceAll", replacement},
      {"ReplaceRepeated", replacement},
      {"Function", function},
      {"Plus", sum},
      {"Subtract", sum},
      {"Times", product},
      {"Divide", product},
      {"Composition", composition},
      {"RightComposition", composition},
      {"Power", power},
  };
  for (const auto& [known, level] : levels)
    if (known == name) return level;
  return whole;
}

bool is_number(const WolframForm& form, int64_t value) {
  // A number without an exact integer gives an empty optional, which equals no value.
  return form.number() && form.number()->as_exact_integer() == value;
}

// x of x^(-1)
const WolframForm* inverse_power_base(const WolframForm& form) {
  return form.is_call("Power", 2) && is_number(form.items()[1], -1) ? &form.items()[0] : nullptr;
}

// p and d of a product of p and 1/d
struct Fraction {
  const WolframForm *numerator, *denominator;
};
// The inverse may be either factor: Times[a, Power[d, -1]] and Times[Power[d, -1], a] both give a
// and d. When neither is one, the denominator is null though the numerator is set, so callers have
// to test the denominator. The pointers lead into the form and last as long as it does.
Fraction times_inverse_factor(const WolframForm& form) {
  if (!form.is_call("Times", 2)) return {};
  const WolframForm &first = form.items()[0], &second = form.items()[1];
  if (const WolframForm* base = inverse_power_base(first)) return {&second, base};
  return {&first, inverse_power_base(second)};
}

// x of -1 times x
const WolframForm* times_negated_operand(const WolframForm& form) {
  // The -1 has to be the first of two factors. Times[x, -1] is an ordinary product.
  if (!form.is_call("Times", 2)) return nullptr;
  const morvex_numeric::NumericValue* factor = form.items()[0].number();
  return factor && factor->is_neg_one() ? &form.items()[1] : nullptr;
}

bool have_common_denominator(const WolframForm& left, const WolframForm& right) {
  const WolframForm* denominator = times_inverse_factor(left).denominator;
  const WolframForm* other = denominator ? times_inverse_factor(right).denominator : nullptr;
  // Denominators are compared as whole forms, so a/(x + y) and b/(x + y) can share theirs.
  return other && *denominator == *other;
}

Style number_style(const morvex_numeric::NumericValue& value) {
  switch (number_text(value)) {
    case NumberText::Plain:
      break;
    case NumberText::Negative:
      // Above product and below whole: 2*-3 stays bare, but as a base or an exponent the number
      // gets parentheses, as in (-3)^2.
      return {Shape::Atom, negative};
    case NumberText::Product:
      return {Shape::Atom, product};
    case NumberText::Sum:
      return {Shape::Atom, sum};
  }
  return {Shape::Atom, whole, false};
}

// Calls that are written with an operator.
std::optional<Style> operator_style(std::string_view head, std::span<const WolframForm> arguments) {
  const size_t count = arguments.size();
  if (head == "Plus" && count == 2) {
    // Asked before the negated operand: a/d with Times[-1, Power[d, -1]] has a common denominator
    // and becomes (a + -1)/d.
    if (have_common_denominator(arguments[0], arguments[1])) return Style{Shape::CommonQuotient, product};
    return Style{times_negated_operand(arguments[1]) ? Shape::MinusNegated : Shape::Sum, sum};
  }
  // With more than two operands a negated one keeps its own sign: a + -b + c.
  if (head == "Plus" && count > 2) return Style{Shape::Sum, sum};
  if (head == "Times" && count >= 2) {
    const bool negated = count == 2 && arguments[0].number() && arguments[0].number()->is_neg_one();
    return Style{negated ? Shape::Negated : Shape::Product, product};
  }
  if (head == "Composition" && count >= 2) return Style{Shape::Composition, composition};
  if (head == "RightComposition" && count >= 2) return Style{Shape::RightComposition, composition};
  if (count == 2) {
    if (head == "Power") {
      // Other bases keep the power form, so the inverse of a + b is written (a + b)^(-1).
      if (arguments[0].symbol() && is_number(arguments[1], -1)) return Style{Shape::Reciprocal, product};
      return Style{Shape::Power, power};
    }
    if (head == "Subtract") return Style{Shape::Difference, sum};
    if (head == "Divide") return Style{Shape::Quotient, product};
    if (head == "Rule") return Style{Shape::Rule, rule};
    if (head == "RuleDelayed") return Style{Shape::RuleDelayed, rule};
    if (head == "ReplaceAll") return Style{Shape::ReplaceAll, replacement};
    if (head == "MessageName") return Style{Shape::MessageName, message};
    // One index only; Part[a, i, j] has three arguments and is written in brackets.
    if (head == "Part") return Style{Shape::Part, whole};
  }
  if (count == 1) {
    if (head == "Function") return Style{Shape::Function, function};
    const auto* slot = head == "Slot" || head == "SlotSequence" ? arguments[0].number() : nullptr;
    // A number that isn't an exact integer counts as -1 here and fails along with the negative
    // ones. write_slot relies on this test when it reads the integer.
    if (slot && slot->as_exact_integer().value_or(-1) >= 0) {
      return Style{head == "Slot" ? Shape::Slot : Shape::SlotSequence, whole};
    }
  }
  return std::nullopt;
}

Style style(const WolframForm& form);

Style call_style(const WolframForm& head, std::span<const WolframForm> arguments) {
  if (const std::string* name = head.symbol()) {
    return operator_style(*name, arguments).value_or(Style{Shape::Brackets, name_level(*name), false});
  }
  // Only the first derivative has a mark: Derivative[1][f] is f', while Derivative[2][f] stays in
  // brackets.
  if (head.is_call("Derivative", 1) && is_number(head.items()[0], 1) && arguments.size() == 1) {
    return {Shape::Derivative, whole};
  }
  // A pure function stands bare before its arguments, so the call is as loose as the function.
  const WolframForm* innermost = &head;
  while (innermost->head() && !innermost->head()->symbol()) innermost = innermost->head();
  const bool calls_function = innermost->is_call("Function", 1);
  return {Shape::Brackets, calls_function ? function : whole, calls_function};
}

Style style(const WolframForm& form) {
  switch (form.kind()) {
    case WolframForm::Kind::Number:
      return number_style(*form.number());
    case WolframForm::Kind::String:
      return {Shape::Atom, whole, false};
    case WolframForm::Kind::Symbol:
      return {Shape::Atom, name_level(*form.symbol()), false};
    case WolframForm::Kind::List:
      return {Shape::List, whole, false};
    case WolframForm::Kind::Call:
      break;
  }
  return call_style(*form.head(), form.items());
}

// Whether the text of a factor begins with a sign that no digit follows. Behind another sign it would be a decrement.
bool begins_with_bare_sign(const WolframForm& factor) {
  // Follows the left edge of products and quotients, since the text of the first factor comes
  // first. A factor looser than a product is written in parentheses, so the text then begins with
  // a bracket and not with a sign.
  const WolframForm* first = &factor;
  while (style(*first).shape == Shape::Product || style(*first).shape == Shape::Quotient) {
    first = &first->items()[0];
    if (style(*first).level < product) return false;
  }
  // Leans on the order of NumericKind: kinds up to Rational print a digit behind their sign. Of
  // the others, -I is the text where a letter follows.
  if (first->number())
    return first->number()->kind() > morvex_numeric::NumericKind::Rational &&
           render_number(*first->number()).starts_with("-I");
  return style(*first).shape == Shape::Negated;
}

// Appends to text from left to right and takes nothing back. The helpers find the style of an
// operand, compare its level with what the place asks for and hand the same style to write, which
// passes operators on to write_operator; that in turn calls the helpers for its operands. So
// parentheses are decided by the parent, and a form doesn't know where it stands.
class Renderer {
 public:
  void write(const WolframForm& form) { write(form, style(form)); }
  std::string text;

 private:
  void write(const WolframForm& form, Style style);
  void write_atom(const WolframForm& form);
  void write_string(const std::string& contents);
  void write_operator(Shape shape, std::span<const WolframForm> arguments);
  void write_slot(std::string_view mark, const WolframForm& number);
  void write_negated(const WolframForm& operand);

  void write_enclosed(const WolframForm& form, Style style, bool parentheses) {
    if (parentheses) text += '(';
    write(form, style);
    if (parentheses) text += ')';
  }
  // In parentheses when its level is too low.
  void maybe_paren(const WolframForm& form, Level least) {
    // The qualified name is needed because the variable hides the function of the same name.
    const Style style = zun_dialect_mathematica::style(form);
    write_enclosed(form, style, style.level < least);
  }
  // The same for a place that minds operators in the open only.
  void maybe_paren_open(const WolframForm& form, Level least) {
    const Style style = zun_dialect_mathematica::style(form);
    write_enclosed(form, style, style.open && style.level < least);
  }
  void write_subtrahend(const WolframForm& form) {
    const Style style = zun_dialect_mathematica::style(form);
    // An operator in the open has to bind tighter than a sum: a - (b + c), but a - b*c. A name or
    // a call in brackets may have the level of a sum, so a - Plus[b] stays bare.
    write_enclosed(form, style, style.level < (style.open ? product : sum));
  }
  void write_power_operand(const WolframForm& form, bool is_base) {
    const Style style = zun_dialect_mathematica::style(form);
    // For numbers even a sign or a slash is too loose: (3/2)^2 and 2^(-1). A power as base gets
    // parentheses although its level would do, because a^b^c groups to the right: (a^b)^c needs
    // them, a^(b^c) doesn't.
    const Level least = form.number() ? whole : power;
    write_enclosed(form, style, style.level < least || (is_base && style.shape == Shape::Power));
  }

  void write_each(std::span<const WolframForm> forms, std::string_view separator, Level least) {
    for (size_t i = 0; i < forms.size(); ++i) {
      if (i > 0) text += separator;
      // An operand of the same level stays bare: Plus[a, Plus[b, c]] is written a + b + c.
      maybe_paren(forms[i], least);
    }
  }
  void write_composition(std::span<const WolframForm> functions, std::string_view separator) {
    // The first function may itself be a composition, a later one may not: f@*g@*h groups to the
    // left, and the other grouping is written f@*(g@*h). Numbers ask for more, so that -3 gets
    // parentheses in either place.
    maybe_paren(functions[0], functions[0].number() ? message : composition);
    for (const WolframForm& next : functions.subspan(1)) {
      text += separator;
      maybe_paren(next, next.number() ? message : negative);
    }
  }

  morvex_numeric::LongTexts long_texts_;
};

void Renderer::write(const WolframForm& form, Style style) {
  // Each nested form passes here, so depth and length are watched during the whole writing. The
  // length is tested before appending, so text can exceed the limit by what is added before the
  // next test.
  if (text.size() > zun_types::longest_text || StackGuard::low()) throw std::bad_alloc();
  if (style.shape == Shape::Atom) return write_atom(form);
  if (style.shape != Shape::List && style.shape != Shape::Brackets) return write_operator(style.shape, form.items());
  if (form.head()) {
    const Style head = zun_dialect_mathematica::style(*form.head());
    // An operator in the open needs parentheses before the bracket, as in (f@*g)[x]. A pure
    // function is left bare because call_style has already given its looseness to the whole call.
    write_enclosed(*form.head(), head, head.open && head.level != function && head.level < whole);
  }
  text += form.head() ? '[' : '{';
  // Commas and brackets part the arguments, so the lowest level is enough and none of them gets
  // parentheses.
  write_each(form.items(), ", ", Level{});
  text += form.head() ? ']' : '}';
}

void Renderer::write_atom(const WolframForm& form) {
  // Atoms are symbols, strings and numbers, so what is neither of the first two is read as a
  // number without a test.
  if (const std::string* name = form.symbol()) {
    text += *name;
  } else if (const std::string* contents = form.text()) {
    write_string(*contents);
  } else if (is_long(*form.number())) {
    text += long_texts_.of(*form.number());
  } else {
    text += render_number(*form.number());
  }
}

// The reader takes a backslash and what follows it for a pair, and of those pairs only \" changes. So pairs are
// written as they are, and a quote, or a backslash without a partner, gets a backslash.
void Renderer::write_string(const std::string& contents) {
  text += '"';
  for (size_t i = 0; i < contents.size(); ++i) {
    const bool is_pair = contents[i] == '\\' && i + 1 < contents.size() && contents[i + 1] != '"';
    if (is_pair) {
      // Writes the backslash and steps on, so that the append below writes its partner. Both are
      // passed in one turn, and a second backslash isn't taken for the start of another pair.
      text += contents[i++];
    } else if (contents[i] == '"' || contents[i] == '\\') {
      text += '\\';
    }
    text += contents[i];
  }
  text += '"';
}

void Renderer::write_slot(std::string_view mark, const WolframForm& number) {
  text += mark;
  const int64_t index = *number.number()->as_exact_integer();
  // The index 1 is left out, as slot_number reads a bare mark as 1. Slot[1] is #, Slot[0] is #0.
  if (index != 1) text += std::to_string(index);
}

void Renderer::write_negated(const WolframForm& operand) {
  // The inverse is folded into the sign: -1 times 1/x is -1/x, not -(1/x).
  if (const WolframForm* base = inverse_power_base(operand)) {
    text += "-1/";
    return maybe_paren(*base, power);
  }
  text += '-';
  const Style style = zun_dialect_mathematica::style(operand);
  // Products stay bare, as the sign may belong to their first factor: -a*b. Other operators looser
  // than a negative number are enclosed, powers among them: -(a + b), -(a^b). A second bare sign
  // is enclosed too, so -1 times -x is -(-x).
  write_enclosed(operand, style, (style.level < negative && style.level != product) || begins_with_bare_sign(operand));
}

void Renderer::write_operator(Shape shape, std::span<const WolframForm> arguments) {
  // Needs at least one argument, which operator_style and call_style see to by their counts. For
  // shapes with one operand both names mean the same form.
  const WolframForm &first = arguments.front(), &last = arguments.back();
  switch (shape) {
    case Shape::Atom:
    case Shape::List:
    case Shape::Brackets:
      // write deals with these three before it comes here.
      return;
    case Shape::Sum:
      return write_each(arguments, " + ", sum);
    case Shape::Difference:
      // The left side may be a sum or a difference without parentheses, since a - b - c groups to
      // the left.
      maybe_paren(first, sum);
      text += " - ";
      return write_subtrahend(last);
    case Shape::MinusNegated: {
      maybe_paren(first, sum);
      text += " - ";
      // Not null: style chose this shape because the last operand is -1 times something. That
      // something is written without its factor, so Plus[a, Times[-1, b]] is a - b.
      const WolframForm& subtrahend = *times_negated_operand(last);
      const WolframForm* base = inverse_power_base(subtrahend);
      if (!base) return write_subtrahend(subtrahend);
      // Unlike Reciprocal, this takes any base: a - 1/(p + q).
      text += "1/";
      return maybe_paren(*base, power);
    }
    case Shape::CommonQuotient: {
      // Both denominators are equal, so the one of the first operand stands for both. The last
      // operand gives only its numerator.
      const auto [numerator, denominator] = times_inverse_factor(first);
      text += '(';
      maybe_paren(*numerator, sum);
      text += " + ";
      maybe_paren(*times_inverse_factor(last).numerator, sum);
      text += ")/";
      return maybe_paren(*denominator, power);
    }
    case Shape::Product:
      return write_each(arguments, "*", product);
    case Shape::Negated:
      return write_negated(last);
    case Shape::Quotient:
      // a/b/c groups to the left, so a product or quotient stays bare here. Below the slash it
      // doesn't: a/(b*c).
      maybe_paren(first, product);
      text += '/';
      return maybe_paren(last, power);
    case Shape::Reciprocal:
      text += "1/";
      return maybe_paren(first, power);
    case Shape::Power:
      write_power_operand(first, true);
      text += '^';
      return write_power_operand(last, false);
    case Shape::Rule:
    case Shape::RuleDelayed:
      // The left side asks for more than a rule and the right side for a rule, as arrows group to
      // the right: (a -> b) -> c, but a -> b -> c. A pure function on the right is looser and is
      // enclosed: a -> (b &).
      maybe_paren_open(first, sum);
      text += shape == Shape::Rule ? " -> " : " :> ";
      return maybe_paren_open(last, rule);
    case Shape::ReplaceAll:
      // Nothing is looser than a replacement, so the left side needs no test. On the right another
      // replacement is enclosed: a /. (b /. c).
      write(first);
      text += " /. ";
      return maybe_paren_open(last, rule);
    case Shape::MessageName:
      maybe_paren_open(first, message);
      text += "::";
      return maybe_paren_open(last, whole);
    case Shape::Part:
      maybe_paren(first, whole);
      text += "[[";
      write(last);
      text += "]]";
      return;
    case Shape::Derivative:
      maybe_paren(first, whole);
      text += '\'';
      return;
    case Shape::Function:
      // Only a replacement is looser than this: (a /. b) &.
      maybe_paren(first, function);
      text += " &";
      return;
    case Shape::Slot:
      return write_slot("#", first);
    case Shape::SlotSequence:
      return write_slot("##", first);
    case Shape::Composition:
      return write_composition(arguments, "@*");
    case Shape::RightComposition:
      return write_composition(arguments, "/*");
  }
}

}  // namespace

std::string render(const WolframForm& form) {
  // Forms that are too large are turned away before any text is made. This goes by the size of the
  // form, while write watches the length of the text.
  if (form.parts() > max_form_parts || form.digits() > zun_types::max_form_digits) throw std::bad_alloc();
  Renderer renderer;
  renderer.write(form);
  return std::move(renderer.text);
}

}  // namespace zun_dialect_mathematica
