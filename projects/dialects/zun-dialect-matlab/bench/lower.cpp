// Lowering grows with the length of a text only.
#include "dialects/zun-dialect-matlab/src/lower.hpp"

#include <string>

#include "base/src/measure.hpp"
#include "dialects/zun-dialect-matlab/src/parse.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace {

// The form is parsed once, outside the timing, and each run gets a fresh session, so no run finds
// terms left by another.
double lowering_time(int summands) {
  std::string source = "x";
  for (int number = 1; number <= summands; ++number) source += " + " + std::to_string(number);
  const auto form = zun_dialect_matlab::parse_matlab_form(source).value();
  return best_time([&] {
    morvex_engine::Session session;
    keep(lower_request(session, form));
  });
}

}  // namespace

int main() {
  // Four times the summands should take about 4 times as long; quadratic growth would give about
  // 16.
  print_ratio("MATLAB lowering x + 1 + ... + 4000 / x + 1 + ... + 1000", lowering_time(4000) / lowering_time(1000), 5);
}
