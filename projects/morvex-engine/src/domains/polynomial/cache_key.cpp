#include "morvex-engine/src/domains/polynomial/cache_key.hpp"

#include <array>

#include "base/src/hash.hpp"

namespace morvex_engine::polynomial {

std::string_view as_str(PolynomialCacheOperation operation) {
  static constexpr std::array<std::string_view, 11> names{"normalize",
                                                          "add",
                                                          "mul",
                                                          "groebner",
                                                          "groebner_f4",
                                                          "eliminate",
                                                          "resume_groebner",
                                                          "resume_groebner_f4",
                                                          "modular_image",
                                                          "reconstruct_modular",
                                                          "crt_combine_modular"};
  return names[static_cast<size_t>(operation)];
}

uint64_t request_fingerprint(const PolynomialCacheKey& key) {
  SipHash13 hash;
  hash.u64(static_cast<uint64_t>(key.operation)).u64(key.ring_fingerprint).u64(key.input_fingerprints.size());
  for (uint64_t fingerprint : key.input_fingerprints) hash.u64(fingerprint);
  return hash.u64(key.limits_fingerprint).finish();
}

}  // namespace morvex_engine::polynomial
