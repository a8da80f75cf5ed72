#include "morvex-rewriter/src/pattern.hpp"

#include <iterator>
#include <utility>

namespace morvex_rewriter {

TermPattern::TermPattern(Kind kind, Payload payload, std::vector<TermPattern> parts)
    : node_(std::make_shared<Node>(kind, payload, std::move(parts))) {}

TermPattern TermPattern::named(SymbolId name, TermPattern inner) {
  return TermPattern(Kind::Named, name, {std::move(inner)});
}
TermPattern TermPattern::literal(TermId term) { return TermPattern(Kind::Literal, term, {}); }
TermPattern TermPattern::collection(std::vector<TermPattern> items) {
  return TermPattern(Kind::Collection, {}, std::move(items));
}
TermPattern TermPattern::application(ApplicationHead head, std::vector<TermPattern> arguments) {
  return TermPattern(Kind::Application, TypeConstraint(head), std::move(arguments));
}
TermPattern TermPattern::application_any_head(std::vector<TermPattern> arguments) {
  return TermPattern(Kind::ApplicationAnyHead, {}, std::move(arguments));
}
TermPattern TermPattern::typed(TypeConstraint constraint, TermPattern inner) {
  return TermPattern(Kind::Typed, constraint, {std::move(inner)});
}

// A pattern made from a term is as deep as the term, so its parts are taken apart here and not by recursion.
TermPattern::Node::~Node() {
  std::vector<TermPattern> pending = std::move(parts);
  while (!pending.empty()) {
    const std::shared_ptr<Node> node = std::move(pending.back().node_);
    pending.pop_back();
    if (!node || node.use_count() > 1) continue;
    std::ranges::move(node->parts, std::back_inserter(pending));
    node->parts.clear();
  }
}

}  // namespace morvex_rewriter
