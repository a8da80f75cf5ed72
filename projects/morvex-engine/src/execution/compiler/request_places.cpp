/*
 * Rebuilds a request from the top down, asking a RequestPlaces for a replacement at the places it
 * meets and putting the answers into a new request of the same form. The entry point tells apart
 * terms, session commands, control plans and domain questions, and the overloads of command and
 * plan handle the single forms. Plans that hold other requests come back to the entry point, so
 * nesting is recursion, and a refusal from any depth is passed up in place of a result. The order
 * of the calls to RequestPlaces matters, because declarations count from where they are made to
 * the end of the open scope.
 */
#include "morvex-engine/src/execution/compiler/request_places.hpp"

#include "base/src/stack_guard.hpp"
#include "morvex-engine/src/diagnostics.hpp"

namespace morvex_engine::execution::compiler {

namespace {

class Rebuild {
 public:
  explicit Rebuild(RequestPlaces& places) : places_(places) {}

  Result<MorvexRequest> request(const MorvexRequest& request) {
    // Nested requests pass through here again, so this one check bounds the whole recursion. When
    // the stack runs low the answer is a refusal instead of an overflow.
    if (StackGuard::low()) return budget_exceeded();
    const auto& form = request.form();
    if (const auto* evaluate = std::get_if<EvaluateTerm>(&form))
      return MorvexRequest(EvaluateTerm{places_.term(evaluate->term)});
    if (const auto* command = std::get_if<SessionCommand>(&form)) {
      // The form is taken by value, so the command overload can change its copy and hand it back
      // while the request that was given stays as it is.
      return MorvexRequest(std::visit([&](auto form) { return SessionCommand{this->command(form)}; }, command->form));
    }
    if (const auto* plan = std::get_if<MorvexRequest::Plan>(&form)) {
      // The plan overloads return different types, but std::visit needs one return type, so each
      // result is converted to the variant of ControlPlan first.
      return MorvexRequest(ControlPlan{
          TRY(std::visit([&](const auto& form) -> Result<decltype(ControlPlan::form)> { return TRY(this->plan(form)); },
                         (*plan)->form))});
    }
    // The last of the four forms. std::get throws if the request holds anything else, so a new
    // form needs a branch above.
    return MorvexRequest(places_.question(std::get<DomainQuestion>(form)));
  }

 private:
  SymbolId changed(SymbolId name, BindingOrigin origin) {
    // Any origin but Ordinary counts as a declaration, which gives the name a new meaning from
    // here on.
    return origin == BindingOrigin::Ordinary ? places_.written(name) : places_.declared(name);
  }
  command::Define command(command::Define define) {
    // The value is asked for before the name is declared, so a mention of the same name in it
    // still has the earlier meaning.
    define.value = places_.term(define.value);
    define.symbol = changed(define.symbol, define.origin);
    return define;
  }
  command::DefineMatrix command(command::DefineMatrix define) {
    define.symbol = changed(define.symbol, define.origin);
    return define;
  }
  command::ClearDefinition command(command::ClearDefinition clear) {
    clear.symbol = changed(clear.symbol, clear.origin);
    return clear;
  }
  command::RegisterRuleDispatch command(command::RegisterRuleDispatch dispatch) {
    // The target itself is kept. It is only passed along to tell which function the rule belongs
    // to.
    dispatch.rule = places_.rule(ExtensionOperatorId(dispatch.target), dispatch.rule);
    return dispatch;
  }

  Result<control::Sequence> plan(const control::Sequence& plan) {
    control::Sequence made;
    made.items.reserve(plan.items.size());
    for (const MorvexRequest& item : plan.items) made.items.push_back(TRY(request(item)));
    return made;
  }
  Result<control::Branch> plan(const control::Branch& plan) {
    // Items of a braced list are evaluated from left to right, so the condition is asked for
    // before the branches.
    control::Branch made{places_.term(plan.condition), TRY(request(plan.then)), std::nullopt};
    if (plan.otherwise) made.otherwise.emplace(TRY(request(*plan.otherwise)));
    return made;
  }
  Result<control::Cond> plan(const control::Cond& plan) {
    control::Cond made;
    for (const auto& [test, body] : plan.clauses) made.clauses.emplace_back(places_.term(test), TRY(request(body)));
    if (plan.default_) made.default_.emplace(TRY(request(*plan.default_)));
    return made;
  }
  Result<control::LoopWhile> plan(const control::LoopWhile& plan) {
    return control::LoopWhile{places_.term(plan.condition), TRY(request(plan.body))};
  }
  Result<control::CountedLoop> plan(const control::CountedLoop& plan) {
    return control::CountedLoop{places_.written_term(plan.variable), places_.term(plan.iterator),
                                TRY(request(plan.body))};
  }
  Result<control::Iterate> plan(const control::Iterate& plan) {
    // The range is asked for before the scope opens, so it can't see the binder. The binder is
    // declared inside, before the body that uses it.
    const TermId range = places_.term(plan.range);
    places_.open_scope();
    const TermId binder = places_.declared_term(plan.binder);
    MorvexRequest body = TRY(request(plan.body));
    places_.close_scope();
    return control::Iterate{plan.mode, binder, range, std::move(body)};
  }
  Result<control::Recover> plan(const control::Recover& plan) {
    return control::Recover{TRY(request(plan.body)), TRY(request(plan.handler))};
  }
  Result<control::Reject> plan(const control::Reject& plan) {
    // Without a statement there is nothing to ask about, and the plan is copied.
    return plan.statement ? control::Reject{plan.head, places_.term(*plan.statement)} : plan;
  }
  Result<MorvexRequest> scope(const MorvexRequest& body) {
    // The three scope plans share this bracket, which ends the declarations made in the body
    // before anything after it is asked about.
    places_.open_scope();
    MorvexRequest made = TRY(request(body));
    places_.close_scope();
    return made;
  }
  Result<control::LocalScope> plan(const control::LocalScope& plan) {
    return control::LocalScope{TRY(scope(plan.body))};
  }
  Result<control::LexicalScope> plan(const control::LexicalScope& plan) {
    return control::LexicalScope{TRY(scope(plan.body))};
  }
  Result<control::DynamicScope> plan(const control::DynamicScope& plan) {
    return control::DynamicScope{TRY(scope(plan.body))};
  }
  Result<control::Index> plan(const control::Index& plan) {
    return control::Index{places_.term(plan.target), plan.specs};
  }
  Result<control::StoreIndex> plan(const control::StoreIndex& plan) {
    // With write_back the target is changed in part, so it is asked for as a written name and not
    // as a term that is read.
    const TermId target = plan.write_back ? places_.written_term(plan.target) : places_.term(plan.target);
    return control::StoreIndex{target, places_.term(plan.value), plan.specs, plan.write_back};
  }
  Result<control::Match> plan(const control::Match& plan) {
    return control::Match{places_.term(plan.subject), places_.pattern(plan.pattern)};
  }
  Result<control::CollectMatches> plan(const control::CollectMatches& plan) {
    return control::CollectMatches{places_.term(plan.source), places_.pattern(plan.pattern)};
  }
  Result<control::CollectRejects> plan(const control::CollectRejects& plan) {
    return control::CollectRejects{places_.term(plan.source), places_.pattern(plan.pattern)};
  }
  Result<control::EarlyReturn> plan(const control::EarlyReturn& plan) {
    return control::EarlyReturn{places_.term(plan.value)};
  }

  RequestPlaces& places_;
};

}  // namespace

Result<MorvexRequest> rebuild(const MorvexRequest& request, RequestPlaces& places) {
  return Rebuild(places).request(request);
}

}  // namespace morvex_engine::execution::compiler
