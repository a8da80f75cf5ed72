// Requests inside terms.
//
// The places tell what has been put in for the names since the text was read. A name that stands for itself is read and
// written as it is when the request gets there. A value goes in as into a user's function, and a name that the request
// writes then is a variable of this run; another name is written in its place.
//
// A request that gets stuck stays in the term as typed, with the values of the names that it reads. That is only right
// as long as it has changed nothing: its next evaluation begins anew. Nor may it stay when it assigns and nothing is
// left that could decide it.
#include "morvex-engine/src/runtime/embedded.hpp"

#include <algorithm>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/execution/compiler/bind_request.hpp"
#include "morvex-engine/src/execution/compiler/parameters.hpp"
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "morvex-engine/src/execution/execution_host/matrix_heads.hpp"
#include "morvex-engine/src/execution/execution_host/question_values.hpp"
#include "morvex-engine/src/execution/execution_host/skipped.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/names.hpp"

namespace morvex_engine {

using morvex_rewriter::BindingMap;

namespace {

using Names = std::vector<std::optional<SymbolId>>;

// For each name the one that stands in its place; nothing for a value.
Names names_in(const Session& session, const EmbeddedRequest& request, Terms places) {
  Names names;
  for (size_t at = 0; at < places.size(); ++at) {
    const FreeName& name = request.names[at];
    const auto symbol = session.terms.symbol(places[at]);
    names.push_back(symbol == name.symbol || name.use == NameUse::Written ? symbol : std::nullopt);
  }
  return names;
}

// A question inside another has the hidden name of an argument for its variable, and is about what that stands for.
std::vector<TermId> with_asked_arguments(const Session& session, const EmbeddedRequest& request, Terms places) {
  std::vector<TermId> meant(places.begin(), places.end());
  for (size_t at = 0; at < meant.size(); ++at) {
    if (request.names[at].use == NameUse::Asked) meant[at] = behind_hidden_name(session, meant[at]);
  }
  return meant;
}

// The request with these names, made at the first call that has them. None: one already means something in it.
Result<std::shared_ptr<RequestRule>> form_with(Session& session, EmbeddedRequest& request, Names names) {
  const auto known = std::ranges::find(request.forms, names, &EmbeddedRequest::Form::names);
  if (known != request.forms.end()) return known->rule;

  BindingMap others;
  for (size_t at = 0; at < names.size(); ++at) {
    const SymbolId name = request.names[at].symbol;
    if (names[at].value_or(name) != name) others.insert(name, session.terms.push(*names[at]));
  }
  auto renamed = others.empty() ? std::optional(request.request)
                                : TRY(execution::compiler::rename_request(session, request.request, others));
  std::shared_ptr<RequestRule> rule;
  if (renamed) {
    rule = std::make_shared<RequestRule>();
    rule->request = std::make_shared<const MorvexRequest>(*std::move(renamed));
  }
  if (request.forms.size() == EmbeddedRequest::max_forms) request.forms.clear();
  request.forms.push_back({std::move(names), rule});
  return rule;
}

// As the machine loads it.
SlotValue slot_of(const Session& session, TermId term) {
  if (const auto flag = session.terms.boolean(term)) return SlotValue::boolean(*flag);
  const auto name = session.terms.symbol(term);
  if (name && !session.find_binding(*name)) return SlotValue::symbol(*name);
  return SlotValue::term(term);
}

// Whether the head means something, so that its arguments are to be evaluated.
bool is_function(const Session& session, ExtensionOperatorId head) {
  return has_rules(session, head) || is_matrix_head(session, head) || head_to_read(session, head);
}

// The variables of a question of calculus take no values in its other places.
Result<void> hide_variables(Session& session, const EmbeddedRequest& request, Terms places, HiddenNames& hidden) {
  if (session.matrix_surface_mode || !request.is_question()) return {};
  for (size_t at = 0; at < places.size(); ++at) {
    const auto name = request.names[at].use == NameUse::Asked ? session.terms.symbol(places[at]) : std::nullopt;
    if (name) hidden.add(TRY(variable_meant(session, *name)).name);
  }
  return {};
}

// The places of a question with the values of those that the compiler has left unevaluated.
Result<Terms> evaluated_places(Session& session, const EmbeddedRequest& request, Terms places) {
  const auto is_left = [&](TermId place) {
    return session.terms.is_application(place, SemanticOperator::Unevaluated) &&
           session.terms.children(place).size() == 1;
  };
  if (!request.is_question() || std::ranges::none_of(places, is_left)) return places;
  HiddenNames variables(session);
  TRY(hide_variables(session, request, places, variables));
  std::vector<TermId> values;
  for (TermId place : places) {
    values.push_back(is_left(place) ? TRY(session.evaluate(session.terms.children(place)[0])) : place);
  }
  return session.terms.children(push_list(session, values));
}

}  // namespace

// What stands in the place of a name when its request stays as it is. A local variable is gone afterwards, so its value
// goes in, also where the request writes it. Other names keep their place, unless the values that are read are wanted;
// then the variable of a question of calculus gives way to the name that it stands for.
Result<TermId> ExecutionHost::kept_place(const FreeName& name, TermId place, bool wants_values) {
  const auto symbol = session_.terms.symbol(place);
  if (symbol && name.use == NameUse::Asked && (wants_values || session_.frames.find(*symbol))) {
    return session_.terms.push(TRY(variable_meant(session_, *symbol)).name);
  }
  const bool is_name = symbol && (*symbol == name.symbol || name.use == NameUse::Written);
  const bool is_read = name.use == NameUse::Read && wants_values;
  const bool is_asked = name.use == NameUse::Asked || name.use == NameUse::SolvedFor;
  if (!is_name || is_asked || !(is_read || session_.frames.find(*symbol))) return place;
  return slot_as_term(TRY(read_binding(SlotValue::symbol(*symbol))).slot());
}

Outcome ExecutionHost::run_embedded(EmbeddedRequest& request, ExtensionOperatorId head, Terms places) {
  if (request.dialect == failing_call) return rejected_statement(*session_.terms.text(request.written));

  // The machine passes few arguments, so a long row of them comes as a list.
  if (places.size() != request.names.size()) places = session_.terms.children(places[0]);
  std::vector<TermId> meant;
  if (session_.matrix_surface_mode) places = meant = with_asked_arguments(session_, request, places);
  places = TRY(evaluated_places(session_, request, places));

  const bool is_held_call = request.dialect == held_call;
  const ExtensionOperatorId function = is_held_call ? *session_.terms.head(request.written)->extension() : head;
  BindingMap values;
  if (is_held_call && !is_function(session_, function)) {
    // With a capital it is a statement of the language that isn't built, such as Switch, and would have assigned.
    if (is_of_language(session_, function)) return rejected_statement(*session_.extensions.name(function));
    for (size_t at = 0; at < places.size(); ++at) {
      values.insert(request.names[at].symbol, TRY(kept_place(request.names[at], places[at], false)));
    }
    return HostOutcome::residual(SlotValue::term(substitute_free(session_, request.written, values)));
  }

  const Changes before(session_);
  Names names = names_in(session_, request, places);
  for (size_t at = 0; at < places.size(); ++at) {
    if (!names[at]) values.insert(request.names[at].symbol, places[at]);
  }
  const std::shared_ptr<RequestRule> rule = TRY(form_with(session_, request, std::move(names)));
  const auto result = rule ? TRY(execute_rule(session_, *rule, values, WhenOpen::Stay)) : std::nullopt;
  const ResultRecord* record = result ? session_.results.get(*result) : nullptr;
  if (record && record->symbolic() && record->coverage != ResultCoverage::Unsupported) {
    const bool is_full = record->coverage == ResultCoverage::Full;
    const TermId term = *record->symbolic();
    const HostOutcome answer = is_held_call ? TRY(call_function(function, session_.terms.children(term)))
                                            : HostOutcome::value(slot_of(session_, term));
    return is_full ? answer : HostOutcome::residual(answer.slot());
  }

  HiddenNames variables(session_);
  TRY(hide_variables(session_, request, places, variables));
  std::vector<TermId> kept;
  for (size_t at = 0; at < places.size(); ++at) {
    kept.push_back(TRY(kept_place(request.names[at], places[at], true)));
  }
  variables.release();
  if (Changes(session_) != before) return host_diagnostic("request_without_answer");
  const TermId stuck = push_extension(session_, head, {push_list(session_, kept)});
  if (TRY(skips_assignment(session_, stuck))) return host_diagnostic("assignment_not_run");
  return HostOutcome::residual(SlotValue::term(stuck));
}

}  // namespace morvex_engine
