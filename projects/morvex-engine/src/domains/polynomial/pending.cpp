// Stands in for the routines that are declared and not written yet.
#include "morvex-engine/src/domains/polynomial/cache_key.hpp"
#include "morvex-engine/src/domains/polynomial/object.hpp"
#include "morvex-engine/src/domains/polynomial/ring.hpp"
#include "morvex-engine/src/domains/polynomial/value.hpp"

namespace morvex_engine::polynomial {
namespace {

Diagnostic not_built(std::string_view operation) {
  return Diagnostic(DiagnosticCode::UnsupportedOperation)
      .detail("domain", "polynomial")
      .detail("operation", operation)
      .detail("reason", "not_built");
}

}  // namespace

Result<PolynomialCacheKey> cache_key_for_request(const PolynomialRequest&, const RingTable&,
                                                 const PolynomialObjectStore&) {
  return not_built("cache_key");
}

}  // namespace morvex_engine::polynomial
