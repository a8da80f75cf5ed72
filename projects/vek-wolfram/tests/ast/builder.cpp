/*
 * Checks the error that `WolframBuilder` returns for each kind of node that lacks its parts. Each
 * row wraps one childless node in a root, builds it and compares the whole error text, so message,
 * offset and source are all checked.
 */
#include "vek-wolfram/src/ast/builder.hpp"

#include <gtest/gtest.h>

#include "vek-wolfram/src/parser.hpp"

namespace vek_wolfram {
namespace {

// The parser closes no such nodes; they are refused with what they lack.
TEST(WolframBuilder, IncompleteNodes) {
  using enum WolframElementType;
  // `Arguments` is refused for its kind, not for a missing part: it is no expression by itself.
  constexpr std::pair<WolframElementType, std::string_view> rows[] = {
      {Expression, "Empty grouped expression"},  {Call, "Call missing head"},
      {BinaryExpr, "Binary missing lhs"},        {PrefixExpr, "Prefix missing operator"},
      {PostfixExpr, "Postfix missing operator"}, {Part, "Part missing expression"},
      {Pattern, "Pattern missing name"},         {Arguments, "Unexpected Wolfram expression kind: Arguments"},
  };
  const vek_core::SourceText source{.text = "abc", .source_id = 1};
  for (const auto& [kind, message] : rows) {
    vek_core::SyntaxArena arena(1);
    using Child = vek_core::GreenTree<WolframLanguage>;
    const WolframBuilder::Node node{.children = {}, .text_length = 0, .kind = kind};
    // The first child is a token of two bytes, without a node. It moves the empty node to offset
    // 2, so an error that ignored the preceding text would report 0 and fail.
    const Child children[] = {{.node = nullptr, .text_length = 2}, {.node = &node}};
    const auto built = WolframBuilder(arena, source).build_root({.children = children, .text_length = 2});
    ASSERT_FALSE(built);
    EXPECT_EQ(built.error().to_string(),
              "SyntaxError { message: \"" + std::string(message) + "\", offset: 2, source_id: Some(1) }");
  }
}

}  // namespace
}  // namespace vek_wolfram
