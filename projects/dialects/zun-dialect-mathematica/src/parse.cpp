/*
 * Turns source text into one WolframForm: the text is trimmed, lexed, parsed to a tree, rebuilt as
 * typed expressions and then lowered to forms by recursion. The first refusal ends the lowering:
 * its reason stays in the Lowering object while an empty Refused travels up through TRY. The free
 * compose functions know nothing of the recursion; they get operands that are lowered already and
 * choose the head. Depth is limited both by the stack that is left and by the levels of each form
 * that comes back.
 */
#include "dialects/zun-dialect-mathematica/src/parse.hpp"

#include <algorithm>
#include <new>
#include <ranges>

#include "base/src/stack_guard.hpp"
#include "base/src/try.hpp"
#include "base/src/unicode.hpp"
#include "dialects/zun-dialect-mathematica/src/number_literal.hpp"
#include "vek-core/src/parser/state.hpp"
#include "vek-wolfram/src/ast/builder.hpp"
#include "vek-wolfram/src/lexer.hpp"
#include "vek-wolfram/src/parser.hpp"

namespace zun_dialect_mathematica {
namespace {

using vek_wolfram::Expression;
using vek_wolfram::WolframTokenType;

// Text that means nothing, and text that is nested too deep.
constexpr const char* error_node = "error node";

// Says why in Lowering::failure. Results of a recursion are best small.
struct Refused {};
using Lowered = std::expected<WolframForm, Refused>;

WolframForm integer(int64_t value) { return WolframForm::number(value); }

// A string token's text without its quotes. A backslash and what follows it are read as a pair: \" is a quote, and
// every other pair stays as typed.
std::string string_contents(std::string_view token) {
  // Starts behind the opening quote and ends at the first quote that isn't part of a pair. The
  // token "a\"b\n" gives a"b\n, with the backslash before the n kept.
  std::string contents;
  for (size_t i = 1; i < token.size() && token[i] != '"'; ++i) {
    if (token[i] == '\\' && i + 1 < token.size()) {
      if (token[++i] != '"') contents += '\\';
    }
    contents += token[i];
  }
  return contents;
}

// The number behind the marks of a slot; 1 when there is none.
std::optional<int64_t> slot_number(std::string_view digits) {
  if (digits.empty()) return 1;
  int64_t number = 0;
  for (const char digit : digits) {
    // A number too large for 64 bits gives an empty result, and the caller then keeps the whole
    // name as a plain symbol.
    if (__builtin_mul_overflow(number, 10, &number) || __builtin_add_overflow(number, digit - '0', &number)) return {};
  }
  return number;
}

struct Operator {
  WolframTokenType kind;
  std::string_view name;
};

// Spellings that mean the same share a name here. Operators that need more than a name and two
// operands in their order are handled in compose_binary before this table is asked.
constexpr Operator binary_names[] = {
    {WolframTokenType::Rule, "Rule"},
    {WolframTokenType::Arrow, "Rule"},
    {WolframTokenType::RuleDelayed, "RuleDelayed"},
    {WolframTokenType::RuleDelayedOp, "RuleDelayed"},
    {WolframTokenType::Set, "Set"},
    {WolframTokenType::Assign, "Set"},
    {WolframTokenType::SetDelayed, "SetDelayed"},
    {WolframTokenType::Plus, "Plus"},
    {WolframTokenType::Minus, "Subtract"},
    {WolframTokenType::Times, "Times"},
    {WolframTokenType::Divide, "Divide"},
    {WolframTokenType::Power, "Power"},
    {WolframTokenType::Equal, "Equal"},
    {WolframTokenType::NotEqual, "Unequal"},
    {WolframTokenType::Less, "Less"},
    {WolframTokenType::Greater, "Greater"},
    {WolframTokenType::LessEqual, "LessEqual"},
    {WolframTokenType::GreaterEqual, "GreaterEqual"},
    {WolframTokenType::And, "And"},
    {WolframTokenType::Or, "Or"},
    {WolframTokenType::MapOperator, "Map"},
    {WolframTokenType::ApplyOperator, "Apply"},
    {WolframTokenType::MapAllOperator, "MapAll"},
    {WolframTokenType::AtStar, "Composition"},
    {WolframTokenType::StarSlash, "RightComposition"},
    {WolframTokenType::Semicolon, "CompoundExpression"},
    {WolframTokenType::MessageName, "MessageName"},
};

std::string_view blank_name(WolframTokenType kind) {
  if (kind == WolframTokenType::TripleUnderscore) return "BlankNullSequence";
  return kind == WolframTokenType::DoubleUnderscore ? "BlankSequence" : "Blank";
}

// _ gives Blank[] and __Integer gives BlankSequence[Integer].
WolframForm lower_blank(const vek_wolfram::Blank& blank) {
  std::vector<WolframForm> head;
  if (!blank.head.empty()) head.push_back(WolframForm::symbol(std::string(blank.head)));
  return WolframForm::call(blank_name(blank.kind), std::move(head));
}

// List[a, b] is {a, b}, however it is written.
WolframForm apply(WolframForm head, std::vector<WolframForm> arguments) {
  if (head.is_symbol("List")) return WolframForm::list(std::move(arguments));
  return WolframForm::call(std::move(head), std::move(arguments));
}

std::string_view binary_name(WolframTokenType kind) {
  // The search result is used unchecked, so kind must have a row in binary_names. A new binary
  // operator needs either a row or a branch of its own in compose_binary.
  return std::ranges::find(binary_names, kind, &Operator::kind)->name;
}

// The tests by text come first because the identity operators have no row in binary_names. f @ x
// and x // f both end as f[x], and because they go through apply, List @ x ends as {x}.
WolframForm compose_binary(const vek_wolfram::OperatorToken& symbol, WolframForm left, WolframForm right) {
  if (symbol.text == "===") return WolframForm::call("SameQ", {std::move(left), std::move(right)});
  if (symbol.text == "=!=") return WolframForm::call("UnsameQ", {std::move(left), std::move(right)});
  if (symbol.kind == WolframTokenType::At) return apply(std::move(left), {std::move(right)});
  if (symbol.kind == WolframTokenType::SlashSlash) return apply(std::move(right), {std::move(left)});
  if (symbol.kind == WolframTokenType::ApplyLevelOperator) {
    // The level is written out as a third argument: f @@@ x is Apply[f, x, {1}].
    return WolframForm::call("Apply", {std::move(left), std::move(right), WolframForm::list({integer(1)})});
  }
  return WolframForm::call(binary_name(symbol.kind), {std::move(left), std::move(right)});
}

// a; or a ===
WolframForm lone_operand(const vek_wolfram::OperatorToken& symbol, WolframForm operand) {
  // The missing operand is filled in, so a; is CompoundExpression[a, Null]. The identity operators
  // below keep a single argument instead.
  if (symbol.text == ";") return compose_binary(symbol, std::move(operand), WolframForm::symbol("Null"));
  return WolframForm::call(symbol.text == "===" ? "SameQ" : "UnsameQ", {std::move(operand)});
}

// Operators of one family that follow one another without parentheses are a chain.
enum class Family : uint8_t { None, Comparison, Identity };

Family family_of(const vek_wolfram::Binary& binary) {
  const auto [kind, text] = binary.operator_;
  if (text == "===" || text == "=!=") return Family::Identity;
  // Leans on the order of WolframTokenType: the comparison kinds have to stand together from Equal
  // to GreaterEqual. The identity operators are sorted out by text before that.
  return kind >= WolframTokenType::Equal && kind <= WolframTokenType::GreaterEqual ? Family::Comparison : Family::None;
}

// The link to the left of this one: a < b of a < b == c.
const vek_wolfram::Binary* link_before(const vek_wolfram::Binary& binary) {
  // Parentheses put a Grouped on the left instead of a Binary, so (a < b) == c has no link before
  // its == and isn't a chain.
  const auto* left = std::get_if<vek_wolfram::Binary>(&binary.left->form);
  return left && family_of(binary) != Family::None && family_of(*left) == family_of(binary) ? left : nullptr;
}

// x_Integer gives Pattern[x, Blank[Integer]].
WolframForm compose_pattern(WolframForm name, const vek_wolfram::Blank& blank) {
  return WolframForm::call("Pattern", {std::move(name), lower_blank(blank)});
}

WolframForm compose_prefix(const vek_wolfram::OperatorToken& symbol, WolframForm operand) {
  // The sign becomes a factor in front: -x is Times[-1, x].
  if (symbol.kind == WolframTokenType::Minus) return WolframForm::call("Times", {integer(-1), std::move(operand)});
  if (symbol.kind == WolframTokenType::DoubleQuestion) return WolframForm::call("Information", {std::move(operand)});
  // Two marks can arrive as one token, so !!x gets its inner Not here and its outer one below.
  // Behind an operand the same two marks mean Factorial2, see compose_postfix.
  if (symbol.text.starts_with("!!")) operand = WolframForm::call("Not", {std::move(operand)});
  return WolframForm::call("Not", {std::move(operand)});
}

WolframForm compose_postfix(const vek_wolfram::OperatorToken& symbol, WolframForm operand) {
  if (symbol.kind == WolframTokenType::Ampersand) return WolframForm::call("Function", {std::move(operand)});
  if (symbol.kind == WolframTokenType::Prime) {
    // The head is itself a call: f' is Derivative[1][f].
    return WolframForm::call(WolframForm::call("Derivative", {integer(1)}), {std::move(operand)});
  }
  return WolframForm::call(symbol.text.starts_with("!!") ? "Factorial2" : "Factorial", {std::move(operand)});
}

// From the typed syntax tree to forms. Each kind of expression is a function of its own, so that deep text needs
// little of the stack.
class Lowering {
 public:
  // The reason of the refusal. It has a meaning only after a function here has returned Refused.
  std::string failure;

  // Operands of every kind come back through here, so both limits hold at each depth. The stack is
  // checked before going down, the levels of the finished form on the way up, so a form that is
  // too deep is refused before its parent is built around it.
  Lowered lower_expr(const Expression& expression) {
    if (StackGuard::low()) return fail(error_node);
    Lowered form = std::visit(*this, expression.form);
    if (form && form->levels() > max_form_levels) return fail(error_node);
    return form;
  }
  // Puts the forms behind those that are there.
  std::expected<void, Refused> lower_all(vek_wolfram::Expressions expressions, std::vector<WolframForm>& forms) {
    // The forms already there stay in front, which lets Part put its expression before its
    // indices. After a refusal the vector holds the forms made up to then, and the callers drop
    // it.
    forms.reserve(forms.size() + expressions.size());
    for (const Expression* expression : expressions) forms.push_back(TRY(lower_expr(*expression)));
    return {};
  }
  std::unexpected<Refused> fail(std::string reason) {
    failure = std::move(reason);
    return std::unexpected(Refused());
  }

  Lowered operator()(const vek_wolfram::Symbol& symbol) {
    // # gives Slot[1] and ##2 gives SlotSequence[2]. When the number doesn't fit, the name falls
    // through to a plain symbol.
    if (symbol.name.starts_with('#')) {
      const bool sequence = symbol.name.starts_with("##");
      if (const auto number = slot_number(symbol.name.substr(sequence ? 2 : 1))) {
        return WolframForm::call(sequence ? "SlotSequence" : "Slot", {integer(*number)});
      }
    }
    return WolframForm::symbol(std::string(symbol.name));
  }
  Lowered operator()(const vek_wolfram::Literal& literal) {
    // Whatever isn't a string is read as a number, and text that can't be read as one is refused
    // with the literal in the message.
    if (literal.kind == WolframTokenType::String) return WolframForm::string(string_contents(literal.text));
    if (auto number = parse_number_literal(literal.text)) return WolframForm::number(*std::move(number));
    return fail("bad literal `" + std::string(literal.text) + "`");
  }
  Lowered operator()(const vek_wolfram::List& list) {
    std::vector<WolframForm> elements;
    TRY(lower_all(list.elements, elements));
    return WolframForm::list(std::move(elements));
  }
  Lowered operator()(const vek_wolfram::Call& call) {
    WolframForm head = TRY(lower_expr(*call.head));
    std::vector<WolframForm> arguments;
    TRY(lower_all(call.arguments, arguments));
    // Through apply, so that List[a, b] gives the same form as {a, b}.
    return apply(std::move(head), std::move(arguments));
  }
  Lowered operator()(const vek_wolfram::Part& part) {
    std::vector<WolframForm> arguments;
    // The expression goes first: a[[i, j]] is Part[a, i, j].
    arguments.push_back(TRY(lower_expr(*part.expression)));
    TRY(lower_all(part.indices, arguments));
    return WolframForm::call("Part", std::move(arguments));
  }
  // Neighbours are compared, not a verdict with the next operand. a != b != c would compare a with c too, which no form
  // says. Orders alone stay nested: the compiler reads those.
  [[gnu::noinline]] Lowered lower_chain(const vek_wolfram::Binary& last) {
    // Links are collected from the last to the first, then lowered in reading order. For a < b ==
    // c they are == and <, and the left of the last one collected is a; the result is
    // Inequality[a, Less, b, Equal, c]. Without an equality, a < b < c becomes Less[Less[a, b],
    // c]. Being kept out of line, this function doesn't add its vectors to the frame of the Binary
    // overload, through which nested operators recurse.
    std::vector<const vek_wolfram::Binary*> links;
    bool has_equal = false;
    for (const auto* link = &last; link; link = link_before(*link)) {
      const WolframTokenType kind = link->operator_.kind;
      // Checked while collecting, before any operand is lowered, so one such link anywhere refuses
      // the whole chain.
      if (family_of(*link) == Family::Identity || kind == WolframTokenType::NotEqual) return fail(error_node);
      has_equal |= kind == WolframTokenType::Equal;
      links.push_back(link);
    }
    std::vector<WolframForm> parts;
    parts.push_back(TRY(lower_expr(*links.back()->left)));
    for (const auto* link : std::views::reverse(links)) {
      WolframForm right = TRY(lower_expr(*link->right));
      if (has_equal) {
        // Operators stand between the operands as symbols, so parts keeps an odd length: operand,
        // operator, operand.
        parts.push_back(WolframForm::symbol(std::string(binary_name(link->operator_.kind))));
        parts.push_back(std::move(right));
      } else {
        // What has been built so far becomes the left operand of the next link.
        parts[0] = compose_binary(link->operator_, parts[0], std::move(right));
      }
    }
    return has_equal ? WolframForm::call("Inequality", std::move(parts)) : parts[0];
  }
  Lowered operator()(const vek_wolfram::Binary& binary) {
    // The last link of a chain is the outermost Binary, so the chain has to be caught here, before
    // the left side is lowered as an operand of its own. A single a == b has no link before it and
    // stays Equal[a, b].
    if (link_before(binary)) return lower_chain(binary);
    WolframForm left = TRY(lower_expr(*binary.left));
    // The right side is null for an operator with nothing behind it, so this test must come before
    // it is read.
    if (!binary.right) return lone_operand(binary.operator_, std::move(left));
    return compose_binary(binary.operator_, std::move(left), TRY(lower_expr(*binary.right)));
  }
  Lowered operator()(const vek_wolfram::Prefix& prefix) {
    return compose_prefix(prefix.operator_, TRY(lower_expr(*prefix.operand)));
  }
  Lowered operator()(const vek_wolfram::Postfix& postfix) {
    return compose_postfix(postfix.operator_, TRY(lower_expr(*postfix.operand)));
  }
  Lowered operator()(const vek_wolfram::Blank& blank) { return lower_blank(blank); }
  Lowered operator()(const vek_wolfram::Pattern& pattern) {
    return compose_pattern(TRY(lower_expr(*pattern.name)), pattern.blank);
  }
  // Parentheses leave no trace in the form. Their effect is on the shape of the tree, and on
  // link_before, which doesn't look through them.
  Lowered operator()(const vek_wolfram::Grouped& group) { return lower_expr(*group.inner); }
  Lowered operator()(const vek_wolfram::Error&) { return fail(error_node); }
};

}  // namespace

std::expected<WolframForm, zun_types::ZunError> parse_mathematica(std::string_view text) {
  // The reason brings its own punctuation: the messages read "mathematica: empty input" and
  // "mathematica(ast): error node".
  const auto refuse = [](std::string_view reason) {
    return std::unexpected(zun_types::ZunError{.message = std::string("mathematica").append(reason), .code = {}});
  };
  const auto refuse_tree = [&](const std::string& reason) { return refuse("(ast): " + reason); };

  if (text.size() > UINT32_MAX) throw std::bad_alloc();  // lengths in the trees have 32 bits
  text = trim(text);
  // Tested after trimming, so that text of nothing but blanks counts as empty too.
  if (text.empty()) return refuse(": empty input");
  const vek_core::SourceText source{.text = text, .source_id = {}};
  const vek_wolfram::Tokens tokens = vek_wolfram::lex(source);
  // The builder below works in the arena of this session, so the session has to stay alive until
  // the forms are made.
  vek_core::ParseSession<vek_wolfram::WolframLanguage> session(source, tokens);
  const auto* root = vek_wolfram::WolframParser::parse_root(session.state);
  // Has to be asked before the root is built into expressions: a parser that gave up has no tree
  // worth lowering.
  if (session.state.gave_up()) return refuse_tree(error_node);
  const auto expressions = vek_wolfram::WolframBuilder(session.arena, source).build_root(*root);
  if (!expressions) return refuse_tree(expressions.error().to_string());

  Lowering lowering;
  std::vector<WolframForm> forms;
  if (!lowering.lower_all(*expressions, forms)) return refuse_tree(lowering.failure);
  if (forms.empty()) return refuse_tree("empty root");
  if (forms.size() == 1) return std::move(forms.front());
  WolframForm all = WolframForm::call("CompoundExpression", std::move(forms));
  // lower_expr has checked each expression by itself, but the call around them adds a level, so
  // the limit is tested once more.
  if (all.levels() > max_form_levels) return refuse_tree(error_node);
  return all;
}

}  // namespace zun_dialect_mathematica
