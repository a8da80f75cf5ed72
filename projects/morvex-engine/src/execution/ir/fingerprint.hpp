// The 64-bit fingerprint that seals a module between its construction and its verification: SipHash-1-3 over all its
// parts, equal in every process.
//
// It is no key for a cache: elementary functions are not told apart, and the parameter of a collection doesn't count.
#pragma once

#include <cstdint>

#include "base/src/hash.hpp"
#include "morvex-engine/src/execution/ir/module.hpp"

namespace morvex_engine::execution::ir {

struct ModuleFingerprint {
  static uint64_t of_module(const ExecutionModule& module);  // the stored fingerprint is no part of it
};

// Feeds one index specification, nested ones included, without any count.
void hash_index_spec(SipHash13& hasher, const morvex_types::IndexSpec& spec);

}  // namespace morvex_engine::execution::ir
