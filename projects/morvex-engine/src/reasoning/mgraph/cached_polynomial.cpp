/*
 * Answers a polynomial request from the memory of the core where it can. Otherwise it runs the
 * provider and hands the outcome to `commit_polynomial`, which decides what is kept.
 */
#include "morvex-engine/src/reasoning/mgraph/cached_polynomial.hpp"

#include "morvex-engine/src/domains/polynomial/provider.hpp"
#include "morvex-engine/src/reasoning/mgraph/admission.hpp"

namespace morvex_engine {

using namespace polynomial;

std::shared_ptr<const PolynomialResult> execute_polynomial_mgraph(const PolynomialRequest& request,
                                                                  const RingTable& rings,
                                                                  const PolynomialObjectStore& store,
                                                                  SemanticCore& core, StepMeter meter) {
  const auto share = [](PolynomialResult result) {
    return std::make_shared<const PolynomialResult>(std::move(result));
  };
  if (!is_cacheable(request)) return share(execute_polynomial_with_rings(request, rings, store, meter));

  const Result<PolynomialCacheKey> key = cache_key_for_request(request, rings, store);
  // Without a key the error itself is the outcome, and the provider isn't run.
  if (!key) return share(key.error());
  // The stored outcome may be a lasting failure; it is returned just like a value.
  if (const PolynomialCacheEntry* entry = core.polynomials.lookup(*key)) return entry->outcome;

  auto outcome = share(execute_polynomial_with_rings(request, rings, store, meter));
  const Result<void> committed = commit_polynomial(core, *key, outcome, rings, {}, meter);
  // The commit fails only on a passing failure. If the second look at a computed basis met it, the
  // caller gets that failure and not the basis.
  return committed ? outcome : share(committed.error());
}

}  // namespace morvex_engine
