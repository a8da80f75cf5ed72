/*
 * Runs PAdicValue::validate over a table of primes, precisions and digits, and compares the error
 * text with the operation name that each row expects.
 */
#include "morvex-numeric/src/value/p_adic.hpp"

#include <gtest/gtest.h>

#include "morvex-numeric/tests/numbers.hpp"

using namespace morvex_numeric;

TEST(PAdicValue, NamesWhatIsWrong) {
  struct Row {
    const char* prime;
    uint32_t precision;
    std::vector<uint32_t> digits;
    std::string failure;
  };
  // The row with prime 9 and precision 0 shows that precision is checked before primality. Digits
  // may be fewer than the precision but not more, and each has to be below the prime: 4 passes for
  // 5, and 5 doesn't. 1 is reported as composite.
  for (const Row& row : {
           Row{"2", 1, {}, ""},
           {"5", 3, {1, 4, 0}, ""},
           {"4294967311", 1, {4294967295u}, ""},
           {"18446744073709551557", 1, {}, ""},                       // the largest prime below 2^64
           {"18446744030759878681", 1, {}, "padic_prime_composite"},  // 4294967291²
           {"3825123056546413051", 1, {}, "padic_prime_composite"},   // passes for every base up to 23
           {"341550071728321", 1, {}, "padic_prime_composite"},       // and this one up to 17
           {"9", 1, {}, "padic_prime_composite"},
           {"1", 1, {}, "padic_prime_composite"},
           {"0", 1, {}, "padic_prime_non_positive"},
           {"-5", 1, {}, "padic_prime_non_positive"},
           {"18446744073709551629", 1, {}, "padic_prime_too_large"},
           {"9", 0, {}, "padic_precision_zero"},
           {"5", 2, {1, 2, 3}, "padic_digits_len"},
           {"5", 2, {1, 5}, "padic_digit_range"},
       }) {
    // An empty failure stands for a valid value; otherwise the row names just the operation, and
    // the rest of the message is added here.
    const auto valid = PAdicValue{row.digits, integer(row.prime), row.precision}.validate();
    EXPECT_EQ(valid ? "" : valid.error().to_string(),
              row.failure.empty()
                  ? ""
                  : "MORVEX_NUMERIC_DOMAIN_MISMATCH details={domain=numeric, operation=" + row.failure + "}")
        << row.prime;
  }
}
