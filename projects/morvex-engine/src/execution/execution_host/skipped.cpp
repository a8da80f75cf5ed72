#include "morvex-engine/src/execution/execution_host/skipped.hpp"

#include <algorithm>

#include "morvex-engine/src/execution/compiler/free_names.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/apply.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/names.hpp"
#include "morvex-engine/src/terms/patterns.hpp"

namespace morvex_engine {

namespace {

bool applies_function(SemanticOperator operation) {
  using enum SemanticOperator::Kind;
  constexpr SemanticOperator operators[] = {Apply, ApplyHead, Map, MapIndexed, MapThread, MapAt, MapAll, Array, Select};
  return std::ranges::find(operators, operation) != std::end(operators);
}

// Whether a function was to be called for the items of an atom, which has none: a walk through a tree ends there.
bool walks_atom(const Session& session, SemanticOperator operation, Terms operands) {
  using enum SemanticOperator::Kind;
  const bool takes_items = operation == Map || operation == MapIndexed || operation == Apply;
  return takes_items && session.terms.node(operands[1]).is_atom() && !session.embedded_request(operands[0]);
}

// A pure function that changes something outside itself.
bool is_assigning_function(const Session& session, TermId term) {
  if (!session.embedded.any_assigns || !session.terms.is_application(term, SemanticOperator::Function)) return false;
  bool writes = false;
  const bool defines = execution::compiler::for_free_names(
      session, term, [&](SymbolId, NameUse use) { writes |= use == NameUse::Written; });
  return writes || defines;
}

bool has_assigning_rule(const Session& session, std::optional<ExtensionOperatorId> function) {
  if (!function || !session.embedded.any_function_assigns) return false;
  const auto rules = session.definitions.extension_request_dispatch_rules(*function);
  session.meter().spend(rules->size() / 16);
  return std::ranges::any_of(*rules, [](const auto& rule) { return rule->assigns == true; });
}

bool is_assigning_name(const Session& session, TermId term) {
  const auto name = session.terms.symbol(term);
  return name && has_assigning_rule(session, session.extensions.find(session.terms.symbols.name(*name)));
}

bool assigns_when_called(const Session& session, TermId function) {
  return is_assigning_function(session, function) || is_assigning_name(session, function) ||
         (is_operator_value(session.terms, function) &&
          has_assigning_rule(session, session.terms.head(function)->extension()));
}

// Whether the operation was to call a function that assigns, and never will. It may wait for what can still become a
// list or a number, but not for the items of a list, nor for what the function reads.
bool skips_call(const Session& session, SemanticOperator operation, Terms operands) {
  const TermStore& terms = session.terms;
  const TermId function = operands[operation == SemanticOperator::Select ? 1 : 0];
  const bool assigns =
      assigns_when_called(session, function) || assigns_when_called(session, held_function(session, function));
  if (!assigns || operation == SemanticOperator::ApplyHead) return assigns;  // no argument will be added to a call
  const auto waits = [&](TermId operand) { return !is_list(session, operand) && has_name(session, operand); };
  return std::ranges::none_of(operands, [&](TermId operand) {
    if (operand == function) return false;
    const bool holds_lists = operation == SemanticOperator::MapThread && is_list(session, operand);
    return holds_lists ? std::ranges::any_of(terms.children(operand), waits) : waits(operand);
  });
}

}  // namespace

bool runs_held_operand(SemanticOperator operation) {
  using enum SemanticOperator::Kind;
  constexpr SemanticOperator others[] = {Sum, Product, Timing, Trace, ParallelEvaluate, InputForm};
  return applies_function(operation) || std::ranges::find(others, operation) != std::end(others);
}

Result<bool> skips_assignment(Session& session, TermId term) {
  if (session.matrix_surface_mode) return false;
  const auto head = session.terms.head(term);
  const auto operation = head ? head->semantic() : std::nullopt;
  const Terms operands = session.terms.children(term);
  if (operation && walks_atom(session, *operation, operands)) return false;
  if (operation && applies_function(*operation) && skips_call(session, *operation, operands)) return true;
  if (!session.embedded.any_assigns) return false;
  const auto assigns = [&](TermId part) {
    const EmbeddedRequest* request = session.embedded_request(part);
    return request && request->assigns();
  };
  if (!TRY(search_parts(session, term, assigns))) return false;

  // The names in a sum over several variables count as free, but it is never run.
  const bool is_sum = operation == SemanticOperator::Sum || operation == SemanticOperator::Product;
  if (is_sum && session.terms.children(term).size() > 2) return true;

  // What a request writes may also be what its condition waits for.
  const bool is_request = session.embedded_request(term);
  bool writes = false, waits = false;
  execution::compiler::for_free_names(session, term, [&](SymbolId name, NameUse use) {
    const auto binding = session.find_binding(name);
    const bool is_open = !binding || binding->kind == LocalBinding::Kind::Cleared ||
                         (binding->kind == LocalBinding::Kind::Term && has_name(session, binding->term));
    writes |= use == NameUse::Written;
    waits |= is_open && (use == NameUse::Read || (use == NameUse::Written && is_request));
  });
  return writes && !waits;
}

bool skips_function(const Session& session, ExtensionOperatorId head, Terms arguments) {
  const bool calls_names = arguments.size() > 1 && is_of_language(session, head);
  return std::ranges::any_of(arguments, [&](TermId argument) {
    return is_assigning_function(session, argument) || (calls_names && is_assigning_name(session, argument));
  });
}

bool may_skip_call(const Session& session) { return session.embedded.any_function_assigns; }

Result<void> note_assignments(Session& session, RequestRule& rule) {
  if (session.matrix_surface_mode || rule.assigns) return {};
  const auto free = TRY(execution::compiler::free_names(session, *rule.request));
  const auto is_written = [](FreeName name) { return name.use == NameUse::Written; };
  rule.assigns = free.defines || std::ranges::any_of(free.names, is_written);
  session.embedded.any_function_assigns |= *rule.assigns;
  return {};
}

}  // namespace morvex_engine
