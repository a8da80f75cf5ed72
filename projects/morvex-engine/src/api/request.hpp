// MorvexRequest: what a dialect hands to the engine, one for each evaluation.
//
// A request is a term to evaluate, a change of the session's definitions, a tree of control forms, or a question to a
// mathematical domain. Its terms are in the session's store already. A copy is cheap and shares the tree.
#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <utility>
#include <variant>

#include "morvex-engine/src/domains/dispatch.hpp"
#include "morvex-engine/src/names.hpp"

namespace morvex_engine {

struct ControlPlan;

// Where a written name lives.
enum class BindingOrigin : uint8_t {
  Module,    // declared in the innermost frame
  Block,     // the same, for a dynamic scope
  Ordinary,  // in the innermost frame that holds the name, else in the session
};

namespace command {

struct Define {
  SymbolId symbol;
  TermId value;
  bool delayed = false;  // the value is kept unevaluated
  BindingOrigin origin = BindingOrigin::Ordinary;
};
struct DefineMatrix {
  SymbolId symbol;
  MatrixRef matrix;
  BindingOrigin origin = BindingOrigin::Ordinary;
};
struct RegisterRuleDispatch {
  uint32_t target = 0;  // a dispatch table; for a rule that holds a request, an extension head
  CompiledRuleId rule;
};
struct ClearDefinition {
  SymbolId symbol;
  BindingOrigin origin = BindingOrigin::Ordinary;
};

}  // namespace command

struct SessionCommand {
  std::variant<command::Define, command::DefineMatrix, command::RegisterRuleDispatch, command::ClearDefinition> form;

  std::string_view name() const;  // "Define", "ClearDefinition"
};

struct EvaluateTerm {
  TermId term;
};

class MorvexRequest {
 public:
  using Plan = std::shared_ptr<const ControlPlan>;  // never null
  using Form = std::variant<EvaluateTerm, SessionCommand, Plan, DomainQuestion>;
  enum class Kind : uint8_t { EvaluateTerm, SessionCommand, RunControl, Domain };  // the alternatives of `Form`

  MorvexRequest(EvaluateTerm term) : form_(term) {}
  MorvexRequest(SessionCommand command) : form_(command) {}
  MorvexRequest(ControlPlan plan);
  MorvexRequest(DomainQuestion question) : form_(std::move(question)) {}

  Kind kind() const { return Kind{static_cast<uint8_t>(form_.index())}; }
  const Form& form() const { return form_; }
  std::string_view intent() const;  // "Term", "Command", "Control" or "Goal"
  std::string_view name() const;    // of the command, the plan or the domain; empty for a term

 private:
  Form form_;
};

}  // namespace morvex_engine
