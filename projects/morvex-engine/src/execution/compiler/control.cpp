// Control forms. A form takes the identifiers of its own blocks, lowers its parts into some of them and redirects the
// parts' answers: to the next item, to a joining block that has the answer as its parameter, to the header of a loop or
// to the end of a scope.
#include <unordered_set>

#include "morvex-engine/src/api/request/control_plan.hpp"
#include "morvex-engine/src/api/request/plans.hpp"
#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/execution/compiler/lowering.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"

namespace morvex_engine::execution::compiler {

using enum morvex_ir::SemanticOperator::Kind;

namespace {

// Up to 16 integers are written out pass by pass; from 17 on a progression becomes a loop of the
// machine.
constexpr uint64_t max_unrolled_integers = 16;
// Each pass adds two items to a sequence, so this bounds the size of the code. Exactly 100,000
// passes are still accepted.
constexpr size_t max_unrolled_passes = 100'000;
constexpr uint64_t max_table_values = 1'000'000;

}  // namespace

void RequestLowering::lower_unit(BlockId block) {
  Code code;
  const SsaValueId unit = builder_.load(code, ConstantValue::unit());
  builder_.end_with_return(block, std::move(code), unit);
}

Result<void> RequestLowering::lower(BlockId block, const control::Sequence& plan) {
  if (plan.items.empty()) return lower_unit(block), Result<void>();
  // The first item takes the block that the form was given; the others get their identifiers
  // before anything is lowered, so each item's successor is known.
  std::vector<BlockId> blocks{block};
  while (blocks.size() < plan.items.size()) blocks.push_back(builder_.next_block());
  for (size_t at = 0; at < blocks.size(); ++at) {
    const auto before = builder_.mark();
    TRY(lower_request(blocks[at], plan.items[at]));
    // The mark confines this to the answers of the current item, which are dropped. For items A, B
    // and C, A leads to B and B to C, while the returns of C stay open and become the answer of
    // the sequence.
    if (at + 1 < blocks.size()) builder_.chain_returns(before, blocks[at + 1]);
  }
  return {};
}

// There is no joining block: the returns of both arms stay open, and the form around redirects
// them together. A missing second arm answers Unit.
Result<void> RequestLowering::lower(BlockId block, const control::Branch& plan) {
  const BlockId then = builder_.next_block();
  const BlockId otherwise = builder_.next_block();
  Code code;
  const SsaValueId condition = TRY(lower_predicate_expr(code, plan.condition));
  builder_.end_with_branch(block, std::move(code), condition, builder_.edge(then), builder_.edge(otherwise));
  TRY(lower_request(then, plan.then));
  if (plan.otherwise) return lower_request(otherwise, *plan.otherwise);
  lower_unit(otherwise);
  return {};
}

Result<void> RequestLowering::lower(BlockId block, const control::Cond& plan) {
  if (plan.clauses.empty()) {
    if (plan.default_) return lower_request(block, *plan.default_);
    lower_unit(block);
    return {};
  }
  const SsaValueId answer = builder_.next_value();
  const BlockId join = builder_.next_block();
  std::vector<BlockId> tests{block};
  while (tests.size() < plan.clauses.size()) tests.push_back(builder_.next_block());
  const BlockId default_ = builder_.next_block();
  // Now there is one entry more than clauses, so tests[at + 1] below is valid for the last clause
  // too. Two clauses give {block, second test, default}.
  tests.push_back(default_);  // where a failed last test leads

  for (size_t at = 0; at < plan.clauses.size(); ++at) {
    const auto& [test, request] = plan.clauses[at];
    Code code;
    const SsaValueId condition = TRY(lower_predicate_expr(code, test));
    const BlockId body = builder_.next_block();
    builder_.end_with_branch(tests[at], std::move(code), condition, builder_.edge(body), builder_.edge(tests[at + 1]));
    const auto before = builder_.mark();
    TRY(lower_request(body, request));
    // Done for each clause before the next one is lowered. The body's answers go to the join as
    // its argument, whichever clause was chosen.
    builder_.join_returns(before, join);
  }
  const auto before = builder_.mark();
  if (plan.default_) {
    TRY(lower_request(default_, *plan.default_));
  } else {
    lower_unit(default_);
  }
  builder_.join_returns(before, join);
  // Added after the marks have been used up, so this is the one return of the form that stays open
  // for the form around.
  builder_.end_with_return(join, {}, answer, {{answer, ValueKind::Term}});
  return {};
}

// The header's parameter is the answer of the pass before, and that of the whole loop when the condition fails.
Result<void> RequestLowering::lower(BlockId block, const control::LoopWhile& plan) {
  const SsaValueId last = builder_.next_value();
  const SsaValueId answer = builder_.next_value();
  const SsaValueId unit = builder_.next_value();
  const BlockId header = builder_.next_block();
  const BlockId body = builder_.next_block();
  const BlockId exit = builder_.next_block();

  const SsaValueId always = builder_.next_value();
  const auto effects = builder_.effects(EffectKind::Loop);
  Code start;
  builder_.load_into(unit, start, ConstantValue::unit());
  // The tokens are attached to this load because the jump into the header depends on its result.
  builder_.load_into(always, start, ConstantValue::boolean(true), effects);
  // Unit stands in for the answer of a pass before the first. A condition that fails at once
  // therefore makes the whole loop answer Unit.
  builder_.end_with_jump(block, std::move(start), always, header, {&unit, 1});

  Code test;
  const SsaValueId condition = TRY(lower_predicate_expr(test, plan.condition));
  builder_.end_with_branch(header, std::move(test), condition, builder_.edge(body), builder_.edge(exit, {&last, 1}),
                           {{last, ValueKind::Term}});
  const auto before = builder_.mark();
  TRY(lower_request(body, plan.body));
  // This closes the loop. If two passes answer 5 and 6 and the condition then fails, the header
  // sees Unit, 5 and 6 in turn, and the exit receives 6.
  builder_.join_returns(before, header);
  builder_.end_with_return(exit, {}, answer, {{answer, ValueKind::Term}});
  return {};
}

// Chooses between writing out the passes and a loop of the machine. A list of more than 16 terms
// gets the loop only if it is evenly spaced; other lists are written out whatever their length, up
// to the limit on passes. A progression is decided by its count alone.
Result<void> RequestLowering::lower(BlockId block, const control::CountedLoop& plan) {
  const SymbolId variable = TRY(require_symbol_atom(plan.variable));
  LoopValues values = TRY(loop_values(plan.iterator));
  if (const auto* items = std::get_if<std::vector<TermId>>(&values)) {
    const auto spaced = items->size() > max_unrolled_integers ? evenly_spaced(*items) : std::nullopt;
    if (!spaced) return lower_unrolled_loop(block, variable, *items, plan.body);
    // Replaces the vector that items points to, so items must not be used after this.
    values = *spaced;
  }
  const Progression& integers = std::get<Progression>(values);
  if (integers.count > max_unrolled_integers) return lower_progression(block, variable, integers, plan.body);
  return lower_unrolled_loop(block, variable, terms_of(integers), plan.body);
}

// Turns the loop into a sequence: for the items 2 and 5 it is a definition with 2, the body, a
// definition with 5, the body. The sequence drops all answers but that of the last body. No scope
// is opened here.
Result<void> RequestLowering::lower_unrolled_loop(BlockId block, SymbolId variable, std::span<const TermId> items,
                                                  const MorvexRequest& body) {
  if (items.size() > max_unrolled_passes) return refuse_operand("span_range_invalid");
  if (items.empty()) return lower_unit(block), Result<void>();
  control::Sequence passes;
  for (TermId item : items) {
    passes.items.push_back(SessionCommand{command::Define{variable, item}});
    passes.items.push_back(body);
  }
  // Records the two Loop edges in the module; the passes themselves are lowered as a plain
  // sequence.
  builder_.effects(EffectKind::Loop);
  return lower(block, passes);
}

// The count is a value of the machine, so the body can't disturb it; the variable keeps the last number.
//
//   start:        first, Unit                          -> header(first, Unit)
//   header(k, r): k <= last (k >= last on the way down) -> pass, or else exit(r)
//   pass:         variable = k                         -> body
//   body:         each answer v                        -> next(v)
//   next(v):      k + step                             -> header(sum, v)
//   exit(r):      r
Result<void> RequestLowering::lower_progression(BlockId block, SymbolId variable, const Progression& values,
                                                const MorvexRequest& body) {
  const auto integer = [&](int64_t value) { return session_.terms.push(NumericValue::small_int(value)); };
  const BlockId header = builder_.next_block();
  const BlockId pass = builder_.next_block();
  const BlockId inside = builder_.next_block();
  const BlockId next = builder_.next_block();
  const BlockId exit = builder_.next_block();

  Code start;
  // What this block loads is used again in the header and in the later blocks. That works because
  // the loop can be entered only through here.
  const SsaValueId first = TRY(builder_.load_term(start, integer(values.first)));
  const SsaValueId unit = builder_.load(start, ConstantValue::unit());
  const SsaValueId last = TRY(builder_.load_term(start, integer(values.last)));
  const SsaValueId step = TRY(builder_.load_term(start, integer(values.step)));
  const SsaValueId always = builder_.load(start, ConstantValue::boolean(true));
  builder_.end_with_jump(block, std::move(start), always, header, std::array{first, unit});

  const SsaValueId count = builder_.next_value();
  const SsaValueId answer = builder_.next_value();
  Code test;
  // The sign of the step picks the direction. Going from 1 to 39 in steps of 2, the 20th pass has
  // 39, the sum 41 fails the test and the loop leaves. Going down to 1 in steps of -1, it leaves
  // at 0.
  const SsaValueId more = apply(test, values.step > 0 ? LessEqual : GreaterEqual, std::array{count, last});
  builder_.end_with_branch(header, std::move(test), more, builder_.edge(pass), builder_.edge(exit, {&answer, 1}),
                           {{count, ValueKind::Term}, {answer, ValueKind::Term}});

  Code write;
  const SsaValueId key = builder_.load(write, ConstantValue::symbol(variable));
  // Reached only after the test has passed, so the number that ends the loop is never written to
  // the variable.
  write_binding(write, key, count, BindingOrigin::Ordinary);
  builder_.end_with_jump(pass, std::move(write), always, inside);

  const auto before = builder_.mark();
  TRY(lower_request(inside, body));
  // A body can have several returns; all of them meet in one block, so the step is added in a
  // single place.
  builder_.join_returns(before, next);

  const SsaValueId passed = builder_.next_value();
  Code advance;
  const SsaValueId sum = apply(advance, Add, std::array{count, step});
  builder_.end_with_jump(next, std::move(advance), always, header, std::array{sum, passed},
                         {{passed, ValueKind::Term}});

  const SsaValueId result = builder_.next_value();
  builder_.end_with_return(exit, {}, result, {{result, ValueKind::Term}});
  return {};
}

// Whether the body may come to its variable on another way than by naming it: through the value of another name, or in
// a function that it calls. A parameter is a finished value, unless it is called or evaluated again.
bool RequestLowering::reaches_further(TermId body, SymbolId variable) const {
  // Terms can share parts. The set keeps a shared part from being walked more than once, and the
  // list replaces recursion, so deep terms don't use up the stack.
  std::unordered_set<TermId> seen{body};
  std::vector<TermId> pending{body};
  while (!pending.empty()) {
    const TermId next = pending.back();
    pending.pop_back();
    // In x + y with x as the variable, y is enough for a yes, since its value might lead back to
    // x.
    if (const auto name = terms_.symbol(next); name && *name != variable && !is_parameter(*name)) return true;
    const auto head = terms_.head(next);
    if (head && head->extension()) return true;
    const auto parts = terms_.children(next);
    for (size_t at = 0; at < parts.size(); ++at) {
      if (terms_.is_literal(parts[at])) continue;
      // In ApplyHead[p, 3] the part at 0 is what gets called. If it mentions a parameter, the
      // function behind it is unknown here and the answer has to be yes.
      const bool is_run = head && (head->is(ApplyHead) ? at == 0 : holds(session_, *head->semantic(), at, parts));
      if (is_run && mentions_parameter(parts[at])) return true;
      if (seen.insert(parts[at]).second) pending.push_back(parts[at]);
    }
  }
  return false;
}

// The body as an embedded request that declares the variable first. In the request the value has another name, whose
// place the variable takes; so the term is shown like the body.
TermId RequestLowering::declaring_body(SymbolId variable, TermId body) {
  const SymbolId value = session_.terms.symbols.intern(terms_.symbols.name(variable) + "$value");
  const TermId variable_term = session_.terms.push(variable), value_term = session_.terms.push(value);
  // With x as the variable, x + y becomes x$value + y. The steps then define x as x$value and
  // evaluate this term, so y can find x by its binding while the visible x is already replaced.
  const TermId inside = morvex_rewriter::substitute_free(session_, body, {{variable, value_term}});
  const control::Sequence steps{
      {SessionCommand{command::Define{variable, value_term, false, BindingOrigin::Block}}, EvaluateTerm{inside}}};
  // It is found by the function, since the same body can have another variable.
  const TermId function = session_.terms.push_application(Function, {variable_term, body});
  const TermId request = session_.embed(function, table_body, ControlPlan{control::DynamicScope{ControlPlan{steps}}});
  session_.embedded_request(request)->written = inside;
  // Puts the variable back where the helper name stood. The function built around the result has
  // that same variable as its parameter, so the element it is called with arrives in these places.
  return morvex_rewriter::substitute_free(session_, request, {{value, variable_term}});
}

// The variable is replaced in the body, so that what stays unevaluated shows the value. Where that isn't enough, it is
// declared as well.
Result<void> RequestLowering::lower(BlockId block, const control::Iterate& plan) {
  const SymbolId binder = TRY(require_symbol_atom(plan.binder));
  // {i, n} is an iterator, not a list of two values.
  if (terms_.is_kind(plan.range, morvex_ir::TermKind::Collection)) {
    const auto items = terms_.children(plan.range);
    if (!items.empty() && terms_.symbol(items[0]) == binder)
      return refuse_operand("counted_loop_iterator_not_atom_list");
  }
  const auto* body = std::get_if<EvaluateTerm>(&plan.body.form());
  // Such bounds give no values to count or list yet. The form becomes Map over Range instead, with
  // a function of the binder, and is lowered as an ordinary term.
  if (is_range(plan.range) && has_computed_bounds(plan.range)) {
    if (!body) return refuse_operand("iterate_body_must_be_term");
    const TermId item = reaches_further(body->term, binder) ? declaring_body(binder, body->term) : body->term;
    const TermId function = session_.terms.push_application(Function, {plan.binder, item});
    const TermId range = session_.terms.push_application(Range, terms_.children(plan.range));
    return lower_term(block, session_.terms.push_application(Map, {function, range}));
  }
  const LoopValues values = TRY(loop_values(plan.range));
  if (!body) return refuse_operand("iterate_body_must_be_term");
  const auto* integers = std::get_if<Progression>(&values);
  const uint64_t count = integers ? integers->count : std::get<std::vector<TermId>>(values).size();
  // Asked before terms_of writes out a progression, so that a range of a billion integers is
  // refused without creating its terms.
  if (count > max_table_values) return refuse_operand("span_range_invalid");

  std::vector<TermId> items = integers ? terms_of(*integers) : std::get<std::vector<TermId>>(values);
  const auto body_at = [&](TermId item) {
    return morvex_rewriter::substitute_free(session_, body->term, {{binder, item}});
  };
  // Replacing the variable is enough here: x + 1 over 1 and 2 becomes the list of 1 + 1 and 2 + 1,
  // with no scope and no binding. The items are overwritten in place by their bodies.
  if (!reaches_further(body->term, binder)) {
    for (TermId& item : items) {
      if (session_.meter().gone()) return budget_exceeded();
      item = body_at(item);
    }
    return lower_term(block, session_.terms.push_collection(morvex_ir::list_kind, items));
  }
  // The body may look the variable up, so each value is bound before its expression is lowered.
  // All passes share one block and one scope, and each binding replaces the one before it under
  // the same key.
  return in_scope(block, [&](BlockId inside) -> Result<void> {
    Code code;
    const SsaValueId key = builder_.load(code, ConstantValue::symbol(binder));
    std::vector<SsaValueId> results;
    for (TermId item : items) {
      // Operations are counted as they are appended, so the limit takes effect inside this loop
      // although the block is added only at its end.
      if (builder_.is_full() || session_.meter().gone()) return budget_exceeded();
      write_binding(code, key, TRY(hold(code, item)), BindingOrigin::Block);
      results.push_back(TRY(lower_pure_expr(code, body_at(item))));
    }
    const SsaValueId list = construct(code, morvex_ir::list_kind, results);
    builder_.end_with_return(inside, std::move(code), list);
    return {};
  });
}

Result<void> RequestLowering::lower(BlockId block, const control::Recover& plan) {
  const SsaValueId answer = builder_.next_value();
  const SsaValueId always = builder_.next_value();
  const BlockId body = builder_.next_block();
  const BlockId handler = builder_.next_block();
  const BlockId join = builder_.next_block();
  Code start;
  builder_.load_into(always, start, ConstantValue::boolean(true));
  builder_.end_with_jump(block, std::move(start), always, body);

  const auto before = builder_.mark();
  TRY(lower_request(body, plan.body));
  // Body and handler are lowered one after the other, with this redirection in between. Rejections
  // of the body go to the handler, while those of the handler itself stay open for a form further
  // out.
  builder_.catch_rejects(before, handler);
  builder_.join_returns(before, join);
  const auto behind_body = builder_.mark();
  TRY(lower_request(handler, plan.handler));
  // Whether the body ends normally or the handler takes over, the answer arrives as the same
  // parameter of the join.
  builder_.join_returns(behind_body, join);
  builder_.end_with_return(join, {}, answer, {{answer, ValueKind::Term}});
  return {};
}

// The machine's own rejection carries no name, and a program that has no other end is never run. To the machine a call
// that fails is a way to an answer, so the statements before it run.
Result<void> RequestLowering::lower(BlockId block, const control::Reject& plan) {
  if (!plan.head.empty()) {
    return lower_term(block, session_.embed(push_string(session_, plan.head), failing_call, plans::reject(plan.head)));
  }
  Code code;
  builder_.load(code, ConstantValue::unit());
  // The builder records this block as an open reject, which lets an enclosing Recover turn it into
  // a jump to its handler.
  builder_.end_with_reject(block, std::move(code));
  return {};
}

Result<void> RequestLowering::lower_scope(BlockId block, const MorvexRequest& body) {
  return in_scope(block, [&](BlockId inside) { return lower_request(inside, body); });
}

// Surrounds whatever lower_body produces with the entry to and the exit from a scope. The callback
// gets the identifier of the block it has to begin with, and its answers must be left as open
// returns; a failure is passed on at once.
template <class LowerBody>
Result<void> RequestLowering::in_scope(BlockId block, LowerBody lower_body) {
  const SsaValueId scope = builder_.next_value();
  const BlockId body = builder_.next_block();
  const BlockId exit = builder_.next_block();
  const auto enter = builder_.effects(EffectKind::ScopeEnter);
  Code start;
  builder_.append(start,
                  {.kind = OperationKind::EnterScope,
                   .result_kind = ValueKind::Scope,
                   .result = scope,
                   .effect_in = enter.in,
                   .effect_out = enter.out},
                  {});
  const SsaValueId always = builder_.load(start, ConstantValue::boolean(true));
  builder_.end_with_jump(block, std::move(start), always, body);

  const auto before = builder_.mark();
  TRY(lower_body(body));
  // Leads the open returns of the body through the one block that leaves the scope. Early returns
  // aren't recorded as open and so aren't among them.
  builder_.join_returns(before, exit);

  const SsaValueId answer = builder_.next_value();
  // Passing enter.out ties the exit to the entry. With tokens 0 and 1 for the entry and 6 and 7
  // for the exit, the edges run 0, 1, 6, 7, whatever effects the body took in between.
  const auto leave = builder_.effects(EffectKind::ScopeExit, enter.out);
  Code end;
  builder_.append(end,
                  {.kind = OperationKind::ExitScope,
                   .result_kind = ValueKind::Unit,
                   .effect_in = leave.in,
                   .effect_out = leave.out},
                  {&scope, 1});
  // The answer was computed inside the scope and comes in as a parameter, so it is returned only
  // after ExitScope has run.
  builder_.end_with_return(exit, std::move(end), answer, {{answer, ValueKind::Term}});
  return {};
}

Result<void> RequestLowering::lower(BlockId block, const control::EarlyReturn& plan) {
  Code code;
  const SsaValueId value = TRY(lower_pure_expr(code, plan.value));
  // Enclosing sequences, loops and scopes redirect only recorded returns. This one isn't recorded,
  // so it keeps its end and leaves the whole module with the value.
  builder_.end_with_early_return(block, std::move(code), value);
  return {};
}

}  // namespace morvex_engine::execution::compiler
