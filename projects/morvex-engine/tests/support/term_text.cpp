/*
 * Reads terms from text and writes them back. Reader takes one term off the front of the caller's
 * view and calls itself for lists and arguments; take_term leaves the rest of the text to the
 * caller, which lets a larger grammar read terms in between its own signs. write_term keeps its
 * own stack instead of calling itself, so depth costs heap and not call stack.
 */
#include "term_text.hpp"

#include <cassert>
#include <cctype>
#include <charconv>
#include <optional>
#include <utility>
#include <variant>
#include <vector>

#include "morvex-numeric/src/value/complex.hpp"

namespace morvex_engine {
namespace {

// Tries the codes below 300 one by one and returns the first operator with this label; codes that
// stand for no operator are passed over.
std::optional<SemanticOperator> operator_named(std::string_view label) {
  for (uint32_t code = 0; code < 300; ++code) {
    const auto semantic = SemanticOperator::from_discriminant(code);
    if (semantic && semantic->debug_label() == label) return semantic;
  }
  return std::nullopt;
}

// The value of the constant is the index, so the names must keep the order of the enumerators.
std::string_view name(Constant constant) {
  constexpr std::string_view names[] = {"Pi", "E", "Infinity"};
  return names[static_cast<size_t>(constant)];
}

// A point or an "e" makes a double, as in "0.5" or "1e3". Otherwise a slash makes a rational,
// "-3/4" from the integers -3 and 4, and plain digits an exact integer.
NumericValue number(std::string_view text) {
  using morvex_numeric::Integer;
  if (text.find_first_of(".e") != text.npos) {
    double value = 0;
    std::from_chars(text.data(), text.data() + text.size(), value);
    return value;
  }
  const size_t slash = text.find('/');
  const auto part = [](std::string_view digits) { return Integer::parse(digits).value(); };
  if (slash == text.npos) return part(text);
  return morvex_numeric::Rational::make(part(text.substr(0, slash)), part(text.substr(slash + 1)));
}

// Holds the text by reference, so what it takes off is gone from the caller's view as well.
class Reader {
 public:
  Reader(TermContext& context, std::string_view& text) : context_(context), text_(text) {}

  TermId term() {
    skip();
    if (take('{')) return push_list(context_, terms('}'));
    if (take('"')) {
      // The string runs to the next quote, with no escapes. content still points at the characters
      // after the view has moved on; the 1 more is the closing quote.
      const std::string_view content = text_.substr(0, text_.find('"'));
      text_.remove_prefix(content.size() + 1);
      return push_string(context_, content);
    }
    // Signs, points, slashes and underscores belong to a word, so "-3/4" and "n_Integer" are each
    // read in one piece. The cast is needed because isalnum isn't defined for negative values.
    size_t length = 0;
    while (length < text_.size() && (std::isalnum(static_cast<unsigned char>(text_[length])) ||
                                     std::string_view("-$_./").find(text_[length]) != std::string_view::npos))
      ++length;
    const std::string word(text_.substr(0, length));
    // A word is empty at the end of the text or at a sign that begins no term.
    assert(!word.empty());
    text_.remove_prefix(length);
    // The bracket is looked for before the word is, so any word directly followed by one is a
    // head.
    if (take('[')) {
      const std::vector<TermId> arguments = terms(']');
      const auto semantic = std::isdigit(static_cast<unsigned char>(word[0]))
                                ? SemanticOperator::from_discriminant(static_cast<uint32_t>(std::stoul(word)))
                                : operator_named(word);
      // A head that is no built-in operator becomes an extension of that name, so f[x] needs no
      // declaration.
      return semantic ? push_semantic(context_, *semantic, arguments) : push_extension(context_, word, arguments);
    }
    if (word == "True" || word == "False") return push_bool(context_, word == "True");
    if (word == "Null") return push_null(context_);
    for (Constant constant : {Constant::Pi, Constant::E, Constant::Infinity})
      if (word == name(constant)) return push_constant(context_, constant);
    // A leading minus always means a number; there is no sign for negating other terms.
    if (word[0] == '-' || std::isdigit(static_cast<unsigned char>(word[0]))) return push_number(context_, number(word));
    return push_symbol_name(context_, word);
  }

 private:
  // Commas count as blanks, so {1 2} and {1, 2} read the same.
  void skip() {
    while (!text_.empty() && (text_[0] == ' ' || text_[0] == ',')) text_.remove_prefix(1);
  }
  bool take(char wanted) {
    if (text_.empty() || text_[0] != wanted) return false;
    text_.remove_prefix(1);
    return true;
  }
  std::vector<TermId> terms(char end) {
    std::vector<TermId> made;
    // Blanks are skipped before each look for the end, which allows "{1, 2 }"; "{}" gives no
    // items.
    for (skip(); !take(end); skip()) made.push_back(term());
    return made;
  }

  TermContext& context_;
  std::string_view& text_;
};

}  // namespace

// text is this function's own copy of the view, so the caller's doesn't move.
TermId read_term(TermContext& context, std::string_view text) { return take_term(context, text); }
TermId take_term(TermContext& context, std::string_view& text) { return Reader(context, text).term(); }

namespace {

// A complex number is written like a call, with both parts rendered as real numbers: Complex[1,
// 2].
std::string number_text(const NumericValue& number) {
  const auto* complex = number.get_if<morvex_numeric::Complex>();
  if (!complex) return number.to_render_string();
  const auto part = [](const morvex_numeric::Real& real) {
    return NumericValue::from_real(clone(real)).to_render_string();
  };
  return "Complex[" + part(complex->re()) + ", " + part(complex->im()) + "]";
}

}  // namespace

// pending holds what is still to be written, the next piece last, so parts are pushed in reverse.
// For f[a, b] it writes "f[" and pushes "]", b, ", " and a, which come off as a, ", ", b and "]".
std::string write_term(const TermContext& context, TermId term) {
  std::string written;
  std::vector<std::variant<TermId, std::string>> pending{term};  // a result may be deep
  while (!pending.empty()) {
    // Moved out before the pop, as a reference would dangle once the element is gone.
    const auto next = std::move(pending.back());
    pending.pop_back();
    if (const auto* text = std::get_if<std::string>(&next)) {
      written += *text;
      continue;
    }
    const TermId part = std::get<TermId>(next);
    const morvex_ir::TermNode& node = context.terms.node(part);
    switch (node.kind()) {
      case morvex_ir::TermKind::Number:
        written += number_text(*context.terms.number(part));
        break;
      case morvex_ir::TermKind::String:
        written += '"' + *context.terms.text(part) + '"';
        break;
      case morvex_ir::TermKind::Symbol:
        written += context.terms.symbols.name(node.symbol());
        break;
      case morvex_ir::TermKind::Boolean:
        written += node.boolean() ? "True" : "False";
        break;
      case morvex_ir::TermKind::Null:
        written += "Null";
        break;
      case morvex_ir::TermKind::Constant:
        written += name(node.constant());
        break;
      case morvex_ir::TermKind::Collection:
      case morvex_ir::TermKind::Application: {
        // A collection has no display name and gets braces, and so does an application whose
        // operator has no name.
        const auto head = application_display_name(context, part);
        const auto children = context.terms.children(part);
        written += head ? std::string(*head) + "[" : "{";
        pending.emplace_back(head ? "]" : "}");
        for (size_t at = children.size(); at-- > 0;) {
          pending.emplace_back(children[at]);
          if (at > 0) pending.emplace_back(", ");
        }
      }
    }
  }
  return written;
}

}  // namespace morvex_engine
