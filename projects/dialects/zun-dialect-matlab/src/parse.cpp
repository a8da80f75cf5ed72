/*
 * Turns MATLAB text into a single form. The text is trimmed, lexed, parsed and built into a typed
 * syntax tree, which the visitor then walks from the bottom up, one overload for each kind of
 * node. A refused node travels up through TRY and refuses the whole text. Calls keep the typed
 * name beside the mapped head, because at this stage it is unknown which names are variables.
 * Stack, nesting depth and the number of parts are all bounded.
 */
#include "dialects/zun-dialect-matlab/src/parse.hpp"

#include <algorithm>
#include <cassert>
#include <new>
#include <ranges>

#include "base/src/stack_guard.hpp"
#include "base/src/try.hpp"
#include "base/src/unicode.hpp"
#include "dialects/zun-dialect-matlab/src/number_literal.hpp"
#include "dialects/zun-dialect-matlab/src/surface.hpp"
#include "vek-matlab/src/ast/builder.hpp"
#include "vek-matlab/src/lexer.hpp"
#include "vek-matlab/src/parser.hpp"
#include "zun-types/src/form_limits.hpp"

namespace zun_dialect_matlab {
namespace {

using vek_matlab::Clause;
using vek_matlab::Expression;
using vek_matlab::Expressions;
using vek_matlab::Statement;
using vek_matlab::Statements;
using Token = vek_matlab::MatlabTokenType;
using Forms = std::vector<MatlabForm>;

// A statement that means nothing, or text that is nested too deep.
struct Refused {};
using Lowered = std::expected<MatlabForm, Refused>;

struct Operator {
  Token kind;
  std::string_view head;
};
// Searched by compose_binary, which asserts a match, so a new binary operator needs a row here.
// The single & and | work elementwise, while && and || become And and Or, which are lowered with
// short circuit.
constexpr Operator binary_heads[] = {
    {Token::Assign, "Set"},
    {Token::Plus, "Plus"},
    {Token::Minus, "Subtract"},
    {Token::Times, "Times"},
    {Token::Divide, "Divide"},
    {Token::Power, "Power"},
    {Token::LeftDivide, "LinearSolve"},
    {Token::DotTimes, "DotTimes"},
    {Token::DotDivide, "DotDivide"},
    {Token::DotPower, "DotPower"},
    {Token::DotLeftDivide, "DotLeftDivide"},
    {Token::Equal, "Equal"},
    {Token::NotEqual, "Unequal"},
    {Token::Less, "Less"},
    {Token::Greater, "Greater"},
    {Token::LessEqual, "LessEqual"},
    {Token::GreaterEqual, "GreaterEqual"},
    {Token::And, "ElementwiseAnd"},
    {Token::Or, "ElementwiseOr"},
    {Token::AndAnd, "And"},
    {Token::OrOr, "Or"},
    {Token::Colon, "Range"},
};

// What makes forms is kept out of the recursion's frames.
template <class... Arguments>
[[gnu::noinline]] MatlabForm call(std::string_view head, const Arguments&... arguments) {
  return MatlabForm::call(std::string(head), {arguments...});
}
[[gnu::noinline]] MatlabForm call_of(std::string_view head, Forms&& arguments) {
  return MatlabForm::call(std::string(head), std::move(arguments));
}
[[gnu::noinline]] MatlabForm symbol(std::string_view name) { return MatlabForm::symbol(std::string(name)); }

// The token must not be empty, since its first character decides between text and number.
[[gnu::noinline]] MatlabForm lower_literal(std::string_view token) {
  const char quote = token.front();
  if (quote != '\'' && quote != '"') {
    auto number = parse_number_literal(token);
    // What isn't read as a number stays a symbol: 3i is kept by name, and its value is worked out
    // when terms are made.
    return number ? MatlabForm::number(*std::move(number)) : symbol(token);
  }
  std::string contents;
  // Runs between the outer quotes and skips two characters at a quote, so a doubled one counts
  // once: 'it''s' gives it's.
  for (size_t i = 1; i + 1 < token.size(); i += token[i] == quote ? 2 : 1) contents += token[i];
  return MatlabForm::string(std::move(contents));
}

bool is_one_of(const std::string& name, std::initializer_list<std::string_view> names) {
  return std::ranges::count(names, name) > 0;
}

// True for a few index-like names, for sums, differences and ranges, and for what is neither a
// name, a call nor a text, such as a number. x(2), x(:) and x(end - 1) qualify, but f(y) and
// f('a') don't.
bool looks_like_subscript(const MatlabForm& form) {
  if (form.symbol()) return is_one_of(*form.symbol(), {":", "i", "j", "k", "end", "All", "true", "false"});
  if (form.head()) return is_one_of(*form.head(), {"Add", "Span", "Plus", "Range", "Colon", "Subtract"});
  return !form.text();
}

bool args_look_like_subsref(std::span<const MatlabForm> arguments) {
  // Without arguments the answer is no, so f() is composed as a call.
  return !arguments.empty() && std::ranges::all_of(arguments, looks_like_subscript);
}

// Whether name(...) is a subscript is only guessed here. Lowering knows the variables, and goes by the typed name.
[[gnu::noinline]] MatlabForm compose_call(const MatlabForm& callee, Forms&& arguments) {
  const std::string* name = callee.symbol();
  if (name) {
    const std::string_view head = map_matlab_head(*name);
    // A known function stays a call whatever its arguments look like. For an unknown name they
    // decide: f(y) becomes a call of f, and f(1) becomes Part of f and 1, both with the typed name
    // f.
    if (head != "Part" && (is_known_call_head(head) || !args_look_like_subsref(arguments))) {
      return MatlabForm::call(std::string(head), std::move(arguments), *name);
    }
  }
  arguments.insert(arguments.begin(), callee);
  // A subscript of brackets or of another subscript is a Part: [1 2 3](2). Any other callee
  // without a name, such as an anonymous function, is applied.
  const bool is_part = name || callee.is_list() || callee.is_call("Part");
  return MatlabForm::call(is_part ? "Part" : "Application", std::move(arguments), name ? *name : "");
}

[[gnu::noinline]] MatlabForm compose_binary(const vek_matlab::Binary& binary, const MatlabForm& left,
                                            const MatlabForm& right) {
  // a:s:b is one range, of start, end and step. (a:s):b is a range that starts at a range.
  if (binary.operator_ == Token::Colon && left.is_call("Range", 2) &&
      std::holds_alternative<vek_matlab::Binary>(binary.lhs->form)) {
    // 1:2:9 arrives as Range(1, 2) and 9, and becomes Range(1, 9, 2).
    return call("Range", left.items()[0], right, left.items()[1]);
  }
  const auto* row = std::ranges::find(binary_heads, binary.operator_, &Operator::kind);
  assert(row != std::end(binary_heads));
  return call(row->head, left, right);
}

// A name is stored both mapped and as typed, and later lowering goes by the typed one. Any other
// target is kept as it is.
[[gnu::noinline]] MatlabForm compose_handle(const MatlabForm& target) {
  const std::string* name = target.symbol();
  return call("FunctionHandle", name ? MatlabForm::symbol(std::string(map_matlab_head(*name)), *name) : target);
}

// Whether more than blanks lie between a statement and the one before it.
bool follows_separator(std::string_view text, const Statement& statement) {
  // Needs text before the statement, as `back` is called on it. That holds for all statements but
  // the first, which isn't asked about. A block comment's end also counts as a separator.
  std::string_view before = text.substr(0, statement.span.start);
  before = before.substr(0, before.find_last_not_of(" \t") + 1);
  return std::string_view(";,\n\r").contains(before.back()) || before.ends_with("%}");
}

// From the typed syntax tree to forms. Each kind of node is a function of its own, so that deep text needs little of
// the stack.
class Lowering {
 public:
  explicit Lowering(std::string_view text) : text_(text) {}

  // Only noted during the walk and reported at the end, so a refused form takes precedence.
  bool found_juxtaposed = false;

  // No statement gives the empty form, and one statement stands for itself. Two or more are
  // wrapped in a CompoundExpression.
  Lowered compound_stmts(Statements statements) {
    if (statements.empty()) return MatlabForm::empty();
    if (statements.size() == 1) return lower(*statements[0]);
    for (const Statement* statement : statements.subspan(1)) found_juxtaposed |= !follows_separator(text_, *statement);
    // The wrapper adds a level that `lower` hasn't seen, so the depth is checked here as well.
    return checked(call_of("CompoundExpression", TRY(lower_all(statements))));
  }

  Lowered operator()(const vek_matlab::Symbol& name) {
    if (name.name == "true" || name.name == "false") return MatlabForm::boolean(name.name == "true");
    return symbol(name.name);
  }
  Lowered operator()(const vek_matlab::Literal& literal) { return lower_literal(literal.value); }
  Lowered operator()(const vek_matlab::Array& array) { return lower_array_rows(array.rows); }
  // The brackets inside keep their rows, so {1, 2} is a Cell around brackets with one list.
  Lowered operator()(const vek_matlab::CellArray& cell) { return call("Cell", TRY(lower_array_rows(cell.rows))); }
  Lowered operator()(const vek_matlab::Call& node) {
    const MatlabForm callee = TRY(lower(*node.head));
    return compose_call(callee, TRY(lower_all(node.arguments)));
  }
  Lowered operator()(const vek_matlab::Member& member) {
    const MatlabForm object = TRY(lower(*member.object));
    return call("Member", object, symbol(member.field));
  }
  Lowered operator()(const vek_matlab::Binary& binary) {
    const MatlabForm left = TRY(lower(*binary.lhs));
    return compose_binary(binary, left, TRY(lower(*binary.rhs)));
  }
  Lowered operator()(const vek_matlab::Prefix& prefix) {
    // A leading plus vanishes: +x is the form of x.
    if (prefix.operator_ == Token::Plus) return lower(*prefix.operand);
    return call(prefix.operator_ == Token::Minus ? "Minus" : "Not", TRY(lower(*prefix.operand)));
  }
  Lowered operator()(const vek_matlab::Postfix& postfix) {
    // The plain Transpose token is the one that conjugates.
    return call(postfix.operator_ == Token::Transpose ? "ConjugateTranspose" : "Transpose",
                TRY(lower(*postfix.operand)));
  }
  Lowered operator()(const vek_matlab::Grouped& group) { return lower(*group.expression); }
  Lowered operator()(const vek_matlab::AnonymousFunction& function) {
    Forms parts = TRY(lower_all(function.parameters));
    // The body goes last, behind the parameters, which is where later lowering looks for it.
    parts.push_back(TRY(lower(*function.body)));
    return call_of("Function", std::move(parts));
  }
  Lowered operator()(const vek_matlab::FunctionHandle& handle) { return compose_handle(TRY(lower(*handle.target))); }

  Lowered operator()(const Expression* expression) { return lower(*expression); }
  Lowered operator()(const vek_matlab::If& statement) {
    MatlabForm rest = TRY(compound_stmts(statement.else_body));
    // A single `if` without an else has two parts. All others have three, the last of which may be
    // empty.
    if (statement.clauses.size() == 1 && rest.is_empty()) return lower_clause("If", statement.clauses[0]);
    // Built from the last clause backwards, since each one holds the rest as its else part. `if a,
    // 1, elseif b, 2, else, 3, end` becomes If(a, 1, If(b, 2, 3)).
    for (const Clause& clause : statement.clauses | std::views::reverse) {
      const MatlabForm condition = TRY(lower(*clause.header));
      rest = call("If", condition, TRY(compound_stmts(clause.body)), rest);
    }
    return rest;
  }
  Lowered operator()(const vek_matlab::Switch& statement) {
    const MatlabForm value = TRY(lower(*statement.discriminant));
    MatlabForm rest = TRY(compound_stmts(statement.otherwise_body));
    // Goes backwards like the `if` above: the first case ends up outermost and is tested first.
    // With the value x, a case 1 becomes If(Equal(x, 1), body, rest), and `otherwise` is the
    // innermost rest.
    for (const Clause& clause : statement.cases | std::views::reverse) {
      const MatlabForm condition = call("Equal", value, TRY(lower(*clause.header)));
      rest = call("If", condition, TRY(compound_stmts(clause.body)), rest);
    }
    return rest;
  }
  Lowered operator()(const vek_matlab::While& loop) { return lower_clause("While", loop); }
  Lowered operator()(const vek_matlab::For& loop) { return lower_for("For", loop); }
  Lowered operator()(const vek_matlab::Parfor& loop) { return lower_for("Parfor", loop); }
  Lowered operator()(const vek_matlab::Function& function) { return lower_clause("FunctionDef", function); }
  Lowered operator()(const vek_matlab::Spmd& block) { return call("Spmd", TRY(compound_stmts(block.body))); }
  Lowered operator()(const vek_matlab::Try& block) {
    const MatlabForm body = TRY(compound_stmts(block.body));
    // There are two parts even without a catch body, which is then the empty form.
    return call("Try", body, TRY(compound_stmts(block.catch_body)));
  }
  Lowered operator()(const vek_matlab::Command& command) { return call_of("Command", TRY(lower_all(command.words))); }
  Lowered operator()(const vek_matlab::Global& global) { return call_of("Global", TRY(lower_all(global.names))); }
  Lowered operator()(const vek_matlab::Persistent& persistent) {
    return call_of("Persistent", TRY(lower_all(persistent.names)));
  }
  Lowered operator()(const vek_matlab::Return& statement) {
    if (!statement.value) return call("Return");
    return call("Return", TRY(lower(*statement.value)));
  }
  // A node the parser couldn't make sense of refuses the whole text.
  Lowered operator()(const vek_matlab::Error&) { return std::unexpected(Refused()); }

 private:
  static Lowered checked(MatlabForm form) {
    // Checked at each level on the way up, so a form that is too deep is stopped as soon as it
    // passes the limit.
    if (form.levels() > max_form_levels) return std::unexpected(Refused());
    return form;
  }

  // An expression or a statement.
  template <class Node>
  Lowered lower(const Node& node) {
    // Low stack is an ordinary refusal here, not an exception.
    if (StackGuard::low()) return std::unexpected(Refused());
    // The visitor is passed as an lvalue, so what it notes in found_juxtaposed isn't lost in a
    // copy.
    return checked(TRY(std::visit(*this, node.form)));
  }
  template <class Node>
  std::expected<Forms, Refused> lower_all(std::span<const Node* const> nodes) {
    Forms forms;
    forms.reserve(nodes.size());
    // The first refused node ends the loop, and the forms made so far are dropped.
    for (const Node* node : nodes) forms.push_back(TRY(lower(*node)));
    return forms;
  }

  Lowered lower_array_rows(vek_matlab::Rows rows) {
    Forms lists;
    lists.reserve(rows.size());
    // A single row gets its list too: [1 2] is brackets around one list of two items.
    for (const Expressions row : rows) lists.push_back(MatlabForm::list(TRY(lower_all(row))));
    return MatlabForm::brackets(std::move(lists));
  }
  Lowered lower_clause(std::string_view head, const Clause& clause) {
    const MatlabForm header = TRY(lower(*clause.header));
    return call(head, header, TRY(compound_stmts(clause.body)));
  }
  Lowered lower_for(std::string_view head, const Clause& loop) {
    const MatlabForm header = TRY(lower(*loop.header));
    const MatlabForm body = TRY(compound_stmts(loop.body));
    // `for i = 1:3` has an assignment as header, which is split into For(i, Range(1, 3), body). A
    // header without one gets `_` as its variable.
    if (header.is_call("Set", 2)) return call(head, header.items()[0], header.items()[1], body);
    return call(head, symbol("_"), header, body);
  }

  // The spans of the statements count from the start of this text, so it has to be the same
  // trimmed text that was parsed, and has to outlive the walk.
  std::string_view text_;
};

}  // namespace

std::expected<MatlabForm, zun_types::ZunError> parse_matlab_form(std::string_view text) {
  const auto refuse = [](std::string_view reason) {
    return std::unexpected(zun_types::ZunError{.message = std::string("matlab").append(reason), .code = {}});
  };
  constexpr std::string_view error_node = "(vek): error node";

  if (text.size() > UINT32_MAX) throw std::bad_alloc();  // lengths in the trees have 32 bits
  // Trimmed before the source is made, so the spans fit the text that is given to Lowering later.
  text = trim(text);
  if (text.empty()) return refuse(": empty input");
  const vek_core::SourceText source{.text = text, .source_id = {}};
  const vek_matlab::Tokens tokens = vek_matlab::lex(source);
  vek_core::ParseSession<vek_matlab::MatlabLanguage> session(source, tokens);
  const auto* root = vek_matlab::MatlabParser::parse_root(session.state);
  // A parser that gave up leaves a tree that isn't worth building, so this is asked before the
  // builder runs.
  if (session.state.gave_up()) return refuse(error_node);
  const auto statements = vek_matlab::MatlabBuilder(session.arena, source).build_root(*root);
  if (!statements) return refuse("(vek): " + statements.error().to_string());
  if (statements->empty()) return refuse("(vek): empty root");

  Lowering lowering(text);
  Lowered form = lowering.compound_stmts(*statements);
  // A switch repeats its value in every case, which alone can make a form far larger than its text.
  if (!form || form->parts() > std::max<size_t>(zun_types::max_form_parts, 2 * text.size())) return refuse(error_node);
  if (lowering.found_juxtaposed) return refuse(": unsupported juxtaposed statements (no separator)");
  return *std::move(form);
}

}  // namespace zun_dialect_matlab
