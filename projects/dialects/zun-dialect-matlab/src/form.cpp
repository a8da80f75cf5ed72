/*
 * Implements MATLAB forms as handles to counted nodes, so that copies and repeated parts share
 * memory. The factories build nodes from the leaves up and store summaries in them: depth, size,
 * digits and whether NaN occurs. Comparison relies on these summaries to answer early or to refuse
 * work that sharing would make enormous. A node is changed only while it is being built, since
 * later it may have several owners.
 */
#include "dialects/zun-dialect-matlab/src/form.hpp"

#include <algorithm>
#include <new>
#include <variant>

#include "base/src/shared_nodes.hpp"
#include "base/src/stack_guard.hpp"
#include "morvex-numeric/src/format/long_texts.hpp"
#include "zun-types/src/form_limits.hpp"

namespace zun_dialect_matlab {

using morvex_numeric::NumericValue;

struct MatlabForm::Node {
  Kind kind;
  std::variant<std::monostate, NumericValue, std::string, bool> content = {};  // a string's text, a name, a call's head
  std::vector<MatlabForm> items = {};
  std::string typed = {};
  bool equals_itself = true;  // no NaN in it
  uint32_t levels = 1;
  uint32_t parts = 1;
  uint32_t digits = 0;
  uint32_t owners = 1;
  Node* next = nullptr;  // while nodes are dropped
};

MatlabForm MatlabForm::number(NumericValue value) {
  const bool equals_itself = value == value;
  // Clamped, so a huge count cannot wrap to a small one and slip under a limit.
  const auto digits = static_cast<uint32_t>(std::min<uint64_t>(count_digits(value), UINT32_MAX));
  return MatlabForm(
      new Node{.kind = Kind::Number, .content = std::move(value), .equals_itself = equals_itself, .digits = digits});
}

MatlabForm MatlabForm::string(std::string text) {
  return MatlabForm(new Node{.kind = Kind::String, .content = std::move(text)});
}

MatlabForm MatlabForm::symbol(std::string name, std::string typed) {
  return MatlabForm(new Node{.kind = Kind::Symbol, .content = std::move(name), .typed = std::move(typed)});
}

MatlabForm MatlabForm::boolean(bool value) { return MatlabForm(new Node{.kind = Kind::Bool, .content = value}); }

MatlabForm MatlabForm::empty() { return MatlabForm(new Node{.kind = Kind::Empty}); }

MatlabForm MatlabForm::list(std::vector<MatlabForm> items) {
  Node* node = new Node{.kind = Kind::List, .items = std::move(items)};
  for (const MatlabForm& item : node->items) {
    // One NaN anywhere below makes the whole list unequal to itself.
    node->equals_itself &= item.node_->equals_itself;
    node->levels = std::max(node->levels, item.levels() + 1);
    // Sharing can double the count at each level, so an overflowing sum stays at the maximum.
    if (__builtin_add_overflow(node->parts, item.parts(), &node->parts)) node->parts = UINT32_MAX;
    if (__builtin_add_overflow(node->digits, item.digits(), &node->digits)) node->digits = UINT32_MAX;
  }
  return MatlabForm(node);
}

MatlabForm MatlabForm::brackets(std::vector<MatlabForm> rows) {
  // A single row is unwrapped, so [[1, 2]] becomes [1, 2]. If its first item is a list, the outer
  // list stays; otherwise the items of that row would look like rows themselves.
  const bool is_flat = rows.size() == 1 && (rows[0].items().empty() || !rows[0].items()[0].is_list());
  return is_flat ? std::move(rows[0]) : list(std::move(rows));
}

MatlabForm MatlabForm::call(std::string head, std::vector<MatlabForm> arguments, std::string typed) {
  MatlabForm form = list(std::move(arguments));
  // Turning the list into a call in place is possible because the new node has no other owner yet.
  form.node_->kind = Kind::Call;
  form.node_->content = std::move(head);
  form.node_->typed = std::move(typed);
  return form;
}

// The count is a plain integer, so forms that share nodes must not be copied or dropped on several
// threads at once.
void MatlabForm::own() const noexcept { ++node_->owners; }

void MatlabForm::drop() noexcept {
  drop_shared_node(std::exchange(node_, nullptr), [](Node& node, const auto& release) {
    // Each child is taken out of its handle before it is released, so the handle no longer refers
    // to it.
    for (MatlabForm& item : node.items) release(std::exchange(item.node_, nullptr));
  });
}

MatlabForm::Kind MatlabForm::kind() const { return node_->kind; }

const std::string* MatlabForm::text_of(Kind kind) const {
  // Strings, names and call heads all hold a std::string, so only the kind can tell them apart.
  return node_->kind == kind ? &std::get<std::string>(node_->content) : nullptr;
}

const NumericValue* MatlabForm::number() const { return std::get_if<NumericValue>(&node_->content); }
const std::string* MatlabForm::text() const { return text_of(Kind::String); }
const std::string* MatlabForm::symbol() const { return text_of(Kind::Symbol); }
const std::string* MatlabForm::head() const { return text_of(Kind::Call); }
const std::string* MatlabForm::typed() const { return node_->typed.empty() ? nullptr : &node_->typed; }

std::optional<bool> MatlabForm::boolean() const {
  const bool* value = std::get_if<bool>(&node_->content);
  return value ? std::optional(*value) : std::nullopt;
}

std::span<const MatlabForm> MatlabForm::items() const { return node_->items; }

uint32_t MatlabForm::levels() const { return node_->levels; }
uint32_t MatlabForm::parts() const { return node_->parts; }
uint32_t MatlabForm::digits() const { return node_->digits; }

bool MatlabForm::same(const Node& left, const Node& right) {
  // A shared node needs no walk: it equals itself unless a NaN is inside.
  if (&left == &right) return left.equals_itself;
  if (StackGuard::low()) throw std::bad_alloc();
  // Cheap checks come first, and items are compared last, through operator== and back into this
  // function. The typed spelling is not compared.
  return left.kind == right.kind && left.parts == right.parts && left.content == right.content &&
         std::ranges::equal(left.items, right.items);
}

bool operator==(const MatlabForm& left, const MatlabForm& right) {
  // Both sides must be over the limit to throw. If only one is, the part counts differ and same
  // answers false without visiting the items.
  if (left.node_ != right.node_ && std::min(left.parts(), right.parts()) > zun_types::max_form_parts) {
    throw std::bad_alloc();
  }
  return MatlabForm::same(*left.node_, *right.node_);
}

}  // namespace zun_dialect_matlab
