// WolframForm: typed Wolfram-language text as a tree, before anything is evaluated, and a result on its way back.
//
// A form is one pointer to an immutable node, so a copy costs a count, whatever its size, and parts may be shared.
// It belongs to the thread that made it. Levels and parts are counted as forms are built. What comes from the parser
// or from a result has at most max_form_levels levels; copies, comparisons, lowering and printing recurse on that.
#pragma once

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "morvex-numeric/src/value/number.hpp"
#include "zun-types/src/form_limits.hpp"

namespace zun_dialect_mathematica {

using zun_types::max_form_parts;

class WolframForm {
 public:
  enum class Kind : uint8_t { Number, String, Symbol, List, Call };

  static WolframForm number(morvex_numeric::NumericValue value);
  static WolframForm string(std::string text);  // without quotes
  static WolframForm symbol(std::string name);
  static WolframForm list(std::vector<WolframForm> items);
  static WolframForm call(WolframForm head, std::vector<WolframForm> arguments);
  static WolframForm call(std::string_view name, std::vector<WolframForm> arguments) {
    return call(symbol(std::string(name)), std::move(arguments));
  }

  WolframForm(const WolframForm& other) noexcept : node_(other.node_) { own(); }
  WolframForm(WolframForm&& other) noexcept : node_(std::exchange(other.node_, nullptr)) {}
  WolframForm& operator=(WolframForm other) noexcept { return std::swap(node_, other.node_), *this; }
  ~WolframForm() {
    if (node_) drop();
  }
  WolframForm clone() const { return *this; }

  Kind kind() const;
  // Each gives nothing for a form of another kind.
  const morvex_numeric::NumericValue* number() const;
  const std::string* text() const;             // of a string
  const std::string* symbol() const;           // the name
  const WolframForm* head() const;             // of a call
  std::span<const WolframForm> items() const;  // of a list, or the arguments of a call

  bool is_symbol(std::string_view name) const { return symbol() && *symbol() == name; }
  bool is_list() const { return kind() == Kind::List; }
  // Whether the form is a call of this symbol, with this many arguments.
  bool is_call(std::string_view name) const { return head() && head()->is_symbol(name); }
  bool is_call(std::string_view name, size_t arguments) const { return is_call(name) && items().size() == arguments; }
  // A symbol's name, the name of a call's head, "List" for a list.
  std::optional<std::string_view> head_name() const;

  uint32_t levels() const;  // an atom has one
  uint32_t parts() const;   // atoms, lists and calls in it; stops at the largest number
  uint32_t digits() const;  // of its exact numbers, counted in the same way
  bool same_node(const WolframForm& other) const { return node_ == other.node_; }
  const void* node() const { return node_; }  // no other form's, as long as this one lives

  // The form with each direct part, a call's head first, replaced by what `change` makes of it: the same node when
  // nothing changed.
  template <class Change>
  WolframForm map(Change&& change) const;

  // The same kinds, texts and numbers at the same places; a string differs from a symbol, 2 from 2.0. Throws
  // std::bad_alloc for more than max_form_parts.
  friend bool operator==(const WolframForm& left, const WolframForm& right);

 private:
  struct Node;

  explicit WolframForm(Node* node) : node_(node) {}
  void own() const noexcept;
  void drop() noexcept;
  static bool same(const Node& left, const Node& right);

  Node* node_;  // null only after a move
};

template <class Change>
WolframForm WolframForm::map(Change&& change) const {
  std::optional<WolframForm> new_head;
  if (head()) new_head = change(*head());
  bool changed = new_head && !new_head->same_node(*head());
  std::vector<WolframForm> made;
  made.reserve(items().size());
  for (const WolframForm& item : items()) {
    made.push_back(change(item));
    changed |= !made.back().same_node(item);
  }
  if (!changed) return *this;
  return new_head ? call(*std::move(new_head), std::move(made)) : list(std::move(made));
}

}  // namespace zun_dialect_mathematica
