#include "dialects/zun-dialect-matlab/src/lower/control.hpp"

#include <algorithm>
#include <new>
#include <ranges>

#include "base/src/scope_guard.hpp"
#include "dialects/zun-dialect-matlab/src/lower/scalar.hpp"
#include "dialects/zun-dialect-matlab/src/surface.hpp"
#include "morvex-engine/src/api/request/plans.hpp"
#include "morvex-engine/src/execution/compiler/bind_request.hpp"
#include "morvex-engine/src/execution/compiler/free_names.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"

namespace zun_dialect_matlab {

using namespace morvex_engine;
using namespace morvex_engine::plans;
using morvex_rewriter::TermPattern;
using enum SemanticOperator::Kind;

namespace {

constexpr size_t max_expanded_values = 16;
// A range whose end is missed by less than a step divided by this still has it: 0:0.1:0.3 has four values.
constexpr int64_t range_tolerance = 10'000'000'000;

// ---- Loops

// What a `for` runs over, read before the loop assigns anything.
struct LoopValues {
  struct Range {
    TermId start, end;
    std::optional<TermId> step;
    bool may_miss_end;  // by rounding: the step isn't written as a whole number
  };
  std::variant<Range, TermId> values;
  std::optional<Progression> integers = {};          // of a range that is written with whole numbers
  std::optional<std::vector<TermId>> expanded = {};  // a few numbers
};

std::optional<std::vector<TermId>> expand_counted_iterator(Lowering& in, const MatlabForm& form,
                                                           const LoopValues& loop) {
  const TermStore& terms = in.session.terms;
  if (const TermId* list = std::get_if<TermId>(&loop.values)) {
    const Children items = terms.children(*list);
    const bool fits = terms.is_kind(*list, morvex_ir::TermKind::Collection) && items.size() <= max_expanded_values &&
                      std::ranges::all_of(items, [&](TermId item) { return terms.number(item); });
    return fits ? std::optional(std::vector(items.begin(), items.end())) : std::nullopt;
  }
  const auto integers = range_from_form(in.names, form, exact_integer);
  if (!integers || integers->count > max_expanded_values) return std::nullopt;
  std::vector<TermId> values;
  for (uint64_t at = 0; at < integers->count; ++at) values.push_back(push_int(in.session, (*integers)[at]));
  return values;
}

[[gnu::noinline]] LoopValues loop_values(Lowering& in, const MatlabForm& form) {
  LoopValues loop;
  if (is_range(in.names, form)) {
    const Forms bounds = form.items();
    const bool has_step = bounds.size() == 3;
    loop.values = LoopValues::Range{in.form_to_eval_term(bounds[0]), in.form_to_eval_term(bounds[1]),
                                    has_step ? std::optional(in.form_to_eval_term(bounds[2])) : std::nullopt,
                                    has_step && !signed_integer(bounds[2])};
    loop.integers = range_from_form(in.names, form, signed_integer);
  } else {
    loop.values = in.form_to_eval_term(form);
  }
  loop.expanded = expand_counted_iterator(in, form, loop);
  return loop;
}

// Builds one loop. The body can change neither the values nor the count: both live in hidden names.
class DynamicFor {
 public:
  DynamicFor(Lowering& in, SymbolId variable, MorvexRequest body)
      : in_(in), session_(in.session), variable_(variable), body_(std::move(body)) {}

  MorvexRequest over(const LoopValues& loop) && {
    const auto* range = std::get_if<LoopValues::Range>(&loop.values);
    MorvexRequest passes = range ? over_range(*range) : over_columns(std::get<TermId>(loop.values));
    steps_.push_back(std::move(passes));
    steps_.push_back(evaluate(push_null(session_)));
    return sequence(std::move(steps_));
  }

 private:
  MorvexRequest over_columns(TermId values) {
    const TermId array = hide(values), last = hide(apply(Size, {array, integer(2)})), count = hide(integer(1));
    const auto name = [&](TermId term) { return MatlabForm::symbol(std::string(*symbol_name(session_, term))); };
    const MatlabForm column = MatlabForm::call("Part", {name(array), MatlabForm::symbol(":"), name(count)});
    return passes(count, last, in_.form_to_eval_term(column));
  }

  MorvexRequest over_range(const LoopValues::Range& range) {
    const TermId zero = integer(0), one = integer(1), scale = integer(range_tolerance);
    const TermId start = hide(range.start);
    const auto step = range.step ? std::optional(hide(*range.step)) : std::nullopt;
    const TermId end = range.may_miss_end ? hide(range.end) : range.end;
    const TermId distance = apply(Subtract, {end, start});
    const TermId steps = step ? apply(Divide, {distance, *step}) : distance;
    const TermId last =
        hide(apply(Floor, {apply(Divide, {apply(Add, {apply(Multiply, {steps, scale}), one}), scale})}));
    const TermId count = hide(zero), value = apply(Add, {start, step ? apply(Multiply, {count, *step}) : count});
    if (!range.may_miss_end) return passes(count, last, value);

    // Machine steps that come to the end have it as their last value. A test in each pass would take a good part of the
    // budget. So the passes stop one short, and are taken up again from the end, with the machine number 0 as the step.
    const TermId stop = hide(last);
    const TermId comes_to_end[] = {
        apply(Greater, {last, zero}),
        apply(Not, {apply(IntegerQ, {apply(Subtract, {*step, *step})})}),  // exact and symbolic steps leave an exact 0
        apply(LessEqual, {apply(Multiply, {apply(Subtract, {steps, last}), scale}), one}),
    };
    steps_.push_back(short_circuit(session_.terms, comes_to_end, assign(stop, apply(Subtract, {last, one})), false));
    MorvexRequest round = sequence({passes(count, stop, value), assign(start, end),
                                    assign(*step, push_number(session_, 0.0)), assign(stop, last)});
    return ControlPlan{control::LoopWhile{apply(LessEqual, {count, last}), std::move(round)}};
  }

  MorvexRequest passes(TermId count, TermId last, TermId value) {
    MorvexRequest pass = sequence({define(variable_, value), body_, assign(count, apply(Add, {count, integer(1)}))});
    return ControlPlan{control::LoopWhile{apply(LessEqual, {count, last}), std::move(pass)}};
  }

  TermId hide(TermId value) {
    const SymbolId name = in_.new_hidden_name();
    steps_.push_back(define(name, value));
    return session_.terms.push(name);
  }
  MorvexRequest assign(TermId hidden, TermId value) { return define(*session_.terms.symbol(hidden), value); }
  TermId apply(SemanticOperator head, Children operands) { return push_semantic(session_, head, operands); }
  TermId integer(int64_t value) { return push_int(session_, value); }

  Lowering& in_;
  Session& session_;
  const SymbolId variable_;
  const MorvexRequest body_;
  std::vector<MorvexRequest> steps_;
};

MorvexRequest lower_dynamic_for(Lowering& in, SymbolId variable, const LoopValues& loop, MorvexRequest body) {
  return DynamicFor(in, variable, std::move(body)).over(loop);
}

// The compiler writes the body of a short loop out for each value, which only an innermost loop can afford.
[[gnu::noinline]] MorvexRequest for_loop(Lowering& in, SymbolId variable, const LoopValues& loop, MorvexRequest body,
                                         bool is_innermost) {
  if (const auto& integers = loop.integers; integers && body.kind() == MorvexRequest::Kind::EvaluateTerm) {
    const auto& range = std::get<LoopValues::Range>(loop.values);
    const TermId values =
        push_semantic(in.session, Range, {range.start, range.end, push_int(in.session, integers->step)});
    return ControlPlan{control::CountedLoop{in.session.terms.push(variable), values, std::move(body)}};
  }
  if (!is_innermost || !loop.expanded) return lower_dynamic_for(in, variable, loop, std::move(body));
  std::vector<MorvexRequest> steps;
  steps.reserve(2 * loop.expanded->size());
  for (const TermId value : *loop.expanded) {
    steps.push_back(define(variable, value));
    steps.push_back(body);
  }
  return sequence(std::move(steps));
}

// What a pass assigns, the next one can read at any place. Gives the number of loops that are open then.
uint32_t enter_loop(Lowering& in, const MatlabForm& body) {
  if (in.open_loops == 0) in.names.assign_all_in(body);
  ++in.loops;
  return in.open_loops + 1;
}

// ---- Short circuits

// a && b && c is typed as (a && b) && c, and is one request.
std::vector<const MatlabForm*> conditions_of(const MatlabForm& call) {
  std::vector<const MatlabForm*> conditions;  // the last first
  for (const MatlabForm& item : std::views::reverse(call.items())) conditions.push_back(&item);
  while (!conditions.empty() && conditions.back()->is_call(*call.head(), 2) && !conditions.back()->typed()) {
    const Forms pair = conditions.back()->items();
    conditions.back() = &pair[1];
    conditions.push_back(&pair[0]);
  }
  std::ranges::reverse(conditions);
  return conditions;
}

[[gnu::noinline]] InnerRequest short_circuit_of(Session& session, SemanticOperator head,
                                                std::span<const Operand> operands) {
  std::vector<TermId> conditions, shown;
  for (const Operand& operand : operands) {
    conditions.push_back(operand.term);
    if (shown.size() == 2) shown = {push_semantic(session, head, shown)};
    shown.push_back(operand.written);
  }
  const bool decided = head == Or;
  return {short_circuit(session.terms, conditions, evaluate(push_bool(session, !decided)), decided),
          push_semantic(session, head, shown), std::ranges::any_of(operands, &Operand::mentions_end)};
}

}  // namespace

InnerRequest lower_short_circuit(Lowering& in, const MatlabForm& call) {
  std::vector<Operand> operands;
  for (const MatlabForm* condition : conditions_of(call)) operands.push_back(in.operand(*condition));
  return short_circuit_of(in.session, call.is_call("Or") ? Or : And, operands);
}

MorvexRequest lower_while(Lowering& in, const MatlabForm& condition, const MatlabForm& body, Answer answer) {
  const Restore open(in.open_loops, enter_loop(in, body));
  const TermId test = in.form_to_eval_term(condition);
  return ControlPlan{control::LoopWhile{test, in.request(body, answer)}};
}

MorvexRequest lower_for(Lowering& in, const std::string& variable, const MatlabForm& values, const MatlabForm& body,
                        Answer answer) {
  const LoopValues loop = loop_values(in, values);
  in.names.assign(variable);
  const Restore open(in.open_loops, enter_loop(in, body));
  const uint32_t loops = in.loops;
  MorvexRequest pass = in.request(body, answer);
  return for_loop(in, in.symbol(variable), loop, std::move(pass), in.loops == loops);
}

// ---- Functions

std::optional<Signature> signature_from_form(const MatlabForm& header) {
  const bool has_outputs = header.is_call("Set", 2) && !header.typed();
  const MatlabForm& call = has_outputs ? header.items()[1] : header;
  if (!call.typed()) return std::nullopt;
  Signature signature{*call.typed(), typed_arguments(call), {}};
  if (has_outputs)
    signature.outputs = header.items()[0].is_list() ? header.items()[0].items() : header.items().first(1);
  const bool fits =
      std::ranges::all_of(signature.parameters, is_name) && std::ranges::all_of(signature.outputs, is_name);
  return fits ? std::optional(std::move(signature)) : std::nullopt;
}

// The engine looks names up in the callers too. So the function declares every name that it mentions, without a value.
// Those of the parameters too, since an argument may be that very name; the arguments go by hidden ones.
void lower_matlab_function_def(Input& input, const Signature& signature, const MatlabForm& body) {
  Session& session = input.session;
  Lowering in(input, Names::Place::Function);
  std::vector<TermPattern> patterns;
  morvex_rewriter::BindingMap hidden;
  // A parameter that is assigned to is a variable like any other: it can't stand for a name any more.
  Names assigned(session, input.functions, Names::Place::Function);
  assigned.assign_all_in(body);
  std::vector<MatlabForm> constant;
  for (const MatlabForm& parameter : signature.parameters) {
    const SymbolId argument = in.symbol(*parameter.symbol() + "$argument");
    hidden.insert(in.symbol(*parameter.symbol()), session.terms.push(argument));
    patterns.push_back(TermPattern::named(argument));
    in.names.assign(*parameter.symbol());
    if (!assigned.is_variable(*parameter.symbol())) constant.push_back(parameter);
  }
  const Names::Inside inside(in.names, constant);

  if (!signature.outputs.empty()) in.output = push_symbol_name(session, *signature.outputs[0].symbol());
  MorvexRequest request = in.request(body, in.output ? Answer::Dropped : Answer::Used);
  if (in.output) request = sequence({std::move(request), ControlPlan{control::EarlyReturn{*in.output}}});

  const auto free = execution::compiler::free_names(session, request);
  auto renamed = execution::compiler::rename_request(session, request, hidden);
  if (!free || !renamed) throw std::bad_alloc();  // nested too deeply
  std::vector<SymbolId> locals;
  for (const FreeName& name : free->names) locals.push_back(name.symbol);

  const ExtensionOperatorId head = session.extensions.intern(user_function_head(signature.name));
  auto rule = std::make_shared<RequestRule>();
  rule->pattern = TermPattern::application(head, std::move(patterns));
  rule->request = std::make_shared<const MorvexRequest>(in_scope_of(locals, std::move(renamed)->value()));
  session.definitions.clear_extension(head);  // a name has one function, however many parameters the old one had
  session.definitions.register_extension_request_rule(session.terms, head, std::move(rule));
}

}  // namespace zun_dialect_matlab
