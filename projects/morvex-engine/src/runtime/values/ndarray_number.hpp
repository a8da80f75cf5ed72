// The element storage of a numeric array.
#pragma once

#include <cstddef>
#include <vector>

#include "morvex-numeric/src/value/number.hpp"

namespace morvex_engine {

struct NumberInMemoryStorage {
  std::vector<morvex_numeric::NumericValue> elements;

  size_t size() const { return elements.size(); }

  // Exact integer zeros.
  static NumberInMemoryStorage zeros(size_t count) { return {std::vector<morvex_numeric::NumericValue>(count)}; }
};

}  // namespace morvex_engine
