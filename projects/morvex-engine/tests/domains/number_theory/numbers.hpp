// Operands for the tests of number theory, and its answers as text.
#pragma once

#include <gtest/gtest.h>

#include <string>

#include "base/src/random.hpp"
#include "morvex-engine/src/domains/number_theory/result.hpp"

namespace morvex_engine::number_theory {

// For numbers too long for a literal; the text must parse, as the result is unwrapped at once.
inline Integer integer(std::string_view text) { return Integer::parse(text).value(); }
inline Modulus modulus(Integer value) { return Modulus::make(std::move(value)).value(); }
// Gives base^exponent + plus, so power(2, 64, -59) is 2^64 - 59.
Integer power(Integer base, uint32_t exponent, int64_t plus = 0);

Integer random_integer(Random& random);  // up to three limbs, often at a corner
Modulus random_modulus(Random& random);

// Takes plain numbers because std::initializer_list hands out const elements, which a vector of T
// could copy but not move.
template <class T>
std::vector<T> list(std::initializer_list<int64_t> numbers) {
  std::vector<T> made;
  for (const int64_t number : numbers) {
    // A Modulus is made through modulus(), which needs a valid value; other types convert from the
    // number.
    if constexpr (std::is_same_v<T, Modulus>)
      made.push_back(modulus(number));
    else
      made.push_back(number);
  }
  return made;
}

std::string show(const Integer& n);
std::string show(const ExtendedGcd& found);
std::string show(const PrimalityOutcome& outcome);
std::string show(const Factorization& found);  // "-1 * 2^2 (small) * 3 (trial 1000) * composite 35"
std::string show(const ModularValue& value);   // "2 mod 7", or "2 mod #0" for an interned modulus
std::string show(const LinearCongruenceSolution& solution);
std::string show(const CongruenceSolution& solution);
std::string show(const ReconstructionOutcome& outcome);
std::string show(const PerfectPower& found);
std::string show(const NumberTheoryResult& result);  // "Exact: 5"

template <class T>
std::string show(const std::vector<T>& values) {
  std::string text;
  // A comma goes in once text isn't empty, so this relies on elements not showing as empty text.
  for (const T& value : values) text += (text.empty() ? "" : ", ") + show(value);
  return "[" + text + "]";
}
template <class T>
std::string show(const std::optional<T>& value) {
  return value ? show(*value) : "none";
}
// An error shows as its own text, so tests compare failures and answers alike.
template <class T>
std::string show(const Result<T>& outcome) {
  return outcome ? show(*outcome) : outcome.error().to_string();
}

}  // namespace morvex_engine::number_theory
