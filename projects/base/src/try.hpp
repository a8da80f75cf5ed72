// TRY(expression): the value of an expression that may fail, or out of the function with its failure.
//
// The expression gives a std::expected; the enclosing function returns a std::expected with the same
// error type and any value type. Works for std::expected<void, E> too.
#pragma once

#include <expected>
#include <utility>

#define TRY(...)                                                              \
  ({                                                                          \
    auto&& try_outcome = (__VA_ARGS__);                                       \
    if (!try_outcome) return std::unexpected(std::move(try_outcome).error()); \
    *std::move(try_outcome);                                                  \
  })
