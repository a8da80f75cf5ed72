// Long numbers in a text that a printer writes. Their digits take far longer to make than to copy.
#pragma once

#include <cstdint>
#include <string>
#include <unordered_map>

#include "morvex-numeric/src/value/number.hpp"

namespace morvex_numeric {

// Of an integer or a fraction, without making them; at most one too many for each. 0 for other numbers.
uint64_t count_digits(const NumericValue& number);

inline bool is_long(const NumericValue& number) { return count_digits(number) > 100; }

// One for each text. The numbers must stay where they are as long as it lives.
class LongTexts {
 public:
  // Made once for each number, by its address. Throws std::bad_alloc, before it begins, for a number with which the
  // digits of this text would take more than about half a minute.
  const std::string& of(const NumericValue& number);

 private:
  std::unordered_map<const NumericValue*, std::string> texts_;
  double work_ = 0;
};

}  // namespace morvex_numeric
