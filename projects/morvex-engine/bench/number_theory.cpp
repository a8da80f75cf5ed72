// Primality tests, rho and the extended gcd next to the same work on GMP's integers; how a sieve grows with its bound.
#include <cstdio>
#include <cstdlib>
#include <string>

#include "base/src/measure.hpp"
#include "base/src/random.hpp"
#include "morvex-engine/src/domains/number_theory/factor/rho.hpp"
#include "morvex-engine/src/domains/number_theory/gcd.hpp"
#include "morvex-engine/src/domains/number_theory/integers.hpp"
#include "morvex-engine/src/domains/number_theory/primes.hpp"

#if __has_include(<gmp.h>)
#include <gmp.h>
#endif

namespace {

using namespace morvex_engine::number_theory;

#if __has_include(<gmp.h>)
// Owns one GMP integer and turns into mpz_ptr, so it can stand as an argument of the mpz_ calls.
// It can't be copied, because two owners would clear the same memory twice.
class Gmp {
 public:
  Gmp(const Integer& n = 0) { mpz_init_set_str(value_, n.to_decimal_string().c_str(), 10); }
  Gmp(const Gmp&) = delete;
  ~Gmp() { mpz_clear(value_); }
  operator mpz_ptr() { return value_; }

 private:
  mpz_t value_;
};

void require(bool same, const char* what) {
  if (same) return;
  std::printf("%s differ\n", what);
  std::exit(1);
}

// 2^exponent - distance: exponent 10 and distance 3 give 1021.
Integer below_power_of_two(uint64_t exponent, uint64_t distance) {
  return Integer::sub(from_limbs(morvex_numeric::kernel::shift_left(LimbVector{1}, exponent)), distance);
}

void primality(const Integer& prime) {
  require(primality_test(prime).verdict() != PrimalityVerdict::Composite, "the verdicts");
  // For an odd prime this is (prime - 1) / 2, 6 for 13. The powers are only timed; nothing reads
  // them.
  Gmp modulus(prime), exponent(quotient(prime, 2)), base, power;
  const double twelve_powers = best_time([&] {
    for (const unsigned each : {2, 3, 5, 7, 11, 13, 17, 19, 23, 29, 31, 37}) {
      mpz_set_ui(base, each);
      mpz_powm(power, base, exponent, modulus);
    }
  });
  print_ratio("primality, " + std::to_string(prime.bits()) + " bits / twelve powers of GMP",
              best_time([&] { keep(primality_test(prime)); }) / twelve_powers, 3);
}

void rho(const Integer& number, uint64_t rounds, double bar) {
  Gmp n(number), x, y, divisor, one(1);
  // One step v -> v^2 + 1 mod n, in place.
  const auto next = [&](mpz_ptr v) {
    mpz_mul(v, v, v);
    mpz_add_ui(v, v, 1);
    mpz_mod(v, v, n);
  };
  const double plain_loop = best_time([&] {
    // Both walks start again in each run, so that every run does the same work.
    mpz_set_ui(x, 3);
    mpz_set_ui(y, 3);
    for (uint64_t round = 0; round < rounds; ++round) {
      next(x), next(y), next(y);
      // Can be negative: the first round has x = 10 and y = 101, which gives -91. mpz_gcd ignores
      // the sign. If the walks meet, the difference is 0 and the gcd is n itself, which also ends
      // the loop.
      mpz_sub(divisor, x, y);
      mpz_gcd(divisor, divisor, n);
      if (mpz_cmp(divisor, one) != 0) break;
    }
  });
  // The divisor is still that of the last timed run. It is 1 if the rounds ran out, hence the 1
  // for an empty answer.
  require(mpz_cmp(divisor, Gmp(pollard_rho(number, 1, 1, rounds).value_or(1))) == 0, "the factors");
  print_ratio("rho, " + std::to_string(number.bits()) + " bits / GMP with a gcd in each round",
              best_time([&] { keep(pollard_rho(number, 1, 1, rounds)); }) / plain_loop, bar);
}

void cofactors(size_t length) {
  Random random(1);
  const auto draw = [&] {
    LimbVector limbs(length);
    for (uint64_t& limb : limbs) limb = random();
    return from_limbs(std::move(limbs));
  };
  const Integer a = draw(), b = draw();
  Gmp left(a), right(b), gcd, x, y;
  const double reference = best_time([&] { mpz_gcdext(gcd, x, y, left, right); });
  // Cofactors aren't unique, since adding b / gcd to x and taking a / gcd from y gives another
  // pair. So extended_gcd has to choose the same x as GMP. With x and the gcd fixed, y follows.
  require(mpz_cmp(x, Gmp(extended_gcd(a, b).x)) == 0, "the cofactors");
  print_ratio("extended gcd, " + std::to_string(length) + " limbs / GMP",
              best_time([&] { keep(extended_gcd(a, b)); }) / reference, 60);
}
#endif

double sieve(uint64_t bound) {
  return best_time([&] { keep(primes_up_to(bound)); });
}

}  // namespace

int main() {
#if __has_include(<gmp.h>)
  primality(below_power_of_two(64, 59));
  primality(below_power_of_two(1024, 105));
  rho(Integer::mul(2147483647, 1073741827), 500'000, 0.5);
  rho(below_power_of_two(101, 1), 20'000, 0.5);
  cofactors(100);
#endif
  // Ten times the bound; work in proportion to it would give about 10.
  print_ratio("primes up to 10^7 / up to 10^6", sieve(10'000'000) / sieve(1'000'000), 20);
}
