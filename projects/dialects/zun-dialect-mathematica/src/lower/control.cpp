#include "dialects/zun-dialect-mathematica/src/lower/control.hpp"

#include <new>
#include <unordered_map>

#include "base/src/hash.hpp"
#include "base/src/stack_guard.hpp"
#include "dialects/zun-dialect-mathematica/src/lower.hpp"
#include "dialects/zun-dialect-mathematica/src/lower/literal.hpp"
#include "dialects/zun-dialect-mathematica/src/lower/matrix.hpp"
#include "morvex-engine/src/api/request/control_plan.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace zun_dialect_mathematica {

using namespace morvex_engine;
using Items = std::span<const WolframForm>;
using enum SemanticOperator::Kind;

namespace {

constexpr int64_t max_anonymous_passes = 10'000;  // of Do[body, {n}]
constexpr int64_t max_written_values = 16;        // a longer range is written as one
constexpr uint32_t max_substituted_parts = 1'000'000;
constexpr uint32_t max_renamed_parts = 5'000'000;  // by all of a text together

// Plans are put together by functions of their own, whose frames don't stay on the stack while a body is lowered.
MorvexRequest in_dynamic_scope(std::vector<MorvexRequest> steps) {
  return ControlPlan{control::DynamicScope{sequence(std::move(steps))}};
}

MorvexRequest define(SymbolId symbol, TermId value, BindingOrigin origin) {
  return SessionCommand{command::Define{.symbol = symbol, .value = value, .origin = origin}};
}

MorvexRequest clear(SymbolId symbol, BindingOrigin origin) {
  return SessionCommand{command::ClearDefinition{symbol, origin}};
}

// {i, end}, {i, start, end} or {i, start, end, step}; what isn't written is null and counts as 1.
struct Progression {
  const WolframForm* start = nullptr;
  const WolframForm* end = nullptr;
  const WolframForm* step = nullptr;
};

std::optional<Progression> read_progression(Items iterator) {
  switch (iterator.size()) {
    case 2:
      return Progression{.end = &iterator[1]};
    case 3:
      return Progression{.start = &iterator[1], .end = &iterator[2]};
    case 4:
      return Progression{.start = &iterator[1], .end = &iterator[2], .step = &iterator[3]};
    default:
      return std::nullopt;
  }
}

TermId term_or_one(Lowering& in, const WolframForm* form) { return form ? in.term(*form) : push_int(in.session, 1); }

// From start to end, as a list when it is short.
TermId push_values(Session& session, int64_t start, int64_t end, int64_t step) {
  const __int128 distance = static_cast<__int128>(end) - start;
  if ((distance < 0) != (step < 0) && distance != 0) return push_list(session, {});
  const __int128 steps = distance / step;
  if (steps < max_written_values) {
    std::vector<TermId> values;
    for (__int128 at = 0; at <= steps; ++at)
      values.push_back(push_int(session, static_cast<int64_t>(start + at * step)));
    return push_list(session, values);
  }
  if (step == 1) return push_semantic(session, Range, {push_int(session, start), push_int(session, end)});
  return push_semantic(session, Range, {push_int(session, start), push_int(session, end), push_int(session, step)});
}

// When start, end and step are written as whole numbers.
std::optional<TermId> written_values(Session& session, const Progression& progression) {
  const auto read = [](const WolframForm* form) { return form ? literal_integer(*form) : std::optional<int64_t>(1); };
  const auto start = read(progression.start), end = read(progression.end), step = read(progression.step);
  if (!start || !end || !step || *step == 0) return std::nullopt;
  return push_values(session, *start, *end, *step);
}

// What a table runs over. A specification that is no range goes on as it stands, and the compiler refuses it.
TermId normalize_table_range(Lowering& in, const WolframForm& iterator) {
  const auto progression = is_list_form(iterator) ? read_progression(iterator.items()) : std::nullopt;
  if (!progression) return in.term(iterator);
  if (const auto values = written_values(in.session, *progression)) return *values;
  const auto is_bound = [](const WolframForm* form) { return !form || !is_list_form(*form); };
  const bool is_endless = progression->step && literal_integer(*progression->step) == 0;
  if (is_endless || !is_bound(progression->start) || !is_bound(progression->end) || !is_bound(progression->step)) {
    return in.term(iterator);
  }
  std::vector<TermId> bounds{term_or_one(in, progression->start)};
  bounds.push_back(in.term(*progression->end));
  if (progression->step) bounds.push_back(in.term(*progression->step));
  return push_semantic(in.session, Range, bounds);
}

// Whether the loop goes on: up to the end, or down to it, and with a step that isn't known yet as its sign will tell.
TermId loop_test(Session& session, TermId variable, TermId end, TermId step, const WolframForm* written_step) {
  const auto number = written_step ? literal_number(*written_step) : std::optional<NumericValue>(1);
  if (!number) {
    const TermId left = push_semantic(session, Multiply, {step, push_semantic(session, Subtract, {variable, end})});
    return push_semantic(session, LessEqual, {left, push_int(session, 0)});
  }
  const bool is_down = morvex_numeric::kernel_number::compare(*number, 0) == std::strong_ordering::less;
  return push_semantic(session, is_down ? GreaterEqual : LessEqual, {variable, end});
}

MorvexRequest counted_loop(Session& session, TermId variable, TermId values, MorvexRequest body) {
  std::vector<MorvexRequest> steps;
  if (const auto name = session.terms.symbol(variable)) steps.push_back(clear(*name, BindingOrigin::Block));
  steps.emplace_back(ControlPlan{control::CountedLoop{variable, values, std::move(body)}});
  steps.push_back(evaluate(push_null(session)));
  return in_dynamic_scope(std::move(steps));
}

// End and step are computed once, before the variable is there.
MorvexRequest dynamic_loop(Lowering& in, SymbolId variable, const Progression& progression, MorvexRequest body) {
  const SymbolId end = in.session.terms.symbols.intern("$end"), step = in.session.terms.symbols.intern("$step");
  const TermId variable_term = in.session.terms.push(variable), step_term = in.session.terms.push(step);
  const TermId test = loop_test(in.session, variable_term, in.session.terms.push(end), step_term, progression.step);
  const TermId next = push_semantic(in.session, Add, {variable_term, step_term});

  std::vector<MorvexRequest> steps;
  steps.push_back(define(end, in.term(*progression.end), BindingOrigin::Block));
  steps.push_back(define(step, term_or_one(in, progression.step), BindingOrigin::Block));
  steps.push_back(define(variable, term_or_one(in, progression.start), BindingOrigin::Block));
  std::vector<MorvexRequest> pass{std::move(body), define(variable, next, BindingOrigin::Ordinary)};
  steps.emplace_back(ControlPlan{control::LoopWhile{test, sequence(std::move(pass))}});
  steps.push_back(evaluate(push_null(in.session)));
  return in_dynamic_scope(std::move(steps));
}

// Names and what is written in their place. The names are those of the forms that declare them.
using Replacements = std::unordered_map<std::string_view, WolframForm, TextHash>;

// Everywhere, also where an inner form binds the name. What is put in isn't searched again.
WolframForm replace_names(const WolframForm& form, const Replacements& replacements) {
  if (StackGuard::low()) throw std::bad_alloc();
  if (const std::string* name = form.symbol()) {
    const auto replacement = replacements.find(*name);
    return replacement == replacements.end() ? form : replacement->second;
  }
  if (!form.head() && form.items().empty()) return form;
  return form.map([&](const WolframForm& part) { return replace_names(part, replacements); });
}

// x or x = value
struct Local {
  const WolframForm* name;
  const WolframForm* value = nullptr;
};

// Other declarations mean nothing.
std::vector<Local> read_locals(const WolframForm& declarations) {
  std::vector<Local> locals;
  for (const WolframForm& item : declarations.items()) {
    if (item.symbol()) {
      locals.push_back({&item});
    } else if (item.is_call("Set", 2) && item.items()[0].symbol()) {
      locals.push_back({&item.items()[0], &item.items()[1]});
    }
  }
  return locals;
}

MorvexRequest declare(Lowering& in, SymbolId symbol, const WolframForm* value, BindingOrigin origin) {
  if (!value) return clear(symbol, origin);
  if (auto matrix = lower_define_matrix(in.session, symbol, *value, origin)) return *std::move(matrix);
  if (origin == BindingOrigin::Module) return lower_define_initializer(in, symbol, *value, origin);
  return define(symbol, in.term(*value), origin);
}

// `decided` is the operand that ends the evaluation, and the answer then.
[[gnu::noinline]] MorvexRequest short_circuit(Session& session, std::span<const TermId> conditions, MorvexRequest last,
                                              bool decided) {
  const MorvexRequest answer = evaluate(push_bool(session, decided));
  for (; !conditions.empty(); conditions = conditions.first(conditions.size() - 1)) {
    last = decided ? branch(conditions.back(), answer, std::move(last))
                   : branch(conditions.back(), std::move(last), answer);
  }
  return last;
}

MorvexRequest lower_short_circuit(Lowering& in, Items arguments, bool decided) {
  if (arguments.empty()) return evaluate(push_bool(in.session, !decided));
  std::vector<TermId> conditions;
  for (const WolframForm& argument : arguments.first(arguments.size() - 1)) {
    conditions.push_back(in.term(argument));
  }
  return short_circuit(in.session, conditions, in.request(arguments.back()), decided);
}

}  // namespace

MorvexRequest evaluate(TermId term) { return EvaluateTerm{term}; }

MorvexRequest branch(TermId condition, MorvexRequest then, std::optional<MorvexRequest> otherwise) {
  return ControlPlan{control::Branch{condition, std::move(then), std::move(otherwise)}};
}

MorvexRequest sequence(std::vector<MorvexRequest> items) { return ControlPlan{control::Sequence{std::move(items)}}; }

MorvexRequest lower_short_circuit_and(Lowering& in, Items arguments) {
  return lower_short_circuit(in, arguments, false);
}

MorvexRequest lower_short_circuit_or(Lowering& in, Items arguments) { return lower_short_circuit(in, arguments, true); }

std::optional<MorvexRequest> lower_do(Lowering& in, const WolframForm& body, const WolframForm& iterator) {
  if (!is_list_form(iterator) || iterator.items().empty()) return std::nullopt;
  if (iterator.items().size() == 1) {
    const auto passes = literal_integer(iterator.items()[0]);
    if (!passes || *passes < 0 || *passes > max_anonymous_passes) return std::nullopt;
    const TermId variable = push_symbol_name(in.session, "$do"), values = push_values(in.session, 1, *passes, 1);
    return counted_loop(in.session, variable, values, in.request(body));
  }
  const auto progression = read_progression(iterator.items());
  if (!progression) return std::nullopt;
  const TermId variable = in.term(iterator.items()[0]);
  if (const auto values = written_values(in.session, *progression)) {
    return counted_loop(in.session, variable, *values, in.request(body));
  }
  const auto name = in.session.terms.symbol(variable);
  if (!name) return std::nullopt;
  return dynamic_loop(in, *name, *progression, in.request(body));
}

MorvexRequest lower_table(Lowering& in, const WolframForm& body, const WolframForm& iterator) {
  const TermId value = in.term(body);
  const bool has_binder = is_list_form(iterator) && !iterator.items().empty();
  const TermId binder = has_binder ? in.term(iterator.items()[0]) : value;
  const TermId range = normalize_table_range(in, iterator);
  return ControlPlan{control::Iterate{.binder = binder, .range = range, .body = evaluate(value)}};
}

std::optional<MorvexRequest> lower_with(Lowering& in, const WolframForm& declarations, const WolframForm& body) {
  if (!is_list_form(declarations)) return std::nullopt;
  Replacements values;
  for (const Local& local : read_locals(declarations)) {
    if (local.value) values.try_emplace(*local.name->symbol(), *local.value);
  }
  const WolframForm substituted = replace_names(body, values);
  // Nested substitutions can double the body each time.
  if (substituted.parts() > max_substituted_parts || substituted.levels() > max_form_levels) return std::nullopt;
  return in.request(substituted);
}

std::optional<MorvexRequest> lower_block(Lowering& in, const WolframForm& declarations, const WolframForm& body) {
  if (!is_list_form(declarations)) return std::nullopt;
  std::vector<MorvexRequest> steps;
  for (const Local& local : read_locals(declarations)) {
    const auto symbol = in.symbol(*local.name);
    if (!symbol) return std::nullopt;
    steps.push_back(declare(in, *symbol, local.value, BindingOrigin::Block));
  }
  steps.push_back(in.request(body));
  return in_dynamic_scope(std::move(steps));
}

// Every local has a name of its own, which nobody else can mention. An initial value still sees the outer meaning of
// its own name and of those declared behind it.
std::optional<MorvexRequest> lower_module(Lowering& in, const WolframForm& declarations, const WolframForm& body) {
  if (!is_list_form(declarations)) return std::nullopt;
  // A Module in a Module is copied for each of them, so many levels would fill any memory.
  in.renamed_parts += body.parts();
  if (in.renamed_parts > max_renamed_parts) return std::nullopt;
  std::vector<MorvexRequest> steps;
  Replacements fresh_names;
  for (const Local& local : read_locals(declarations)) {
    const std::string& name = *local.name->symbol();
    const auto value = local.value ? std::optional(replace_names(*local.value, fresh_names)) : std::nullopt;
    const SymbolId symbol = in.session.fresh_symbol(name);
    fresh_names.insert_or_assign(name, WolframForm::symbol(in.session.terms.symbols.name(symbol)));
    steps.push_back(declare(in, symbol, value ? &*value : nullptr, BindingOrigin::Module));
  }
  steps.push_back(in.request(replace_names(body, fresh_names)));
  return ControlPlan{control::LocalScope{sequence(std::move(steps))}};
}

MorvexRequest lower_define_initializer(Lowering& in, SymbolId symbol, const WolframForm& value, BindingOrigin origin) {
  if (StackGuard::low()) throw std::bad_alloc();
  const Items items = value.items();
  if (!value.is_call("If", 2) && !value.is_call("If", 3)) return define(symbol, in.term(value), origin);
  const TermId condition = in.term(items[0]);
  MorvexRequest then = lower_define_initializer(in, symbol, items[1], origin);
  if (items.size() == 2) return branch(condition, std::move(then));
  return branch(condition, std::move(then), lower_define_initializer(in, symbol, items[2], origin));
}

std::optional<MorvexRequest> lower_define_matrix(Session& session, SymbolId symbol, const WolframForm& value,
                                                 BindingOrigin origin) {
  auto matrix = matrix_binding_from_form(value);
  if (!matrix) return std::nullopt;
  return SessionCommand{command::DefineMatrix{symbol, session.matrices().intern(*std::move(matrix)), origin}};
}

}  // namespace zun_dialect_mathematica
