/*
 * Turns the lossless tree into typed expressions, children before parents. Finished children wait
 * on the stack `built_`: `build_expr` notes its height, pushes what the children give, and
 * `compose` cuts it back to that height when it makes the parent. Tree nodes know their length but
 * not their place, so the start is handed down and moved on by each child's length. A failure is
 * kept in `error_`, and null or false carries it up to `build_root`.
 */
#include "vek-wolfram/src/ast/builder.hpp"

#include <string>

#include "base/src/stack_guard.hpp"

namespace vek_wolfram {

using Element = WolframElementType;
using vek_core::VekError;
using vek_core::VekErrorKind;

// The copy has to come before the cut: a span into the vector itself would be overwritten or left
// dangling by later pushes.
Expressions WolframBuilder::take_built(size_t from) {
  const Expressions taken = arena_.copy(Expressions(built_).subspan(from));
  built_.resize(from);
  return taken;
}

std::expected<Expressions, vek_core::VekError> WolframBuilder::build_root(const Node& root) {
  // Each null and false goes back to `missing`, which fills `error_` first, so it can be read
  // here.
  if (!build_arguments(root, 0)) return std::unexpected(*error_);
  return take_built(0);
}

// Tokens that fit nowhere are passed over here, such as a bracket too many. A character without a meaning isn't: an
// answer to the rest of the text would be one to another question.
bool WolframBuilder::build_arguments(const Node& node, uint64_t start) {
  // An `Error` node is passed over when it is empty or when its first token has a kind of its own,
  // such as `Comma`.
  const auto is_ignored = [](const Node& child) {
    return child.kind == Element::Error &&
           (child.children.empty() || child.children[0].token != WolframTokenType::Error);
  };
  for (const auto& child : node.children) {
    if (child.node && !is_ignored(*child.node)) {
      const Expression* expression = build_expr(*child.node, start);
      if (!expression) return false;
      built_.push_back(expression);
    }
    // Children passed over count as well, or the texts of all later ones would be shifted.
    start += child.text_length;
  }
  return true;
}

const Expression* WolframBuilder::build_expr(const Node& node, uint64_t start) {
  // Refused like such a character when the tree is too deep for the stack.
  if (StackGuard::low()) return arena_.make(Expression{.text = {}, .form = Error{WolframTokenType::Error}});
  // What lies on the stack from here on belongs to this node.
  Contents contents{.first = built_.size()};
  uint64_t offset = start;
  for (const auto& child : node.children) {
    if (!child.node) {
      // Two are enough because the longest need is that of a blank: `_` and the name behind it.
      if (contents.token_count < 2 && !WolframLanguage::is_trivia(child.token)) {
        contents.tokens[contents.token_count++] = {child.token, source_.text.substr(offset, child.text_length)};
      }
    } else if (child.node->kind == Element::Arguments) {
      // Arguments go on the stack without being counted as operands. For `f[x, y]` there is one
      // operand, and the arguments begin at `first + 1`.
      if (!build_arguments(*child.node, offset)) return nullptr;
    } else if (child.node->kind != Element::Error || !child.node->children.empty()) {
      // An empty `Error` node doesn't get here, so a missing operand shows in `compose` as a
      // smaller count.
      const Expression* operand = build_expr(*child.node, offset);
      if (!operand) return nullptr;
      built_.push_back(operand);
      ++contents.operands;
    }
    offset += child.text_length;
  }
  return compose(node, start, contents);
}

const Expression* WolframBuilder::missing(std::string message, uint64_t start) {
  error_.emplace(VekErrorKind::SyntaxError,
                 std::initializer_list<VekError::Field>{std::move(message), start, source_.source_id});
  return nullptr;
}

const Expression* WolframBuilder::compose(const Node& node, uint64_t start, const Contents& contents) {
  const auto& [tokens, token_count, first, operands] = contents;
  const std::string_view text = source_.text.substr(start, node.text_length);
  const Expression* operand = operands > 0 ? built_[first] : nullptr;
  // The form is an argument and so complete before the stack is cut: `take_built` and
  // `built_.back()` in the calls below still find the children.
  const auto made = [&](auto form) {
    built_.resize(first);
    return arena_.make(Expression{.text = text, .form = form});
  };
  const auto missing = [&](std::string message) { return this->missing(std::move(message), start); };

  switch (node.kind) {
    case Element::Symbol:
      return made(Symbol{tokens[0].text});
    case Element::Literal:
      return made(Literal{tokens[0].kind, tokens[0].text});
    case Element::Expression:
      if (!operand) return missing("Empty grouped expression");
      return made(Grouped{operand});
    case Element::List:
      return made(List{take_built(first)});
    case Element::Call:
      if (!operand) return missing("Call missing head");
      return made(Call{operand, take_built(first + 1)});
    case Element::Part:
      if (!operand) return missing("Part missing expression");
      return made(Part{operand, take_built(first + 1)});
    case Element::BinaryExpr: {
      // `2 x` has no operator token, and gets `Times` with an empty text.
      const OperatorToken symbol = token_count > 0 ? tokens[0] : OperatorToken{WolframTokenType::Times, {}};
      if (!operand) return missing("Binary missing lhs");
      // Asked by text, since `===` shares its kind with `==`: `a ===` may end here, `a ==` is an
      // error.
      const bool may_end = symbol.text == "===" || symbol.text == "=!=" || symbol.text == ";";
      if (operands == 1 && !may_end) return missing("Binary missing rhs");
      return made(Binary{operand, operands > 1 ? built_.back() : nullptr, symbol});
    }
    case Element::PrefixExpr:
      if (token_count == 0) return missing("Prefix missing operator");
      if (!operand) return missing("Prefix missing operand");
      return made(Prefix{tokens[0], operand});
    case Element::PostfixExpr:
      if (token_count == 0) return missing("Postfix missing operator");
      if (!operand) return missing("Postfix missing operand");
      return made(Postfix{operand, tokens[0]});
    case Element::Blank:
      // For a bare `_` the second token was never filled, which leaves the head empty.
      return made(Blank{tokens[0].kind, tokens[1].text});
    case Element::Pattern:
      if (!operand) return missing("Pattern missing name");
      return made(Pattern{operand, {tokens[0].kind, tokens[1].text}});
    case Element::Error:
      return made(Error{tokens[0].kind});
    case Element::Root:
    case Element::Arguments:
      break;
  }
  // `build_root` and `build_expr` unwrap these two kinds themselves, so neither is expected here.
  return missing("Unexpected Wolfram expression kind: " + std::string(WolframLanguage::name(node.kind)));
}

}  // namespace vek_wolfram
