// A pure function is kept as a rule whose request is its body. So it is compiled at its first call, and every further
// one only puts in its arguments.
#include "morvex-engine/src/terms/apply.hpp"

#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-engine/src/terms/names.hpp"
#include "morvex-engine/src/terms/patterns.hpp"

namespace morvex_engine {

using morvex_ir::TermKind;
using morvex_rewriter::BindingMap;

namespace {

// Looks up or makes the rule of the function, binds the parameters and runs the rule. The caller
// must have checked with `takes_arguments` that there is an argument for each parameter, since
// they are indexed without a test; further ones are left unread.
Maybe<TermId> call_pure_function(Session& session, TermId function, std::span<const SymbolId> parameters,
                                 Terms arguments) {
  std::shared_ptr<RequestRule> rule;
  if (const auto* known = session.functions.find(function)) {
    // Taking a share in the rule keeps it alive while the body runs, whatever nested calls do to
    // the table.
    rule = *known;
  } else {
    const TermId body = session.terms.children(function).back();
    rule = std::make_shared<RequestRule>();
    rule->request = std::make_shared<const MorvexRequest>(EvaluateTerm{body});
    // Entered before the body runs, so that a call of the same function from within its body can
    // find the rule.
    session.functions.insert(function, rule);
  }
  BindingMap values;
  for (size_t at = 0; at < parameters.size(); ++at) values.insert(parameters[at], arguments[at]);
  FinalValues final_values(session);
  final_values.add(function);
  const auto result = TRY(execute_rule(session, *rule, values));
  if (!result) return std::nullopt;
  return TRY(session.results.require_symbolic_term(*result));
}

}  // namespace

// An empty row and none differ: Function[body] has no parameters but can be called, while none
// says that the term is no function to be called this way. A list of parameters with anything but
// names in it gives none as a whole.
std::optional<std::vector<SymbolId>> function_binders(const Session& session, TermId function) {
  const TermStore& terms = session.terms;
  const Terms parts = terms.children(function);
  const bool is_function = terms.is_application(function, SemanticOperator::Function);
  // The order matters: `back` may be read only once the parts are known not to be empty.
  if (!is_function || parts.empty() || parts.size() > 2 || has_slot(session, parts.back())) return std::nullopt;
  if (parts.size() == 1) return std::vector<SymbolId>();
  if (const auto single = terms.symbol(parts[0])) return std::vector{*single};
  if (!terms.is_kind(parts[0], TermKind::Collection)) return std::nullopt;
  std::vector<SymbolId> parameters;
  for (TermId item : terms.children(parts[0])) {
    const auto name = terms.symbol(item);
    if (!name) return std::nullopt;
    parameters.push_back(*name);
  }
  return parameters;
}

// With two parameters, three arguments are accepted in the ordinary mode and refused in the
// matrix-surface mode; one argument is too few in both.
bool takes_arguments(const Session& session, const std::vector<SymbolId>& parameters, size_t arguments) {
  return session.matrix_surface_mode ? parameters.size() == arguments : parameters.size() <= arguments;
}

bool is_operator_value(const TermStore& terms, TermId function) {
  return terms.is_kind(function, TermKind::Application) && terms.children(function).empty();
}

bool is_handle(const Session& session, TermId term) {
  const Terms parts = session.terms.children(term);
  return parts.size() == 1 && session.terms.text(parts[0]) && head_name(session, term) == "FunctionHandle";
}

bool is_function_value(const Session& session, TermId term) {
  return session.terms.is_application(term, SemanticOperator::Function) || is_handle(session, term);
}

TermId function_by_name(Session& session, TermId function) {
  const auto name = is_handle(session, function) ? *session.terms.text(session.terms.children(function)[0])
                                                 : symbol_name(session, function);
  if (!name) return function;
  // The session's lookup is optional. Without it the name is taken as an extension's head.
  const ApplicationHead head =
      session.head_by_name ? session.head_by_name(session, *name) : session.extensions.intern(*name);
  // The empty row of arguments is what `is_operator_value` recognises later.
  return session.terms.push_application(head, {});
}

// Takes f and f[] alike, the one by its symbol and the other by its extension head. An operator
// value whose head is no extension has no name to look up and comes back unchanged, as does a name
// whose binding isn't a term.
TermId held_function(const Session& session, TermId function) {
  const bool is_call = is_operator_value(session.terms, function);
  const auto head = is_call ? session.terms.head(function)->extension() : std::nullopt;
  const auto name = head ? head_to_read(session, *head) : session.terms.symbol(function);
  const auto binding = name ? session.find_binding(*name) : std::nullopt;
  return binding && binding->kind == LocalBinding::Kind::Term ? binding->term : function;
}

Maybe<TermId> try_apply_callable(Session& session, TermId function, Terms arguments) {
  if (const auto parameters = function_binders(session, function)) {
    if (!takes_arguments(session, *parameters, arguments.size())) return std::nullopt;
    return call_pure_function(session, function, *parameters, arguments);
  }
  // Comes after the pure functions, so what arrives here is an operator value or nothing that can
  // be called. Sin[] with the argument x is rebuilt as Sin[x] and evaluated.
  if (arguments.size() != 1 || !is_operator_value(session.terms, function)) return std::nullopt;
  return TRY(re_eval_term(session, rebuild_application(session, function, arguments)));
}

Result<TermId> evaluate_apply_head_terms(Session& session, TermId head, Terms arguments) {
  // A failure inside the call is passed on by TRY; only none, which means that nothing was called,
  // leads to the ApplyHead term.
  if (const auto called = TRY(try_apply_callable(session, head, arguments))) return *called;
  std::vector<TermId> parts{head};
  parts.insert(parts.end(), arguments.begin(), arguments.end());
  return push_semantic(session, SemanticOperator::ApplyHead, parts);
}

}  // namespace morvex_engine
