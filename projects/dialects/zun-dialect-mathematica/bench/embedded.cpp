// Requests inside terms cost little more than calls of functions, and lowering them grows with the text only.
#include <string>

#include "base/src/measure.hpp"
#include "dialects/zun-dialect-mathematica/src/lower.hpp"
#include "dialects/zun-dialect-mathematica/src/parse.hpp"
#include "morvex-engine/src/api/engine.hpp"
#include "morvex-engine/src/runtime/session.hpp"

using namespace zun_dialect_mathematica;
using namespace morvex_engine;

namespace {

// Evaluating the same request again and again.
double time_of(const std::string& before, const std::string& source) {
  // `before` runs once to set up values and functions. The source is lowered once as well, so the
  // time covers execution alone.
  Session session;
  keep(*MorvexEngine::execute_request(session, lower_request(session, *parse_mathematica(before))));
  const MorvexRequest request = lower_request(session, *parse_mathematica(source));
  return best_time([&] { keep(*MorvexEngine::execute_request(session, request)); });
}

// Over 10,000 integers that the session has never seen.
double mapping_time(const std::string& function) {
  Session session;
  const auto run = [&](const std::string& source) {
    keep(*MorvexEngine::execute_request(session, lower_request(session, *parse_mathematica(source))));
  };
  run("n = 0");
  // The request moves n on by itself, so it can be lowered once and still meet new numbers: the
  // first run maps over 10000 to 19999, the next over 20000 to 29999.
  const MorvexRequest request =
      lower_request(session, *parse_mathematica("n = n + 10000; Map[" + function + ", Range[n, n + 9999]]"));
  return best_time([&] { keep(*MorvexEngine::execute_request(session, request)); });
}

// Each pass wraps the text once more: two tables give Table[Table[x, {i0, n}], {i1, n}].
double lowering_time(int tables) {
  std::string source = "x";
  for (int level = 0; level < tables; ++level) {
    source = "Table[" + source + ", {i" + std::to_string(level) + ", n}]";
  }
  // The sum around the tables makes them part of a term instead of the whole request. Parsing
  // stays outside the time.
  const WolframForm form = *parse_mathematica("1 + " + source);
  return best_time([&] {
    // A new session for each run keeps lowering from finding the terms of the run before.
    Session session;
    keep(lower_request(session, form));
  });
}

}  // namespace

int main() {
  print_ratio("1 + If[x > 2, 1, 2] / 1 + f[x] with f[x_] := If[x > 2, 1, 2]",
              time_of("x = 5", "1 + If[x > 2, 1, 2]") / time_of("x = 5; f[x_] := If[x > 2, 1, 2]", "1 + f[x]"), 1.5);
  print_ratio("Map of If[# > 2, #, 0] & over 10,000 new integers / of # + 1 &",
              mapping_time("If[# > 2, #, 0] &") / mapping_time("# + 1 &"), 4);
  print_ratio("Table[a*i, {i, n}] / Map[a*# &, Range[n]], n = 50,000",
              time_of("n = 50000", "Table[a*i, {i, n}]") / time_of("n = 50000", "Map[a*# &, Range[n]]"), 3);
  // Four times the tables take about 4 times as long if the time grows linearly, and about 16
  // times if it grows with the square.
  print_ratio("lowering 400 Tables inside one another / 100", lowering_time(400) / lowering_time(100), 8);
}
