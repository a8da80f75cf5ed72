// The refusals that have nothing to do with a numeric operation's operands: a limit, a cancellation, a full heap.
#pragma once

#include <cstdint>
#include <string_view>

#include "morvex-gc/src/error.hpp"
#include "morvex-types/src/result.hpp"

namespace morvex_numeric {

// More than the budget allows was asked for: NumericResourceLimit with "kind", "got" and "max".
morvex_types::Diagnostic resource_limit(std::string_view kind, std::uint64_t got, std::uint32_t max);

morvex_types::Diagnostic cancelled();

// Each operation that takes a context asks this on entry, before it does anything else.
inline morvex_types::Result<void> check_cancelled(bool cancel) {
  if (cancel) [[unlikely]]
    return cancelled();
  return {};
}

// A refusal of the managed heap as a NumericResourceLimit.
morvex_types::Diagnostic gc_alloc_error(const morvex_gc::GcError& error);

}  // namespace morvex_numeric
