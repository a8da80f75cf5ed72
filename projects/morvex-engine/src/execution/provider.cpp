/*
 * Hashes a fixed tag and an operator code into the number that identifies a provider.
 */
#include "morvex-engine/src/execution/provider.hpp"

#include "base/src/hash.hpp"

namespace morvex_engine {

uint64_t ProviderCapabilitySnapshot::from_operator(uint32_t operator_code) {
  constexpr uint64_t tag = 0x50524F5643415045;
  return SipHash13().u64(tag).u32(operator_code).finish();
}

}  // namespace morvex_engine
