/*
 * Compiles requests to modules and runs them, comparing the answer or the refusal as text. Most
 * tests go the whole way through execute_ir_request; a few stop after lowering to count operations
 * or compare fingerprints. One session serves a whole test, so definitions made by one request are
 * seen by the next, and many table rows depend on the rows before them. Each test gets a new
 * session.
 */
#include <gtest/gtest.h>

#include "../../support/term_text.hpp"
#include "../../support/test_host.hpp"
#include "morvex-engine/src/api/request/control_plan.hpp"
#include "morvex-engine/src/execution/compiler.hpp"
#include "morvex-engine/src/execution/ir/fingerprint.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

using namespace control;
using command::Define;
using execution::ir::CapturedRoot;
using execution::ir::ExecutionModule;
using execution::ir::ModuleFingerprint;
using execution::ir::Operation;
using execution::ir::OperationKind;
using morvex_rewriter::TermPattern;

class Compiler : public testing::Test {
 protected:
  Compiler() { session.make_host = make_test_host; }

  TermId term(std::string_view text) { return read_term(session, text); }
  SymbolId name(std::string_view text) { return session.terms.symbols.intern(text); }
  MorvexRequest evaluate(std::string_view text) { return EvaluateTerm{term(text)}; }
  // The value is only read here and is evaluated when the command runs, which lets a definition
  // such as Add[i, 1] count up inside a loop.
  MorvexRequest define(std::string_view symbol, std::string_view value,
                       BindingOrigin origin = BindingOrigin::Ordinary) {
    return SessionCommand{Define{name(symbol), term(value), false, origin}};
  }
  static MorvexRequest plan(auto form) { return ControlPlan{std::move(form)}; }
  template <class... Items>
  static MorvexRequest sequence(Items... items) {
    return plan(Sequence{{std::move(items)...}});
  }

  // The answer as text, or the word that a refusal gives.
  std::string run(const MorvexRequest& request) {
    const auto result = execute_ir_request(session, request);
    if (!result) return refusal(result.error());
    return write_term(session, session.results.require_symbolic_term(*result).value());
  }
  static std::string refusal(const Diagnostic& diagnostic) {
    const auto& details = diagnostic.details();
    // The most specific word wins: status, then cause, and a diagnostic with neither must carry a
    // reason. The leading mark keeps a refusal apart from an answer that happens to be the same
    // word.
    const char* key = details.contains("status") ? "status" : details.contains("cause") ? "cause" : "reason";
    return "! " + details.at(key).to_string();
  }

  // Lowers a request without running it, by the steps prepare, plan and lower. The module is
  // returned as a copy, so a test may change it freely.
  ExecutionModule module(const MorvexRequest& request) {
    const RequestProgram program = prepare_request_program(session, request);
    const auto module = ExecutionCompiler::lower_module(session, request, program, plan_from_request(program));
    EXPECT_TRUE(module) << module.error();
    return **module;
  }

  Session session;
};

// The fingerprints are fixed numbers, so a change in lowering or hashing that alters them shows up
// here even if the answers stay the same.
TEST_F(Compiler, KnownModules) {
  const auto as_in_first_store = [](ExecutionModule module) {
    // Gives each root the same store number, whichever store this session happens to have. The
    // module is taken by value, so the caller's stays as it was.
    for (CapturedRoot& root : module.captured_roots) root.term.store = 1;
    return ModuleFingerprint::of_module(module);
  };
  const SymbolId x = name("x");
  // x and then 1 enter the store before the sum is read, so their places do not hang on the order
  // in which the reader builds a term.
  session.terms.push(x);
  term("1");
  const ExecutionModule sum = module(evaluate("Add[x, 1]"));
  // This one ends the test on failure, because block 0 is used right after it.
  ASSERT_EQ(sum.regions[0].blocks.size(), 1u);
  const execution::ir::BasicBlock& block = sum.regions[0].blocks[0];
  EXPECT_EQ(block.ops.size(), 4u);
  EXPECT_EQ(sum.operands_at(std::get<execution::ir::Return>(block.terminator).values)[0].value, 3u);
  EXPECT_EQ(as_in_first_store(sum), 0x45654f87020da19d);
  EXPECT_EQ(module(SessionCommand{command::ClearDefinition{x}}).fingerprint, 0xc3ade99ffce8db68);
}

TEST_F(Compiler, Expressions) {
  run(define("x", "5"));
  run(define("y", "{1, 2}"));
  const auto list = [](int from, int to) {
    std::string items;
    for (int item = from; item <= to; ++item) items += (items.empty() ? "" : ", ") + std::to_string(item);
    return "{" + items + "}";
  };
  // Repeats one argument: "Add", 2 and "x" give "Add[x, x]". The count must be at least 1, since
  // the opening bracket comes with the first argument.
  const auto call = [](std::string head, int count, std::string argument) {
    for (int at = 0; at < count; ++at) head += (at ? ", " : "[") + argument;
    return head + "]";
  };
  // Add and Max can be split when they have too many arguments for one operation, but 17 arguments
  // of Subtract cannot. A comparison inside a comparison is a chain: Less[Less[1, x], 2] asks 1 <
  // 5 and 5 < 2. The rows from Hold on show which arguments stay unevaluated, such as the second
  // of Select and the first of Map.
  const std::pair<std::string, std::string> rows[] = {
      {"{x, 1}", "{5, 1}"},
      {"{1, {x, {y}}}", "{1, {5, {{1, 2}}}}"},
      {"{}", "{}"},
      {call("Add", 40, "x"), "200"},
      {call("Max", 17, "x"), "5"},
      {call("Subtract", 17, "x"), "! lower_argc_overflow"},
      {"Less[Less[1, x], 9]", "True"},
      {"LessEqual[Less[1, x], 5]", "And[True, True]"},
      {"Less[Less[1, x], 2]", "False"},
      {"Hold[Add[x, 1]]", "Hold[Add[x, 1]]"},
      {"g[Hold[x], x]", "g[Hold[x], 5]"},
      {"Rule[x, x]", "Rule[5, 5]"},
      {"Rule[x]", "Rule[5]"},
      {"RuleDeferred[x, x]", "RuleDeferred[5, x]"},
      {"Select[x, x]", "Select[5, x]"},
      {"Function[x, x]", "Function[x, x]"},
      {"Map[x, x]", "Map[x, 5]"},
      // The variable of an iterator is held, its bounds are not.
      {"Sum[x, {x, 1, x}]", "Sum[x, {x, 1, 5}]"},
      {"Sum[x, {x}]", "Sum[x, {5}]"},
      {"Sum[x, {x, 1, 2}, {x, 1, 2}]", "Sum[x, {x, 1, 2}, {x, 1, 2}]"},
  };
  for (const auto& [source, answer] : rows) EXPECT_EQ(run(evaluate(source)), answer) << source;

  // Long lists come back flat.
  for (const int length : {16, 17, 40, 300}) {
    // Each item is a sum to be worked out, so the list cannot be passed through as it was read.
    // The lengths lie at, just over and far over 16.
    std::string items = "{";
    for (int item = 1; item <= length; ++item) items += "Add[0, " + std::to_string(item) + "], ";
    EXPECT_EQ(run(evaluate(items + "}")), list(1, length));
  }
}

TEST_F(Compiler, LongListsAreJoined) {
  std::string items = "{";
  for (int item = 0; item < 300; ++item) items += "x, ";
  size_t constructions = 0, joins = 0;
  const ExecutionModule built = module(evaluate(items + "}"));
  for (const Operation& operation : built.regions[0].blocks[0].ops) {
    constructions += operation.kind == OperationKind::ConstructCollection;
    joins += operation.kind == OperationKind::ApplySemantic;
  }
  // 300 items fill 18 lists of 16 and one of 12.
  EXPECT_EQ(constructions, 19u);
  // Joins take up to 16 lists as well: the 19 lists become 2, and a third join makes them one.
  EXPECT_EQ(joins, 3u);
}

TEST_F(Compiler, ControlForms) {
  const auto loop = [&](std::string_view condition, MorvexRequest body) {
    return plan(LoopWhile{term(condition), std::move(body)});
  };
  // With x at 5 the first condition fails and the second holds, so the answer is "middle".
  const auto cond = [&](std::optional<MorvexRequest> otherwise) {
    return plan(
        Cond{{{term("Greater[x, 9]"), evaluate("big")}, {term("Greater[x, 4]"), evaluate("middle")}}, otherwise});
  };
  const auto recover = [&](MorvexRequest body) { return plan(Recover{std::move(body), evaluate("handled")}); };
  const auto branch = [&](std::string_view condition, MorvexRequest then) {
    return plan(Branch{term(condition), std::move(then), std::nullopt});
  };
  // The rows run in order in one session, and x keeps the 5 that the second row gives it. In the
  // nested loops k starts again at 0 in each of 3 rounds, so j grows by 2 each time and ends at 6.
  // A Recover covers only its own body, so a Reject that follows it is not handled. The local x of
  // LocalScope ends with the scope, while z, which is not declared there, remains.
  const struct {
    MorvexRequest request;
    std::string answer;
  } rows[] = {
      {sequence(), "Null"},
      {sequence(define("x", "5"), evaluate("x")), "5"},
      {branch("Equal[x, 5]", evaluate("yes")), "yes"},
      {branch("0", evaluate("yes")), "Null"},
      {branch("1", evaluate("yes")), "yes"},
      {branch("2", evaluate("yes")), "Null"},  // not a truth value
      {cond(std::nullopt), "middle"},
      {plan(Cond{{}, evaluate("only")}), "only"},
      {plan(Cond{{}, std::nullopt}), "Null"},
      {sequence(define("i", "0"), define("j", "0"),
                loop("Less[i, 3]",
                     sequence(define("i", "Add[i, 1]"), define("k", "0"),
                              loop("Less[k, 2]", sequence(define("k", "Add[k, 1]"), define("j", "Add[j, 1]"))))),
                evaluate("{i, j}")),
       "{3, 6}"},
      {loop("False", evaluate("x")), "Null"},
      {recover(plan(Reject{})), "handled"},
      {recover(evaluate("fine")), "fine"},
      {recover(sequence(branch("True", plan(Reject{})), evaluate("fine"))), "handled"},
      {sequence(recover(evaluate("fine")), plan(Reject{})), "! rejected"},
      {sequence(branch("True", plan(EarlyReturn{term("Add[x, 1]")})), evaluate("later")), "6"},
      {sequence(plan(LocalScope{
                    sequence(define("x", "1", BindingOrigin::Module), define("x", "Add[x, 1]"), define("z", "x"))}),
                evaluate("{x, z}")),
       "{5, 2}"},
      // A loop inside another form gives its answer to that form.
      {sequence(define("i", "0"), plan(DynamicScope{loop("Less[i, 2]", define("i", "Add[i, 1]"))}), evaluate("after")),
       "after"},
  };
  for (size_t at = 0; at < std::size(rows); ++at) EXPECT_EQ(run(rows[at].request), rows[at].answer) << "row " << at;
  // Early returns, rejections and scopes have all left their frames by now.
  EXPECT_EQ(session.frames.depth(), 0u);
}

// A loop answers with the value of its last round and with Null if there was none. Bounds may be
// written as constant arithmetic, but they must come to integers, and a step of 0 or an excessive
// length is refused.
TEST_F(Compiler, CountedLoops) {
  const struct {
    std::string iterator, answer;
  } rows[] = {
      {"{}", "Null"},
      {"{4, a, \"b\"}", "{4, a, \"b\"}"},
      {"Range[1, 3]", "{1, 2, 3}"},
      {"Range[1, 9, 4]", "{1, 5, 9}"},
      {"Range[3, 1, -1]", "{3, 2, 1}"},
      {"Span[3, 1, Negate[2]]", "{3, 1}"},
      {"Range[Multiply[-1, 1], 0]", "{-1, 0}"},
      {"Range[2, 1]", "Null"},
      {"Range[1, 17]", "{1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17}"},
      {"Range[34, 1, -2]", "{34, 32, 30, 28, 26, 24, 22, 20, 18, 16, 14, 12, 10, 8, 6, 4, 2}"},
      {"Range[1, 5, 0]", "! span_range_invalid"},
      {"Range[1, 9223372036854775807]", "! span_range_invalid"},
      {"Range[1, x]", "! span_bounds_not_integer"},
      {"Range[5]", "! span_arity_not_supported"},
      {"g[1, 3]", "! counted_loop_iterator_not_atom_list"},
      {"5", "! counted_loop_iterator_not_atom_list"},
      {"{1, {2}}", "! compound_term_not_lowered"},
  };
  for (const auto& [iterator, answer] : rows) {
    // The list has to start empty for each iterator, because the session keeps it from row to row.
    run(define("all", "{}"));
    // Every round appends k, so the last round's value is the whole sequence of values that k
    // took.
    const std::string result = run(plan(CountedLoop{term("k"), term(iterator), define("all", "Join[all, {k}]")}));
    EXPECT_EQ(result, answer) << iterator;
    // The variable keeps the last value.
    if (answer[0] != '{') continue;
    // Takes the text after the last space, so "{1, 2, 3}" leaves "3}". An expected list therefore
    // needs at least two items.
    EXPECT_EQ(run(evaluate("k")) + "}", answer.substr(answer.rfind(' ') + 1)) << iterator;
  }
  EXPECT_EQ(run(plan(CountedLoop{term("5"), term("{1}"), evaluate("k")})), "! counted_loop_variable_not_symbol");

  // Counts the operations of all blocks in the first region, without running them.
  const auto operations = [&](std::string_view iterator) {
    size_t count = 0;
    const ExecutionModule built = module(plan(CountedLoop{term("k"), term(iterator), evaluate("k")}));
    for (const auto& block : built.regions[0].blocks) count += block.ops.size();
    return count;
  };
  // Equal counts mean that the range is stepped through at run time and not unrolled into the
  // module.
  EXPECT_EQ(operations("Range[1, 1000000]"), operations("Range[1, 100]"));
  EXPECT_EQ(run(plan(CountedLoop{term("k"), term("Range[1, 1000000]"), evaluate("k")})), "1000000");
}

TEST_F(Compiler, Tables) {
  run(define("n", "3"));
  // Constant bounds are run as a loop that gathers the answers, so an empty range gives {} and not
  // Null. A bound that needs n is left to Map over the evaluated range instead. An item list may
  // hold symbols, but not the table's own variable.
  const struct {
    std::string range, body, answer;
  } rows[] = {
      {"Range[1, 3]", "Power[i, 2]", "{1, 4, 9}"},
      {"{a, 2}", "{i, n}", "{{a, 3}, {2, 3}}"},
      {"Range[1, 2]", "Function[i, i]", "{Function[i, i], Function[i, i]}"},
      {"Range[1, n]", "Power[i, 2]", "Map[Function[i, Power[i, 2]], {1, 2, 3}]"},
      {"Span[1, n]", "i", "Map[Function[i, i], {1, 2, 3}]"},
      {"{i, 3}", "i", "! counted_loop_iterator_not_atom_list"},
      {"Range[1, 1000001]", "i", "! span_range_invalid"},
      {"Range[2, 1]", "i", "{}"},
  };
  for (const auto& [range, body, answer] : rows) {
    EXPECT_EQ(run(plan(Iterate{0, term("i"), term(range), evaluate(body)})), answer) << range << " " << body;
  }
  // The body becomes a function's body in the Map form, so it has to be a term and not a control
  // form.
  EXPECT_EQ(run(plan(Iterate{0, term("i"), term("{1}"), sequence()})), "! iterate_body_must_be_term");
}

TEST_F(Compiler, PartsAndPatterns) {
  run(define("x", "{7, a, 9}"));
  // Positions count from 1, so this picks a from {7, a, 9}.
  const std::vector<IndexSpec> second{IndexSpec{IndexSpec::Position{2}}};
  const TermPattern integer = TermPattern::typed(morvex_rewriter::AtomKind::Integer);
  // Storing with false answers with the changed list and leaves x alone. Without it x itself is
  // changed and the answer is the stored value, unless the target is a literal list, which comes
  // back changed. The later rows rely on x being {7, 2, 9}: its items are all integers by then, so
  // nothing is rejected. Subjects are evaluated before matching, so Add[2, 3] matches as 5.
  const struct {
    MorvexRequest request;
    std::string answer;
  } rows[] = {
      {plan(Index{term("x"), second}), "a"},
      {plan(Index{term("x"), {}}), "{7, a, 9}"},
      {plan(StoreIndex{term("x"), term("z"), second, false}), "{7, z, 9}"},
      {evaluate("x"), "{7, a, 9}"},
      {plan(StoreIndex{term("{1, 2}"), term("z"), second}), "{1, z}"},
      {plan(StoreIndex{term("x"), term("Add[1, 1]"), second}), "2"},
      {evaluate("x"), "{7, 2, 9}"},
      {plan(Match{term("5"), integer}), "True"},
      {plan(Match{term("\"5\""), integer}), "False"},
      {plan(Match{term("Add[2, 3]"), integer}), "True"},
      {plan(Match{term("x"), integer}), "False"},
      {plan(CollectMatches{term("{4, \"z\", 6}"), integer}), "{4, 6}"},
      {plan(CollectRejects{term("{4, \"z\", 6}"), integer}), "{\"z\"}"},
      {plan(CollectMatches{term("{x, Add[1, 2]}"), integer}), "{3}"},
      {plan(CollectRejects{term("x"), integer}), "{}"},
      {plan(CollectMatches{term("5"), integer}), "! collect_matches_source_not_collection"},
      {plan(CollectRejects{TermId(100000), integer}), "! collect_rejects_source_not_collection"},
      {plan(Index{TermId(100000), {}}), "! missing_term"},
  };
  for (size_t at = 0; at < std::size(rows); ++at) EXPECT_EQ(run(rows[at].request), rows[at].answer) << "row " << at;
}

// A term that shares its parts unfolds without end, and a request may be nested as deeply as anybody likes.
TEST_F(Compiler, TooMuchWorkIsRefused) {
  // The local name hides the fixture's method, hence the explicit this.
  TermId term = this->term("x");
  // 200 doublings add one term each but unfold to 2^200 uses of x.
  for (int level = 0; level < 200; ++level) term = push_extension(session, "f", {term, term});
  EXPECT_EQ(run(EvaluateTerm{term}), "! budget_exceeded");
  MorvexRequest request = evaluate("x");
  for (int level = 0; level < 100'000; ++level) request = plan(LocalScope{std::move(request)});
  EXPECT_EQ(run(request), "! budget_exceeded");
  // The session still works after both refusals.
  EXPECT_EQ(run(evaluate("Add[1, 1]")), "2");
}

}  // namespace
}  // namespace morvex_engine
