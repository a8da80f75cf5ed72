// Names, scopes, lists written out, and the registration of rules.
#include <algorithm>
#include <vector>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "morvex-engine/src/execution/execution_host/skipped.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-engine/src/terms/names.hpp"
#include "morvex-engine/src/terms/patterns.hpp"

namespace morvex_engine {

using Kind = SlotValue::Kind;

namespace {

HostOutcome done() { return HostOutcome::value(SlotValue::unit()); }

// Dialects declare other names in the same way, but only a Module's locals are fresh ones, such as w$1.
bool is_module_local(const Session& session, SymbolId name, BindingOrigin origin) {
  // The search starts at index 1, so a leading $ doesn't count: w$1 is a module local, $x isn't.
  return origin == BindingOrigin::Module && !session.matrix_surface_mode &&
         session.terms.symbols.name(name).find('$', 1) != std::string::npos;
}

// The name is the same in every call. What an earlier one left under it goes, but a recursion shares its rules.
void declare_local(Session& session, SymbolId name, LocalBinding binding) {
  if (session.frames.ending_of(name) && (has_rules(session, name) || session.definitions.find(name))) {
    session.clear_definition(name);
  }
  session.frames.declare_local(name, binding);
}

// Whether calls of the name are meant for this value from now on. Old rules would be asked before it.
bool replaces_rules(const Session& session, SymbolId name, TermId value) {
  if (session.matrix_surface_mode) return false;
  // A value that isn't a symbol falls back to name itself and so compares equal. Thus f = g
  // replaces the rules of f, while f = 3 and f = f leave them.
  return session.terms.is_application(value, SemanticOperator::Function) ||
         session.terms.symbol(value).value_or(name) != name;
}

// Finds the place for a binding in a fixed order: a declaration in the open scope, then a frame
// that already holds the name, then the session's definitions. An origin other than Ordinary
// declares only while a scope is open; at depth 0 it is handled like a plain assignment.
void bind(Session& session, SymbolId name, LocalBinding binding, BindingOrigin origin, bool delayed) {
  const bool declares = origin != BindingOrigin::Ordinary && session.frames.depth() != 0;
  if (declares && is_module_local(session, name, origin)) return declare_local(session, name, binding);
  if (declares) return session.frames.declare(name, binding);
  // True means that a frame took the binding. The definitions must then stay untouched, or an
  // assignment to a local would also change the global name.
  if (session.frames.assign(name, binding)) return;
  switch (binding.kind) {
    case LocalBinding::Kind::Cleared:
      return session.clear_definition(name);
    case LocalBinding::Kind::Matrix:
      return session.definitions.write_matrix_binding(name, binding.matrix);
    case LocalBinding::Kind::Term:
    case LocalBinding::Kind::Residual:
      break;
  }
  // Clearing has to come before the write, since clear_definition is also what unsets a name and
  // would take the new value with it.
  if (replaces_rules(session, name, binding.term)) session.clear_definition(name);
  // A delayed term is stored as a residual, which read_binding evaluates again at each read.
  if (delayed) return session.definitions.write_residual_binding(name, binding.term);
  session.definitions.write_binding(name, binding.term);
}

// What the value of a name comes to now: names in it may have got values since it was stored. The name itself has none
// meanwhile, so that x = x + 1 is 1 + x. In the matrix-surface mode a value is final.
Result<TermId> current_value(Session& session, SymbolId name, TermId value) {
  if (session.matrix_surface_mode || session.terms.is_literal(value)) return value;
  const std::vector<SymbolId>& names = names_in(session, value);
  constexpr size_t names_per_step = 8;
  // A long value costs more to look through: 17 names cost 2 steps, fewer than 8 cost none.
  spend(session, names.size() / names_per_step);
  // The value can be returned as stored if no other name in it has a binding or an ended scope
  // that always left a value. The name itself is left out, or x = x + 1 would never count as
  // settled.
  const bool is_settled = std::ranges::none_of(names, [&](SymbolId other) {
    const auto ending = session.frames.ending_of(other);
    return other != name && (session.find_binding(other) || (ending && ending->always_with_value));
  });
  if (is_settled) return value;
  HiddenNames hidden(session);
  // Has to be done before the evaluation: with x still bound, evaluating the value of x would look
  // up x again.
  hidden.add(name);
  return evaluate_value(session, value);
}

}  // namespace

// A name without a value stands for itself, so reading it answers the key. Term values go through
// current_value, which evaluates only when another name in them may have changed; residual ones
// are evaluated at every read.
Outcome ExecutionHost::read_binding(SlotValue key) {
  if (!key.is(Kind::Symbol)) return host_diagnostic("read_key_not_symbol");
  const auto binding = session_.find_binding(key.as_symbol());
  // Asked before the plain answer below, because an unbound name of this sort is reported and not
  // passed on as a symbol.
  if (!binding && is_worth_reading(session_, key.as_symbol())) return host_diagnostic("local_outside_module");
  if (!binding) return HostOutcome::value(key);
  switch (binding->kind) {
    case LocalBinding::Kind::Term:
      return answer(TRY(current_value(session_, key.as_symbol(), binding->term)));
    case LocalBinding::Kind::Matrix:
      return HostOutcome::value(shown_matrix(binding->matrix));
    case LocalBinding::Kind::Residual:
      return answer(TRY(re_eval_term(session_, binding->term)));
    case LocalBinding::Kind::Cleared:
      break;
  }
  return HostOutcome::value(key);
}

// Turns the slot into a LocalBinding first and calls bind only at the end, so a value that is
// refused leaves the name as it was. Writing Unit clears the name.
Outcome ExecutionHost::write_binding(SlotValue key, SlotValue value, uint8_t mode, uint8_t delayed) {
  if (!key.is(Kind::Symbol)) return host_diagnostic("write_key_not_symbol");
  LocalBinding binding;
  switch (value.kind()) {
    case Kind::Boolean:
    case Kind::Symbol:
      binding = LocalBinding::of(TRY(slot_as_term(value)));
      break;
    case Kind::Term:
      if (!session_.terms.contains(value.as_term())) return host_diagnostic("write_term_out_of_range");
      binding = LocalBinding::of(value.as_term());
      break;
    case Kind::Value: {
      const StoredValue* stored = session_.values.find(value.as_value());
      if (const MatrixRef* matrix = stored ? std::get_if<MatrixRef>(stored) : nullptr) {
        binding = LocalBinding::of(*matrix);
        // What an indexed assignment answered belongs to the first name that takes it.
        if (stored_ == value.as_value()) {
          // The reset makes this a one-time match. If a second name takes the same value later, it
          // goes through keep below, as a matrix now shared by two names.
          stored_.reset();
        } else {
          session_.matrices().keep(*matrix);
        }
      } else if (stored && (std::holds_alternative<TermId>(*stored) || std::holds_alternative<bool>(*stored))) {
        // Terms and booleans kept as stored values are bound as plain terms. An id that isn't
        // found has a null payload and ends in the diagnostic below.
        binding = LocalBinding::of(TRY(slot_as_term(value)));
      } else {
        return host_diagnostic("write_value_payload_unsupported").detail("value", to_string(value.as_value()));
      }
      break;
    }
    case Kind::Unit:
      binding = LocalBinding::cleared();
      break;
    case Kind::Empty:
    case Kind::Result:
    case Kind::Scope:
      return host_diagnostic("write_value_unsupported").detail("slot", to_string(value));
  }
  bind(session_, key.as_symbol(), binding, BindingOrigin{mode}, delayed != 0);
  return done();
}

// The handle is the depth before opening. At depth 2 it is 2 and the depth becomes 3; exit_scope
// then expects 3 - 1 = 2 again.
Outcome ExecutionHost::enter_scope(std::optional<SlotValue>) {
  const uint32_t scope = session_.frames.depth();
  session_.frames.open();
  return HostOutcome::value(SlotValue::scope(scope));
}

Outcome ExecutionHost::exit_scope(SlotValue scope) {
  if (!scope.is(Kind::Scope)) return host_diagnostic("exit_scope_bad_handle");
  const uint32_t depth = session_.frames.depth();
  // The depth is unsigned, so 0 is kept apart to stop 0 - 1 from wrapping around.
  const uint32_t innermost = depth == 0 ? 0 : depth - 1;
  // Scopes must be closed in the reverse order of opening. An outer handle is refused while an
  // inner scope is still open, and no frame is closed then.
  if (scope.as_scope() != innermost) return host_diagnostic("exit_scope_mismatch");
  session_.frames.close_to(innermost);
  return done();
}

Outcome ExecutionHost::construct_collection(uint32_t kind, uint32_t parameter, Args items) {
  const std::vector<TermId> terms = TRY(slots_as_terms(items));
  // One step for each item, paid before the collection is added to the terms.
  if (!spend(session_, terms.size())) return budget_exceeded();
  return answer(session_.terms.push_collection({kind, parameter}, terms));
}

// All three slots are checked before anything is registered, so a refused call leaves the rules of
// head as they were. The pattern is turned into its structural form, the replacement stays a term.
Outcome ExecutionHost::register_rule_dispatch(SlotValue head, uint32_t dispatch, SlotValue pattern,
                                              SlotValue replacement) {
  if (!head.is(Kind::Symbol)) return host_diagnostic("write_key_not_symbol");
  if (!pattern.is(Kind::Term)) return host_diagnostic("write_pattern_not_term");
  if (!replacement.is(Kind::Term)) return host_diagnostic("write_value_unsupported");
  session_.definitions.register_extension_rule_for_symbol(head.as_symbol(), ExtensionOperatorId(dispatch),
                                                          structural_pattern_from_term(session_, pattern.as_term()),
                                                          replacement.as_term());
  return done();
}

// An entry is one of two sorts, and target is read accordingly: as an extension operator for a
// RequestRule, as a dispatch table for a TermRule.
Outcome ExecutionHost::register_compiled_rule(uint32_t target, uint32_t rule) {
  if (rule >= session_.compiled_rules.size()) return host_diagnostic("compiled_rule_missing");
  // A copy, so it doesn't depend on the table while the calls below run, and it shares ownership
  // of a RequestRule.
  const CompiledRule entry = session_.compiled_rules[rule];
  if (const auto* request_rule = std::get_if<std::shared_ptr<RequestRule>>(&entry)) {
    // The new rule is compared with every old one, for its pattern and for its rank.
    constexpr uint64_t steps_per_rule = 4;
    const size_t old_rules = session_.definitions.extension_request_dispatch_rules(ExtensionOperatorId(target))->size();
    // With 10 rules already there, one more costs 40 steps, so a loop that registers rules pays
    // more with every pass.
    if (!spend(session_, steps_per_rule * old_rules)) return budget_exceeded();
    // Each pass of a loop registers this entry or a copy of it, so the answer is kept here.
    TRY(note_assignments(session_, **request_rule));
    std::shared_ptr<RequestRule> made = *request_rule;
    const auto is_literal = [&](TermId term) { return session_.terms.is_literal(term); };
    if (!std::ranges::all_of(literals_of(made->pattern), is_literal)) {
      // The values go into a new rule and the entry keeps its names. The next pass of a loop thus
      // puts in the values of that time, not those of the first pass.
      made = std::make_shared<RequestRule>(TRY(with_values(session_, made->pattern)), made->request, made->compiled,
                                           made->assigns);
      const auto is_pattern = [&](TermId term) { return has_pattern(session_, term); };
      // Can only be asked after the values are in: a name that looked like a plain literal may
      // have stood for a pattern.
      if (std::ranges::any_of(literals_of(made->pattern), is_pattern)) return rejected_statement("SetDelayed");
    }
    session_.definitions.register_extension_request_rule(session_.terms, ExtensionOperatorId(target), std::move(made));
  } else {
    const TermRule& term_rule = std::get<TermRule>(entry);
    session_.definitions.append_rule(DispatchTableId(target), term_rule.pattern, term_rule.replacement);
  }
  return done();
}

}  // namespace morvex_engine
