// Lowering grows with the length of a text only, and the way in and out costs less than the evaluation between.
#include "dialects/zun-dialect-mathematica/src/lower.hpp"

#include <string>
#include <vector>

#include "base/src/measure.hpp"
#include "dialects/zun-dialect-mathematica/src/parse.hpp"
#include "dialects/zun-dialect-mathematica/src/render.hpp"
#include "morvex-engine/src/api/engine.hpp"
#include "morvex-engine/src/runtime/session.hpp"

using namespace zun_dialect_mathematica;
using namespace morvex_engine;

namespace {

// Three summands give x + 1 + 2 + 3. The text is parsed once, outside the time, and each run
// lowers it into a new session.
double lowering_time(int summands) {
  std::string source = "x";
  for (int number = 1; number <= summands; ++number) source += " + " + std::to_string(number);
  const WolframForm form = *parse_mathematica(source);
  return best_time([&] {
    Session session;
    keep(lower_wexpr(session, form));
  });
}

}  // namespace

int main() {
  // The longer text has about four times the terms, so linear growth gives about 4 and growth with
  // the square about 16.
  print_ratio("lowering x + 1 + ... + 4000 / x + 1 + ... + 1000", lowering_time(4000) / lowering_time(1000), 5);

  // a*x^2 + 1, each time with another name for a
  Session session;
  std::vector<std::string> sources;
  std::vector<MorvexRequest> requests;
  // All requests are lowered before the clock starts, so the first measurement holds evaluation
  // only.
  for (int name = 0; name < 20'000; ++name) {
    sources.push_back("a" + std::to_string(name) + "*x^2 + 1");
    requests.push_back(lower_request(session, *parse_mathematica(sources.back())));
  }
  size_t next = 0;
  // Each run takes the next request, because a repeated one would no longer be a first evaluation.
  // If there were more runs than requests, at() would throw instead of reading past the end.
  const double evaluation = best_time([&] { keep(*MorvexEngine::execute_request(session, requests.at(next++))); });
  // This session hasn't seen the names yet, so lowering can't profit from terms that the first one
  // holds.
  Session other;
  next = 0;
  const double text = best_time([&] {
    const MorvexRequest request = lower_request(other, *parse_mathematica(sources.at(next++)));
    keep(render(wexpr_from_session(other, std::get<EvaluateTerm>(request.form()).term)));
  });
  print_ratio("parsing, lowering, converting back and printing a*x^2 + 1 / its first evaluation", text / evaluation,
              0.5);
}
