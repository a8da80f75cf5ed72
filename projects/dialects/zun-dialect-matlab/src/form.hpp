// MatlabForm: typed MATLAB text as a tree, before anything is evaluated.
//
// A form is one pointer to an immutable node, so a copy costs a count, whatever its size, and parts may be shared.
// It belongs to the thread that made it and to no session. What comes from the parser has at most max_form_levels
// levels; comparisons, lowering and printing recurse on that.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "morvex-numeric/src/value/number.hpp"

namespace zun_dialect_matlab {

class MatlabForm {
 public:
  // Empty is an empty block. A list is what stands in brackets: the rows, each a list, or the elements of an only row.
  // An only row that begins with a list keeps its own list, so a list holds rows exactly when it begins with one:
  // [[1 2], [3 4]] is one row of two lists, and [] is the list without items.
  enum class Kind : uint8_t { Number, String, Symbol, Bool, Empty, List, Call };

  static MatlabForm number(morvex_numeric::NumericValue value);
  static MatlabForm string(std::string text);  // without quotes
  static MatlabForm symbol(std::string name, std::string typed = {});
  static MatlabForm boolean(bool value);
  static MatlabForm empty();
  static MatlabForm list(std::vector<MatlabForm> items);
  static MatlabForm brackets(std::vector<MatlabForm> rows);  // each row is a list
  static MatlabForm call(std::string head, std::vector<MatlabForm> arguments, std::string typed = {});

  MatlabForm(const MatlabForm& other) noexcept : node_(other.node_) { own(); }
  MatlabForm(MatlabForm&& other) noexcept : node_(std::exchange(other.node_, nullptr)) {}
  MatlabForm& operator=(MatlabForm other) noexcept { return std::swap(node_, other.node_), *this; }
  ~MatlabForm() {
    if (node_) drop();
  }
  MatlabForm clone() const { return *this; }

  Kind kind() const;
  // Each gives nothing for a form of another kind.
  const morvex_numeric::NumericValue* number() const;
  const std::string* text() const;  // of a string
  const std::string* symbol() const;
  const std::string* head() const;  // of a call
  // The name of a call that was typed as name(...): "diff" for diff(f, x), whose head is "D", and "x" for x(2), which
  // is "Part" of x and 2. Operators and statements have none. Of the symbols only the target of @name has one.
  const std::string* typed() const;
  std::optional<bool> boolean() const;
  std::span<const MatlabForm> items() const;  // of a list, or the arguments of a call

  bool is_empty() const { return kind() == Kind::Empty; }
  bool is_list() const { return kind() == Kind::List; }
  bool is_symbol(std::string_view name) const { return symbol() && *symbol() == name; }
  bool is_call(std::string_view name) const { return head() && *head() == name; }
  bool is_call(std::string_view name, size_t arguments) const { return is_call(name) && items().size() == arguments; }

  uint32_t levels() const;  // an atom has one
  uint32_t parts() const;   // atoms, lists and calls in it; stops at the largest number
  uint32_t digits() const;  // of its exact numbers, counted in the same way

  // The same kinds, texts and numbers at the same places; a string differs from a symbol, 2 from 2.0, NaN from itself.
  // Typed names don't count. Throws std::bad_alloc for more than max_form_parts.
  friend bool operator==(const MatlabForm& left, const MatlabForm& right);

 private:
  struct Node;

  explicit MatlabForm(Node* node) : node_(node) {}
  void own() const noexcept;
  void drop() noexcept;
  const std::string* text_of(Kind kind) const;
  static bool same(const Node& left, const Node& right);

  Node* node_;  // null only after a move
};

}  // namespace zun_dialect_matlab
