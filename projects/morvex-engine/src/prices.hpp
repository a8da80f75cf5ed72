// What arithmetic on long numbers costs in steps of the budget, by the limbs of its operands.
#pragma once

#include <cstdint>

namespace morvex_numeric {
class Integer;
class Rational;
class NumericValue;
}  // namespace morvex_numeric

namespace morvex_engine {

// Memory that is never given back is paid for like the items of a list.
inline constexpr uint64_t kept_bytes_per_step = 4;

// Places that are set up or passed over although nothing comes of them: the registers of a run, the rows of a matrix
// without columns. The first thousand are free, so that long loops over ordinary sizes stay cheap.
uint64_t place_steps(uint64_t places);

// At least one. Numbers that aren't exact have a fixed size, and count as one.
uint64_t limbs_in(const morvex_numeric::Integer& number);
uint64_t limbs_in(const morvex_numeric::Rational& number);
uint64_t limbs_in(const morvex_numeric::NumericValue& number);

// Numbers of a few limbs cost nothing.
uint64_t pass_steps(uint64_t limbs);  // copying, adding, hashing
uint64_t product_steps(uint64_t left, uint64_t right);
uint64_t division_steps(uint64_t dividend, uint64_t divisor);
uint64_t gcd_steps(uint64_t left, uint64_t right);
uint64_t root_steps(uint64_t limbs);
uint64_t factorial_steps(int64_t n);  // nothing for one that is refused
uint64_t comparison_steps(const morvex_numeric::NumericValue& left, const morvex_numeric::NumericValue& right);

// A sum, product or quotient: whole numbers have no common factors to be looked for.
uint64_t fraction_steps(const morvex_numeric::Rational& left, const morvex_numeric::Rational& right);

}  // namespace morvex_engine
