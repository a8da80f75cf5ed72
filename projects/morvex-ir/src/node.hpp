// One term as the store keeps it: 16 bytes. Numbers, texts and children lie elsewhere in the store.
#pragma once

#include <cassert>
#include <cstdint>

#include "morvex-ir/src/operator/semantic.hpp"
#include "morvex-types/src/ids.hpp"

namespace morvex_ir {

using morvex_types::SymbolId;
using morvex_types::TermId;

enum class TermKind : uint8_t { Number, String, Symbol, Boolean, Null, Constant, Collection, Application };

enum class Constant : uint8_t { Pi, E, Infinity };

// Kinds 0 to 8. The engine makes only lists; the others pass through. `parameter` counts for kind 8 alone.
struct CollectionKind {
  uint32_t kind = 2;
  uint32_t parameter = 0;

  friend constexpr bool operator==(CollectionKind left, CollectionKind right) {
    return left.kind == right.kind && (left.kind != 8 || left.parameter == right.parameter);
  }
};
inline constexpr CollectionKind list_kind{};

class TermNode {
 public:
  TermKind kind() const {
    return kind_ == extension_application ? TermKind::Application : static_cast<TermKind>(kind_);
  }
  bool is_atom() const { return kind_ < static_cast<uint8_t>(TermKind::Collection); }

  SymbolId symbol() const { return assert(kind() == TermKind::Symbol), SymbolId(payload_); }
  bool boolean() const { return assert(kind() == TermKind::Boolean), payload_ != 0; }
  Constant constant() const { return assert(kind() == TermKind::Constant), static_cast<Constant>(payload_); }
  CollectionKind collection() const {
    return assert(kind() == TermKind::Collection), CollectionKind{detail_, payload_};
  }
  ApplicationHead head() const {
    assert(kind() == TermKind::Application);
    if (kind_ == extension_application) return ExtensionOperatorId(payload_);
    return SemanticOperator::from_byte(detail_);
  }

 private:
  friend class TermStore;
  static constexpr uint8_t extension_application = 8;

  // Same kind, same head or collection kind, as many children. Of atoms it compares those without text or number.
  bool same_shape(const TermNode& other) const {
    return kind_ == other.kind_ && detail_ == other.detail_ && payload_ == other.payload_ &&
           child_count_ == other.child_count_;
  }

  uint8_t kind_ = 0;    // TermKind, or extension_application
  uint8_t detail_ = 0;  // operator byte; collection kind
  uint16_t depth_ : 15 = 1;
  uint16_t literal_ : 1 = 0;
  uint32_t payload_ = 0;  // symbol, flag, constant, parameter, extension head; index of the number or text
  uint32_t first_child_ = 0;
  uint32_t child_count_ = 0;
};
static_assert(sizeof(TermNode) == 16);

}  // namespace morvex_ir
