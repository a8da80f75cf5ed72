// DefinitionLayer: what the user has defined, for the length of a session. The value of each name, and the rules of
// each extension head.
//
// A name has at most one of a term, a residual term, a matrix and an extension head with rules; writing one drops the
// others. Rules are tried in the order of their list. Readers get copies, since whatever runs next may change the
// layer; a list of rules is copied as one pointer.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <unordered_map>
#include <variant>
#include <vector>

#include "morvex-engine/src/api/request.hpp"
#include "morvex-engine/src/names.hpp"
#include "morvex-engine/src/runtime/local_frames.hpp"
#include "morvex-rewriter/src/pattern.hpp"

namespace morvex_engine {

struct CompiledRequest;

struct TermRule {
  morvex_rewriter::TermPattern pattern;
  TermId replacement;
};

struct RequestRule {
  morvex_rewriter::TermPattern pattern;
  std::shared_ptr<const MorvexRequest> request;
  std::shared_ptr<const CompiledRequest> compiled;  // made at the first call
  std::optional<bool> assigns = {};                 // changes something outside itself; known once it was registered
};

// An entry of the session's table of rules, by `CompiledRuleId`.
using CompiledRule = std::variant<TermRule, std::shared_ptr<RequestRule>>;

class DefinitionLayer {
 public:
  template <class Rule>
  using Rules = std::shared_ptr<const std::vector<Rule>>;  // never null

  // The value of a name: a term, a residual term or a matrix.
  std::optional<LocalBinding> find(SymbolId name) const;
  bool holds_values() const { return !bindings_.empty(); }
  // The extension head whose rules the name carries.
  std::optional<ExtensionOperatorId> head_of(SymbolId name) const;

  // No name has a value, and no head a rule.
  bool empty() const { return bindings_.empty() && tables_.empty() && request_rules_.empty(); }

  void write_binding(SymbolId name, TermId term);
  void write_residual_binding(SymbolId name, TermId term);
  void write_matrix_binding(SymbolId name, MatrixRef matrix);
  void clear_symbol(SymbolId name);
  // Drops the rules of a head, and the head from every name that carries it.
  void clear_extension(ExtensionOperatorId head);
  void clear();

  DispatchTableId alloc_dispatch_table();
  DispatchTableId ensure_table_for_operator(ExtensionOperatorId head);
  void append_rule(DispatchTableId table, morvex_rewriter::TermPattern pattern, TermId replacement);
  void register_extension_rule_for_symbol(SymbolId name, ExtensionOperatorId head, morvex_rewriter::TermPattern pattern,
                                          TermId replacement);
  // A rule whose pattern is equal, up to the names of its variables, takes the place of the old one. Any other goes
  // before the first that it is narrower than: f[0] before f[n_Integer], and that before f[n_].
  DispatchTableId register_extension_request_rule(const morvex_ir::TermStore& terms, ExtensionOperatorId head,
                                                  std::shared_ptr<RequestRule> rule);

  Rules<TermRule> extension_dispatch_rules(ExtensionOperatorId head) const;
  Rules<std::shared_ptr<RequestRule>> extension_request_dispatch_rules(ExtensionOperatorId head) const;

  // Rises with every change, also with one that repeats the same value: the matrix behind a reference may be new.
  uint64_t revision() const { return revision_; }
  // Rises only when a rule comes or goes.
  uint64_t rules_revision() const { return rules_revision_; }

 private:
  template <class Rule>
  using RuleList = std::shared_ptr<std::vector<Rule>>;

  void bind(SymbolId name, LocalBinding binding);
  void drop_head(SymbolId name);

  std::unordered_map<SymbolId, LocalBinding> bindings_;
  std::unordered_map<SymbolId, ExtensionOperatorId> heads_;
  std::unordered_map<DispatchTableId, RuleList<TermRule>> tables_;
  std::unordered_map<ExtensionOperatorId, DispatchTableId> table_of_;
  std::unordered_map<ExtensionOperatorId, RuleList<std::shared_ptr<RequestRule>>> request_rules_;
  uint32_t next_table_ = 0;
  uint64_t revision_ = 1;
  uint64_t rules_revision_ = 1;
};

}  // namespace morvex_engine
