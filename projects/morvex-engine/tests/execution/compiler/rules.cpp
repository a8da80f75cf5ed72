// Calls of user functions, from the rule to the answer.
#include <gtest/gtest.h>

#include "../../support/small_stack.hpp"
#include "../../support/term_text.hpp"
#include "../../support/test_host.hpp"
#include "morvex-engine/src/api/request/control_plan.hpp"
#include "morvex-engine/src/domains/calculus/request.hpp"
#include "morvex-engine/src/domains/linear_algebra/request.hpp"
#include "morvex-engine/src/execution/compiler.hpp"
#include "morvex-engine/src/execution/compiler/parameters.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

using namespace control;
using command::Define;
using morvex_rewriter::BindingMap;
using morvex_rewriter::TermPattern;

// A fixture that turns text into terms, rules and requests inside one session and runs the calls
// in that same session. Whatever a test defines therefore stays visible to its later calls, and
// most tables below depend on the order of their rows.
class Rules : public testing::Test {
 protected:
  Rules() { session.make_host = make_test_host; }

  TermId term(std::string_view text) { return read_term(session, text); }
  SymbolId name(std::string_view text) { return session.terms.symbols.intern(text); }
  MorvexRequest evaluate(std::string_view text) { return EvaluateTerm{term(text)}; }
  MorvexRequest define(std::string_view symbol, std::string_view value) {
    return SessionCommand{Define{name(symbol), term(value)}};
  }
  template <class... Items>
  static MorvexRequest sequence(Items... items) {
    return ControlPlan{Sequence{{std::move(items)...}}};
  }

  // The rule f[x_, y_] := request, for the head and names of the call.
  std::shared_ptr<RequestRule> rule(std::string_view call, MorvexRequest request) {
    const TermId left = term(call);
    std::vector<TermPattern> arguments;
    for (TermId argument : session.terms.children(left)) {
      const auto symbol = session.terms.symbol(argument);
      // A symbol in the call becomes a named parameter, anything else a literal that has to match.
      // For minus[p, q] both arguments are parameters.
      arguments.push_back(symbol ? TermPattern::named(*symbol) : TermPattern::literal(argument));
    }
    return std::make_shared<RequestRule>(TermPattern::application(*session.terms.head(left), std::move(arguments)),
                                         std::make_shared<const MorvexRequest>(std::move(request)), nullptr);
  }
  void define_function(std::string_view call, MorvexRequest request) {
    // The rule is filed under the extension of the call's head. The call must have such a head, as
    // both the head and its extension are dereferenced without a check.
    session.definitions.register_extension_request_rule(session.terms, *session.terms.head(term(call))->extension(),
                                                        rule(call, std::move(request)));
  }
  // Unlike define_function, this registers nothing by itself: it stores the rule and returns a
  // request that registers it when executed. Used as the body of another function, it makes a call
  // of the outer function define the inner one.
  MorvexRequest register_function(std::string_view call, MorvexRequest request) {
    session.compiled_rules.push_back(rule(call, std::move(request)));
    // The id is the index of the rule just stored, so it has to be taken after the push_back.
    const CompiledRuleId entry(static_cast<uint32_t>(session.compiled_rules.size() - 1));
    return SessionCommand{command::RegisterRuleDispatch{session.terms.head(term(call))->extension()->value, entry}};
  }

  // An error comes back as text after "! ", so a table can expect a refusal in the same way as an
  // answer.
  std::string run(const MorvexRequest& request) {
    const auto result = execute_ir_request(session, request);
    if (!result) return "! " + result.error().to_string();
    return write_term(session, session.results.require_symbolic_term(*result).value());
  }
  std::string run(std::string_view text) { return run(evaluate(text)); }

  Session session;
};

TEST_F(Rules, ArgumentsGoInAllAtOnceAndStayOutside) {
  // The session's x has a value before any function with a parameter x is called. Its 10 must
  // neither leak into those calls nor be changed by them.
  run(define("x", "10"));
  define_function("square[x]", evaluate("Power[x, 2]"));
  // minus[q, p] shows why arguments go in together: putting q for p first and then p for q would
  // end in g[p, Multiply[2, p]].
  define_function("minus[p, q]", evaluate("g[p, Multiply[2, q]]"));
  // Function binds an x of its own, so held[1, 2] puts only the 2 into it, while the end of the
  // Sum range takes the 1. If an argument contains a bound name, the binder is renamed, to x$1 or
  // k$2, or it would capture the argument.
  define_function("held[x, y]", evaluate("{Hold[g[x, y]], Function[x, g[x, y]], Sum[g[k, x], {k, 1, x}]}"));
  // The range of an iterator lies outside its scope: in sum[4] the end k becomes 4, while the k in
  // the body still belongs to the iterator.
  define_function("sum[k]", evaluate("Sum[g[k, n], {k, 1, k}]"));
  // The stored value is evaluated only when d is read, after the argument has gone in. With 6 that
  // gives 7; an x left in it would find the session's 10 and give 11.
  define_function("delayed[x]",
                  sequence(MorvexRequest(SessionCommand{Define{name("d"), term("Add[x, 1]"), true}}), evaluate("d")));
  const std::pair<std::string, std::string> rows[] = {
      {"square[3]", "9"},
      {"square[square[3]]", "81"},
      {"x", "10"},
      {"minus[q, p]", "g[q, Multiply[2, p]]"},
      {"held[1, 2]", "{Hold[g[1, 2]], Function[x, g[x, 2]], Sum[g[k, 1], {k, 1, 1}]}"},
      // The argument's own k and x are others than the bound ones.
      {"held[k, Hold[x]]", "{Hold[g[k, Hold[x]]], Function[x$1, g[x$1, Hold[x]]], Sum[g[k$2, k], {k$2, 1, k}]}"},
      {"sum[4]", "Sum[g[k, n], {k, 1, 4}]"},
      {"delayed[6]", "7"},
  };
  for (const auto& [call, answer] : rows) EXPECT_EQ(run(call), answer) << call;
}

TEST_F(Rules, AWrittenParameterIsAVariableOfTheCall) {
  // For total[3] the loop adds 3, 2 and 1 to s while it counts n down to 0, so s ends at 6. The
  // parameter has to be a variable here, since a 3 put in its place could not be assigned to.
  define_function("total[n]",
                  sequence(define("s", "0"),
                           ControlPlan{LoopWhile{term("Greater[n, 0]"),
                                                 sequence(define("s", "Add[s, n]"), define("n", "Add[n, -1]"))}},
                           evaluate("s")));
  // The loop writes its items to the parameter k, which keeps the last one: last[7, 8] gives 2 for
  // k, and m is still 8.
  define_function("last[k, m]",
                  sequence(ControlPlan{CountedLoop{term("k"), term("{1, 2}"), evaluate("m")}}, evaluate("{k, m}")));
  define_function("table[i]", ControlPlan{Iterate{0, term("i"), term("Range[1, 2]"), evaluate("g[i]")}});
  // Positions count from 1, so storing at 2 replaces the last item of {1, 2}. The write goes to
  // the call's own l.
  define_function("second[l, v]",
                  sequence(ControlPlan{StoreIndex{
                               term("l"), term("v"), {morvex_types::IndexSpec{morvex_types::IndexSpec::Position{2}}}}},
                           evaluate("l")));
  // This n is set before total runs. The row after total[3] reads it again and must still find
  // 100, although the call counted its own n down to 0.
  run(define("n", "100"));
  const std::pair<std::string, std::string> rows[] = {
      {"total[3]", "6"},
      {"n", "100"},
      {"last[7, 8]", "{2, 8}"},
      {"table[5]", "{g[1], g[2]}"},
      {"second[{1, 2}, a]", "{1, a}"},
  };
  for (const auto& [call, answer] : rows) EXPECT_EQ(run(call), answer) << call;
}

TEST_F(Rules, PatternsAndInnerRulesGetTheArguments) {
  // The argument must reach the pattern as well as the terms: count[1] picks both ones out of {1,
  // 2, 1}.
  define_function("count[x]", ControlPlan{CollectMatches{term("{1, 2, 1}"), TermPattern::literal(term("x"))}});
  define_function("make[n]", register_function("h[x]", evaluate("Add[x, n]")));
  // The inner rule's own x hides the outer one, so after shadow[9] the call h[1] gives 2 and not
  // 10.
  define_function("shadow[x]", register_function("h[x]", evaluate("Add[x, 1]")));
  // Here the argument is itself the symbol x. The parameter x of h must not capture it, or h[1]
  // would give g[1, 1].
  define_function("caught[n]", register_function("h[x]", evaluate("g[x, n]")));
  // Each call of h starts from the n that counter was given: 3 + 4 is 7 both times, where a shared
  // n would make the second answer 11.
  define_function("counter[n]", register_function("h[x]", sequence(define("n", "Add[n, x]"), evaluate("n"))));
  // Each h row uses the rule registered by the latest row before it, so make[7] has to replace
  // what make[5] registered. Reordering the rows changes the answers.
  const std::pair<std::string, std::string> rows[] = {
      {"count[1]", "{1, 1}"}, {"count[2]", "{2}"},   {"make[5]", "Null"}, {"h[1]", "6"},         {"make[7]", "Null"},
      {"h[1]", "8"},          {"shadow[9]", "Null"}, {"h[1]", "2"},       {"caught[x]", "Null"}, {"h[1]", "g[1, x]"},
      {"counter[3]", "Null"}, {"h[4]", "7"},         {"h[4]", "7"},
  };
  for (const auto& [call, answer] : rows) EXPECT_EQ(run(call), answer) << call;
}

TEST_F(Rules, QuestionsToDomainsAreAskedWithTheArguments) {
  const auto derivative = [&](std::optional<TermId> ordinary) {
    return DomainQuestion{{std::make_shared<const calculus::CalculusRequest>(
                              calculus::request::Derivative{term("Power[x, 2]"), name("x"), std::nullopt},
                              calculus::CalculusAssumptions{})},
                          ordinary};
  };
  // Compiles the rule with x as its parameter, then fills in the argument. The value() calls take
  // off the errors; what is left may still be empty, which means that the rule can't be filled
  // with this argument.
  const auto fill = [&](const std::shared_ptr<RequestRule>& rule, TermId argument) {
    rule->compiled = compile_rule(session, *rule, std::array{name("x")}).value();
    return fill_parameters(session, rule->compiled, {{name("x"), argument}}).value();
  };
  // Looks up the question by the id in the first provider call, so the filled request must have
  // one. It returns a copy, which later fills can't change.
  const auto question = [&](const FilledRequest& filled) {
    return session.questions[*filled.request->provider_calls[0].request];
  };
  const auto with = rule("d[x]", derivative(term("g[x]")));
  const auto without = rule("d[x]", derivative(std::nullopt));

  // The parameter stands in two kinds of places, inside a term and as the variable to derive by,
  // and y has to arrive in both.
  const DomainQuestion other = question(*fill(with, term("y")));
  const auto& asked = std::get<calculus::request::Derivative>(
      std::get<std::shared_ptr<const calculus::CalculusRequest>>(other.request.value)->value);
  EXPECT_EQ(write_term(session, asked.term), "Power[y, 2]");
  EXPECT_EQ(asked.variable, name("y"));
  EXPECT_TRUE(other.fits);

  // Nobody derives by 3.
  const DomainQuestion number = question(*fill(with, term("3")));
  // A number can't be a variable, so the question is marked as not fitting and its ordinary term,
  // filled in too, is there to be used instead.
  EXPECT_FALSE(number.fits);
  EXPECT_EQ(write_term(session, *number.ordinary), "g[3]");
  // Without an ordinary term nothing is left to fall back on, so the same argument yields no
  // filled request at all.
  EXPECT_FALSE(fill(without, term("3")));
  EXPECT_TRUE(question(*fill(without, term("y"))).fits);
}

TEST_F(Rules, MatricesOfAQuestionAreNamesOrListsOfNumbers) {
  const linear_algebra::LinearAlgebraRequest determinant{linear_algebra::MatrixOperation::Det, {name("m")}};
  const auto d =
      rule("d[m]", DomainQuestion{{std::make_shared<const linear_algebra::LinearAlgebraRequest>(determinant)},
                                  term("Determinant[m]")});
  // Compiled once and filled anew by each ask, so one argument must leave no trace in the next.
  d->compiled = compile_rule(session, *d, std::array{name("m")}).value();
  const auto ask = [&](std::string_view argument) {
    const FilledRequest filled = *fill_parameters(session, d->compiled, {{name("m"), term(argument)}}).value();
    return session.questions[*filled.request->provider_calls[0].request];
  };
  // The operand of the request is a name and not a term. A symbol can take its place directly, but
  // a list can't.
  const auto operand = [](const DomainQuestion& question) {
    return std::get<std::shared_ptr<const linear_algebra::LinearAlgebraRequest>>(question.request.value)->operands[0];
  };
  EXPECT_EQ(operand(ask("other")), name("other"));
  EXPECT_FALSE(ask("5").fits);
  EXPECT_FALSE(ask("{1, a}").fits);
  EXPECT_TRUE(ask("{1, 2}").fits);
  const DomainQuestion list = ask("{{1, 2}, {3, 4}}");
  EXPECT_EQ(write_term(session, *list.ordinary), "Determinant[{{1, 2}, {3, 4}}]");
}

TEST_F(Rules, RecursionEndsInARefusalAndNotInACrash) {
  // down[1000] has 1000 additions waiting before the innermost call answers 0, and must succeed. f
  // calls itself without end, and must be refused with cause too_deep.
  const auto levels = [&] {
    define_function("down[n]",
                    ControlPlan{Branch{term("Equal[n, 0]"), evaluate("0"), evaluate("Add[1, down[Add[n, -1]]]")}});
    EXPECT_EQ(run("down[1000]"), "1000");
    define_function("f[x]", evaluate("f[Add[x, 1]]"));
    EXPECT_EQ(
        run("f[1]"),
        "! MORVEX_UNSUPPORTED_OPERATION details={backend=morvex-vm, cause=too_deep, component=execute_ir_request, "
        "reason=vm_backend_failed_no_fallback}");
    // The refusal has to leave the session usable for the next request.
    EXPECT_EQ(run("Add[1, 2]"), "3");
  };
  run_on_small_stack(levels);
}

}  // namespace
}  // namespace morvex_engine
