// From the lossless tree to typed expressions.
#pragma once

#include <array>
#include <expected>
#include <optional>
#include <string>
#include <vector>

#include "vek-core/src/arena.hpp"
#include "vek-core/src/error.hpp"
#include "vek-core/src/green_tree.hpp"
#include "vek-core/src/source.hpp"
#include "vek-wolfram/src/ast/expression_nodes.hpp"

namespace vek_wolfram {

class WolframBuilder {
 public:
  using Node = vek_core::GreenNode<WolframLanguage>;

  WolframBuilder(vek_core::SyntaxArena& arena, const vek_core::SourceText& source) : arena_(arena), source_(source) {}

  // The expressions of a `Root` node, in the arena.
  std::expected<Expressions, vek_core::VekError> build_root(const Node& root);

 private:
  // The children of a node without trivia: its tokens, of which two are enough, and what was built of its nodes.
  struct Contents {
    std::array<OperatorToken, 2> tokens{};
    size_t token_count = 0;
    size_t first = 0;     // index in `built_`
    size_t operands = 0;  // how many are no arguments; those come first
  };

  // These recurse as deep as the text is nested. After a failure, which stands in `error_`, they give null and false.
  const Expression* build_expr(const Node& node, uint64_t start);
  bool build_arguments(const Node& node, uint64_t start);

  const Expression* compose(const Node& node, uint64_t start, const Contents& contents);
  const Expression* missing(std::string message, uint64_t start);
  Expressions take_built(size_t from);

  vek_core::SyntaxArena& arena_;
  const vek_core::SourceText& source_;
  std::vector<const Expression*> built_;  // children that wait for their parent
  std::optional<vek_core::VekError> error_;
};

}  // namespace vek_wolfram
