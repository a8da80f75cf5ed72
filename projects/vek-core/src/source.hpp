// The text of one parse, and the cursor that lexers read it with. Both are views: the caller keeps the text.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <optional>
#include <string_view>

namespace vek_core {

struct SourceText {
  std::string_view text;
  std::optional<uint32_t> source_id;

  // Empty for bounds that aren't in order, past the end or inside a character.
  std::string_view get_text_in(uint64_t start, uint64_t end) const;
};

class SourceCursor {
 public:
  static constexpr char32_t end_of_text = 0xffffffff;

  explicit SourceCursor(const SourceText& source) : text_(source.text) {}

  size_t position() const { return position_; }
  bool at_end() const { return position_ == text_.size(); }
  void advance(size_t bytes) { position_ += std::min(bytes, text_.size() - position_); }

  // The byte this far ahead; 0 past the end.
  char peek(size_t ahead = 0) const { return ahead < text_.size() - position_ ? text_[position_ + ahead] : '\0'; }
  bool starts_with(std::string_view wanted) const { return text_.substr(position_).starts_with(wanted); }

  // The Unicode character here. What isn't UTF-8 counts as one character for each byte.
  char32_t peek_char() const {
    const char first = peek();
    return first > 0 ? static_cast<char32_t>(first) : decode().value;
  }
  void advance_char() { advance(decode().length); }

  // While the test holds for the byte.
  template <class Test>
  void skip_while(Test test) {
    while (!at_end() && test(text_[position_])) ++position_;
  }

 private:
  struct Character {
    char32_t value;
    size_t length;
  };
  Character decode() const;

  std::string_view text_;
  size_t position_ = 0;
};

}  // namespace vek_core
