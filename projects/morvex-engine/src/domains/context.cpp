/*
 * Answers a provider's questions by going straight to the session: readers look a term up in its
 * store, `symbol` adds to that store, and `fold_term` hands the term to the session's evaluator.
 */
#include "morvex-engine/src/domains/context.hpp"

#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {

std::optional<Shape> DomainExecutionContext::shape(TermId term) const { return term_shape(session_.terms, term); }

std::optional<shape::Application> DomainExecutionContext::application_head(TermId term) const {
  const auto head = session_.terms.head(term);
  if (!head) return std::nullopt;
  return shape::Application{*head, session_.terms.children(term)};
}

// The kind is tested first, so `constant()` is read only from a node that holds a constant.
bool DomainExecutionContext::is_positive_infinity_term(TermId term) const {
  return session_.terms.is_kind(term, morvex_ir::TermKind::Constant) &&
         session_.terms.node(term).constant() == morvex_ir::Constant::Infinity;
}

// The caller gets a clone of its own, not a pointer into the store.
std::optional<morvex_ir::NumericValue> DomainExecutionContext::number_of(TermId term) const {
  const auto* number = session_.terms.number(term);
  return number ? std::optional(number->clone()) : std::nullopt;
}

std::optional<int64_t> DomainExecutionContext::int_exp(TermId term) const {
  const auto* number = session_.terms.number(term);
  return number ? number->as_integer_exp() : std::nullopt;
}

TermId DomainExecutionContext::symbol(std::string_view name) const {
  return session_.terms.push(session_.terms.symbols.intern(name));
}

Result<TermId> DomainExecutionContext::fold_term(TermId term) const { return session_.evaluate(term); }

}  // namespace morvex_engine
