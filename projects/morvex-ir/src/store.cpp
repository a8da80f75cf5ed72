// Interning: a new term's hash leads to the stored terms that could equal it. The index is one table of 32 bits of the
// hash and the term's id, so growing it and passing over strangers touch nothing else. Equality decides, never the
// hash.
//
// Whatever can run out of memory comes before the first write that could be noticed; a text, a number or a run of
// children that was stored for a term that then didn't come to exist is only lost room.
#include "morvex-ir/src/store.hpp"

#include <algorithm>
#include <atomic>
#include <bit>
#include <cassert>
#include <new>
#include <type_traits>
#include <unordered_set>

#include "base/src/hash.hpp"
#include "base/src/stack_guard.hpp"
#include "morvex-ir/src/budget.hpp"
#include "morvex-numeric/src/value/complex.hpp"

namespace morvex_ir {
namespace {

using morvex_types::Diagnostic;
using morvex_types::DiagnosticCode;

// Gives each store in the process a number of its own, by which check_ref recognises references
// from another store. Atomic, since stores may be made on different threads.
std::atomic<uint64_t> next_term_store_id = 1;

// A term is never freed, and takes far more room than an item of a list.
constexpr uint64_t new_term_steps = 4;

uint64_t number_fingerprint(const NumericValue& value) {
  return fnv_mix(fnv_mix(0x76755c6835b2525c, value.fingerprint_domain_tag()), fnv1a(value.to_render_string()));
}
uint64_t text_fingerprint(std::string_view text) { return fnv_mix(0x2e2477e3055392d5, fnv1a(text)); }
// Goes by the symbol's id, not its name, so it depends on the order in which names were interned.
uint64_t symbol_fingerprint(SymbolId symbol) { return fnv_mix(0x597b6ae323552f19, symbol.value); }
uint64_t boolean_fingerprint(bool value) { return 0x10f183ecdd8aab2a + value * fnv_prime; }
constexpr uint64_t null_fingerprint = 0x87b65e528bb828d9;
// The table follows the order of the enumerators Pi, E, Infinity; a new constant needs an entry at
// its own place.
uint64_t constant_fingerprint(Constant constant) {
  constexpr uint64_t table[] = {0x8f55df912d8cb8d8, 0x8f55e2912d8cbdf1, 0x8f55e1912d8cbc3e};
  return table[static_cast<uint8_t>(constant)];
}
// Each sort of compound starts from its own seed. Collection kinds 0 to 7 mix in 1 to 8, a list
// thus 3; kind 8 mixes in its parameter with bit 0x1000 set, which keeps it out of that range.
// Children enter by id, so the cost is that of one level, however deep the term is.
uint64_t compound_fingerprint(const TermNode& node, Children children) {
  uint64_t hash;
  if (node.kind() == TermKind::Collection) {
    const CollectionKind kind = node.collection();
    hash = fnv_mix(0xb0636ba8afdf491c, kind.kind == 8 ? kind.parameter | 0x1000 : kind.kind + 1);
  } else if (const auto semantic = node.head().semantic()) {
    hash = fnv_mix(0x53ec3abd1ece4fe9, semantic->discriminant());
  } else {
    hash = fnv_mix(0x1bc5070de3fd404d, node.head().extension()->value);
  }
  hash = fnv_mix(hash, children.size());
  for (TermId child : children) hash = fnv_mix(hash, child.value);
  return hash;
}

// What the index looks a number up by. The fingerprint of a long one costs its whole decimal text, which would take
// longer than the arithmetic that made it.
uint64_t number_hash(const NumericValue& value) {
  uint64_t hash = value.fingerprint_domain_tag();
  const auto add = [&](const morvex_numeric::Integer& part) {
    hash = fnv_mix(hash, part.is_negative());
    // Folding the upper half down before each step lets the high bits of earlier limbs influence
    // the low half of the result.
    for (uint64_t limb : part.limbs()) hash = fnv_mix(hash ^ hash >> 32, limb);
  };
  if (const auto* integer = value.get_if<morvex_numeric::Integer>()) {
    add(*integer);
  } else if (const auto* fraction = value.get_if<morvex_numeric::Rational>()) {
    add(fraction->numerator());
    add(fraction->denominator());
  } else if (const auto* complex = value.get_if<morvex_numeric::Complex>()) {
    for (const morvex_numeric::Real* part : {&complex->re(), &complex->im()}) {
      const double* machine = std::get_if<double>(part);
      // A complex number with a part that isn't a double falls back to the text, dropping what was
      // mixed in so far.
      if (!machine) return number_fingerprint(value);
      // Goes by the bits, so 0.0 and -0.0 hash differently although they compare equal. Complex
      // numbers that differ in this way can thus become separate terms, which structural_eq still
      // finds equal.
      hash = fnv_mix(hash ^ hash >> 32, std::bit_cast<uint64_t>(*machine));
    }
  } else {
    return number_fingerprint(value);
  }
  return hash;
}

// The low bits of an FNV hash depend on the low bits of its input alone.
uint32_t mixed(uint64_t fingerprint) {
  // The multiplication carries low bits upwards and the upper half of the product is kept, so that
  // the low bits of the result, which pick the slot in the index, depend on the whole fingerprint.
  return static_cast<uint32_t>((fingerprint ^ fingerprint >> 32) * 0x9e3779b97f4a7c15 >> 32);
}

// False for NaN. An integer is let through by its type, which saves comparing a long one with
// itself.
bool is_equal_to_itself(const NumericValue& value) { return value.get_if<morvex_numeric::Integer>() || value == value; }

}  // namespace

TermStore::ChildArena::~ChildArena() {
  // A chunk may be null between used ones, where a run was too long for it and went on to a larger
  // one.
  for (uint32_t chunk = 0; chunk < chunks_.size(); ++chunk)
    if (chunks_[chunk]) std::allocator<TermId>().deallocate(chunks_[chunk], size_t{first} << chunk);
}

// Stores the run in one piece and returns the index of its first id. With 60 of the 64 places of
// chunk 0 used, a run of 10 goes to the start of chunk 1, index 64, and the last 4 places stay
// empty. A first run of 200 passes over chunks 0 and 1, with 64 and 128 places, and gets index 192
// in chunk 2.
uint32_t TermStore::ChildArena::append(Children run) {
  uint32_t chunk = chunk_;
  uint32_t used = used_;
  while (run.size() > (size_t{first} << chunk) - used) {
    if (++chunk == chunks_.size()) throw std::bad_alloc();
    used = 0;
  }
  if (!chunks_[chunk]) chunks_[chunk] = std::allocator<TermId>().allocate(size_t{first} << chunk);
  std::uninitialized_copy(run.begin(), run.end(), chunks_[chunk] + used);
  // The position moves on only after the allocation has succeeded; if that throws, the arena is as
  // before.
  chunk_ = chunk;
  used_ = used + static_cast<uint32_t>(run.size());
  return start(chunk) + used;
}

TermStore::TermStore() : id_(next_term_store_id.fetch_add(1)) {}

// Probes slot after slot from the hash's own place until a free one. The loop ends because append
// keeps free slots in the table. The stored hash is compared first, so nodes_ is read just for
// likely matches.
template <class IsSame>
std::optional<TermId> TermStore::find(uint32_t hash, IsSame is_same) const {
  if (index_.empty()) return std::nullopt;
  const size_t mask = index_.size() - 1;
  for (size_t at = hash & mask; index_[at].term != free_slot; at = (at + 1) & mask)
    if (index_[at].hash == hash && is_same(nodes_[index_[at].term])) return TermId(index_[at].term);
  return std::nullopt;
}

// Adds a node that find didn't know, and enters it in the index if it has a hash. Callers must
// have searched first, since nothing here looks for an equal term.
TermId TermStore::append(TermNode node, SourceSpan span, std::optional<uint32_t> hash) {
  const auto place = [](std::vector<Slot>& index, Slot slot) {
    const size_t mask = index.size() - 1;
    size_t at = slot.hash & mask;
    while (index[at].term != free_slot) at = (at + 1) & mask;
    index[at] = slot;
  };
  // Ids have to stay below free_slot, which marks an empty slot in the index.
  if (nodes_.size() >= free_slot) throw std::bad_alloc();
  // Keeps the index at most two thirds full: with 64 slots the 43rd term doubles it, as 43 * 3 is
  // more than 64 * 2. Terms without a hash count too, which at worst grows it early. The new table
  // is filled before it replaces the old one.
  if (hash && (nodes_.size() + 1) * 3 > index_.size() * 2) {
    std::vector<Slot> larger(std::max<size_t>(64, index_.size() * 2), Slot{0, free_slot});
    for (Slot slot : index_)
      if (slot.term != free_slot) place(larger, slot);
    index_ = std::move(larger);
  }
  const bool has_span = span != SourceSpan{};
  // Room is made ahead so that adding the span below can't fail once the node is stored.
  if (has_span && spans_.size() == spans_.capacity()) spans_.reserve(std::max<size_t>(16, spans_.size() * 2));

  charge(*this, new_term_steps);
  // The id is the index that the node is about to get, so it has to be taken before the node is
  // added. Ids rise with each call, which keeps spans_ sorted for the binary search in span().
  const TermId term(size());
  nodes_.emplace_back(node);
  if (has_span) spans_.emplace_back(term, span);
  if (hash) place(index_, {*hash, term.value});
  return term;
}

TermId TermStore::push(Atom atom, SourceSpan span) {
  TermNode node;
  node.literal_ = true;
  // For atoms whose whole value fits into payload_: comparing the shapes of two nodes then settles
  // whether they are equal.
  const auto intern_inline = [&](TermKind kind, uint32_t payload, uint64_t fingerprint) {
    node.kind_ = static_cast<uint8_t>(kind);
    node.payload_ = payload;
    const uint32_t hash = mixed(fingerprint);
    if (const auto known = find(hash, [&](const TermNode& other) { return node.same_shape(other); })) return *known;
    return append(node, span, hash);
  };
  return std::visit(
      [&]<class T>(T& value) -> TermId {
        if constexpr (std::is_same_v<T, NumericValue>) {
          node.kind_ = static_cast<uint8_t>(TermKind::Number);
          // Stays empty for NaN, which append then leaves out of the index; each push of a NaN
          // makes a new term.
          std::optional<uint32_t> hash;
          // NaN equals nothing, so nobody will ever look for it.
          if (is_equal_to_itself(value)) {
            hash = mixed(number_hash(value));
            const auto is_same = [&](const TermNode& other) {
              return other.kind() == TermKind::Number && numbers_[other.payload_] == value;
            };
            if (const auto known = find(*hash, is_same)) return *known;
          }
          // The index that the number gets on the next line. It must be read before value is moved
          // into the store.
          node.payload_ = static_cast<uint32_t>(numbers_.size());
          numbers_.emplace_back(std::move(value));
          return append(node, span, hash);
        } else if constexpr (std::is_same_v<T, std::string_view>) {
          node.kind_ = static_cast<uint8_t>(TermKind::String);
          const uint32_t hash = mixed(text_fingerprint(value));
          const auto is_same = [&](const TermNode& other) {
            return other.kind() == TermKind::String && texts_[other.payload_] == value;
          };
          if (const auto known = find(hash, is_same)) return *known;
          node.payload_ = static_cast<uint32_t>(texts_.size());
          // The text is copied here, so the caller's view has to last no longer than the call.
          texts_.emplace_back(value);
          return append(node, span, hash);
        } else if constexpr (std::is_same_v<T, SymbolId>) {
          // A symbol is the one atom that isn't literal, and this makes the terms around it not
          // literal either.
          node.literal_ = false;
          return intern_inline(TermKind::Symbol, value.value, symbol_fingerprint(value));
        } else if constexpr (std::is_same_v<T, bool>) {
          return intern_inline(TermKind::Boolean, value, boolean_fingerprint(value));
        } else if constexpr (std::is_same_v<T, Null>) {
          return intern_inline(TermKind::Null, 0, null_fingerprint);
        } else {
          static_assert(std::is_same_v<T, Constant>);
          return intern_inline(TermKind::Constant, static_cast<uint32_t>(value), constant_fingerprint(value));
        }
      },
      atom);
}

TermId TermStore::push_application(ApplicationHead head, Children arguments, SourceSpan span) {
  TermNode node;
  if (const auto semantic = head.semantic()) {
    node.kind_ = static_cast<uint8_t>(TermKind::Application);
    node.detail_ = semantic->byte();
  } else {
    // A kind byte of its own keeps extension heads apart from built-in ones in same_shape, while
    // kind() reports Application for both.
    node.kind_ = TermNode::extension_application;
    node.payload_ = head.extension()->value;
  }
  return push_compound(node, arguments, span);
}

TermId TermStore::push_collection(CollectionKind kind, Children items, SourceSpan span) {
  assert(kind.kind <= 8);
  TermNode node;
  node.kind_ = static_cast<uint8_t>(TermKind::Collection);
  node.detail_ = static_cast<uint8_t>(kind.kind);
  // The parameter is dropped for other kinds. Otherwise same_shape, which compares payload_, would
  // tell apart collections that CollectionKind's == calls equal.
  if (kind.kind == 8) node.payload_ = kind.parameter;
  return push_compound(node, items, span);
}

// The term must be in the store and not an atom. Depth and the literal flag are worked out anew
// from the children. Given the children it already has, this returns the term itself.
TermId TermStore::push_like(TermId term, Children children) {
  const TermNode& old = node(term);
  assert(!old.is_atom());
  TermNode made;
  made.kind_ = old.kind_;
  made.detail_ = old.detail_;
  made.payload_ = old.payload_;
  return push_compound(made, children, span(term));
}

TermId TermStore::push_compound(TermNode node, Children children, SourceSpan span) {
  if (children.size() > UINT32_MAX) throw std::bad_alloc();
  node.child_count_ = static_cast<uint32_t>(children.size());
  const uint32_t hash = mixed(compound_fingerprint(node, children));
  // Comparing the children's ids is enough, since equal children were given one id when they were
  // pushed.
  const auto is_same = [&](const TermNode& other) {
    return node.same_shape(other) && std::ranges::equal(children_of(other), children);
  };
  std::optional<TermId> term = find(hash, is_same);
  if (!term) {
    uint32_t below = 0;
    // Applications start out as not literal, whatever their arguments. A collection is literal as
    // long as its items are, and so is an empty one.
    bool literal = node.kind() == TermKind::Collection;
    for (TermId child : children) {
      below = std::max(below, depth(child));
      literal = literal && is_literal(child);
    }
    const auto number = node.kind_ == TermNode::extension_application
                            ? private_number(ExtensionOperatorId(node.payload_))
                            : std::nullopt;
    // A private head with 10 levels around a single atom gets depth 12: 1 for the atom, 10 for the
    // head's levels and 1 for the application. The sum is capped at 32767, the most that the 15
    // bits of depth_ hold.
    if (number && *number < private_levels_.size()) below += private_levels_[*number];
    node.depth_ = static_cast<uint16_t>(std::min(below + 1, uint32_t{INT16_MAX}));
    node.literal_ = literal;
    // With no children the 0 is not an address; children_of looks at the count before it asks the
    // arena.
    node.first_child_ = children.empty() ? 0 : arena_.append(children);
    term = append(node, span, hash);
  }
  // Applies to a term that was found as well as to a new one, so a run can't get around the limit
  // by reusing a deep term. The term is returned all the same; the budget of 0 is the signal.
  if (running_budget && depth(*term) > max_form_levels) *running_budget = 0;
  return *term;
}

// Numbers that were skipped get 0 levels. Depth is stored when a term is made, so a later call
// doesn't change the terms that exist already.
void TermStore::set_private_levels(uint32_t number, uint32_t levels) {
  if (private_levels_.size() <= number) private_levels_.resize(size_t{number} + 1);
  private_levels_[number] = static_cast<uint16_t>(std::min(levels, uint32_t{INT16_MAX}));
}

SourceSpan TermStore::span(TermId term) const {
  const auto entry = std::ranges::lower_bound(spans_, term, {}, &std::pair<TermId, SourceSpan>::first);
  return entry != spans_.end() && entry->first == term ? entry->second : SourceSpan{};
}

// Worked out on each call, for a long number from its whole text. The term must be in the store,
// as node() doesn't check.
uint64_t TermStore::fingerprint(TermId term) const {
  const TermNode& stored = node(term);
  switch (stored.kind()) {
    case TermKind::Number:
      return number_fingerprint(*number(term));
    case TermKind::String:
      return text_fingerprint(*text(term));
    case TermKind::Symbol:
      return symbol_fingerprint(stored.symbol());
    case TermKind::Boolean:
      return boolean_fingerprint(stored.boolean());
    case TermKind::Null:
      return null_fingerprint;
    case TermKind::Constant:
      return constant_fingerprint(stored.constant());
    case TermKind::Collection:
    case TermKind::Application:
      break;
  }
  return compound_fingerprint(stored, children_of(stored));
}

bool TermStore::same_atom(const TermNode& left, const TermNode& right) const {
  if (left.kind_ != right.kind_) return false;
  if (left.kind() == TermKind::Number) return numbers_[left.payload_] == numbers_[right.payload_];
  return left.payload_ == right.payload_;  // one text is stored once
}

// Walks both terms with a stack of its own, so deep terms don't use up the call stack. A pair of
// ids is opened once: with shared children, 30 nested levels of f(x, x) would otherwise mean 2^30
// visits. Marking a pair before its children are done does no harm, because the first difference
// ends the whole comparison.
bool TermStore::structural_eq(TermId left, TermId right) const {
  struct Level {
    const TermId *left, *right, *end;
  };
  std::vector<Level> open;
  std::unordered_set<uint64_t> visited;
  // False when the two differ on their own; their children, if they matter, become a level.
  const auto compare = [&](TermId a, TermId b) {
    if (a == b) return true;
    if (!contains(a) || !contains(b)) return false;
    const TermNode& first = node(a);
    const TermNode& second = node(b);
    if (first.is_atom()) return same_atom(first, second);
    if (!first.same_shape(second)) return false;
    if (visited.insert(uint64_t{a.value} << 32 | b.value).second) {
      const Children items = children_of(first);
      // One end serves both sides, since same_shape has made sure that the child counts agree.
      open.push_back({items.data(), children_of(second).data(), items.data() + items.size()});
    }
    return true;
  };
  if (!compare(left, right)) return false;
  while (!open.empty()) {
    Level& level = open.back();
    if (level.left == level.end) {
      // Both ids are read and the pointers moved on before compare runs, because compare may push
      // to open and leave the reference level dangling.
      open.pop_back();
    } else if (const TermId a = *level.left++, b = *level.right++; !compare(a, b)) {
      return false;
    }
  }
  return true;
}

// The store is checked first, as a generation and an id mean something only within the store that
// gave them. The range comes last, and each refusal names its reason and the values that didn't
// fit.
Result<TermId> TermStore::check_ref(TermRef reference) const {
  const auto refusal = [](std::string_view reason) {
    return Diagnostic(DiagnosticCode::UnsupportedOperation).detail("component", "TermStore").detail("reason", reason);
  };
  const uint32_t term = reference.term.value;
  if (reference.store != id_) {
    return refusal("foreign_term_store")
        .detail("expected_store", id_)
        .detail("actual_store", reference.store)
        .detail("term", term);
  }
  if (reference.generation != generation()) {
    return refusal("stale_term_generation")
        .detail("expected", generation())
        .detail("actual", reference.generation)
        .detail("term", term);
  }
  if (!contains(reference.term)) return refusal("term_out_of_range").detail("term", term);
  return reference.term;
}

}  // namespace morvex_ir
