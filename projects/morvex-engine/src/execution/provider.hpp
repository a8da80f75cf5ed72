// What identifies the provider behind a call.
#pragma once

#include <cstdint>

namespace morvex_engine {

struct ProviderCapabilitySnapshot {
  // A fingerprint of the call's operator code, the same in every process.
  static uint64_t from_operator(uint32_t operator_code);
};

}  // namespace morvex_engine
