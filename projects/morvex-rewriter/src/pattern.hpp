// Patterns over terms. Immutable and shared: a copy is one pointer, also of a large pattern.
#pragma once

#include <cassert>
#include <functional>
#include <memory>
#include <span>
#include <variant>
#include <vector>

#include "morvex-ir/src/store.hpp"

namespace morvex_rewriter {

using morvex_ir::ApplicationHead;
using morvex_ir::CollectionKind;
using morvex_ir::SymbolId;
using morvex_ir::TermId;

// `Integer` also takes a fraction that equals an integer of 64 bits; `Number` takes every kind of number.
enum class AtomKind : uint8_t { Integer, Symbol, String, Boolean, Null, Number };

// An application with this head, an atom of this kind or a collection of this kind.
using TypeConstraint = std::variant<ApplicationHead, AtomKind, CollectionKind>;

class TermPattern {
 public:
  enum class Kind : uint8_t {
    Blank,               // everything
    Named,               // what the inner pattern matches, and the same each time the name comes
    Literal,             // this term
    Collection,          // a collection of any kind with as many items, each matching
    Application,         // an application with this head and as many arguments, each matching
    ApplicationAnyHead,  // the same for any head
    Typed,               // what the inner pattern matches, when it meets the constraint
  };

  TermPattern() = default;  // Blank
  static TermPattern blank() { return {}; }
  static TermPattern named(SymbolId name, TermPattern inner = {});
  static TermPattern literal(TermId term);
  static TermPattern collection(std::vector<TermPattern> items);
  static TermPattern application(ApplicationHead head, std::vector<TermPattern> arguments);
  static TermPattern application_any_head(std::vector<TermPattern> arguments);
  static TermPattern typed(TypeConstraint constraint, TermPattern inner = {});

  Kind kind() const { return node_ ? node_->kind : Kind::Blank; }
  SymbolId name() const { return std::get<SymbolId>(node_->payload); }
  TermId term() const { return std::get<TermId>(node_->payload); }
  ApplicationHead head() const { return std::get<ApplicationHead>(std::get<TypeConstraint>(node_->payload)); }
  const TypeConstraint& constraint() const { return std::get<TypeConstraint>(node_->payload); }
  // Items or arguments; the one inner pattern of Named and Typed.
  std::span<const TermPattern> parts() const {
    return node_ ? std::span(node_->parts) : std::span<const TermPattern>();
  }
  const TermPattern& inner() const { return assert(parts().size() == 1), parts()[0]; }

 private:
  using Payload = std::variant<std::monostate, SymbolId, TermId, TypeConstraint>;
  struct Node {
    Kind kind;
    Payload payload;
    std::vector<TermPattern> parts;

    ~Node();
  };
  TermPattern(Kind kind, Payload payload, std::vector<TermPattern> parts);

  std::shared_ptr<Node> node_;
};

// The same pattern with other terms in its literals and other names for its variables.
TermPattern transform(const TermPattern& pattern, const std::function<TermId(TermId)>& literal,
                      const std::function<SymbolId(SymbolId)>& name);

// The names that the pattern binds, each once.
std::vector<SymbolId> names_of(const TermPattern& pattern);
// The terms that it matches as they stand.
std::vector<TermId> literals_of(const TermPattern& pattern);

}  // namespace morvex_rewriter
