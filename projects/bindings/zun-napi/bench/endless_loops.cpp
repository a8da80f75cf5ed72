// How long an endless loop takes to use up a hundredth of the budget, next to the plainest one.
#include <cassert>
#include <string>

#include "base/src/measure.hpp"
#include "bindings/zun-napi/src/session_front.hpp"

namespace {

using morvex_engine::SharedExecutionControl;

double until_the_budget_ends(const char* given, const std::string& work) {
  zun_napi::session::Session session;
  // Evaluated once and outside the timing, so that building a value such as Range[100000] isn't
  // measured.
  session.evaluate_mathematica(given).value();
  return median_time([&] {
    // Each run needs a new control, because the run before has used up its budget and the loop
    // would end at once.
    session.engine().control = SharedExecutionControl::new_root();
    *session.engine().control->budget = SharedExecutionControl::root_budget / 100;
    keep(session.evaluate_mathematica("While[True, " + work + "]"));
    // Makes sure that the loop ended for lack of budget and not through an error, which would give
    // a meaninglessly short time.
    assert(session.engine().meter().gone());
  });
}

}  // namespace

int main() {
  const double plain = until_the_budget_ends("k = 0", "k = k + 1");
  const std::pair<const char*, std::string> loops[] = {{"0", "9999!"},
                                                       {"l = Range[100000]", "Max[l]"},
                                                       {"a = (7^9999)^20", "Sqrt[a]"},
                                                       {"m = {{1, 2}, {3, 4}}", "Det[m]"}};
  for (const auto& [given, work] : loops) {
    print_ratio("endless loop around " + work + " / around k = k + 1", until_the_budget_ends(given, work) / plain, 10);
  }
}
