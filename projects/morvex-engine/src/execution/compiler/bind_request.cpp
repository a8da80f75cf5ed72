/*
 * Puts terms in the place of names throughout a request, and answers which names a part of it
 * mentions or writes. The work on requests is done by visitors that are handed to `rebuild`; they
 * keep what they find, and their failures, in fields that the caller reads after the walk. Binding
 * a request binds the rules in it, and binding a rule binds its request, so the two call each
 * other down to the innermost rule. A bound rule becomes a new entry of the session, and the old
 * entry stays as it was.
 */
#include "morvex-engine/src/execution/compiler/bind_request.hpp"

#include <algorithm>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/execution/compiler/free_names.hpp"
#include "morvex-engine/src/execution/compiler/question_places.hpp"
#include "morvex-engine/src/execution/compiler/request_places.hpp"
#include "morvex-engine/src/prices.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/conversions.hpp"

namespace morvex_engine::execution::compiler {

using control::TermPattern;
using morvex_rewriter::occurs_free;

namespace {

bool contains(Names names, SymbolId name) { return std::ranges::find(names, name) != names.end(); }

std::vector<SymbolId> without(Names names, Names hidden) {
  std::vector<SymbolId> left;
  std::ranges::copy_if(names, std::back_inserter(left), [&](SymbolId name) { return !contains(hidden, name); });
  return left;
}

// Only collects: it hands back each place as it got it, and the rebuilt request is dropped.
class WrittenNames final : public RequestPlaces {
 public:
  WrittenNames(const Session& session, Names names) : session_(session), names_(names) {}
  std::vector<SymbolId> found;

  SymbolId written(SymbolId name) override {
    // Each name is kept once, in the order in which it is first written.
    if (contains(names_, name) && !contains(found, name)) found.push_back(name);
    return name;
  }
  TermId written_term(TermId term) override {
    if (const auto name = session_.terms.symbol(term)) written(*name);
    return term;
  }
  TermId term(TermId term) override {
    // Spares the walk through each term while the session's flag for embedded assignments is off.
    if (!session_.embedded.any_assigns) return term;
    for_free_names(session_, term, [this](SymbolId name, NameUse use) {
      // A name that the term merely reads isn't collected, so binding can put the term straight in
      // its place.
      if (use == NameUse::Written) written(name);
    });
    return term;
  }

 private:
  const Session& session_;
  Names names_;
};

// Searches a request for free names and looks into the rules that it holds. What hides a name
// within a rule is taken care of by the `mentions` for rules.
class Mentions final : public RequestPlaces {
 public:
  Mentions(const Session& session, Names names) : session_(session), names_(names) {}
  bool found = false;
  // A visitor's methods return places and not results, so a failure waits here, and `found` means
  // nothing while it is set.
  std::optional<Diagnostic> failure;

  TermId term(TermId term) override { return seen(term); }
  TermId written_term(TermId term) override { return seen(term); }
  SymbolId written(SymbolId name) override {
    found = found || contains(names_, name);
    return name;
  }
  TermPattern pattern(const TermPattern& pattern) override { return seen(pattern); }
  DomainQuestion question(const DomainQuestion& question) override { return seen(question); }
  CompiledRuleId rule(ExtensionOperatorId, CompiledRuleId rule) override {
    // Once a name is found or a rule has failed, no other rule is entered.
    if (found || failure) return rule;
    if (auto inner = mentions(session_, rule, names_)) {
      found = *inner;
    } else {
      failure = std::move(inner).error();
    }
    return rule;
  }

 private:
  template <class T>
  const T& seen(const T& place) {
    found = found || mentions(session_, place, names_);
    return place;
  }

  const Session& session_;
  Names names_;
};

// Substitutes the bindings in each place of a request. It holds references, so the session and the
// bindings must outlive the walk.
class Bind : public RequestPlaces {
 public:
  Bind(Session& session, const BindingMap& bindings) : session_(session), bindings_(bindings) {}
  std::optional<Diagnostic> failure;

  TermId term(TermId term) override {
    session_.meter().spend(sizeof(MorvexRequest) / kept_bytes_per_step);  // of the copy that is made
    return substitute_free(session_, term, bindings_);
  }
  TermId written_term(TermId name) override { return term(name); }
  SymbolId written(SymbolId name) override {
    // What is written has a name of its own by now.
    const TermId* bound = bindings_.find(name);
    // Only a symbol can be written to. When the bound term is something else, the old name stays.
    return bound ? session_.terms.symbol(*bound).value_or(name) : name;
  }
  TermPattern pattern(const TermPattern& pattern) override { return bind_pattern(session_, pattern, bindings_); }
  DomainQuestion question(const DomainQuestion& question) override {
    return bind_question(session_, question, bindings_, bindings_);
  }
  CompiledRuleId rule(ExtensionOperatorId, CompiledRuleId rule) override {
    auto bound = bind_rule(session_, rule, bindings_);
    if (bound) return *bound;
    // The old rule is returned only to let the walk go on; the caller drops the request when it
    // sees the failure.
    failure = std::move(bound).error();
    return rule;
  }

 protected:
  Session& session_;
  const BindingMap& bindings_;
};

// A binding whose terms are new names, with a watch for names that the request declares itself.
class Rename final : public Bind {
 public:
  using Bind::Bind;
  bool clashes = false;

  SymbolId declared(SymbolId name) override {
    const auto is_name = [&](const auto& entry) { return session_.terms.symbol(entry.second) == name; };
    // Renaming x to y clashes where the request declares y, since the renamed x would then mean
    // that y. If y is renamed too, as with x to y and y to z, the declared y becomes z and nothing
    // clashes.
    clashes |= !bindings_.find(name) && std::ranges::any_of(bindings_, is_name);
    return written(name);
  }
  TermId declared_term(TermId term) override {
    // Called for the clash test alone; the term itself is replaced in the next step.
    if (const auto name = session_.terms.symbol(term)) declared(*name);
    return written_term(term);
  }
};

}  // namespace

bool mentions(const Session& session, TermId term, Names names) {
  return std::ranges::any_of(names, [&](SymbolId name) { return occurs_free(session.terms, term, name); });
}

bool mentions(const Session& session, const TermPattern& pattern, Names names) {
  if (names.empty()) return false;
  // The literals are searched and not the pattern's variables, which are names of its own.
  return std::ranges::any_of(literals_of(pattern), [&](TermId term) { return mentions(session, term, names); });
}

bool mentions(const Session& session, const DomainQuestion& question, Names names) {
  if (names.empty()) return false;
  bool found = question.ordinary && mentions(session, *question.ordinary, names);
  const auto see = [&](SymbolId name) {
    found = found || contains(names, name);
    return name;
  };
  // Used as a walk: the callbacks return what they are given, and the rebuilt question is dropped.
  rebuild(question.request, {.term =
                                 [&](TermId term) {
                                   found = found || mentions(session, term, names);
                                   return term;
                                 },
                             .name = see,
                             .matrix =
                                 [&](const MatrixOperand& operand) {
                                   if (const auto* name = std::get_if<SymbolId>(&operand.value)) see(*name);
                                   return operand;
                                 }});
  return found;
}

Result<bool> mentions(const Session& session, CompiledRuleId rule, Names names) {
  // A number for which the session has no rule mentions nothing and isn't a failure.
  if (names.empty() || rule.value >= session.compiled_rules.size()) return false;
  const CompiledRule entry = session.compiled_rules[rule.value];
  if (const auto* simple = std::get_if<TermRule>(&entry)) {
    // The pattern's variables hide outer names: of x and y, a pattern with the variable x leaves
    // only y to look for.
    const std::vector<SymbolId> seen = without(names, names_of(simple->pattern));
    return mentions(session, simple->pattern, seen) || mentions(session, simple->replacement, seen);
  }
  const RequestRule& inner = *std::get<std::shared_ptr<RequestRule>>(entry);
  const std::vector<SymbolId> seen = without(names, names_of(inner.pattern));
  if (mentions(session, inner.pattern, seen)) return true;
  Mentions places(session, seen);
  TRY(rebuild(*inner.request, places));
  // Has to be read before `found`, which stays false when the search of an inner rule fails.
  if (places.failure) return *std::move(places.failure);
  return places.found;
}

Result<std::vector<SymbolId>> written_names(const Session& session, const MorvexRequest& request, Names names) {
  WrittenNames places(session, names);
  // Without names there is nothing to find, and the walk is saved.
  if (!names.empty()) TRY(rebuild(request, places));
  return std::move(places.found);
}

Result<MorvexRequest> bind_request(Session& session, const MorvexRequest& request, const BindingMap& bindings) {
  std::vector<SymbolId> names;
  for (const auto& [name, term] : bindings) names.push_back(name);
  // Needed before any substitution, because it decides for each name whether the term or a new
  // variable takes its place.
  const std::vector<SymbolId> written = TRY(written_names(session, request, names));

  control::Sequence steps;
  BindingMap inside;
  for (const auto& [name, term] : bindings) {
    // A name that is only read can be replaced by its term everywhere.
    if (!contains(written, name)) {
      inside.insert(name, term);
      continue;
    }
    // An assignment can't have a value such as 5 on its left. If n is bound to 5 and the request
    // writes n, a fresh symbol stands wherever n stood, and a step before the request defines it
    // as 5.
    const SymbolId own = session.fresh_symbol(session.terms.symbols.name(name));
    inside.insert(name, session.terms.push(own));
    steps.items.push_back(SessionCommand{command::Define{own, term, false, BindingOrigin::Module}});
  }
  Bind places(session, inside);
  MorvexRequest bound = TRY(rebuild(request, places));
  if (places.failure) return *std::move(places.failure);
  // Without new variables the request needs no scope around it.
  if (steps.items.empty()) return bound;
  // The request goes behind the definitions, so its variables have their first values when it
  // starts.
  steps.items.push_back(std::move(bound));
  return MorvexRequest(ControlPlan{control::LocalScope{ControlPlan{std::move(steps)}}});
}

Result<std::optional<MorvexRequest>> rename_request(Session& session, const MorvexRequest& request,
                                                    const BindingMap& names) {
  Rename places(session, names);
  MorvexRequest renamed = TRY(rebuild(request, places));
  if (places.failure) return *std::move(places.failure);
  // The walk doesn't stop at a clash, so a renamed request exists even then, and it is dropped.
  return places.clashes ? std::nullopt : std::optional(std::move(renamed));
}

TermPattern bind_pattern(Session& session, const TermPattern& pattern, const BindingMap& bindings) {
  // Only the terms in the pattern take the bindings; its variables keep their names.
  return transform(
      pattern, [&](TermId term) { return substitute_free(session, term, bindings); },
      [](SymbolId name) { return name; });
}

DomainQuestion bind_question(Session& session, const DomainQuestion& question, const BindingMap& bindings,
                             const BindingMap& in_terms) {
  DomainQuestion bound = question;
  if (bound.ordinary) bound.ordinary = substitute_free(session, *bound.ordinary, in_terms);
  // Relies on `rebuild` visiting the subject before the first variable, as `bind_name` clears this
  // for all that follows.
  bool is_subject = true;  // the terms before the variables; bounds come behind them
  const auto bind_term = [&](TermId term) {
    const TermId filled = substitute_free(session, term, in_terms);
    // An unchanged term keeps its id, so a different one shows that a binding went in. A bound
    // that changes after the first variable doesn't count.
    bound.reads_argument |= is_subject && filled != term;
    return filled;
  };
  const auto bind_name = [&](SymbolId name) {
    is_subject = false;
    const TermId* term = bindings.find(name);
    if (!term) return name;
    const auto other = session.terms.symbol(*term);
    // With x bound to y, the question is about y. With x bound to 3, x stays in its place and the
    // question is marked as one that doesn't fit.
    if (!other) bound.fits = false;
    bound.asks_about_argument = true;
    return other.value_or(name);
  };
  const auto bind_matrix = [&](const MatrixOperand& operand) -> MatrixOperand {
    const auto* name = std::get_if<SymbolId>(&operand.value);
    const TermId* term = name ? bindings.find(*name) : nullptr;
    if (!term) return operand;
    // A list that can be read as a matrix becomes the operand itself. Any other term is treated
    // like a variable's: a symbol takes the place, and the rest doesn't fit.
    if (const auto matrix = list_as_matrix(session, *term)) return *matrix;
    return bind_name(*name);
  };
  bound.request = rebuild(question.request, {.term = bind_term, .name = bind_name, .matrix = bind_matrix});
  return bound;
}

Result<CompiledRuleId> bind_rule(Session& session, CompiledRuleId rule, const BindingMap& bindings) {
  constexpr uint64_t rule_steps = 100;  // the copy is kept for good
  // Paid before anything is copied, so a refusal leaves no new entry of this rule behind.
  if (!spend(session, rule_steps)) return budget_exceeded();
  // A copy, because binding the inner request can add rules to the list while `pattern` and
  // `simple` still point into this entry.
  const CompiledRule entry = session.compiled_rules[rule.value];
  const auto* simple = std::get_if<TermRule>(&entry);
  const TermPattern& pattern = simple ? simple->pattern : std::get<std::shared_ptr<RequestRule>>(entry)->pattern;

  // The pattern's variables hide outer names, and step aside for terms that mention them.
  const std::vector<SymbolId> variables = names_of(pattern);
  BindingMap inside;
  // A binding for a name that the pattern uses as a variable is left out, as that name means the
  // variable within the rule.
  for (const auto& [name, term] : bindings)
    if (!contains(variables, name)) inside.insert(name, term);
  BindingMap renamed;
  for (SymbolId variable : variables) {
    // With y bound to x + 1 and a pattern variable x, the outer x would be caught by the pattern.
    // The variable gets a fresh symbol instead, and the x that came with the term keeps its
    // meaning.
    const bool is_mentioned = std::ranges::any_of(
        inside, [&](const auto& bound) { return occurs_free(session.terms, bound.second, variable); });
    if (is_mentioned)
      renamed.insert(variable, session.terms.push(session.fresh_symbol(session.terms.symbols.name(variable))));
  }
  const TermPattern bound_pattern = transform(
      pattern, [&](TermId term) { return substitute_free(session, term, inside); },
      [&](SymbolId name) {
        const TermId* other = renamed.find(name);
        // The term can be read as a symbol without a test, since each entry of `renamed` was made
        // from one.
        return other ? *session.terms.symbol(*other) : name;
      });
  // The pattern has been built by now. The rule's body needs the variables' new names as well, and
  // they can't meet an existing entry, since the variables were kept out above.
  for (const auto& [name, other] : renamed) inside.insert(name, other);

  if (simple) {
    session.compiled_rules.push_back(TermRule{bound_pattern, substitute_free(session, simple->replacement, inside)});
  } else {
    const auto& request = *std::get<std::shared_ptr<RequestRule>>(entry)->request;
    // Rules within this request are added to the session during this call, so they get lower
    // numbers than the rule that holds them.
    auto bound = std::make_shared<const MorvexRequest>(TRY(bind_request(session, request, inside)));
    session.compiled_rules.push_back(std::make_shared<RequestRule>(bound_pattern, std::move(bound), nullptr));
  }
  // The entry was added last, so its number is the size less one: with 7 entries before it, it is
  // rule 7.
  return CompiledRuleId(static_cast<uint32_t>(session.compiled_rules.size() - 1));
}

}  // namespace morvex_engine::execution::compiler
