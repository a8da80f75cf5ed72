// What sampling a curve costs next to evaluating its term as often.
#include "base/src/measure.hpp"
#include "morvex-engine/src/plot/sample.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"

using namespace morvex_engine;
using enum SemanticOperator::Kind;

int main() {
  Session session;
  const TermId t = push_symbol_name(session, "t");
  const TermId cube = push_semantic(session, Power, {t, push_int(session, 3)});
  const TermId curve =
      push_semantic(session, Add, {cube, push_semantic(session, Multiply, {push_int(session, -2), t})});

  constexpr int samples = 128;
  double start = 0;  // no value comes twice
  const double sampling = best_time([&] {
    start += 1;
    // Each range is 0.9 wide and the starts are 1 apart, so the ranges of two runs don't overlap.
    keep(plot::sample_1d(session, curve, "t", {.samples = samples}, start, start + 0.9).value());
  });
  const double evaluating = best_time([&] {
    start += 1;
    for (int i = 0; i < samples; ++i) {
      // The binding comes first, since the curve is evaluated with the value that t has then. The
      // last point is start + 0.889, still below the next start, and start carries on from the
      // runs above.
      session.definitions.write_binding(*session.terms.symbol(t), push_number(session, start + 0.007 * i));
      keep(session.evaluate(curve).value());
    }
  });
  print_ratio("sampling t^3 - 2*t at 128 points / giving t 128 values and evaluating it", sampling / evaluating, 1.5);
}
