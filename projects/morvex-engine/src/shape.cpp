/*
 * Gives a term as a variant with one alternative for each kind, so that callers can match on its
 * content without touching the node.
 */
#include "morvex-engine/src/shape.hpp"

namespace morvex_engine {

std::optional<Shape> term_shape(const morvex_ir::TermStore& terms, morvex_types::TermId term) {
  using morvex_ir::TermKind;
  // Has to precede the node access, which needs an id that exists in this store.
  if (!terms.contains(term)) return std::nullopt;
  const morvex_ir::TermNode& node = terms.node(term);
  // There is no default, so compilers that warn about unhandled enumerators can point here when a
  // kind is added.
  switch (node.kind()) {
    case TermKind::Number:
      return shape::Number{};
    case TermKind::String:
      return shape::String{*terms.text(term)};
    case TermKind::Symbol:
      return shape::Symbol{node.symbol()};
    case TermKind::Boolean:
      return shape::Boolean{node.boolean()};
    case TermKind::Null:
      return shape::Null{};
    case TermKind::Constant:
      return shape::Constant{node.constant()};
    case TermKind::Collection:
      return shape::Collection{terms.children(term)};
    case TermKind::Application:
      return shape::Application{node.head(), terms.children(term)};
  }
  return std::nullopt;
}

}  // namespace morvex_engine
