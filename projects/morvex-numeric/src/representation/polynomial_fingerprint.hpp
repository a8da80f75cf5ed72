// The 64-bit fingerprint under which a polynomial is remembered; 0 stands for none.
#pragma once

#include <cstdint>

namespace morvex_numeric {

struct PolynomialFingerprint {
  uint64_t value = 0;
  friend bool operator==(PolynomialFingerprint, PolynomialFingerprint) = default;
};

}  // namespace morvex_numeric
