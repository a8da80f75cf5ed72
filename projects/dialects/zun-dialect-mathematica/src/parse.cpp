#include "dialects/zun-dialect-mathematica/src/parse.hpp"

#include <algorithm>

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
using vek_wolfram::WolframLanguage;
using vek_wolfram::WolframTokenType;
using Lowered = std::expected<WolframForm, std::string>;

constexpr std::string_view failure = "mathematica(ast): ";

std::unexpected<std::string> fail(std::string_view reason) {
  return std::unexpected(std::string(failure).append(reason));
}
std::unexpected<std::string> error_node() { return fail("error node"); }

WolframForm integer(int64_t value) { return WolframForm::number(value); }

Lowered lower_expr(const Expression& expression);

std::expected<std::vector<WolframForm>, std::string> lower_all(vek_wolfram::Expressions expressions,
                                                               std::vector<WolframForm> forms = {}) {
  forms.reserve(forms.size() + expressions.size());
  for (const Expression* expression : expressions) forms.push_back(TRY(lower_expr(*expression)));
  return forms;
}

// A string token's text without its quotes. A backslash and what follows it are read as a pair: \" is a quote, and
// every other pair stays as typed.
std::string string_contents(std::string_view token) {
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
    if (__builtin_mul_overflow(number, 10, &number) || __builtin_add_overflow(number, digit - '0', &number)) return {};
  }
  return number;
}

struct Operator {
  WolframTokenType kind;
  std::string_view name;
};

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

WolframForm lower_blank(const vek_wolfram::Blank& blank) {
  std::vector<WolframForm> head;
  if (!blank.head.empty()) head.push_back(WolframForm::symbol(std::string(blank.head)));
  return WolframForm::call(blank_name(blank.kind), std::move(head));
}

WolframForm compose_binary(const vek_wolfram::OperatorToken& symbol, WolframForm left, WolframForm right) {
  if (symbol.text == "===") return WolframForm::call("SameQ", {std::move(left), std::move(right)});
  if (symbol.text == "=!=") return WolframForm::call("UnsameQ", {std::move(left), std::move(right)});
  if (symbol.kind == WolframTokenType::At) return WolframForm::call(std::move(left), {std::move(right)});
  if (symbol.kind == WolframTokenType::SlashSlash) return WolframForm::call(std::move(right), {std::move(left)});
  if (symbol.kind == WolframTokenType::ApplyLevelOperator) {
    return WolframForm::call("Apply", {std::move(left), std::move(right), WolframForm::list({integer(1)})});
  }
  const auto* row = std::ranges::find(binary_names, symbol.kind, &Operator::kind);
  return WolframForm::call(row->name, {std::move(left), std::move(right)});
}

WolframForm compose_prefix(const vek_wolfram::OperatorToken& symbol, WolframForm operand) {
  if (symbol.kind == WolframTokenType::Minus) return WolframForm::call("Times", {integer(-1), std::move(operand)});
  if (symbol.kind == WolframTokenType::DoubleQuestion) return WolframForm::call("Information", {std::move(operand)});
  if (symbol.text.starts_with("!!")) operand = WolframForm::call("Not", {std::move(operand)});
  return WolframForm::call("Not", {std::move(operand)});
}

WolframForm compose_postfix(const vek_wolfram::OperatorToken& symbol, WolframForm operand) {
  if (symbol.kind == WolframTokenType::Ampersand) return WolframForm::call("Function", {std::move(operand)});
  if (symbol.kind == WolframTokenType::Prime) {
    return WolframForm::call(WolframForm::call("Derivative", {integer(1)}), {std::move(operand)});
  }
  return WolframForm::call(symbol.text.starts_with("!!") ? "Factorial2" : "Factorial", {std::move(operand)});
}

// An expression by its kind. Each is a function of its own, so that deep text needs little of the stack.
struct Lower {
  Lowered operator()(const vek_wolfram::Symbol& symbol) const {
    if (symbol.name.starts_with('#')) {
      const bool sequence = symbol.name.starts_with("##");
      if (const auto number = slot_number(symbol.name.substr(sequence ? 2 : 1))) {
        return WolframForm::call(sequence ? "SlotSequence" : "Slot", {integer(*number)});
      }
    }
    return WolframForm::symbol(std::string(symbol.name));
  }
  Lowered operator()(const vek_wolfram::Literal& literal) const {
    if (literal.kind == WolframTokenType::String) return WolframForm::string(string_contents(literal.text));
    if (auto number = parse_number_literal(literal.text)) return WolframForm::number(*std::move(number));
    return fail("bad literal `" + std::string(trim(literal.text)) + "`");
  }
  Lowered operator()(const vek_wolfram::List& list) const { return WolframForm::list(TRY(lower_all(list.elements))); }
  Lowered operator()(const vek_wolfram::Call& call) const {
    WolframForm head = TRY(lower_expr(*call.head));
    std::vector<WolframForm> arguments = TRY(lower_all(call.arguments));
    if (head.is_symbol("List")) return WolframForm::list(std::move(arguments));
    return WolframForm::call(std::move(head), std::move(arguments));
  }
  Lowered operator()(const vek_wolfram::Part& part) const {
    std::vector<WolframForm> arguments;
    arguments.push_back(TRY(lower_expr(*part.expression)));
    return WolframForm::call("Part", TRY(lower_all(part.indices, std::move(arguments))));
  }
  Lowered operator()(const vek_wolfram::Binary& binary) const {
    WolframForm left = TRY(lower_expr(*binary.left));
    if (!binary.right)
      return WolframForm::call(binary.operator_.text == "===" ? "SameQ" : "UnsameQ", {std::move(left)});
    return compose_binary(binary.operator_, std::move(left), TRY(lower_expr(*binary.right)));
  }
  Lowered operator()(const vek_wolfram::Prefix& prefix) const {
    return compose_prefix(prefix.operator_, TRY(lower_expr(*prefix.operand)));
  }
  Lowered operator()(const vek_wolfram::Postfix& postfix) const {
    return compose_postfix(postfix.operator_, TRY(lower_expr(*postfix.operand)));
  }
  Lowered operator()(const vek_wolfram::Blank& blank) const { return lower_blank(blank); }
  Lowered operator()(const vek_wolfram::Pattern& pattern) const {
    return WolframForm::call("Pattern", {TRY(lower_expr(*pattern.name)), lower_blank(pattern.blank)});
  }
  Lowered operator()(const vek_wolfram::Grouped& group) const { return lower_expr(*group.inner); }
  Lowered operator()(const vek_wolfram::Error&) const { return error_node(); }
};

Lowered lower_expr(const Expression& expression) {
  if (StackGuard::low()) return error_node();
  Lowered form = std::visit(Lower(), expression.form);
  if (form && form->levels() > max_form_levels) return error_node();
  return form;
}

Lowered parse_text(std::string_view text) {
  text = trim(text);
  if (text.empty()) return std::unexpected("mathematica: empty input");
  const vek_core::SourceText source{.text = text, .source_id = {}};
  const vek_wolfram::Tokens tokens = vek_wolfram::lex(source);
  vek_core::ParseSession<WolframLanguage> session(source, tokens);
  const auto* root = vek_wolfram::WolframParser::parse_root(session.state);
  if (session.state.gave_up()) return error_node();
  const auto expressions = vek_wolfram::WolframBuilder(session.arena, source).build_root(*root);
  if (!expressions) return fail(expressions.error().to_string());

  std::vector<WolframForm> forms = TRY(lower_all(*expressions));
  if (forms.empty()) return fail("empty root");
  if (forms.size() == 1) return std::move(forms.front());
  WolframForm all = WolframForm::call("CompoundExpression", std::move(forms));
  if (all.levels() > max_form_levels) return error_node();
  return all;
}

}  // namespace

std::expected<WolframForm, zun_types::ZunError> parse_mathematica(std::string_view text) {
  Lowered form = parse_text(text);
  if (!form) return std::unexpected(zun_types::ZunError{.message = std::move(form).error(), .code = {}});
  return *std::move(form);
}

}  // namespace zun_dialect_mathematica
