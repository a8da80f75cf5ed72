/*
 * Estimates the digits of exact numbers from their bit lengths and uses that to bound the work of
 * one text before any digits are made.
 */
#include "morvex-numeric/src/format/long_texts.hpp"

#include <cmath>
#include <new>

namespace morvex_numeric {
namespace {

// Making n digits takes a time that grows like n^1.5.
constexpr double max_work = 1.5e11;

// The factor is slightly above log10(2), so the count is never too low: 4 bits give 2, though 8
// has one digit.
uint64_t digits(const Integer& number) { return 1 + number.bits() * 30103 / 100000; }

}  // namespace

uint64_t count_digits(const NumericValue& number) {
  if (const auto* integer = number.get_if<Integer>()) return digits(*integer);
  const auto* fraction = number.get_if<Rational>();
  return fraction ? digits(fraction->numerator()) + digits(fraction->denominator()) : 0;
}

const std::string& LongTexts::of(const NumericValue& number) {
  if (const auto known = texts_.find(&number); known != texts_.end()) return known->second;
  // The sum stays raised after a refusal, so from then on only texts already made can be had.
  work_ += std::pow(static_cast<double>(count_digits(number)), 1.5);
  if (work_ > max_work) throw std::bad_alloc();
  // References into an unordered_map survive later insertions, so earlier results stay valid.
  return texts_.emplace(&number, number.to_render_string()).first->second;
}

}  // namespace morvex_numeric
