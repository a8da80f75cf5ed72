// Walks a request, with all requests inside it, and rebuilds it from what is answered at each place that names
// something: terms, names that are written or counted with, patterns, questions to domains and rules.
#pragma once

#include "morvex-engine/src/api/request/control_plan.hpp"
#include "morvex-engine/src/names.hpp"

namespace morvex_engine::execution::compiler {

// Answers with the thing itself unless told otherwise.
class RequestPlaces {
 public:
  virtual ~RequestPlaces() = default;

  virtual TermId term(TermId term) { return term; }
  // The name is defined, cleared, changed in part, or counted with.
  virtual SymbolId written(SymbolId name) { return name; }
  // The same where the name stands as a term.
  virtual TermId written_term(TermId name) { return name; }
  // The name is declared: from here to the end of the scope it means something else.
  virtual SymbolId declared(SymbolId name) { return written(name); }
  virtual TermId declared_term(TermId name) { return written_term(name); }
  virtual void open_scope() {}
  virtual void close_scope() {}
  virtual control::TermPattern pattern(const control::TermPattern& pattern) { return pattern; }
  virtual DomainQuestion question(const DomainQuestion& question) { return question; }
  // It is given to the function.
  virtual CompiledRuleId rule(ExtensionOperatorId, CompiledRuleId rule) { return rule; }
};

// Refused only when requests are nested too deeply.
Result<MorvexRequest> rebuild(const MorvexRequest& request, RequestPlaces& places);

}  // namespace morvex_engine::execution::compiler
