// What work on polynomials costs, and how much memory one object may take.
//
// An operation is one product of word coefficients, one term moved or one test of divisibility. A product, quotient
// or gcd of long numbers counts as the product of their lengths. What is made in a heap costs something on top of
// that. Both bounds give failures, never a shortened value: a value depends on the question alone.
#pragma once

#include <algorithm>
#include <bit>
#include <cstdint>
#include <utility>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/names.hpp"
#include "morvex-engine/src/step_meter.hpp"
#include "morvex-numeric/src/value/number.hpp"

namespace morvex_engine::polynomial {

using morvex_numeric::Integer;
using morvex_numeric::NumericValue;
using morvex_numeric::Rational;

inline constexpr uint64_t operations_per_step = 16;
// Of making and freeing one long number, or one term of a CanonicalPolynomial.
inline constexpr uint64_t allocation_cost = 2 * operations_per_step;
// Of one polynomial, dense list, basis, pair list or matrix.
inline constexpr uint64_t max_object_bytes = uint64_t{256} << 20;

Diagnostic polynomial_too_large();

// Whether one object may have so many entries of this size. Ask before allocating.
inline Result<void> check_size(uint64_t count, uint64_t bytes_each) {
  if (static_cast<unsigned __int128>(count) * bytes_each > max_object_bytes) return polynomial_too_large();
  return {};
}

// In limbs, at least 1.
inline uint64_t length(uint64_t) { return 1; }
inline uint64_t length(const Integer& number) { return number.limbs().size(); }
inline uint64_t length(const Rational& number) { return length(number.numerator()) + length(number.denominator()); }
uint64_t length(const NumericValue& number);

template <class Numbers>
uint64_t total_length(const Numbers& numbers) {
  uint64_t total = 0;
  for (const auto& number : numbers) total += length(number);
  return total;
}

// What a product of numbers of these lengths takes beyond the products of their limbs.
inline uint64_t heap_cost(uint64_t a, uint64_t b) { return a + b > 2 ? allocation_cost : 0; }

// A sum of fractions looks for common factors; one of integers doesn't.
inline uint64_t sum_cost(const Integer& a, const Integer& b) { return std::max(length(a), length(b)); }
inline uint64_t sum_cost(const Rational& a, const Rational& b) {
  const uint64_t rounds = 64 * (std::min(length(a.denominator()), length(b.denominator())) - 1);  // of a long gcd
  return length(a) * length(b.denominator()) + length(b) * length(a.denominator()) + rounds;
}
uint64_t sum_cost(const NumericValue& a, const NumericValue& b);

// Of moving or comparing one term: a long list of exponents counts as several.
inline uint64_t term_cost(uint64_t variable_count) { return 1 + variable_count / 16; }
inline uint64_t sort_cost(uint64_t terms, uint64_t variable_count) {
  return terms * std::bit_width(terms) * term_cost(variable_count);
}

// Turns operations into steps of a meter. One routine makes one and hands it down by reference, so that what is left
// of a step isn't lost.
class Work {
 public:
  explicit Work(StepMeter meter) : meter_(meter) {}
  Work(const Work&) = delete;

  // Before the work is done. Fails with budget_exceeded().
  Result<void> pay(uint64_t operations) {
    if (operations > credit_) {
      const uint64_t steps = (operations - credit_ - 1) / operations_per_step + 1;
      if (!meter_.spend(steps)) return budget_exceeded();
      credit_ += steps * operations_per_step;
    }
    credit_ -= operations;
    return {};
  }
  // For one product, quotient or gcd.
  template <class A, class B>
  Result<void> pay_product(const A& a, const B& b) {
    return pay(length(a) * length(b) + heap_cost(length(a), length(b)));
  }
  StepMeter meter() const { return meter_; }

 private:
  StepMeter meter_;
  uint64_t credit_ = 0;
};

// The bytes of one object that grows piece by piece. Fails with polynomial_too_large().
class Footprint {
 public:
  Result<void> add(uint64_t count, uint64_t bytes_each) {
    if (static_cast<unsigned __int128>(count) * bytes_each > max_object_bytes - bytes_) return polynomial_too_large();
    bytes_ += count * bytes_each;
    return {};
  }
  // The limbs of a number beyond those that every number has room for.
  template <class Number>
  Result<void> add_limbs(const Number& number) {
    return add(length(number) - 1, sizeof(uint64_t));
  }
  // Puts a number in the place of one whose limbs are counted.
  template <class Number>
  Result<void> replace(Number& place, Number number) {
    const uint64_t before = length(place), after = length(number);
    if (after > before) TRY(add(after - before, sizeof(uint64_t)));
    if (after < before) bytes_ -= std::min(bytes_, (before - after) * sizeof(uint64_t));
    place = std::move(number);
    return {};
  }

 private:
  uint64_t bytes_ = 0;
};

}  // namespace morvex_engine::polynomial
