// How folding grows with the length of sums and products, and what plain arithmetic costs in a loop.
#include "base/src/measure.hpp"
#include "morvex-engine/src/api/request/control_plan.hpp"
#include "morvex-engine/src/execution/reference/helpers/arithmetic.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace {

using namespace morvex_engine;

// (x + 1)(x + 2)...(x + n), in a session of its own, since nothing that it makes is freed.
double multiplying_out(int64_t n) {
  return best_time([n] {
    Session session;
    std::vector<TermId> factors;
    for (int64_t i = 1; i <= n; ++i) {
      factors.push_back(push_semantic(session, SemanticOperator::Add, {push_int(session, i), push_symbol_name(session, "x")}));
    }
    keep(fold_times_symbolic(session, factors));
  });
}

double folded_sum(int names) {
  Session session;
  std::vector<TermId> summands;
  for (int i = 0; i < names; ++i) summands.push_back(push_symbol_name(session, "x" + std::to_string(i)));
  return best_time([&] { keep(fold_plus_symbolic(session, summands)); });
}

// A pass of a loop over s = s + k, where s goes on from round to round, measured in pushes of a new integer.
double pass() {
  constexpr int64_t passes = 10'000;
  Session session;
  const TermId s = push_symbol_name(session, "s"), k = push_symbol_name(session, "k");
  const SymbolId name = *session.terms.symbol(s);
  const TermId range = push_semantic(session, SemanticOperator::Range, {push_int(session, 1), push_int(session, passes)});
  const MorvexRequest body = SessionCommand{command::Define{name, push_semantic(session, SemanticOperator::Add, {s, k})}};
  session.definitions.write_binding(name, push_int(session, 0));
  const double loop = median_time(
      [&] { keep(execute_ir_request(session, ControlPlan{control::CountedLoop{k, range, body}}).value()); });
  int64_t next = -1;
  return loop / passes / median_time([&] { keep(push_int(session, next -= 7)); });
}

}  // namespace

int main() {
  print_ratio("product of x + i, 80 factors / 40", multiplying_out(80) / multiplying_out(40), 12);
  print_ratio("sum of 100,000 names / 10,000", folded_sum(100'000) / folded_sum(10'000), 15);
  print_ratio("pass of a loop over s = s + k / push of a new integer", pass(), 10);
}
