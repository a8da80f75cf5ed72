#include "dialects/zun-dialect-mathematica/src/lower/control.hpp"

#include <algorithm>
#include <array>
#include <new>
#include <unordered_map>
#include <unordered_set>

#include "base/src/hash.hpp"
#include "base/src/stack_guard.hpp"
#include "dialects/zun-dialect-mathematica/src/lower.hpp"
#include "dialects/zun-dialect-mathematica/src/lower/literal.hpp"
#include "dialects/zun-dialect-mathematica/src/lower/matrix.hpp"
#include "morvex-engine/src/api/request/plans.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"
#include "morvex-numeric/src/arithmetic/kernel_number.hpp"

namespace zun_dialect_mathematica {

using namespace morvex_engine;
using namespace morvex_engine::plans;
using Items = std::span<const WolframForm>;
using enum SemanticOperator::Kind;

namespace {

constexpr int64_t max_counted_passes = 10'000;     // of Do[body, {n}]
constexpr int64_t max_written_values = 16;         // a longer range is written as one
constexpr uint32_t max_renamed_parts = 5'000'000;  // by all of a text together

// Plans are put together by functions of their own, whose frames don't stay on the stack while a body is lowered.
MorvexRequest in_dynamic_scope(std::vector<MorvexRequest> steps) {
  return ControlPlan{control::DynamicScope{sequence(std::move(steps))}};
}

// {i, end}, {i, start, end} or {i, start, end, step}; what isn't written is null and counts as 1.
struct Progression {
  const WolframForm* start = nullptr;
  const WolframForm* end = nullptr;
  const WolframForm* step = nullptr;

  bool has_list() const {
    return std::ranges::any_of(std::array{start, end, step}, [](auto* form) { return form && is_list_form(*form); });
  }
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
  const bool is_endless = progression->step && literal_integer(*progression->step) == 0;
  if (is_endless || progression->has_list()) return in.term(iterator);
  std::vector<TermId> bounds{term_or_one(in, progression->start)};
  bounds.push_back(in.term(*progression->end));
  if (progression->step) bounds.push_back(in.term(*progression->step));
  return push_semantic(in.session, Range, bounds);
}

// Machine steps are rounded, so the last pass may lie beyond the end by this part of a step.
constexpr double step_slack = 1e-6;

// Whether the loop goes on: up to the end, or down to it.
TermId loop_test(Session& session, TermId count, TermId end, const NumericValue& step) {
  if (const double* machine = step.get_if<double>()) {
    count = push_semantic(session, Subtract, {count, push_number(session, *machine * step_slack)});
  }
  const bool is_down = morvex_numeric::kernel_number::compare(step, 0) == std::strong_ordering::less;
  return push_semantic(session, is_down ? GreaterEqual : LessEqual, {count, end});
}

// The same for a step that isn't known yet, as its sign will tell. `before` gets what has to be computed once.
TermId loop_test(Session& session, TermId count, TermId end, TermId step, std::vector<MorvexRequest>& before) {
  const SymbolId slack = session.terms.symbols.intern("$slack");
  const TermId zero = push_int(session, 0);
  const TermId is_exact = push_semantic(session, Identical, {push_semantic(session, Subtract, {step, step}), zero});
  const TermId beyond = push_semantic(session, Multiply, {step, step, push_number(session, step_slack)});
  before.push_back(
      branch(is_exact, define(slack, zero, BindingOrigin::Block), define(slack, beyond, BindingOrigin::Block)));
  const TermId left = push_semantic(session, Multiply, {step, push_semantic(session, Subtract, {count, end})});
  return push_semantic(session, LessEqual, {left, session.terms.push(slack)});
}

MorvexRequest counted_loop(Session& session, SymbolId variable, TermId values, MorvexRequest body) {
  std::vector<MorvexRequest> steps{clear(variable, BindingOrigin::Block)};
  steps.emplace_back(ControlPlan{control::CountedLoop{session.terms.push(variable), values, std::move(body)}});
  steps.push_back(evaluate(push_null(session)));
  return in_dynamic_scope(std::move(steps));
}

SymbolId counter(Session& session) { return session.terms.symbols.intern("$do"); }

// The count of the next pass, as start + k*step: added up, machine steps would add up their rounding too.
TermId multiplied_count(Session& session, TermId count, TermId step, std::vector<MorvexRequest>& before,
                        std::vector<MorvexRequest>& pass) {
  morvex_ir::TermStore& terms = session.terms;
  const SymbolId start = terms.symbols.intern("$start"), passes = terms.symbols.intern("$passes");
  before.push_back(define(start, count, BindingOrigin::Block));
  before.push_back(define(passes, push_int(session, 0), BindingOrigin::Block));
  pass.push_back(define(passes, push_semantic(session, Add, {terms.push(passes), push_int(session, 1)})));
  return push_semantic(session, Add, {terms.push(start), push_semantic(session, Multiply, {terms.push(passes), step})});
}

// The bounds are computed once, before the variable is there. The count has a name of its own, so the body can't
// disturb it.
MorvexRequest dynamic_loop(Lowering& in, std::optional<SymbolId> variable, const Progression& progression,
                           MorvexRequest body) {
  morvex_ir::TermStore& terms = in.session.terms;
  const SymbolId count = counter(in.session), end = terms.symbols.intern("$end"), step = terms.symbols.intern("$step");
  const TermId count_term = terms.push(count), step_term = terms.push(step);

  std::vector<MorvexRequest> steps, pass;
  steps.push_back(define(count, term_or_one(in, progression.start), BindingOrigin::Block));
  steps.push_back(define(end, in.term(*progression.end), BindingOrigin::Block));
  steps.push_back(define(step, term_or_one(in, progression.step), BindingOrigin::Block));
  const auto known_step = progression.step ? literal_number(*progression.step) : std::optional<NumericValue>(1);
  const TermId test = known_step ? loop_test(in.session, count_term, terms.push(end), *known_step)
                                 : loop_test(in.session, count_term, terms.push(end), step_term, steps);
  if (variable) {
    steps.push_back(clear(*variable, BindingOrigin::Block));
    pass.push_back(define(*variable, count_term, BindingOrigin::Ordinary));
  }
  pass.push_back(std::move(body));
  const bool is_exact = known_step && !known_step->get_if<double>();
  const TermId next = is_exact ? push_semantic(in.session, Add, {count_term, step_term})
                               : multiplied_count(in.session, count_term, step_term, steps, pass);
  pass.push_back(define(count, next, BindingOrigin::Ordinary));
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

// Other declarations are passed over.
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

// A scope in a scope is copied for each of them, so many levels would fill any memory.
bool may_copy(Lowering& in, const WolframForm& body) { return (in.renamed_parts += body.parts()) <= max_renamed_parts; }

// Every local has a name of its own, which nobody else can mention, not even the initial values.
MorvexRequest with_fresh_names(Lowering& in, std::span<const Local> locals, const WolframForm& body) {
  std::vector<MorvexRequest> steps;
  Replacements fresh_names;
  for (const Local& local : locals) {
    const std::string& name = *local.name->symbol();
    const SymbolId symbol = in.session.fresh_symbol(name);
    fresh_names.insert_or_assign(name, WolframForm::symbol(in.session.terms.symbols.name(symbol)));
    steps.push_back(declare(in, symbol, local.value, BindingOrigin::Module));
  }
  steps.push_back(in.request(replace_names(body, fresh_names)));
  return ControlPlan{control::LocalScope{sequence(std::move(steps))}};
}

// What the body of a With does, as far as that decides how values get into it.
struct BodySurvey {
  std::unordered_set<std::string_view, TextHash> bound;  // by a scope, a function, a pattern or an iterator
  bool returns = false;                                  // other than from a function of its own

  void read(const WolframForm& form, bool in_function) {
    if (StackGuard::low()) throw std::bad_alloc();
    if (form.head() && !form.items().empty()) note_bindings(form);
    returns |= !in_function && form.is_call("Return");
    in_function |= form.is_call("Function") || form.is_call("SetDelayed");
    if (form.head()) read(*form.head(), in_function);
    for (const WolframForm& item : form.items()) read(item, in_function);
  }

 private:
  [[gnu::noinline]] void note_bindings(const WolframForm& call) {
    const auto is_any = [&](std::initializer_list<std::string_view> heads) {
      return std::ranges::any_of(heads, [&](std::string_view head) { return call.is_call(head); });
    };
    const auto note = [this](const WolframForm& name) {
      if (name.symbol()) bound.insert(*name.symbol());
    };
    const Items items = call.items();
    if (is_any({"With", "Module", "Block", "Function", "Pattern"}) && items.size() > 1) {
      note(items[0]);
      for (const Local& local : read_locals(items[0])) note(*local.name);
    } else if (is_any({"Do", "Table", "Sum", "Product"})) {
      for (const WolframForm& iterator : items.subspan(1)) {
        if (is_list_form(iterator) && iterator.items().size() > 1) note(iterator.items()[0]);
      }
    }
  }
};

// Function[{x, y}, body] of the values. They go into the body as values, so a function that is handed out keeps them.
[[gnu::noinline]] MorvexRequest with_arguments(Lowering& in, std::span<const Local> locals, const WolframForm& body) {
  std::vector<WolframForm> names;
  std::vector<TermId> values;
  for (const Local& local : locals) {
    names.push_back(*local.name);
    values.push_back(in.term(*local.value));
  }
  const TermId function = in.term(WolframForm::call("Function", {WolframForm::list(std::move(names)), body}));
  return evaluate(push_semantic(in.session, Apply, {function, push_list(in.session, values)}));
}

// The commands that declare the locals of a Block. No value is computed behind a declaration: all but the last of
// those that need it wait under other names.
[[gnu::noinline]] std::optional<std::vector<MorvexRequest>> declare_at_once(Lowering& in,
                                                                            std::span<const Local> locals) {
  const auto is_computed = [](const Local& local) { return local.value && !literal_number(*local.value); };
  auto to_compute = std::ranges::count_if(locals, is_computed);
  std::vector<MorvexRequest> steps, later;
  for (const Local& local : locals) {
    const auto symbol = in.symbol(*local.name);
    if (!symbol) return std::nullopt;
    if (!is_computed(local)) {
      later.push_back(declare(in, *symbol, local.value, BindingOrigin::Block));
    } else if (--to_compute == 0) {
      steps.push_back(declare(in, *symbol, local.value, BindingOrigin::Block));
    } else {
      const SymbolId waiting = in.session.terms.symbols.intern("$initial" + std::to_string(steps.size() + 1));
      steps.push_back(declare(in, waiting, local.value, BindingOrigin::Block));
      later.push_back(define(*symbol, in.session.terms.push(waiting), BindingOrigin::Block));
    }
  }
  steps.insert(steps.end(), later.begin(), later.end());
  return steps;
}

// `decided` is the operand that ends the evaluation, and the answer then.
MorvexRequest lower_short_circuit(Lowering& in, Items arguments, bool decided) {
  if (arguments.empty()) return evaluate(push_bool(in.session, !decided));
  std::vector<TermId> conditions;
  for (const WolframForm& argument : arguments.first(arguments.size() - 1)) {
    conditions.push_back(in.term(argument));
  }
  return short_circuit(in.session.terms, conditions, in.request(arguments.back()), decided);
}

}  // namespace

MorvexRequest lower_short_circuit_and(Lowering& in, Items arguments) {
  return lower_short_circuit(in, arguments, false);
}

MorvexRequest lower_short_circuit_or(Lowering& in, Items arguments) { return lower_short_circuit(in, arguments, true); }

std::optional<MorvexRequest> lower_do(Lowering& in, const WolframForm& body, const WolframForm& iterator) {
  if (!is_list_form(iterator) || iterator.items().empty()) return std::nullopt;
  const Items items = iterator.items();
  const auto progression = items.size() == 1 ? Progression{.end = &items[0]} : read_progression(items);
  if (!progression || progression->has_list()) return std::nullopt;
  std::optional<SymbolId> variable;
  if (items.size() > 1) {
    variable = in.session.terms.symbol(in.term(items[0]));
    if (!variable) return std::nullopt;
  }
  const bool is_long = !variable && literal_integer(items[0]) > max_counted_passes;
  const auto values = is_long ? std::nullopt : written_values(in.session, *progression);
  if (!values) return dynamic_loop(in, variable, *progression, in.request(body));
  return counted_loop(in.session, variable.value_or(counter(in.session)), *values, in.request(body));
}

MorvexRequest lower_table(Lowering& in, const WolframForm& body, const WolframForm& iterator) {
  const TermId value = in.term(body);
  const bool has_binder = is_list_form(iterator) && !iterator.items().empty();
  const TermId binder = has_binder ? in.term(iterator.items()[0]) : value;
  const TermId range = normalize_table_range(in, iterator);
  return ControlPlan{control::Iterate{.binder = binder, .range = range, .body = evaluate(value)}};
}

bool has_misfit_local(const WolframForm& call) {
  const bool is_scope = call.is_call("With") || call.is_call("Block") || call.is_call("Module");
  if (!is_scope || call.items().empty() || !is_list_form(call.items()[0])) return false;
  const WolframForm& declarations = call.items()[0];
  return read_locals(declarations).size() != declarations.items().size();
}

// Only what means the same at every time and place is written into the body.
std::optional<MorvexRequest> lower_with(Lowering& in, const WolframForm& declarations, const WolframForm& body) {
  if (!is_list_form(declarations) || !may_copy(in, body)) return std::nullopt;
  BodySurvey survey;
  survey.read(body, false);
  Replacements pasted;
  std::vector<Local> computed;
  for (const Local& local : read_locals(declarations)) {
    if (!local.value) continue;
    const bool is_fixed = local.value->text() || literal_number(*local.value) || in.is_built_in(*local.value);
    if (is_fixed && !survey.bound.contains(*local.name->symbol())) {
      pasted.try_emplace(*local.name->symbol(), *local.value);
    } else {
      computed.push_back(local);
    }
  }
  const WolframForm rest = replace_names(body, pasted);
  if (computed.empty()) return in.request(rest);
  // A Return would only leave the function, and a constant can't be a parameter.
  const bool has_constant = std::ranges::any_of(computed, [&](const Local& local) { return !in.symbol(*local.name); });
  return survey.returns || has_constant ? with_fresh_names(in, computed, rest) : with_arguments(in, computed, rest);
}

std::optional<MorvexRequest> lower_block(Lowering& in, const WolframForm& declarations, const WolframForm& body) {
  if (!is_list_form(declarations)) return std::nullopt;
  auto steps = declare_at_once(in, read_locals(declarations));
  if (!steps) return std::nullopt;
  steps->push_back(in.request(body));
  return in_dynamic_scope(*std::move(steps));
}

std::optional<MorvexRequest> lower_module(Lowering& in, const WolframForm& declarations, const WolframForm& body) {
  if (!is_list_form(declarations) || !may_copy(in, body)) return std::nullopt;
  return with_fresh_names(in, read_locals(declarations), body);
}

MorvexRequest lower_define_initializer(Lowering& in, SymbolId symbol, const WolframForm& value, BindingOrigin origin) {
  if (StackGuard::low()) throw std::bad_alloc();
  const Items items = value.items();
  if (!value.is_call("If", 2) && !value.is_call("If", 3)) return define(symbol, in.term(value), origin);
  const TermId condition = in.term(items[0]);
  MorvexRequest then = lower_define_initializer(in, symbol, items[1], origin);
  if (items.size() == 2) return branch(condition, std::move(then), define(symbol, push_null(in.session), origin));
  return branch(condition, std::move(then), lower_define_initializer(in, symbol, items[2], origin));
}

std::optional<MorvexRequest> lower_define_matrix(Session& session, SymbolId symbol, const WolframForm& value,
                                                 BindingOrigin origin) {
  auto matrix = matrix_binding_from_form(value);
  if (!matrix) return std::nullopt;
  return SessionCommand{command::DefineMatrix{symbol, session.matrices().intern(*std::move(matrix)), origin}};
}

}  // namespace zun_dialect_mathematica
