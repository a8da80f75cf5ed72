/*
 * Builds patterns as trees of shared nodes and walks them without recursion, so depth costs heap
 * and not stack. The factory functions wrap a kind, a payload and the parts in a node. The walks
 * share `in_preorder`, which flattens a pattern into pointers: `names_of` and `literals_of` filter
 * that list, and `transform` runs through it backwards to build a new pattern from the innermost
 * parts outwards.
 */
#include "morvex-rewriter/src/pattern.hpp"

#include <algorithm>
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
  // The payload has no alternative for a bare head, so the head goes in as a TypeConstraint and
  // `head()` unwraps both layers.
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
    // No node means Blank. With a count above 1 another pattern still holds the node, and its
    // parts must stay.
    if (!node || node.use_count() > 1) continue;
    std::ranges::move(node->parts, std::back_inserter(pending));
    // The node now dies without parts, so its own destructor finds nothing to do and the nesting
    // stops at one level.
    node->parts.clear();
  }
}

namespace {

// Outer patterns before inner ones, in written order.
std::vector<const TermPattern*> in_preorder(const TermPattern& pattern) {
  std::vector<const TermPattern*> all, pending{&pattern};
  while (!pending.empty()) {
    all.push_back(pending.back());
    pending.pop_back();
    // Pushed from last to first: for parts a, b the stack ends in b, a, and a comes off next. The
    // pointers lead into the pattern, which must outlive the list.
    for (size_t at = all.back()->parts().size(); at-- > 0;) pending.push_back(&all.back()->parts()[at]);
  }
  return all;
}

}  // namespace

// A part shared by several places is visited at each of them, so the callbacks run once per
// occurrence, the last one first.
TermPattern transform(const TermPattern& pattern, const std::function<TermId(TermId)>& literal,
                      const std::function<SymbolId(SymbolId)>& name) {
  using Kind = TermPattern::Kind;
  const std::vector<const TermPattern*> all = in_preorder(pattern);
  // From the last to the first, so that the parts of a pattern are made before it, the first of them on top.
  std::vector<TermPattern> made;
  for (size_t at = all.size(); at-- > 0;) {
    const TermPattern& old = *all[at];
    // For a collection of a and b, `made` ends in b, a; reversing this tail gives back the written
    // order.
    std::vector<TermPattern> parts(made.end() - static_cast<std::ptrdiff_t>(old.parts().size()), made.end());
    std::ranges::reverse(parts);
    made.resize(made.size() - parts.size());
    switch (old.kind()) {
      case Kind::Blank:
        made.emplace_back();
        break;
      case Kind::Named:
        // A Blank inner pattern is stored as a part too, so parts[0] exists.
        made.push_back(TermPattern::named(name(old.name()), parts[0]));
        break;
      case Kind::Literal:
        made.push_back(TermPattern::literal(literal(old.term())));
        break;
      case Kind::Collection:
        made.push_back(TermPattern::collection(std::move(parts)));
        break;
      case Kind::Application:
        made.push_back(TermPattern::application(old.head(), std::move(parts)));
        break;
      case Kind::ApplicationAnyHead:
        made.push_back(TermPattern::application_any_head(std::move(parts)));
        break;
      case Kind::Typed:
        made.push_back(TermPattern::typed(old.constraint(), parts[0]));
        break;
    }
  }
  // The outermost pattern is first in preorder, so it is made last and has taken up all the
  // others.
  return std::move(made[0]);
}

std::vector<SymbolId> names_of(const TermPattern& pattern) {
  std::vector<SymbolId> names;
  for (const TermPattern* part : in_preorder(pattern))
    if (part->kind() == TermPattern::Kind::Named) names.push_back(part->name());
  // Sorting brings repeats together for `unique`; the result is in order of ids, not of
  // appearance.
  std::ranges::sort(names);
  const auto repeated = std::ranges::unique(names);
  names.erase(repeated.begin(), repeated.end());
  return names;
}

// Unlike the names, repeated terms stay, in written order.
std::vector<TermId> literals_of(const TermPattern& pattern) {
  std::vector<TermId> terms;
  for (const TermPattern* part : in_preorder(pattern))
    if (part->kind() == TermPattern::Kind::Literal) terms.push_back(part->term());
  return terms;
}

}  // namespace morvex_rewriter
