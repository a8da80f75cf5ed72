// What a statement asks for. The head names the rule; a statement that no rule takes is evaluated like any term.
#include <algorithm>
#include <new>
#include <set>
#include <unordered_map>

#include "base/src/scope_guard.hpp"
#include "base/src/stack_guard.hpp"
#include "dialects/zun-dialect-matlab/src/lower.hpp"
#include "dialects/zun-dialect-matlab/src/lower/control.hpp"
#include "dialects/zun-dialect-matlab/src/lower/domain_question.hpp"
#include "dialects/zun-dialect-matlab/src/lower/matrix.hpp"
#include "dialects/zun-dialect-matlab/src/lower/subscript.hpp"
#include "morvex-engine/src/api/request/plans.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/execution/compiler/free_names.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"

namespace zun_dialect_matlab {
namespace {

using namespace morvex_engine;
using namespace morvex_engine::plans;

// `try` catches a Reject without a head. That is for error(...) and a false assert(...) alone: with what isn't
// supported the program would go on in the wrong branch.
MorvexRequest refuse(Lowering& in, const MatlabForm& statement) {
  // Such a Reject can be caught by the try around it; anything else is refused under its own name,
  // even inside a try.
  if (in.open_tries > 0 && (is_error(statement) || is_assertion(statement))) return ControlPlan{control::Reject{}};
  return reject(statement_name(statement));
}

// A value that reads as a matrix is interned and bound by DefineMatrix; any other is lowered to a
// term and defined like a plain variable.
MorvexRequest assign_name(Lowering& in, const std::string& name, const MatlabForm& value, Answer answer) {
  auto matrix = matrix_binding_from_form(in, value);
  if (!matrix) {
    const TermId term = in.form_to_eval_term(value);
    return define(in.symbol(name), term);
  }
  const MorvexRequest definition =
      SessionCommand{command::DefineMatrix{in.symbol(name), in.session.matrices().intern(*std::move(matrix))}};
  // By itself the definition of a matrix has no answer.
  return answer == Answer::Used ? sequence({definition, evaluate(push_symbol_name(in.session, name))}) : definition;
}

MorvexRequest lower_set(Lowering& in, const MatlabForm& call, Answer answer) {
  const MatlabForm &target = call.items()[0], &value = call.items()[1];
  // x(2) = 5 stores into a part of x. A typed target without arguments isn't a part, and since it
  // is no plain name either, it is refused.
  const bool is_part = target.typed() && !typed_arguments(target).empty();
  if (!is_part && !is_name(target)) return refuse(in, call);
  const std::string& name = is_part ? *target.typed() : *target.symbol();
  MorvexRequest request = is_part ? lower_store(in, {MatlabForm::symbol(name), typed_arguments(target)}, value)
                                  : assign_name(in, name, value, answer);
  // Comes after the value is lowered, so the right side still has the old meanings: in a first i =
  // i + 1, the right i is the imaginary unit, and only later statements see a variable.
  in.names.assign(name);
  return request;
}

bool is_definition(const MatlabForm& statement) { return statement.is_call("FunctionDef", 2) && !statement.typed(); }

// All of them know one another, and are there before the first statement runs. False: one has no proper header.
[[gnu::noinline]] bool define_functions(Lowering& in, Forms statements) {
  // Headers are read first, so a bad one returns before any name is added or any body is lowered.
  // Then the names are added, and the bodies come last: a body that calls a function defined
  // further down already finds its name.
  std::vector<std::pair<Signature, MatlabForm>> functions;
  for (const MatlabForm& statement : statements) {
    if (!is_definition(statement)) continue;
    auto signature = signature_from_form(statement.items()[0]);
    if (!signature) return false;
    functions.emplace_back(*std::move(signature), statement.items()[1]);
  }
  for (const auto& [signature, body] : functions) in.input.functions.insert(signature.name);
  for (const auto& [signature, body] : functions) lower_matlab_function_def(in.input, signature, body);
  return true;
}

MorvexRequest lower_statements(Lowering& in, Forms statements, Answer answer) {
  if (!define_functions(in, statements)) return reject("function");
  // Definitions produce no step, so the last statement is found by counting the others. For x = 1,
  // y = 2 and a definition, left starts at 2: x = 1 brings it to 1 and is Dropped, y = 2 brings it
  // to 0 and gets the caller's answer.
  auto left = std::ranges::count_if(statements, std::not_fn(is_definition));
  std::vector<MorvexRequest> steps;
  for (const MatlabForm& statement : statements) {
    if (!is_definition(statement)) steps.push_back(in.request(statement, --left == 0 ? answer : Answer::Dropped));
  }
  return sequence(std::move(steps));
}

MorvexRequest lower_compound_expression(Lowering& in, const MatlabForm& call, Answer answer) {
  return lower_statements(in, call.items(), answer);
}

MorvexRequest lower_if(Lowering& in, const MatlabForm& call, Answer answer) {
  const Forms parts = call.items();
  const TermId condition = in.form_to_eval_term(parts[0]);
  // Both parts are lowered one after the other with the same Names, so a name assigned in the
  // first part counts as a variable in the second as well, whichever of them runs.
  MorvexRequest then = in.request(parts[1], answer);
  if (parts.size() == 2) return branch(condition, std::move(then));
  return branch(condition, std::move(then), in.request(parts[2], answer));
}

MorvexRequest lower_loop_while(Lowering& in, const MatlabForm& call, Answer answer) {
  return lower_while(in, call.items()[0], call.items()[1], answer);
}

MorvexRequest lower_loop_for(Lowering& in, const MatlabForm& call, Answer answer) {
  const Forms parts = call.items();
  // The loop variable has to be a plain name; a part such as x(1) is refused.
  return is_name(parts[0]) ? lower_for(in, *parts[0].symbol(), parts[1], parts[2], answer) : refuse(in, call);
}

MorvexRequest lower_try(Lowering& in, const MatlabForm& call, Answer answer) {
  // The count is up only while the body is lowered. An error(...) in the second part is therefore
  // refused by name, unless another try around this one is still open. It is a count and not a
  // flag because tries nest.
  ++in.open_tries;
  MorvexRequest body = in.request(call.items()[0], answer);
  --in.open_tries;
  return ControlPlan{control::Recover{std::move(body), in.request(call.items()[1], answer)}};
}

// A return without a value gives in.output if that is set, and otherwise null.
MorvexRequest lower_return(Lowering& in, const MatlabForm& call, Answer) {
  if (!call.items().empty()) return ControlPlan{control::EarlyReturn{in.form_to_eval_term(call.items()[0])}};
  return ControlPlan{control::EarlyReturn{in.output ? *in.output : push_null(in.session)}};
}

MorvexRequest lower_condition(Lowering& in, const MatlabForm& call, Answer) {
  return lower_short_circuit(in, call).request;
}

struct StatementRule {
  MorvexRequest (*lower)(Lowering&, const MatlabForm& call, Answer);
  // Both bounds are inclusive.
  size_t least_arguments, most_arguments;
};

// The form must have a head. A known head with a wrong number of arguments gives nullptr, just
// like an unknown one, and Lowering::request then treats the statement as an expression: a For
// with two arguments never reaches lower_loop_for, which reads three.
const StatementRule* rule_for(const MatlabForm& call) {
  static const std::unordered_map<std::string_view, StatementRule> rules{
      {"Set", {lower_set, 2, 2}},
      {"CompoundExpression", {lower_compound_expression, 0, SIZE_MAX}},
      {"If", {lower_if, 2, 3}},
      {"Branch", {lower_if, 2, 3}},
      {"While", {lower_loop_while, 2, 2}},
      {"LoopWhile", {lower_loop_while, 2, 2}},
      {"For", {lower_loop_for, 3, 3}},
      {"CountedLoop", {lower_loop_for, 3, 3}},
      {"Try", {lower_try, 2, 2}},
      {"Recover", {lower_try, 2, 2}},
      {"Return", {lower_return, 0, 1}},
      {"And", {lower_condition, 0, SIZE_MAX}},
      {"Or", {lower_condition, 0, SIZE_MAX}},
  };
  const auto row = rules.find(*call.head());
  if (row == rules.end()) return nullptr;
  const size_t count = call.items().size();
  return count >= row->second.least_arguments && count <= row->second.most_arguments ? &row->second : nullptr;
}

// Lowers to a branch: null when the condition holds, the refusal otherwise. The refusal is built
// now but belongs to the second path, so a true assertion lets the program go on. Arguments after
// the first, such as a message, aren't read here.
MorvexRequest lower_assert(Lowering& in, const MatlabForm& call) {
  const TermId condition = in.form_to_eval_term(typed_arguments(call)[0]);
  return branch(condition, evaluate(push_null(in.session)), refuse(in, call));
}

// Names that mean something as a whole statement, and are symbols anywhere else.
std::optional<MorvexRequest> lower_word(Lowering& in, const std::string& name) {
  const bool clears = name == "clear" || name == "clearvars";
  // A variable or a function of the user with such a name takes precedence, and the word is then
  // lowered like any other symbol.
  if (!(clears || name == "error") || in.names.is_variable(name) || in.names.is_function(name)) return std::nullopt;
  // Many programs begin with clear, where there is nothing to do.
  if (clears && !in.names.has_variables()) return evaluate(push_null(in.session));
  // The word is made into a call typed with its own name, from which statement_name takes the name
  // for the refusal.
  return refuse(in, MatlabForm::call(name, {}, name));
}

// The order of the tests matters: refusals and assertions come before anything is lowered to a
// term, and the plain term is what remains when no other reading fits.
[[gnu::noinline]] MorvexRequest lower_expression(Lowering& in, const MatlabForm& form) {
  if (auto word = form.symbol() ? lower_word(in, *form.symbol()) : std::nullopt) return *std::move(word);
  // False when the user has a variable or function of the typed name, so a user's own eval is
  // called and not refused. The test for a head comes first because is_refused dereferences it.
  const bool is_builtin = form.head() && in.names.is_builtin(form);
  if (is_builtin && is_refused(form)) return refuse(in, form);
  if (is_builtin && is_assertion(form)) return lower_assert(in, form);
  // Not tied to is_builtin, since the name of a subscripted variable makes that false.
  if (const auto subscript = subscript_of(in.names, form)) return lower_subscript(in, *subscript).request;
  if (is_builtin && is_calculus_question(in.names, form)) return lower_calculus_question(in, form).request;
  const TermId term = in.form_to_eval_term(form);
  auto question = is_builtin ? lower_matrix_question(in, form, term) : std::nullopt;
  return question ? *std::move(question) : evaluate(term);
}

}  // namespace

// Expects a form with a head, which the last line dereferences.
bool is_refused(const MatlabForm& call) {
  constexpr std::string_view heads[] = {"Reject", "Global", "Persistent", "Command", "Member", "Parfor", "Spmd"};
  // Unlike other functions that aren't built, these can't just stay: the program would go on as if they had run.
  constexpr std::string_view functions[] = {"exit", "quit", "clear", "clearvars", "eval", "throw", "rethrow"};
  if (call.typed() && std::ranges::count(functions, *call.typed()) > 0) return true;
  // Catches a call on a member, as in s.f(1), where the Member is inside the Application and not
  // at the top.
  if (call.is_call("Application") && !call.items().empty() && call.items()[0].is_call("Member")) return true;
  return is_error(call) || std::ranges::find(heads, *call.head()) != std::end(heads);
}

// Goes from what the user typed to what the form is called inside, so that a refusal speaks of for
// and not of For. The view points into the statement or at a constant, so the statement must
// outlive it. A form without symbol and typed name needs a head.
std::string_view statement_name(const MatlabForm& statement) {
  constexpr std::pair<std::string_view, std::string_view> keywords[] = {
      {"For", "for"}, {"Global", "global"}, {"Persistent", "persistent"}, {"Parfor", "parfor"}, {"Spmd", "spmd"}};
  if (statement.symbol()) return *statement.symbol();
  if (statement.typed()) return *statement.typed();
  if (statement.is_call("Command") && statement.items()[0].symbol()) return *statement.items()[0].symbol();
  if (statement.is_call("Application")) return statement_name(statement.items()[0]);
  for (const auto& [head, keyword] : keywords) {
    if (statement.is_call(head)) return keyword;
  }
  return *statement.head();
}

MorvexRequest in_scope_of(std::span<const SymbolId> names, MorvexRequest request) {
  std::vector<MorvexRequest> steps;
  // The clears are steps inside the LocalScope and stand before the request, which therefore
  // starts without these module bindings.
  for (const SymbolId name : names) steps.push_back(clear(name, BindingOrigin::Module));
  steps.push_back(std::move(request));
  return ControlPlan{control::LocalScope{sequence(std::move(steps))}};
}

SymbolId Lowering::symbol(std::string_view name) { return session.terms.symbols.intern(name); }

SymbolId Lowering::new_hidden_name() {
  // The number is the current size plus one: $loop1, then $loop2. A MATLAB name can't begin with a
  // dollar sign, so these don't collide with names of the program.
  return hidden.emplace_back(symbol("$loop" + std::to_string(hidden.size() + 1)));
}

MorvexRequest Lowering::request(const MatlabForm& statement, Answer answer) {
  // Nested statements come back here through their rules, so a very deep input ends in bad_alloc
  // instead of overrunning the stack.
  if (StackGuard::low()) throw std::bad_alloc();
  // A definition standing alone is passed on as a list of one, so that define_functions sees it.
  // lower_statements sends no definition back here, so the two don't call each other forever.
  if (is_definition(statement)) return lower_statements(*this, {&statement, 1}, answer);
  const StatementRule* rule = statement.head() && names.is_builtin(statement) ? rule_for(statement) : nullptr;
  return rule ? rule->lower(*this, statement, answer) : lower_expression(*this, statement);
}

MorvexRequest Lowering::request_in_scope(const MatlabForm& statements) {
  // The hidden names of this scope are collected in a fresh list. The return value is built from
  // it before outer is destroyed and the former list comes back.
  const Restore outer(hidden, std::vector<SymbolId>());
  MorvexRequest body = request(statements, Answer::Used);
  return hidden.empty() ? body : in_scope_of(hidden, std::move(body));
}

MorvexRequest lower_request(Session& session, const MatlabForm& form) {
  session.head_by_name = head_by_name;
  Input input{session};
  // Place::Input makes the session's own variables visible to the names of this form.
  return Lowering(input, Names::Place::Input).request_in_scope(form);
}

MatlabForm as_argument(const MatlabForm& input) {
  constexpr std::string_view statements[] = {"Set", "If", "While", "For", "Try", "Return", "FunctionDef"};
  // A statement becomes the single item of a CompoundExpression; any other form is returned as it
  // is.
  const bool is_statement = input.head() && std::ranges::count(statements, *input.head()) > 0;
  return is_statement ? MatlabForm::call("CompoundExpression", {input}) : input;
}

MorvexRequest without_variables(Session& session, TermId value, MorvexRequest request) {
  // A set, because a name can occur more than once: for x + x * y with only x bound, x is cleared
  // once and y not at all.
  std::set<SymbolId> variables;
  execution::compiler::for_free_names(session, value, [&](SymbolId name, NameUse) {
    if (session.find_binding(name)) variables.insert(name);
  });
  // Without a bound name the request is returned as it came, with no scope around it.
  return variables.empty() ? request : in_scope_of(std::vector(variables.begin(), variables.end()), std::move(request));
}

}  // namespace zun_dialect_matlab
