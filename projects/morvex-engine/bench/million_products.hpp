// The measure of the benchmarks of polynomials. Needs GMP.
#pragma once

#include <gmp.h>

#include "base/src/measure.hpp"

// Seconds for a million products of two limbs by two, added to one sum.
inline double million_products() {
  mpz_t sum, a, b;
  mpz_inits(sum, a, b, nullptr);
  mpz_ui_pow_ui(a, 3, 80);
  mpz_ui_pow_ui(b, 5, 55);
  const double time = best_time([&] {
    for (int i = 0; i < 1'000'000; ++i) mpz_addmul(sum, a, b);
  });
  mpz_clears(sum, a, b, nullptr);
  return time;
}
