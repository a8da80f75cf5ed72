// The lossless syntax tree: every token of the text is a leaf, white space and comments included. Nodes know their
// length and not their place, so whoever walks the tree carries the offset down. It lies in a SyntaxArena.
#pragma once

#include <cstdint>
#include <span>

namespace vek_core {

template <class Language>
struct GreenNode;

// A child: a node, or a token where `node` is null.
template <class Language>
struct GreenTree {
  const GreenNode<Language>* node = nullptr;
  uint32_t text_length = 0;
  typename Language::TokenKind token{};
};

template <class Language>
struct GreenNode {
  std::span<const GreenTree<Language>> children;
  uint32_t text_length = 0;
  typename Language::ElementKind kind{};
};

}  // namespace vek_core
