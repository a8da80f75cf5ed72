// Calls of names that aren't built in: user functions, and heads that nobody has defined.
#include <algorithm>

#include "morvex-engine/src/execution/execution_host/arrays.hpp"
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "morvex-engine/src/execution/execution_host/matrix_heads.hpp"
#include "morvex-engine/src/execution/execution_host/skipped.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/apply.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-engine/src/terms/names.hpp"
#include "morvex-engine/src/terms/patterns.hpp"

namespace morvex_engine {

using morvex_rewriter::BindingMap;
using morvex_rewriter::TermPattern;

namespace {

// Whether a rule that doesn't match could, if the values of the opaque parts were known.
bool may_match(Session& session, const TermPattern& rule, Terms arguments) {
  using Kind = TermPattern::Kind;
  if (rule.parts().size() != arguments.size()) return false;
  // Each name with the arguments it has stood for so far. For a rule f[x_, x_] called as f[a, b],
  // the second x is held against a, and the rule is out if b surely differs from a.
  std::vector<std::pair<SymbolId, TermId>> named;
  for (size_t at = 0; at < arguments.size(); ++at) {
    const TermId argument = arguments[at];
    const TermPattern* pattern = &rule.parts()[at];
    // A pattern may carry several names, one inside another. They are peeled off one by one, and
    // the loop ends at the pattern beneath them.
    for (; pattern->kind() == Kind::Named; pattern = &pattern->inner()) {
      for (const auto& [name, earlier] : named) {
        if (name == pattern->name() && !may_be_same(session, earlier, argument)) return false;
      }
      named.emplace_back(pattern->name(), argument);
    }
    // Made anew for every argument and then dropped: only whether the pattern fits counts here,
    // and names that come twice are handled by the list above.
    BindingMap bindings;
    // A literal needs only a possible equality, and an unknown list passes for every other
    // pattern. Anything else has to match as it stands.
    const bool fits = pattern->kind() == Kind::Literal ? may_be_same(session, pattern->term(), argument)
                                                       : is_unknown_list(session, argument) ||
                                                             match_pattern(session.terms, argument, *pattern, bindings);
    if (!fits) return false;
  }
  return true;
}

// Heads that mean something without being operators, some of them with these arguments only.
Maybe<HostOutcome> apply_known_head(ExecutionHost& host, ExtensionOperatorId head, Terms arguments) {
  using enum SemanticOperator::Kind;
  Session& session = host.session();
  const auto name = session.extensions.name(head);
  const auto apply = [&](SemanticOperator operation) -> Maybe<HostOutcome> {
    return TRY(host.apply_to_terms(operation, arguments));
  };
  // Tried before the modes part, so it holds in both. A second argument that is no number, such as
  // a list of positions, isn't taken here and the call goes on to the later steps of
  // call_function.
  if (name == "Extract" && arguments.size() == 2 && session.terms.number(arguments[1])) return apply(Extract);
  if (session.matrix_surface_mode) {
    // The function value is already the first argument, where ApplyHead expects the head, so the
    // arguments can be passed on unchanged.
    const bool calls = name == "feval" && !arguments.empty() && is_function_value(session, arguments[0]);
    if (calls) return apply(ApplyHead);
    const bool is_value = name == "FunctionHandle";
    // Such a term is a finished value, so it is a plain answer and not a residual one.
    return is_value ? std::optional(answer(session.terms.push_application(head, arguments))) : std::nullopt;
  }
  if (name == "Total" && arguments.size() == 1) return apply(Sum);
  return name == "List" ? std::optional(answer(TRY(new_list(session, arguments)))) : std::nullopt;
}

// The call of a name's current value, as for a parameter. None where there is no other function to call.
Maybe<HostOutcome> call_value(ExecutionHost& host, SymbolId name, Terms arguments) {
  const Session& session = host.session();
  const TermId value = TRY(host.slot_as_term(TRY(host.read_binding(SlotValue::symbol(name))).slot()));
  // The rules of a local whose Module has ended may be those of a later call.
  const auto other = session.terms.symbol(value);
  // A name that stands for itself has no other function to offer, and calling it would lead back
  // to the same call.
  if (other && (*other == name || session.frames.ending_of(*other))) return std::nullopt;

  // Every place is first filled with the value, then all but the first are overwritten. A value g
  // with the arguments x and y gives g, x, y.
  std::vector<TermId> operands(arguments.size() + 1, value);
  std::ranges::copy(arguments, operands.begin() + 1);
  const HostOutcome called = TRY(host.apply_to_terms(SemanticOperator::ApplyHead, operands));
  const bool stays = called.slot().is(SlotValue::Kind::Term) &&
                     session.terms.is_application(called.slot().as_term(), SemanticOperator::ApplyHead);
  // An ApplyHead that comes back means that the value couldn't be called, so the run has to be
  // marked even if the operator gave a plain answer.
  return stays ? HostOutcome::residual(called.slot()) : called;
}

}  // namespace

Outcome ExecutionHost::apply_extension(uint32_t extension, Args operands) {
  const ExtensionOperatorId function(extension);
  if (const auto number = morvex_ir::private_number(function)) {
    return run_embedded(session_.embedded.entries[*number], function, TRY(slots_as_terms(operands)));
  }
  if (session_.matrix_surface_mode) {
    // Needs the slots as they came, because slots_as_terms would turn a matrix into a list.
    if (auto count = TRY(apply_num_elements(*this, function, operands))) return *std::move(count);
  }
  return call_function(function, TRY(slots_as_terms(operands)));
}

// The order decides which meaning wins: request rules, term rules, matrix heads, other known
// heads, the current value of the name, and matrix operators last. A user's rule thus goes before
// a built-in meaning of the same head. What none of them takes stays as a residual call.
Outcome ExecutionHost::call_function(ExtensionOperatorId function, Terms arguments) {
  const auto unevaluated = [&]() -> Outcome {
    // A call may not simply stay if an assignment would go unrun with it; that is a failure
    // instead.
    if (skips_function(session_, function, arguments)) return host_diagnostic("assignment_not_run");
    return HostOutcome::residual(SlotValue::term(push_extension(session_, function, arguments)));
  };
  // Held here, since a call may change them.
  const auto request_rules = session_.definitions.extension_request_dispatch_rules(function);
  for (const auto& rule : *request_rules) {
    const auto bindings = match_call(session_, function, rule->pattern, arguments);
    if (!bindings) {
      spend(session_, 1);  // a loop can make very many rules
      // A later rule may only answer when this one surely isn't meant.
      const auto is_open = [&](TermId argument) { return has_unknown_part(session_, argument); };
      // With rules for f[0] and then f[n_], an argument that may yet turn out to be 0 leaves the
      // call as it is, since the second rule could give a wrong answer.
      if (!session_.matrix_surface_mode && std::ranges::any_of(arguments, is_open) &&
          may_match(session_, rule->pattern, arguments)) {
        return unevaluated();
      }
      continue;
    }
    FinalValues final_values(session_);
    // The arguments have to be added before the rule runs, and final_values lives until the
    // return, so it spans the whole execution.
    for (TermId argument : arguments) final_values.add(argument);
    const auto result = TRY(execute_rule(session_, *rule, *bindings));
    // The first rule that matches settles the call. If it gives no result the call stays, and
    // later rules aren't tried.
    return result ? answer(TRY(session_.results.require_symbolic_term(*result))) : unevaluated();
  }
  const auto term_rules = session_.definitions.extension_dispatch_rules(function);
  // Reached only when no request rule matched or might have matched. A term rule that doesn't
  // match is passed over without asking whether it could; the first that does has its replacement
  // filled in and evaluated again.
  for (const TermRule& rule : *term_rules) {
    const auto bindings = match_call(session_, function, rule.pattern, arguments);
    if (bindings) return answer(TRY(re_eval_term(session_, substitute_binds(session_, rule.replacement, *bindings))));
  }
  if (const auto known = TRY(apply_matrix_head(*this, function, arguments))) return *known;
  if (const auto known = TRY(apply_known_head(*this, function, arguments))) return *known;
  if (const auto name = head_to_read(session_, function)) {
    // No answer here means that the name's value offers nothing else to call, and the search goes
    // on below.
    if (const auto called = TRY(call_value(*this, *name, arguments))) return *called;
  }
  if (const auto operation = matrix_operator(session_, function)) {
    return apply_to_terms(*operation, arguments);
  }
  return unevaluated();
}

}  // namespace morvex_engine
