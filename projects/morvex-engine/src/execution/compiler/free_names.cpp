/*
 * Finds the names that a term or request uses without binding them itself, how each is used, and
 * whether definitions are made along the way. Rebuilding a request serves purely as a traversal:
 * the collector gets each place, hands terms to a walk of their own and gives everything back
 * unchanged. The walk reports a name at each place where it is free, and the collector drops those
 * declared around it and merges the rest into one entry per name. A rule with a request inside
 * starts a collection of its own, whose result is filtered again by the outer declarations.
 */
#include "morvex-engine/src/execution/compiler/free_names.hpp"

#include <algorithm>
#include <ranges>
#include <unordered_map>
#include <unordered_set>

#include "morvex-engine/src/execution/compiler/question_places.hpp"
#include "morvex-engine/src/execution/compiler/request_places.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-ir/src/budget.hpp"

namespace morvex_engine::execution::compiler {

using morvex_ir::Children;

namespace {

// Keeps a work list instead of recursing, so deep terms don't use up the stack. It holds the
// callback by reference, which therefore has to outlive the walk.
class TermWalk {
 public:
  TermWalk(const Session& session, const std::function<void(SymbolId, NameUse)>& see)
      : session_(session), terms_(session.terms), see_(see) {}

  bool run(TermId term) {
    bool defines = false;
    open({term}, 0);
    while (!pending_.empty()) {
      const Place place = pending_.back();
      pending_.pop_back();
      if (const auto name = terms_.symbol(place.term)) {
        if (std::ranges::find(scopes_[place.scope], *name) == scopes_[place.scope].end()) see_(*name, place.use);
        continue;
      }
      // A shared term is walked once per scope, not once overall, since a name free in one scope
      // may be bound in another. Term 7 in scope 2 has the key 7 << 32 | 2. Symbols are handled
      // before this, because the same one may stand in places with different uses.
      if (!seen_.insert(uint64_t{place.term.value} << 32 | place.scope).second) continue;
      if (const EmbeddedRequest* request = session_.embedded_request(place.term)) {
        defines |= request->defines;
        // The call's first argument lists what stands in the request's places, in step with
        // request.names.
        open_embedded(*request, terms_.children(terms_.children(place.term)[0]), place.scope);
      } else if (const auto form = morvex_rewriter::binding_form(terms_, place.term)) {
        open_form(place, *form);
      } else {
        open(terms_.children(place.term), place.scope);
      }
    }
    return defines;
  }

 private:
  struct Place {
    TermId term;
    uint32_t scope;
    // Matters only when the term is itself a symbol; the parts of a larger term are pushed as Read
    // again.
    NameUse use = NameUse::Read;
  };

  void open(Children parts, uint32_t scope) {
    charge_visit(terms_, parts.size());
    // Pushed last to first, so that they are popped, and their names reported, from left to right.
    for (TermId part : std::views::reverse(parts)) {
      if (!terms_.is_literal(part)) pending_.push_back({part, scope});
    }
  }

  void open_embedded(const EmbeddedRequest& request, Children places, uint32_t scope) {
    for (size_t at = places.size(); at-- > 0;) pending_.push_back({places[at], scope, request.names[at].use});
  }

  // The bounds beside the names lie outside.
  void open_form(Place place, const morvex_rewriter::BindingForm& form) {
    const Children parts = terms_.children(place.term);
    // The body is part 0 or 1, and the declaration is the other one.
    const Children declaration = terms_.children(parts[1 - form.body]);
    std::vector<SymbolId> bound = scopes_[place.scope];
    for (TermId name : form.names) {
      if (const auto symbol = terms_.symbol(name)) bound.push_back(*symbol);
    }
    // Scopes stay until the walk ends, since pending places and the keys in seen_ refer to them by
    // index.
    scopes_.push_back(std::move(bound));
    open({parts[form.body]}, static_cast<uint32_t>(scopes_.size() - 1));
    // In {i, 1, n} the single name i is skipped, and 1 and n belong to the outer scope. A
    // declaration that is a bare symbol has no children to skip.
    if (!declaration.empty()) open(declaration.subspan(form.names.size()), place.scope);
  }

  const Session& session_;
  const morvex_ir::TermStore& terms_;
  const std::function<void(SymbolId, NameUse)>& see_;
  std::vector<std::vector<SymbolId>> scopes_{{}};  // the names bound around a place
  std::vector<Place> pending_;
  std::unordered_set<uint64_t> seen_;
};

class Collector final : public RequestPlaces {
 public:
  explicit Collector(const Session& session) : session_(session) {}
  FreeNames found;
  // The overrides can't return an error, so it waits here until free_names looks.
  std::optional<Diagnostic> failure;

  TermId term(TermId term) override {
    found.defines |= for_free_names(session_, term, [this](SymbolId name, NameUse use) { see(name, use); });
    return term;
  }
  SymbolId written(SymbolId name) override { return see(name, NameUse::Written), name; }
  TermId written_term(TermId term) override {
    if (const auto name = session_.terms.symbol(term)) see(*name, NameUse::Written);
    return term;
  }
  SymbolId declared(SymbolId name) override { return declared_.push_back(name), name; }
  TermId declared_term(TermId term) override {
    if (const auto name = session_.terms.symbol(term)) declared_.push_back(*name);
    return term;
  }
  // Remembers how many names were declared: opened at 2 with three more added, closing cuts the
  // list back to 2. Calls must be paired.
  void open_scope() override { scopes_.push_back(declared_.size()); }
  void close_scope() override {
    declared_.resize(scopes_.back());
    scopes_.pop_back();
  }

  control::TermPattern pattern(const control::TermPattern& pattern) override {
    for (TermId literal : literals_of(pattern)) term(literal);
    return pattern;
  }
  DomainQuestion question(const DomainQuestion& question) override {
    if (question.ordinary) term(*question.ordinary);
    const NameUse use = question.request.domain() == Domain::Solve ? NameUse::SolvedFor : NameUse::Asked;
    const auto ask = [this, use](SymbolId name) { return see(name, use), name; };
    const auto read_matrix = [this](const MatrixOperand& operand) {
      if (const auto* name = std::get_if<SymbolId>(&operand.value)) see(*name, NameUse::Read);
      return operand;
    };
    rebuild(question.request,
            {.term = [this](TermId asked) { return term(asked); }, .name = ask, .matrix = read_matrix});
    return question;
  }
  // A rule keeps the values that outer names have when it is made.
  CompiledRuleId rule(ExtensionOperatorId function, CompiledRuleId rule) override {
    const auto name = session_.extensions.name(function);
    const auto symbol = name ? session_.terms.symbols.find(*name) : std::nullopt;
    // A rule for a function declared within the request defines nothing outside it. One whose name
    // has no symbol counts as defining.
    found.defines |= !symbol || !is_declared(*symbol);
    const CompiledRule& entry = session_.compiled_rules[rule.value];
    const auto* simple = std::get_if<TermRule>(&entry);
    const auto& inner = simple ? simple->pattern : std::get<std::shared_ptr<RequestRule>>(entry)->pattern;
    open_scope();
    // Declared before the literals and the replacement are visited, so for f[x_] := x + a only a
    // is found.
    for (SymbolId name : names_of(inner)) declared(name);
    pattern(inner);
    if (simple) {
      // The inner collection knows nothing of the names declared here, so both see and the test
      // for writes check them again.
      term(simple->replacement);
    } else if (auto names = free_names(session_, *std::get<std::shared_ptr<RequestRule>>(entry)->request)) {
      for (const FreeName& name : names->names) {
        see(name.symbol, NameUse::Read);
        found.defines |= name.use == NameUse::Written && !is_declared(name.symbol);
      }
      found.defines |= names->defines;
    } else {
      failure = std::move(names).error();
    }
    close_scope();
    return rule;
  }

 private:
  bool is_declared(SymbolId name) const { return std::ranges::find(declared_, name) != declared_.end(); }
  void see(SymbolId name, NameUse use) {
    if (is_declared(name)) return;
    const auto [place, is_new] = places_.try_emplace(name, found.names.size());
    if (is_new) found.names.push_back({name, use});
    NameUse& known = found.names[place->second].use;
    // The order of the enumerators in NameUse decides which use wins, so changing it changes the
    // result.
    known = std::max(known, use);
  }

  const Session& session_;
  std::unordered_map<SymbolId, size_t> places_;
  std::vector<SymbolId> declared_;
  std::vector<size_t> scopes_;
};

}  // namespace

bool for_free_names(const Session& session, TermId term, const std::function<void(SymbolId, NameUse)>& see) {
  return !session.terms.is_literal(term) && TermWalk(session, see).run(term);
}

Result<FreeNames> free_names(const Session& session, const MorvexRequest& request) {
  Collector collector(session);
  TRY(rebuild(request, collector));
  // Without this check, names gathered despite a failed inner request would pass for the complete
  // list.
  if (collector.failure) return *std::move(collector.failure);
  return std::move(collector.found);
}

}  // namespace morvex_engine::execution::compiler
