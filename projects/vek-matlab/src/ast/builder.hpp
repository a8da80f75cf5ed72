// From the lossless tree to typed statements. This is where a malformed expression is refused; a malformed statement
// becomes an `Error` statement.
#pragma once

#include <expected>
#include <optional>
#include <vector>

#include "vek-core/src/arena.hpp"
#include "vek-core/src/error.hpp"
#include "vek-core/src/green_tree.hpp"
#include "vek-core/src/source.hpp"
#include "vek-matlab/src/ast/statement_nodes.hpp"

namespace vek_matlab {

// For one tree, as MatlabParser makes them.
class MatlabBuilder {
 public:
  using Node = vek_core::GreenNode<MatlabLanguage>;

  MatlabBuilder(vek_core::SyntaxArena& arena, const vek_core::SourceText& source) : arena_(arena), source_(source) {}

  // The statements of a `Root` node, in the arena. A tree that is too deep gives one `Error` statement.
  std::expected<Statements, vek_core::VekError> build_root(const Node& root);

 private:
  // Says why in `error_`, unless it is the depth. Results of a recursion are best small.
  struct Refused {};
  template <class T>
  using Built = std::expected<T, Refused>;
  // The children of a node that are still to be read. All of the tree is read in the order of the text.
  using Children = std::span<const vek_core::GreenTree<MatlabLanguage>>;

  void pass_token(Children& children);
  bool pass_while(Children& children, bool (*passes)(MatlabTokenType));
  const Node* next_node(Children& children);
  bool take_keyword(Children& children, MatlabTokenType keyword);

  Built<const Expression*> build_expr(const Node& node);
  Built<void> build_operands(const Node& node);
  Built<void> build_rows(const Node& node);
  const Expression* compose(const Node& node, uint32_t start, size_t first);

  Built<const Expression*> build_next(Children& children);
  Built<const Expression*> build_value(Children& children);
  Built<Expressions> build_words(Children& children);

  Built<const Statement*> build_stmt(const Node& node);
  Built<const Statement*> build_plain_stmt(const Node& node);
  template <class Form, auto build>
  Built<const Statement*> build_as(const Node& node);
  Built<Statements> build_body(Children& children);
  Built<Statements> build_block(Children& children);
  Built<Clause> build_clause(Children& children);
  Built<Clauses> build_clauses(Children& children, MatlabTokenType keyword);
  Built<If> build_if(Children& children);
  Built<Switch> build_switch(Children& children);
  Built<Try> build_try(Children& children);

  std::unexpected<Refused> refuse(const char* message, uint32_t offset);
  bool too_deep() const;
  template <class T>
  std::span<const T> take_from(std::vector<T>& waiting, size_t first);

  vek_core::SyntaxArena& arena_;
  const vek_core::SourceText& source_;
  uint32_t offset_ = 0;            // of the next child
  bool after_line_break_ = false;  // since the last token that isn't trivia
  uint32_t depth_ = 0;
  std::optional<vek_core::VekError> error_;

  // What waits for its parent.
  std::vector<const Expression*> expressions_;
  std::vector<Expressions> rows_;
  std::vector<const Statement*> statements_;
  std::vector<Clause> clauses_;
};

}  // namespace vek_matlab
