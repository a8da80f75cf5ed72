// How folding grows with the length of sums and products.
#include "base/src/measure.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/arithmetic.hpp"

namespace {

using namespace morvex_engine;

// (x + 1)(x + 2)...(x + n), in a session of its own, since nothing that it makes is freed.
double multiplying_out(int64_t n) {
  return best_time([n] {
    Session session;
    std::vector<TermId> factors;
    for (int64_t i = 1; i <= n; ++i) {
      factors.push_back(
          push_semantic(session, SemanticOperator::Add, {push_int(session, i), push_symbol_name(session, "x")}));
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

}  // namespace

int main() {
  print_ratio("product of x + i, 80 factors / 40", multiplying_out(80) / multiplying_out(40), 12);
  print_ratio("sum of 100,000 names / 10,000", folded_sum(100'000) / folded_sum(10'000), 15);
}
