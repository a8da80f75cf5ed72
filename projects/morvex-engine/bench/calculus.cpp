// What the fold of the workspace saves against a request.
#include "base/src/measure.hpp"
#include "morvex-engine/src/domains/calculus/workspace.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace {

using namespace morvex_engine;
using calculus::Workspace;

// The products k x^(k-1) Sin[x], in a session of their own.
double folding_products(auto fold) {
  return best_time([&] {
    Session session;
    Workspace work(session);
    const TermId x = work.symbol("x"), sine = work.apply(ElementaryFunction::Sin, {x});
    for (int64_t k = 1; k <= 100'000; ++k)
      keep(fold(work, work.times({work.integer(k), work.power(x, k - 1), sine})).value());
  });
}

}  // namespace

int main() {
  const double in_workspace = folding_products([](Workspace& work, TermId term) { return work.fold(term); });
  const double as_requests =
      folding_products([](Workspace& work, TermId term) { return work.context().fold_term(term); });
  print_ratio("Workspace::fold / fold_term of 100,000 different products", in_workspace / as_requests, 0.6);
}
