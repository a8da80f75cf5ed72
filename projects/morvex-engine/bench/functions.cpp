// What it costs to map a pure function over a list, next to calling a user's function as often.
#include "base/src/measure.hpp"
#include "morvex-engine/src/api/request/control_plan.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"

namespace {

using namespace morvex_engine;
using enum SemanticOperator::Kind;

// Both ways work on this many integers in each run, so their times compare directly.
constexpr int64_t calls = 10'000;

struct Workload {
  Session session;
  // Members are initialised in the order of their declaration: session must stay above x, and x
  // above body, which is x^2 + 1.
  const TermId x = push_symbol_name(session, "x");
  const TermId body =
      push_semantic(session, Add, {push_semantic(session, Power, {x, push_int(session, 2)}), push_int(session, 1)});
  int64_t next = 1;  // no integer comes twice

  // `request` makes the request for integers from here on.
  double time_of(auto&& request) {
    return median_time([&] {
      // Making the request is part of the time. For mapped() that includes pushing all the
      // integers, for called() only the two ends of a range.
      keep(execute_ir_request(session, request(next)).value());
      // The session lives through all runs, so the integers move on: 1 to 10,000 first, then
      // 10,001 to 20,000.
      next += calls;
    });
  }
};

double mapped() {
  Workload work;
  Session& session = work.session;
  // The function is made once, outside the timed work; a run makes only its list and the Map over
  // it.
  const TermId function = push_semantic(session, Function, {work.x, work.body});
  return work.time_of([&](int64_t first) -> MorvexRequest {
    std::vector<TermId> integers;
    for (int64_t value = first; value < first + calls; ++value) integers.push_back(push_int(session, value));
    return EvaluateTerm{push_semantic(session, Map, {function, push_list(session, integers)})};
  });
}

double called() {
  Workload work;
  Session& session = work.session;
  const ExtensionOperatorId f = session.extensions.intern("f");
  // The parameter is the same symbol x that body is built from, which ties the argument of f to
  // the body.
  const auto parameter = morvex_rewriter::TermPattern::named(*session.terms.symbol(work.x));
  auto rule = std::make_shared<RequestRule>();
  rule->pattern = morvex_rewriter::TermPattern::application(f, {parameter});
  rule->request = std::make_shared<const MorvexRequest>(EvaluateTerm{work.body});
  session.definitions.register_extension_request_rule(session.terms, f, rule);

  const TermId k = push_symbol_name(session, "k");
  // The call f[k] is made once too. The loop repeats this one request, with k going through the
  // range.
  const MorvexRequest call = EvaluateTerm{push_extension(session, f, {k})};
  return work.time_of([&](int64_t first) -> MorvexRequest {
    // Both ends belong to the range, hence the - 1: from 1 it reaches 10,000, as many integers as
    // mapped() lists.
    const TermId range =
        push_semantic(session, Range, {push_int(session, first), push_int(session, first + calls - 1)});
    return ControlPlan{control::CountedLoop{k, range, call}};
  });
}

}  // namespace

int main() { print_ratio("Map of #^2 + 1 & / calls of f[x_] := x^2 + 1", mapped() / called(), 1.5); }
