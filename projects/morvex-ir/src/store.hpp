// Every term of a session, each stored once: pushing a term that is there already gives the old one's id, so
// equal terms share an id and a term is a directed acyclic graph. Terms never change and never go away.
//
// Children lie in one place that doesn't move: a span of children stays good while new terms are pushed, and may
// itself be pushed. Ids past the end are taken as children unchecked; readers treat them as terms of no kind.
// Owned by the session, used by one thread at a time.
#pragma once

#include <array>
#include <bit>
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <utility>
#include <variant>
#include <vector>

#include "base/src/stable_vector.hpp"
#include "morvex-ir/src/node.hpp"
#include "morvex-ir/src/symbol.hpp"
#include "morvex-numeric/src/value/number.hpp"
#include "morvex-types/src/ids.hpp"
#include "morvex-types/src/result.hpp"

namespace morvex_ir {

using morvex_numeric::NumericValue;
using morvex_types::Result;
using morvex_types::SourceSpan;
using morvex_types::TermRef;

struct Null {};
using Atom = std::variant<NumericValue, std::string_view, SymbolId, bool, Null, Constant>;

// Arguments or items in order. Taken from a span or a vector; as an argument of a call also written out: {x, y}.
struct Children : std::span<const TermId> {
  using span::span;
  Children(std::span<const TermId> ids) : span(ids) {}
  Children(std::initializer_list<TermId> ids) : span(ids.begin(), ids.size()) {}
};

// Heads that no registry knows have the top bit set. An application of one stands for something that isn't written out.
constexpr ExtensionOperatorId private_head(uint32_t number) { return ExtensionOperatorId(number | 1u << 31); }
constexpr std::optional<uint32_t> private_number(ExtensionOperatorId head) {
  return head.value >> 31 ? std::optional(head.value & ~(1u << 31)) : std::nullopt;
}

class TermStore {
 public:
  TermStore();
  TermStore(TermStore&&) = delete;

  // The span is kept when the term is new; a term keeps the span of its first push.
  TermId push(Atom atom, SourceSpan span = {});
  TermId push_application(ApplicationHead head, Children arguments, SourceSpan span = {});
  TermId push_collection(CollectionKind kind, Children items, SourceSpan span = {});
  // The same term around other children, with its span: how walks rebuild what they changed.
  TermId push_like(TermId term, Children children);

  // Applications of this private head count as so many levels deeper, so that limits leave room for writing them out.
  // Goes before the first of them.
  void set_private_levels(uint32_t number, uint32_t levels);

  uint32_t size() const { return static_cast<uint32_t>(nodes_.size()); }
  bool contains(TermId term) const { return term.value < nodes_.size(); }
  const TermNode& node(TermId term) const { return nodes_[term.value]; }
  SourceSpan span(TermId term) const;

  // Each gives nothing for a term of another kind, and for an id past the end.
  const NumericValue* number(TermId term) const {
    return is_kind(term, TermKind::Number) ? &numbers_[node(term).payload_] : nullptr;
  }
  const std::string* text(TermId term) const {
    return is_kind(term, TermKind::String) ? &texts_[node(term).payload_] : nullptr;
  }
  std::optional<SymbolId> symbol(TermId term) const {
    if (!is_kind(term, TermKind::Symbol)) return std::nullopt;
    return node(term).symbol();
  }
  std::optional<bool> boolean(TermId term) const {
    if (!is_kind(term, TermKind::Boolean)) return std::nullopt;
    return node(term).boolean();
  }
  std::optional<ApplicationHead> head(TermId term) const {
    if (!is_kind(term, TermKind::Application)) return std::nullopt;
    return node(term).head();
  }
  bool is_kind(TermId term, TermKind kind) const { return contains(term) && node(term).kind() == kind; }
  bool is_application(TermId term, ApplicationHead head) const {
    return is_kind(term, TermKind::Application) && node(term).head() == head;
  }
  // Items or arguments in order; none for an atom.
  Children children(TermId term) const { return contains(term) ? children_of(node(term)) : Children{}; }

  // Levels of the term, an atom having one; counts up to 32767.
  uint32_t depth(TermId term) const { return contains(term) ? node(term).depth_ : 1; }
  // Holds neither an application nor a symbol at any depth, so it evaluates to itself.
  bool is_literal(TermId term) const { return contains(term) && node(term).literal_; }

  // Equal as mathematics of structure goes: nearly always the same id, but numbers that compare equal can be
  // written differently (0.0 and -0.0 inside a complex number), and NaN equals nothing.
  bool structural_eq(TermId left, TermId right) const;
  // The same in every run. Children count by id.
  uint64_t fingerprint(TermId term) const;

  uint64_t id() const { return id_; }
  uint32_t generation() const { return 1; }
  TermRef reference(TermId term) const { return {id_, term, generation()}; }
  Result<TermId> check_ref(TermRef reference) const;

  SymbolTable symbols;
  // Remaining steps of the run in progress, if any. A term deeper than max_form_levels sets them to 0.
  std::optional<uint64_t>* running_budget = nullptr;

 private:
  // Runs of ids that never move. Addressed by one number, as in StableVector; a run never crosses chunks.
  class ChildArena {
   public:
    ChildArena() = default;
    ChildArena(ChildArena&&) = delete;
    ~ChildArena();

    uint32_t append(Children run);
    const TermId* at(uint32_t index) const {
      const uint32_t chunk = static_cast<uint32_t>(std::bit_width(index / first + 1)) - 1;
      return chunks_[chunk] + (index - start(chunk));
    }

   private:
    static constexpr uint32_t first = 64;  // chunk k holds first << k ids
    static constexpr uint32_t start(uint32_t chunk) { return first * ((uint32_t{1} << chunk) - 1); }

    std::array<TermId*, 26> chunks_{};
    uint32_t chunk_ = 0, used_ = 0;  // the chunk being filled, and how far
  };

  struct Slot {
    uint32_t hash;
    uint32_t term;
  };
  static constexpr uint32_t free_slot = UINT32_MAX;

  Children children_of(const TermNode& node) const {
    if (node.child_count_ == 0) return {};
    return {arena_.at(node.first_child_), node.child_count_};
  }
  TermId push_compound(TermNode node, Children children, SourceSpan span);
  template <class IsSame>
  std::optional<TermId> find(uint32_t hash, IsSame is_same) const;
  TermId append(TermNode node, SourceSpan span, std::optional<uint32_t> hash);
  bool same_atom(const TermNode& left, const TermNode& right) const;

  StableVector<TermNode> nodes_;
  StableVector<NumericValue> numbers_;
  StableVector<std::string> texts_;
  ChildArena arena_;
  std::vector<Slot> index_;                           // open addressing; a power of two long
  std::vector<std::pair<TermId, SourceSpan>> spans_;  // of the terms that have one, by rising id
  std::vector<uint16_t> private_levels_;              // by the number of the private head
  uint64_t id_;
};

}  // namespace morvex_ir
