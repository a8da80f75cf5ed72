/*
 * Holds the session's definitions in maps that lead from one to the next: a name to a value or to
 * an extension head, a head to its request rules and to a dispatch table, and the table to a list
 * of term rules. Changes raise revision_, and those to rules raise rules_revision_ as well. Rule
 * lists are changed through own, so a list that a reader holds stays as it was.
 */
#include "morvex-engine/src/runtime/definitions.hpp"

#include <algorithm>
#include <functional>

#include "morvex-rewriter/src/binder.hpp"

namespace morvex_engine {

namespace {

using morvex_rewriter::TermPattern;

// Readers may hold the list, so a change goes to a list that nobody else has.
template <class Rule>
std::vector<Rule>& own(std::shared_ptr<std::vector<Rule>>& list) {
  // A new table starts with no list; it is made with the first rule, so the readers below test for
  // null.
  if (!list) {
    list = std::make_shared<std::vector<Rule>>();
  } else if (list.use_count() > 1) {
    list = std::make_shared<std::vector<Rule>>(*list);
  }
  return *list;
}

template <class Rule>
DefinitionLayer::Rules<Rule> no_rules() {
  static const DefinitionLayer::Rules<Rule> none = std::make_shared<const std::vector<Rule>>();
  return none;
}

// How narrow the pattern of an argument is.
enum class Rank : uint8_t { Blank, Restricted, Literal };

// For f[0, n_, n_] the ranks are Literal, Blank and Restricted: the second n takes only what the
// first one took, so it is narrower than a blank.
std::vector<Rank> ranks_of(const TermPattern& call) {
  using Kind = TermPattern::Kind;
  std::vector<Rank> ranks;
  std::vector<SymbolId> names;
  for (const TermPattern& argument : call.parts()) {
    bool is_repeated = false;
    const TermPattern* inner = &argument;
    for (; inner->kind() == Kind::Named; inner = &inner->inner()) {
      is_repeated |= std::ranges::find(names, inner->name()) != names.end();
      names.push_back(inner->name());
    }
    const bool takes_all = inner->kind() == Kind::Blank && !is_repeated;
    ranks.push_back(inner->kind() == Kind::Literal ? Rank::Literal : takes_all ? Rank::Blank : Rank::Restricted);
  }
  return ranks;
}

// Narrower in some argument, and wider in none.
bool outranks(const std::vector<Rank>& ranks, const std::vector<Rank>& others) {
  // Ranks {Literal, Blank} outrank {Blank, Blank}, but neither of {Literal, Blank} and {Blank,
  // Literal} outranks the other. Lists of different lengths never do.
  return ranks != others && std::ranges::equal(ranks, others, std::greater_equal());
}

}  // namespace

std::optional<LocalBinding> DefinitionLayer::find(SymbolId name) const {
  const auto found = bindings_.find(name);
  return found == bindings_.end() ? std::nullopt : std::optional(found->second);
}

std::optional<ExtensionOperatorId> DefinitionLayer::head_of(SymbolId name) const {
  const auto found = heads_.find(name);
  return found == heads_.end() ? std::nullopt : std::optional(found->second);
}

void DefinitionLayer::bind(SymbolId name, LocalBinding binding) {
  ++revision_;
  bindings_.insert_or_assign(name, binding);
  drop_head(name);
}

void DefinitionLayer::drop_head(SymbolId name) {
  const auto found = heads_.find(name);
  // The head goes by value, since clear_extension erases the entry that found points to.
  if (found != heads_.end()) clear_extension(found->second);
}

void DefinitionLayer::write_binding(SymbolId name, TermId term) { bind(name, LocalBinding::of(term)); }

void DefinitionLayer::write_residual_binding(SymbolId name, TermId term) { bind(name, LocalBinding::residual(term)); }

void DefinitionLayer::write_matrix_binding(SymbolId name, MatrixRef matrix) { bind(name, LocalBinding::of(matrix)); }

void DefinitionLayer::clear_symbol(SymbolId name) {
  ++revision_;
  bindings_.erase(name);
  drop_head(name);
}

void DefinitionLayer::clear_extension(ExtensionOperatorId head) {
  ++revision_;
  if (const auto table = table_of_.find(head); table != table_of_.end()) {
    ++rules_revision_;
    tables_.erase(table->second);
    table_of_.erase(table);
  }
  request_rules_.erase(head);
  std::erase_if(heads_, [head](const auto& entry) { return entry.second == head; });
}

void DefinitionLayer::clear() {
  // The revisions rise rather than start again, so a revision noted before the clear can't come up
  // a second time.
  ++revision_;
  ++rules_revision_;
  bindings_.clear();
  heads_.clear();
  tables_.clear();
  table_of_.clear();
  request_rules_.clear();
  // Table numbers do start again, so an id from before the clear must not be used after it.
  next_table_ = 0;
}

DispatchTableId DefinitionLayer::alloc_dispatch_table() {
  ++revision_;
  const DispatchTableId id(next_table_);
  // Stops at the last number instead of wrapping round to 0.
  if (next_table_ != UINT32_MAX) ++next_table_;
  tables_.try_emplace(id);
  return id;
}

DispatchTableId DefinitionLayer::ensure_table_for_operator(ExtensionOperatorId head) {
  const auto found = table_of_.find(head);
  return found != table_of_.end() ? found->second : table_of_.emplace(head, alloc_dispatch_table()).first->second;
}

void DefinitionLayer::append_rule(DispatchTableId table, TermPattern pattern, TermId replacement) {
  ++revision_;
  ++rules_revision_;
  // Term rules are tried in the order they came, with no sorting by rank as for request rules.
  own(tables_[table]).push_back({std::move(pattern), replacement});
}

void DefinitionLayer::register_extension_rule_for_symbol(SymbolId name, ExtensionOperatorId head, TermPattern pattern,
                                                         TermId replacement) {
  // Only the value is erased here. clear_symbol would also drop the head with the rules it has,
  // and defining f[1] would lose the f[0] defined before it.
  bindings_.erase(name);
  heads_.insert_or_assign(name, head);
  append_rule(ensure_table_for_operator(head), std::move(pattern), replacement);
}

DispatchTableId DefinitionLayer::register_extension_request_rule(const morvex_ir::TermStore& terms,
                                                                 ExtensionOperatorId head,
                                                                 std::shared_ptr<RequestRule> rule) {
  ++revision_;
  ++rules_revision_;
  auto& rules = own(request_rules_[head]);
  const auto same = std::ranges::find_if(
      rules, [&](const auto& old) { return morvex_rewriter::same_pattern(terms, old->pattern, rule->pattern); });
  if (same != rules.end()) {
    *same = std::move(rule);
  } else {
    const std::vector<Rank> ranks = ranks_of(rule->pattern);
    const auto is_wider = [&](const auto& old) { return outranks(ranks, ranks_of(old->pattern)); };
    // With no wider rule, find_if gives the end and the new one is tried last.
    rules.insert(std::ranges::find_if(rules, is_wider), std::move(rule));
  }
  // A head with request rules alone gets a table too: clear_extension raises rules_revision_ only
  // for a head that has one.
  return ensure_table_for_operator(head);
}

DefinitionLayer::Rules<TermRule> DefinitionLayer::extension_dispatch_rules(ExtensionOperatorId head) const {
  const auto table = table_of_.find(head);
  if (table == table_of_.end()) return no_rules<TermRule>();
  const auto rules = tables_.find(table->second);
  return rules == tables_.end() || !rules->second ? no_rules<TermRule>() : rules->second;
}

DefinitionLayer::Rules<std::shared_ptr<RequestRule>> DefinitionLayer::extension_request_dispatch_rules(
    ExtensionOperatorId head) const {
  const auto rules = request_rules_.find(head);
  return rules == request_rules_.end() || !rules->second ? no_rules<std::shared_ptr<RequestRule>>() : rules->second;
}

}  // namespace morvex_engine
