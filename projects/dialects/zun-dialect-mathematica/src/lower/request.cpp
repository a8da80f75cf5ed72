// What a typed call asks for. The head names the rule; a rule that can't use the arguments declines, and the call is
// evaluated like any term. Statements are the exception: the program must not go on as if they had been run.
#include <algorithm>
#include <new>
#include <unordered_map>

#include "base/src/stack_guard.hpp"
#include "dialects/zun-dialect-mathematica/src/lower.hpp"
#include "dialects/zun-dialect-mathematica/src/lower/control.hpp"
#include "dialects/zun-dialect-mathematica/src/lower/lowering.hpp"
#include "dialects/zun-dialect-mathematica/src/lower/matrix.hpp"
#include "dialects/zun-dialect-mathematica/src/lower/operands.hpp"
#include "dialects/zun-dialect-mathematica/src/surface.hpp"
#include "morvex-engine/src/api/request/plans.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"

namespace zun_dialect_mathematica {
namespace {

using namespace morvex_engine;
using namespace morvex_engine::plans;
using morvex_rewriter::TermPattern;
using Items = std::span<const WolframForm>;
using Request = std::optional<MorvexRequest>;
using FormRule = Request (*)(Lowering&, Items arguments);

// A request whose answer is a fixed truth value, for the branches that are decided without
// evaluating anything more.
MorvexRequest answer(Session& session, bool value) { return evaluate(push_bool(session, value)); }

// ---- Held expressions, sequences

Request release(Lowering& in, Items arguments, std::initializer_list<std::string_view> heads) {
  // The wrapper is taken off while lowering, so its content is lowered as if it had been typed
  // without it. This needs the wrapper in the text: a name whose value is Hold[a] is declined, and
  // so is Hold[a, b] with its two items.
  if (arguments.size() != 1) return std::nullopt;
  const WolframForm& held = arguments[0];
  if (std::ranges::none_of(heads, [&](std::string_view head) { return held.is_call(head, 1); })) return std::nullopt;
  return in.request(held.items()[0]);
}

// Looks through Unevaluated too, which ReleaseHold leaves alone. An argument without a wrapper is
// declined, so Evaluate[a] goes on as a term.
Request lower_evaluate(Lowering& in, Items arguments) {
  return release(in, arguments, {"Hold", "HoldForm", "HoldComplete", "Unevaluated"});
}

Request lower_release_hold(Lowering& in, Items arguments) {
  return release(in, arguments, {"Hold", "HoldForm", "HoldComplete"});
}

// a; b; c is written as (a; b); c and becomes one sequence.
void append_steps(Lowering& in, Items forms, std::vector<MorvexRequest>& steps) {
  // Sequences nest to the left, so a long program is also a deep one.
  if (StackGuard::low()) throw std::bad_alloc();
  for (const WolframForm& form : forms) {
    // (a; b); c gives the steps a, b, c in this order. An empty CompoundExpression[] is kept as a
    // step of its own, because flattening it would make it disappear.
    if (form.is_call("CompoundExpression") && !form.items().empty()) {
      append_steps(in, form.items(), steps);
    } else {
      steps.push_back(in.request(form));
    }
  }
}

Request lower_compound_expression(Lowering& in, Items arguments) {
  std::vector<MorvexRequest> steps;
  append_steps(in, arguments, steps);
  return sequence(std::move(steps));
}

// Rows that are all wrapped in lists of one item are unwrapped, {{{1, 2}}, {{3, 4}}} to {{1, 2}, {3, 4}}, if every row
// ends as a flat list.
Request lower_array_flatten(Lowering& in, Items arguments) {
  if (arguments.size() != 1 || !is_list_form(arguments[0])) return std::nullopt;
  const auto is_wrapped = [](const WolframForm& row) {
    return is_list_form(row) && row.items().size() == 1 && is_list_form(row.items()[0]);
  };
  // all_of holds for no rows at all, so the empty list is excluded separately. One row that isn't
  // wrapped is enough to decline.
  if (arguments[0].items().empty() || !std::ranges::all_of(arguments[0].items(), is_wrapped)) return std::nullopt;
  std::vector<WolframForm> rows;
  for (const WolframForm& row : arguments[0].items()) {
    const WolframForm* inner = &row;
    while (is_wrapped(*inner)) inner = &inner->items()[0];
    // is_vector_form looks at the first item only, so the others are searched for lists here;
    // otherwise {1, {2}} would pass as flat.
    if (!is_vector_form(*inner) || std::ranges::any_of(inner->items(), is_list_form)) return std::nullopt;
    rows.push_back(*inner);
  }
  return evaluate(in.term(WolframForm::list(std::move(rows))));
}

// ---- Definitions

// `end` doesn't mean the last item in a function that has a parameter of this name.
bool reads_parameter(const Lowering& in, const IndexSpec& spec) {
  // index_spec_of doesn't know the parameters around the text and takes `end` and `end + k` for
  // positions from the end, so its result has to be checked here before it is used.
  return std::holds_alternative<IndexSpec::FromEnd>(spec.form) && in.parameters.contains(WolframForm::symbol("end"));
}

std::optional<Positions> positions_of(Lowering& in, Items forms) {
  Positions positions;
  for (const WolframForm& form : forms) {
    // Literal positions go straight into the specs. The rest is lowered as terms that are computed
    // when the request runs.
    if (const auto spec = index_spec_of(form); spec && !reads_parameter(in, *spec)) {
      positions.specs.push_back(*spec);
      continue;
    }
    // A number or text that isn't a position, such as 2.5, can't become one by being evaluated, so
    // the whole subscript is declined.
    if (form.number() || form.text()) return std::nullopt;
    positions.add_computed(in.session.terms, in.term(form));
  }
  return positions;
}

// Whether the subscript takes one item, so that the next one goes into that item.
bool takes_one(const WolframForm& subscript) {
  // A name or a call counts as one item, although its value isn't known yet.
  return !subscript.is_symbol("All") && !subscript.is_call("Span") && !subscript.is_call("Range") &&
         !is_list_form(subscript);
}

// m[[i, j]] = value or m[[i]][[j]] = value, for a name m. First comes the value, then the positions, then the list:
// each may change what the later ones read.
[[gnu::noinline]] Request store_part(Lowering& in, const WolframForm& part, const WolframForm& value) {
  std::vector<WolframForm> subscripts;
  const WolframForm* target = &part;
  // The outermost Part is visited first, so its subscripts end up last. In m[[i]][[j]] the loop
  // takes j, then puts i before it and stops at m with {i, j}, the same as for m[[i, j]].
  for (; target->is_call("Part") && target->items().size() >= 2; target = &target->items()[0]) {
    const Items own = target->items().subspan(1);
    // Subscripts can be joined only if each inner one selects a single item: m[[All]][[2]] is the
    // second row, but m[[All, 2]] the second column. The outermost Part is free of this rule, as
    // no further subscript follows it.
    if (!subscripts.empty() && !std::ranges::all_of(own, takes_one)) return std::nullopt;
    subscripts.insert(subscripts.begin(), own.begin(), own.end());
  }
  // lower_set sends every left side here that isn't a name. f[x] = 1 has no subscripts and ends at
  // this line, and lower_statement then refuses it.
  if (subscripts.empty() || !(target->symbol() || target->is_call("Slot"))) return std::nullopt;
  const TermId name = in.term(*target);
  // A Slot has come this far by its head alone, so the lowered term must prove to be a symbol
  // before anything is stored in it.
  auto positions = in.session.terms.symbol(name) ? positions_of(in, subscripts) : std::nullopt;
  if (!positions) return std::nullopt;
  TermId stored = in.term(value);
  // The definitions of computed positions run before the store, and a value left in the store
  // would be evaluated after them. So it is defined as $stored ahead of them all, and the store
  // reads that name. A literal value can't be changed by the positions, and without definitions
  // nothing runs in between; both cases do without the extra name.
  if (!positions->definitions.empty() && !in.session.terms.is_literal(stored)) {
    const SymbolId kept = in.session.terms.symbols.intern("$stored");
    const command::Define first{.symbol = kept, .value = stored, .origin = BindingOrigin::Module};
    positions->definitions.emplace(positions->definitions.begin(), SessionCommand{first});
    stored = in.session.terms.push(kept);
  }
  // The plan gets a copy of the specs, because `positions` is moved from in the next statement.
  ControlPlan plan{control::StoreIndex{name, stored, positions->specs}};
  return (*std::move(positions)).request(std::move(plan));
}

// By itself the definition of a matrix has no answer.
[[gnu::noinline]] Request set_matrix(Lowering& in, SymbolId symbol, const WolframForm& value) {
  auto matrix = lower_define_matrix(in.session, symbol, value, BindingOrigin::Ordinary);
  // Nothing means that the value isn't taken as a matrix, and lower_set goes on with the general
  // definition. If the answer is used, as in a = (m = {{1, 2}}), the name is read right after it
  // is defined to supply one.
  if (!matrix || !in.mode.is_used) return matrix;
  return sequence({*std::move(matrix), evaluate(in.session.terms.push(symbol))});
}

Request lower_set(Lowering& in, Items arguments) {
  if (arguments.size() != 2) return std::nullopt;
  const auto symbol = in.symbol(arguments[0]);
  // A left side that isn't a name can still be a part of one. For a name the matrix reading is
  // tried first and the general initializer takes what it leaves.
  if (!symbol) return store_part(in, arguments[0], arguments[1]);
  if (auto matrix = set_matrix(in, *symbol, arguments[1])) return matrix;
  return lower_define_initializer(in, *symbol, arguments[1], BindingOrigin::Ordinary);
}

// Lowers a function body apart from the text around it. The parameter names count until `inside`
// is destroyed, and the mode starts afresh with a used answer, since that goes to the caller. A
// Return in the body marks this inner mode; putting the outer one back keeps the mark from
// spreading to the code around the definition.
std::shared_ptr<const MorvexRequest> lower_body(Lowering& in, std::span<const std::string> parameters,
                                                const WolframForm& body) {
  const Parameters::Inside inside(in.parameters, parameters);
  const Lowering::Mode outer = std::exchange(in.mode, {.is_used = true});
  auto request = std::make_shared<const MorvexRequest>(in.request(body));
  in.mode = outer;
  return request;
}

// f[x_] := body. The rule waits in the session; running the request registers it.
Request define_function(Lowering& in, const WolframForm& call, const WolframForm& body) {
  std::vector<TermPattern> patterns;
  // The arguments are read before anything is added to the session's rules, so a pattern that
  // can't be expressed leaves no half-made function behind.
  for (const WolframForm& argument : call.items()) {
    auto pattern = wexpr_to_term_pattern(in, argument);
    if (!pattern) return std::nullopt;
    patterns.push_back(*std::move(pattern));
  }
  // The dereference relies on lower_set_delayed, which has checked that the head is there and is a
  // symbol.
  const ExtensionOperatorId head = in.session.extensions.intern(*call.head()->symbol());
  TermPattern pattern = TermPattern::application(head, std::move(patterns));
  std::vector<std::string> names;
  for (const SymbolId name : names_of(pattern)) names.push_back(in.session.terms.symbols.name(name));
  auto rule = std::make_shared<RequestRule>();
  rule->pattern = std::move(pattern);
  rule->request = lower_body(in, names, body);
  // The index must be taken after the body is lowered, because a function defined inside the body
  // adds its own rule meanwhile. With no rules yet and f[x_] := (g[y_] := y), g gets entry 0 and f
  // entry 1; an index taken earlier would make f point to the rule of g.
  const CompiledRuleId entry(static_cast<uint32_t>(in.session.compiled_rules.size()));
  in.session.compiled_rules.push_back(std::move(rule));
  return SessionCommand{command::RegisterRuleDispatch{.target = head.value, .rule = entry}};
}

Request lower_set_delayed(Lowering& in, Items arguments) {
  if (arguments.size() != 2) return std::nullopt;
  // A plain name has no patterns and no rule: x := value is a delayed definition of its term.
  if (const auto symbol = in.symbol(arguments[0])) {
    return SessionCommand{command::Define{.symbol = *symbol, .value = in.term(arguments[1]), .delayed = true}};
  }
  // m[[1]] := v is a call of Part, and without this exception it would define a function of that
  // name. What is declined here gets refused, since SetDelayed is a statement.
  if (!arguments[0].head() || !arguments[0].head()->symbol() || arguments[0].is_call("Part")) return std::nullopt;
  return define_function(in, arguments[0], arguments[1]);
}

// A notebook likes to begin with Clear["Global`*"]. Names can't be searched by a text, but there is no need to while
// nothing is defined. Gives the text, if the input begins so.
const WolframForm* text_without_matches(const Session& session, const WolframForm& input) {
  const WolframForm* first = &input;
  while (first->is_call("CompoundExpression") && !first->items().empty()) first = &first->items()[0];
  const bool clears_text = first->is_call("Clear", 1) && first->items()[0].text();
  // The pointer leads into the input itself. lower_clear recognizes this one Clear by the address
  // of its argument, so the input has to stay in place while it is lowered.
  return clears_text && session.definitions.empty() ? &first->items()[0] : nullptr;
}

Request lower_clear(Lowering& in, Items arguments) {
  if (arguments.empty()) return std::nullopt;
  // Compares addresses, not texts: a later Clear with the same text isn't excused, because
  // something may be defined by then. It goes on to the loop below, where a text is no name, and
  // is refused.
  if (&arguments[0] == in.nothing_to_clear) return evaluate(push_null(in.session));
  std::vector<MorvexRequest> commands;
  // The commands are only collected here, so one argument that isn't a name refuses the whole
  // Clear and none of the others is cleared.
  for (const WolframForm& argument : arguments) {
    const auto symbol = in.symbol(argument);
    if (!symbol) return std::nullopt;
    commands.emplace_back(SessionCommand{command::ClearDefinition{*symbol}});
  }
  return commands.size() == 1 ? commands[0] : sequence(std::move(commands));
}

// ---- Branches, loops and scopes

Request lower_if(Lowering& in, Items arguments) {
  if (arguments.size() != 2 && arguments.size() != 3) return std::nullopt;
  // The condition is a term, but the branches are requests: they may hold statements, and what
  // they ask for depends on which one is taken.
  const TermId condition = in.term(arguments[0]);
  MorvexRequest then = in.request(arguments[1]);
  if (arguments.size() == 2) return branch(condition, std::move(then));
  return branch(condition, std::move(then), in.request(arguments[2]));
}

Request lower_which(Lowering& in, Items arguments) {
  control::Cond plan;
  // Arguments are used up in pairs. Which[a, 1, b, 2, c] gives the clauses (a, 1) and (b, 2), and
  // the c that is left over becomes the default.
  for (; arguments.size() >= 2; arguments = arguments.subspan(2)) {
    const TermId condition = in.term(arguments[0]);
    plan.clauses.emplace_back(condition, in.request(arguments[1]));
  }
  if (!arguments.empty()) plan.default_ = in.request(arguments[0]);
  return ControlPlan{std::move(plan)};
}

Request lower_while(Lowering& in, Items arguments) {
  // While[test] without a body is declined here, and since While is a statement, that means it is
  // refused.
  if (arguments.size() != 2) return std::nullopt;
  const TermId condition = in.term(arguments[0]);
  return ControlPlan{control::LoopWhile{condition, in.request(arguments[1])}};
}

Request lower_xor(Lowering& in, Items arguments) {
  if (arguments.size() != 2) return std::nullopt;
  const TermId right = in.term(arguments[1]);
  const TermId left = in.term(arguments[0]);
  const MorvexRequest yes = answer(in.session, true), no = answer(in.session, false);
  // If the left side is true, the answer is the opposite of the right one, otherwise the right one
  // itself. True and True goes through the first inner branch to `no`; False and True goes through
  // the second to `yes`.
  return branch(left, branch(right, no, yes), branch(right, yes, no));
}

Request lower_implies(Lowering& in, Items arguments) {
  if (arguments.size() != 2) return std::nullopt;
  const TermId condition = in.term(arguments[0]);
  // A false condition answers True without running the second argument. With a true one the second
  // argument is the answer, whatever it gives.
  return branch(condition, in.request(arguments[1]), answer(in.session, true));
}

// Always decides, also when the argument is no truth value.
Request lower_true_q(Lowering& in, Items arguments) {
  if (arguments.size() != 1) return std::nullopt;
  const TermId truth = push_semantic(in.session, SemanticOperator::TrueQ, {in.term(arguments[0])});
  return evaluate(push_semantic(in.session, SemanticOperator::Identical, {truth, push_bool(in.session, true)}));
}

Request lower_boole(Lowering& in, Items arguments) {
  if (arguments.size() != 1) return std::nullopt;
  const TermId condition = in.term(arguments[0]);
  return branch(condition, evaluate(push_int(in.session, 1)), evaluate(push_int(in.session, 0)));
}

Request lower_assert(Lowering& in, Items arguments) {
  if (arguments.size() != 1) return std::nullopt;
  const TermId condition = in.term(arguments[0]);
  // The rejection is a branch of the request, so it takes effect when the condition is decided and
  // not while the text is lowered.
  return branch(condition, evaluate(push_null(in.session)), reject("Assert"));
}

Request lower_return(Lowering& in, Items arguments) {
  if (arguments.size() > 1) return std::nullopt;
  const TermId value = arguments.empty() ? push_null(in.session) : in.term(arguments[0]);
  // Marks the innermost mode. Function bodies have one of their own through lower_body, so the
  // mark stays within the function that the Return belongs to.
  in.mode.returns = true;
  return ControlPlan{control::EarlyReturn{value}};
}

Request lower_and(Lowering& in, Items arguments) { return lower_short_circuit_and(in, arguments); }
Request lower_or(Lowering& in, Items arguments) { return lower_short_circuit_or(in, arguments); }

// A form that takes exactly two arguments.
template <auto lower>
Request lower_pair(Lowering& in, Items arguments) {
  // What a wrong count means depends on the table: Table with two iterators is evaluated like any
  // term, but Do with two iterators is refused, as it is a statement.
  if (arguments.size() != 2) return std::nullopt;
  return lower(in, arguments[0], arguments[1]);
}

// ---- Positions and patterns

Request lower_part(Lowering& in, Items arguments) {
  if (arguments.size() < 2) return std::nullopt;
  // m[[2]] and m[[i, 2]] go on from here, while m[[i]] with a computed i is declined below.
  // Part[m] without a subscript has been sorted out above.
  auto positions = positions_of(in, arguments.subspan(1));
  // One that is computed is an operand like any other.
  if (!positions || (arguments.size() == 2 && !positions->definitions.empty())) return std::nullopt;
  ControlPlan plan{control::Index{in.term(arguments[0]), positions->specs}};
  return (*std::move(positions)).request(std::move(plan));
}

// ReplacePart[list, position -> value]. Nothing else can be meant, so a misfit is refused.
Request lower_replace_part(Lowering& in, Items arguments) {
  // Another count of arguments merely declines. With two, every misfit from here on is an explicit
  // rejection instead.
  if (arguments.size() != 2) return std::nullopt;
  const WolframForm& rule = arguments[1];
  if (!rule.is_call("Rule", 2) && !rule.is_call("RuleDelayed", 2)) return reject("ReplacePart");
  const WolframForm& position = rule.items()[0];
  // {1, 2} is one position of two levels, and a single position is viewed as a list of one without
  // copying it. All of them have to be literal: unlike in lower_part, a name as position is
  // rejected.
  auto specs = index_specs_of(is_list_form(position) ? position.items() : Items(&position, 1));
  const auto is_computed = [&](const IndexSpec& spec) { return reads_parameter(in, spec); };
  // `end` was read as the last item, which is wrong where it names a parameter. A parameter's
  // value would have to be computed, so this is rejected too.
  if (!specs || std::ranges::any_of(*specs, is_computed)) return reject("ReplacePart");
  const TermId list = in.term(arguments[0]);
  const TermId value = in.term(rule.items()[1]);
  return ControlPlan{control::StoreIndex{list, value, *std::move(specs), false}};
}

template <class Plan>
Request lower_matching(Lowering& in, Items arguments) {
  if (arguments.size() != 2) return std::nullopt;
  // In Cases a rule says what to put for the matches.
  const bool is_rule = arguments[1].is_call("Rule", 2) || arguments[1].is_call("RuleDelayed", 2);
  // In MatchQ and DeleteCases a rule has no such meaning and is read like any other pattern.
  if (is_rule && std::same_as<Plan, control::CollectMatches>) return std::nullopt;
  // The pattern is read before the first argument is lowered, so a call that is declined for its
  // pattern hasn't lowered that argument in vain.
  auto pattern = wexpr_to_term_pattern(in, arguments[1]);
  if (!pattern) return std::nullopt;
  return ControlPlan{Plan{in.term(arguments[0]), *std::move(pattern)}};
}

// The heads that have a value. A rule may return nothing, and then the call is evaluated like any
// term. A head belongs either here or in statements(): that table is searched first, so an entry
// in both would leave the one here unreached.
const std::unordered_map<std::string_view, FormRule>& rules() {
  static const std::unordered_map<std::string_view, FormRule> rules{
      {"Evaluate", lower_evaluate},
      {"ReleaseHold", lower_release_hold},
      {"CompoundExpression", lower_compound_expression},
      {"ArrayFlatten", lower_array_flatten},
      {"If", lower_if},
      {"Which", lower_which},
      {"Table", lower_pair<lower_table>},
      {"And", lower_and},
      {"Or", lower_or},
      {"Xor", lower_xor},
      {"Implies", lower_implies},
      {"TrueQ", lower_true_q},
      {"Boole", lower_boole},
      {"Assert", lower_assert},
      {"Return", lower_return},
      {"With", lower_pair<lower_with>},
      {"Block", lower_pair<lower_block>},
      {"Module", lower_pair<lower_module>},
      {"Part", lower_part},
      {"ReplacePart", lower_replace_part},
      {"MatchQ", lower_matching<control::Match>},
      {"Cases", lower_matching<control::CollectMatches>},
      {"DeleteCases", lower_matching<control::CollectRejects>},
  };
  return rules;
}

// What is called for its effect; Nothing and Sequence have one on the list around them. Null: it can't be run.
const std::unordered_map<std::string_view, FormRule>& statements() {
  // A null entry differs from a missing one. Break is found and refused, while an unknown head
  // passes on to the other rules and may end as a plain term. A head with an effect that can't be
  // run therefore needs its entry here.
  static const std::unordered_map<std::string_view, FormRule> statements{
      {"Set", lower_set},
      {"SetDelayed", lower_set_delayed},
      {"Clear", lower_clear},
      {"While", lower_while},
      {"Do", lower_pair<lower_do>},
      {"For", nullptr},
      {"Scan", nullptr},
      {"Switch", nullptr},
      {"Break", nullptr},
      {"Continue", nullptr},
      {"Throw", nullptr},
      {"Abort", nullptr},
      {"Goto", nullptr},
      {"Quit", nullptr},
      {"Exit", nullptr},
      {"AppendTo", nullptr},
      {"PrependTo", nullptr},
      {"AssociateTo", nullptr},
      {"KeyDropFrom", nullptr},
      {"Increment", nullptr},
      {"Decrement", nullptr},
      {"PreIncrement", nullptr},
      {"PreDecrement", nullptr},
      {"AddTo", nullptr},
      {"SubtractFrom", nullptr},
      {"TimesBy", nullptr},
      {"DivideBy", nullptr},
      {"UpSet", nullptr},
      {"TagSet", nullptr},
      {"SetAttributes", nullptr},
      {"ClearAll", nullptr},
      {"Unset", nullptr},
      {"Remove", nullptr},
      {"Out", nullptr},
      {"ToExpression", nullptr},
      {"Nothing", nullptr},
      {"Sequence", nullptr},
  };
  return statements;
}

// Out of the frames that stay on the stack while bodies are lowered.
[[gnu::noinline]] void refuse(Lowering& in, const WolframForm& statement, Request& request) {
  // The rejection names the head and shows the call through in.text, which keeps it as typed and
  // doesn't ask the rule again that has just declined it.
  request = reject(*statement.head()->symbol(), in.text(statement));
}

[[gnu::noinline]] Request lower_statement(Lowering& in, const WolframForm& statement, FormRule rule) {
  // A null rule and a rule that declines end the same way. The result always holds a request, so a
  // statement doesn't fall back to being evaluated as a term.
  Request request = rule ? rule(in, statement.items()) : std::nullopt;
  if (!request) refuse(in, statement, request);
  return request;
}

// Extract and Total are operators for some arguments only, and a call of them finds that out.
ApplicationHead head_by_name(Session& session, std::string_view name) {
  // A name that the surface table knows becomes an operator of the engine; any other, and these
  // two, is interned as an extension, as the functions defined in the text are.
  const auto semantic = name == "Extract" || name == "Total" ? std::nullopt : surface_to_semantic(name);
  return semantic ? ApplicationHead(*semantic) : session.extensions.intern(name);
}

}  // namespace

std::vector<std::string_view> request_heads() {
  // The statements without a rule are listed too, so that they are recognized inside terms instead
  // of standing there as unknown functions. The order within each table is that of a hash map and
  // means nothing.
  std::vector<std::string_view> heads = question_heads();
  for (const auto& [head, rule] : rules()) heads.push_back(head);
  for (const auto& [head, rule] : statements()) heads.push_back(head);
  return heads;
}

// Also true for those that can't be run.
bool is_statement(std::string_view head) { return statements().contains(head); }

std::optional<MorvexRequest> Lowering::request_by_rule(const WolframForm& form) {
  if (StackGuard::low()) throw std::bad_alloc();
  // A head that is itself a call, as in f[1][x], names no rule. Nor does a parameter: in a
  // function with a parameter called If, If[a, b] calls whatever was passed.
  if (!form.head() || !form.head()->symbol() || parameters.contains(*form.head())) return std::nullopt;
  // Statements come before everything else, because their result is final either way: a request
  // that runs them or one that refuses them.
  const auto statement = statements().find(*form.head()->symbol());
  if (statement != statements().end()) return lower_statement(*this, form, statement->second);
  // Such a form is refused like a statement that can't be run, before its own rule could decline
  // it and let it go on as a term.
  if (has_misfit_local(form)) return lower_statement(*this, form, nullptr);
  const auto rule = rules().find(*form.head()->symbol());
  // Domains are asked only about heads without a rule here. If a rule is found and declines, they
  // aren't tried.
  return rule == rules().end() ? lower_domain_question(*this, form) : rule->second(*this, form.items());
}

// Constants are symbols in the text but can't be given a value. So Pi = 3 finds no name in
// lower_set and is refused, and {Pi, 2} is no variable with an order.
bool is_name(const WolframForm& form) {
  constexpr std::string_view constants[] = {"I", "E", "Pi", "Infinity", "True", "False", "Null"};
  return form.symbol() && std::ranges::find(constants, *form.symbol()) == std::end(constants);
}

std::optional<SymbolId> Lowering::symbol(const WolframForm& form) {
  // Interning gives the same id for the same name, so callers may ask again for a form that they
  // have already checked.
  return is_name(form) ? std::optional(session.terms.symbols.intern(*form.symbol())) : std::nullopt;
}

MorvexRequest lower_request(Session& session, const WolframForm& form) {
  session.head_by_name = head_by_name;
  // Each text gets a Lowering of its own, so parameters, mode and known terms don't carry over to
  // the next one. Whether a leading Clear has nothing to clear is settled here, before any part is
  // lowered, by the definitions that the session holds at this moment.
  return Lowering{.session = session, .nothing_to_clear = text_without_matches(session, form)}.request(form);
}

}  // namespace zun_dialect_mathematica
