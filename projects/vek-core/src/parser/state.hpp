// What a parse works on: the tokens and a position among them, and the trees built so far.
//
// A grammar bumps tokens, which makes them pending children, and closes nodes over them:
//
//   const size_t start = state.checkpoint();
//   state.bump();
//   state.finish_node(start, ElementKind::Literal);
#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

#include "vek-core/src/arena.hpp"
#include "vek-core/src/error.hpp"
#include "vek-core/src/green_tree.hpp"
#include "vek-core/src/source.hpp"
#include "vek-core/src/token.hpp"

namespace vek_core {

// The children that wait for their node.
template <class Language>
class TreeSink {
 public:
  explicit TreeSink(SyntaxArena& arena) : arena_(arena) { pending_.reserve(1024); }

  size_t checkpoint() const { return pending_.size(); }
  void push(GreenTree<Language> child) { pending_.push_back(child); }

  // Closes a node over everything that came since the checkpoint. It stands at the checkpoint then, so the same
  // checkpoint serves to wrap it in another node.
  const GreenNode<Language>* finish_node(size_t checkpoint, typename Language::ElementKind kind) {
    const auto children = arena_.copy(std::span<const GreenTree<Language>>(pending_).subspan(checkpoint));
    uint32_t length = 0;
    for (const auto& child : children) length += child.text_length;
    const GreenNode<Language>* node = arena_.make(GreenNode<Language>{children, length, kind});
    pending_.resize(checkpoint);
    pending_.push_back({node, length, {}});
    return node;
  }

 private:
  SyntaxArena& arena_;
  std::vector<GreenTree<Language>> pending_;
};

// Between two tokens. Comments count as blanks.
enum class Gap : uint8_t { Nothing, Blanks, LineBreak };

template <class Language>
class ParserState : public TreeSink<Language> {
 public:
  using TokenKind = typename Language::TokenKind;

  ParserState(SyntaxArena& arena, const SourceText& source, const Tokens<Language>& tokens)
      : TreeSink<Language>(arena), source_(source), tokens_(tokens) {}

  // Past the last token, which marks the end of the text and can itself be bumped.
  bool at_end() const { return position_ == tokens_.size(); }
  const Token<Language>& current() const { return at_end() ? tokens_.back() : tokens_[position_]; }
  bool at(TokenKind kind) const { return !at_end() && current().kind == kind; }
  // The first token after the current one that isn't trivia, or the second, and so on.
  const Token<Language>& next(size_t count = 1) const {
    for (size_t next = position_ + 1; next < tokens_.size(); ++next)
      if (!Language::is_trivia(tokens_[next].kind) && --count == 0) return tokens_[next];
    return tokens_.back();
  }
  // What lies before the current token. For languages that have a token `Newline`.
  Gap gap() const {
    size_t first = position_;
    for (; first > 0 && Language::is_trivia(tokens_[first - 1].kind); --first)
      if (tokens_[first - 1].kind == TokenKind::Newline) return Gap::LineBreak;
    return first == position_ ? Gap::Nothing : Gap::Blanks;
  }

  // Takes the current token, and the trivia behind it. Nothing happens past the end.
  void bump() {
    if (at_end()) return;
    take();
    while (!at_end() && Language::is_trivia(current().kind)) take();
  }
  // Takes the token if it is the one wanted. If not, that is noted and parsing goes on as if it had been there.
  bool expect(TokenKind kind) {
    if (at(kind)) return bump(), true;
    const uint64_t offset = at_end() ? source_.text.size() : current().start;
    diagnostics_.push_back(
        VekError(VekErrorKind::ExpectedToken, {std::string(Language::name(kind)), offset, source_.source_id}));
    return false;
  }

  // Ends the parse where it is, since the native stack runs out: no token is left for any loop of the grammar.
  void give_up() {
    position_ = tokens_.size();
    gave_up_ = true;
  }
  bool gave_up() const { return gave_up_; }

  std::span<const VekError> diagnostics() const { return diagnostics_; }

 private:
  void take() {
    const Token<Language>& token = tokens_[position_++];
    this->push({nullptr, static_cast<uint32_t>(token.length()), token.kind});
  }

  const SourceText& source_;
  const Tokens<Language>& tokens_;
  size_t position_ = 0;
  bool gave_up_ = false;
  std::vector<VekError> diagnostics_;
};

// Owns the trees of one parse. They end with it.
template <class Language>
struct ParseSession {
  SyntaxArena arena{16};
  ParserState<Language> state;

  ParseSession(const SourceText& source, const Tokens<Language>& tokens) : state(arena, source, tokens) {}
};

}  // namespace vek_core
