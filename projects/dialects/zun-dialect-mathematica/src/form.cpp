/*
 * Makes, compares and frees the nodes behind forms. Lists and calls add up the counts of their
 * direct parts while they are built, so levels, parts and digits are read later without a walk
 * through the tree. Copies share a node through its owner count, and the last owner to go frees
 * it. Comparison uses the stored counts to tell different forms apart early and to refuse work
 * that is too large.
 */
#include "dialects/zun-dialect-mathematica/src/form.hpp"

#include <algorithm>
#include <limits>
#include <new>
#include <variant>

#include "base/src/shared_nodes.hpp"
#include "base/src/stack_guard.hpp"
#include "morvex-numeric/src/format/long_texts.hpp"

namespace zun_dialect_mathematica {

using morvex_numeric::NumericValue;

// The defaults describe an atom. Strings and symbols both keep a std::string, and lists and calls
// both keep a vector, so the content alone doesn't tell the kind.
struct WolframForm::Node {
  Kind kind;
  bool equals_itself = true;  // no NaN in it
  uint16_t levels = 1;
  uint32_t parts = 1;
  uint32_t digits = 0;
  // Starts at one for the form that wraps the new node, which therefore doesn't call own().
  uint32_t owners = 1;
  WolframForm head{nullptr};  // of a call
  std::variant<NumericValue, std::string, std::vector<WolframForm>> content;
  Node* next = nullptr;  // while nodes are dropped

  // Takes in one direct part, whose own counts must be complete. For f[x, {1}] the list has 2
  // levels and 2 parts, so the call ends with 3 levels and 5 parts: itself, f, x and the two of
  // the list.
  void count(const WolframForm& part) {
    const Node& node = *part.node_;
    equals_itself &= node.equals_itself;
    levels = std::max(levels, static_cast<uint16_t>(node.levels + (node.levels < UINT16_MAX)));
    // A shared part counts at each place where it stands, so a small graph can pass the range. The
    // sum then stays at the largest number instead of wrapping round to a small one.
    if (__builtin_add_overflow(parts, node.parts, &parts)) parts = UINT32_MAX;
    if (__builtin_add_overflow(digits, node.digits, &digits)) digits = UINT32_MAX;
  }
};

WolframForm WolframForm::number(NumericValue value) {
  // Only a NaN differs from itself. This and the digits are taken before the value is moved into
  // the node.
  const bool equals_itself = value == value;
  const auto digits = static_cast<uint32_t>(std::min<uint64_t>(count_digits(value), UINT32_MAX));
  return WolframForm(
      new Node{.kind = Kind::Number, .equals_itself = equals_itself, .digits = digits, .content = std::move(value)});
}

WolframForm WolframForm::string(std::string text) {
  return WolframForm(new Node{.kind = Kind::String, .content = std::move(text)});
}

WolframForm WolframForm::symbol(std::string name) {
  return WolframForm(new Node{.kind = Kind::Symbol, .content = std::move(name)});
}

WolframForm WolframForm::list(std::vector<WolframForm> items) {
  WolframForm form(new Node{.kind = Kind::List, .content = std::move(items)});
  // The items have moved into the node, so they are counted from there; the parameter no longer
  // holds them.
  for (const WolframForm& item : form.items()) form.node_->count(item);
  return form;
}

WolframForm WolframForm::call(WolframForm head, std::vector<WolframForm> arguments) {
  WolframForm form(new Node{.kind = Kind::Call, .head = std::move(head), .content = std::move(arguments)});
  form.node_->count(form.node_->head);
  for (const WolframForm& argument : form.items()) form.node_->count(argument);
  return form;
}

void WolframForm::own() const noexcept { ++node_->owners; }

void WolframForm::drop() noexcept {
  drop_shared_node(std::exchange(node_, nullptr), [](Node& node, const auto& release) {
    // Parts are handed to `release` and their pointers emptied, so the destructors of the members
    // find nothing to drop. Otherwise a deep form would be freed by one nested call per level.
    release(std::exchange(node.head.node_, nullptr));
    auto* items = std::get_if<std::vector<WolframForm>>(&node.content);
    if (!items) return;
    for (WolframForm& item : *items) release(std::exchange(item.node_, nullptr));
  });
}

WolframForm::Kind WolframForm::kind() const { return node_->kind; }
uint32_t WolframForm::levels() const { return node_->levels; }
uint32_t WolframForm::parts() const { return node_->parts; }
uint32_t WolframForm::digits() const { return node_->digits; }

const NumericValue* WolframForm::number() const { return std::get_if<NumericValue>(&node_->content); }

const std::string* WolframForm::text() const {
  return kind() == Kind::String ? &std::get<std::string>(node_->content) : nullptr;
}

const std::string* WolframForm::symbol() const {
  return kind() == Kind::Symbol ? &std::get<std::string>(node_->content) : nullptr;
}

const WolframForm* WolframForm::head() const { return kind() == Kind::Call ? &node_->head : nullptr; }

std::span<const WolframForm> WolframForm::items() const {
  const auto* items = std::get_if<std::vector<WolframForm>>(&node_->content);
  return items ? std::span<const WolframForm>(*items) : std::span<const WolframForm>();
}

std::optional<std::string_view> WolframForm::head_name() const {
  if (is_list()) return "List";
  // A call whose head is itself a call, such as f[1][x], has no name, and neither has a number or
  // a string.
  const std::string* name = head() ? head()->symbol() : symbol();
  return name ? std::optional<std::string_view>(*name) : std::nullopt;
}

bool WolframForm::same(const Node& left, const Node& right) {
  // One node needs no walk, but a NaN anywhere in it still makes the form unequal to itself.
  if (&left == &right) return left.equals_itself;
  if (StackGuard::low()) throw std::bad_alloc();
  // Differing counts settle the answer without looking at the parts. The kind has to be compared
  // as well, since "x" and x hold the same text.
  if (left.kind != right.kind || left.parts != right.parts || left.levels != right.levels) return false;
  if (left.kind == Kind::Call && !same(*left.head.node_, *right.head.node_)) return false;
  const auto* items = std::get_if<std::vector<WolframForm>>(&left.content);
  if (!items) return left.content == right.content;
  return std::ranges::equal(*items, std::get<std::vector<WolframForm>>(right.content),
                            [](const WolframForm& a, const WolframForm& b) { return same(*a.node_, *b.node_); });
}

bool operator==(const WolframForm& left, const WolframForm& right) {
  // Shared parts are visited at each place, so the work follows the number of parts, not the
  // memory. The smaller count decides, because a small form and a huge one differ in their counts
  // and are told apart at once.
  if (!left.same_node(right) && std::min(left.parts(), right.parts()) > max_form_parts) throw std::bad_alloc();
  return WolframForm::same(*left.node_, *right.node_);
}

}  // namespace zun_dialect_mathematica
