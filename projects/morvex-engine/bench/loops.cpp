// What one pass of a loop over s = s + k costs, next to storing one new integer.
#include "base/src/measure.hpp"
#include "morvex-engine/src/api/request/control_plan.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"

namespace {

using namespace morvex_engine;

double loop(int64_t passes) {
  Session session;
  const SymbolId s = session.terms.symbols.intern("s");
  const TermId k = push_symbol_name(session, "k"), total = session.terms.push(s);
  const TermId sum = push_semantic(session, SemanticOperator::Add, {total, k});
  const TermId range =
      push_semantic(session, SemanticOperator::Range, {push_int(session, 1), push_int(session, passes)});
  const MorvexRequest request = ControlPlan{control::CountedLoop{k, range, SessionCommand{command::Define{s, sum}}}};
  // The sum goes on from loop to loop, so each pass has a new integer to store.
  session.definitions.write_binding(s, push_int(session, 0));
  return median_time([&] { keep(execute_ir_request(session, request).value()); }) / static_cast<double>(passes);
}

double push(int64_t integers) {
  return median_time([&] {
           Session session;
           for (int64_t value = 0; value < integers; ++value) push_int(session, value);
         }) /
         static_cast<double>(integers);
}

}  // namespace

int main() {
  constexpr int64_t passes = 1'000'000;
  print_ratio("pass of a loop over s = s + k / push of a new integer", loop(passes) / push(passes), 10);
}
