// What the claim graph costs as it grows.
#include <malloc.h>

#include <memory>

#include "base/src/measure.hpp"
#include "morvex-engine/src/reasoning/mgraph/core.hpp"

namespace {

using namespace morvex_engine;

// Each term gives a different relation, from term to term + 1, so a run never commits the same
// claim twice.
VerifiedClaim derivative_of(uint32_t term) {
  const proposition::CalculusRelation proven{CalculusRelationKind::DerivativeOf, TermId(term), SymbolId(4), 9,
                                             TermId(term + 1)};
  return {"calculus:DerivativeOf:9:" + to_string(proven.result),
          proven,
          evidence::CalculusReplay{proven},
          VerifiedClaim::from_calculus,
          {},
          Guarantee::ProvenExact};
}

struct Cost {
  double time, memory;
};
Cost commit(uint32_t claims) {
  std::unique_ptr<SemanticCore> core;
  const double time = median_time([&] {
    // A run starts from an empty core. The assignment also frees the core of the run before,
    // within the timed work, and the last core stays for the measurement of memory.
    core = std::make_unique<SemanticCore>();
    for (uint32_t term = 0; term < claims; ++term) core->commit(derivative_of(term));
  });
  // The memory of the claims is what freeing the last core gives back, so this must be read before
  // the reset.
  const size_t full = mallinfo2().uordblks;
  core.reset();
  return {time, static_cast<double>(full - mallinfo2().uordblks)};
}

double outcome_among(uint64_t outcomes) {
  PolynomialMGraphStore store;
  const auto outcome = std::make_shared<polynomial::PolynomialResult>(Diagnostic(DiagnosticCode::DomainError));
  std::vector<uint64_t> fingerprints;
  for (uint64_t operand = 0; operand < outcomes; ++operand) {
    const polynomial::PolynomialCacheKey key{.input_fingerprints = {operand}};
    // The first hundred keys are in the small store and the large one alike, so both are asked for
    // the same outcomes.
    if (operand < 100) fingerprints.push_back(request_fingerprint(key));
    store.insert({key, outcome, {}});
  }
  size_t at = 0;
  // 37 and 100 have no common factor, so the lookups pass through all hundred fingerprints before
  // one returns: 37, 74, 11 and so on.
  return median_time([&] { keep(store.get_by_request_fingerprint(fingerprints[at = (at + 37) % 100])); });
}

}  // namespace

int main() {
  // What was freed stays with the program: the time of fresh pages is the kernel's.
  mallopt(M_TRIM_THRESHOLD, 1 << 30);
  // Smaller blocks then come from the heap, which uordblks counts; blocks that are mapped on their
  // own would be missing from it.
  mallopt(M_MMAP_THRESHOLD, 32 << 20);
  print_ratio("polynomial outcome among 100,000 / among 100", outcome_among(100'000) / outcome_among(100), 3);
  const Cost many = commit(10'000), few = commit(1'000);
  // Linear growth would give 10 here, quadratic growth 100.
  print_ratio("time to file 10,000 claims / 1,000", many.time / few.time, 15);
  print_ratio("memory of 10,000 claims / 1,000", many.memory / few.memory, 15);
}
