/*
 * Clears the fractions from a list of numbers and puts them back one entry at a time. The list is
 * brought over its least common denominator and then divided by its content, and both end up in
 * one scale that turns an entry back into its old value. Long arithmetic is paid for beforehand,
 * so a spent budget ends a routine with an error.
 */
#include "morvex-engine/src/domains/polynomial/content.hpp"

#include <cassert>

namespace morvex_engine::polynomial {
namespace {

// Builds the least common multiple: each denominator adds the factors that the common one still
// lacks. Denominators 4 and 6 give 4, then 4 · (6 / 2) = 12.
Result<Integer> common_denominator(std::span<const NumericValue* const> numbers, Work& work) {
  Integer common = 1;
  for (const NumericValue* number : numbers) {
    const Rational* fraction = number ? number->get_if<Rational>() : nullptr;
    if (!fraction) continue;
    const Integer& denominator = fraction->denominator();
    TRY(work.pay(2 * length(common) * length(denominator)));
    common = Integer::mul(common, TRY(exact_quotient(denominator, Integer::gcd(common, denominator), work)));
  }
  return common;
}

}  // namespace

Result<Integer> exact_quotient(const Integer& multiple, const Integer& divisor, Work& work) {
  TRY(work.pay_product(multiple, divisor));
  return Integer::div(multiple, divisor);
}

Result<Integer> remove_content(std::span<Integer> integers, Work& work) {
  // The divisor only shrinks, so it starts as short as it can.
  const Integer* shortest = nullptr;
  for (const Integer& each : integers) {
    if (!each.is_zero() && (!shortest || length(each) < length(*shortest))) shortest = &each;
  }
  if (!shortest) return Integer();

  // A magnitude, so dividing by it keeps the signs. For 6, -4 and 0 it goes from 6 to 2, and the
  // list becomes 3, -2 and 0.
  Integer content = Integer::abs(*shortest);
  for (const Integer& each : integers) {
    if (content.is_one()) break;
    if (&each == shortest || each.is_zero()) continue;
    TRY(work.pay_product(each, content));
    content = Integer::gcd(content, each);
  }
  if (content.is_one()) return content;
  // If the budget runs out in here, the entries before that point are divided already and the
  // others aren't.
  for (Integer& each : integers) {
    if (!each.is_zero()) each = TRY(exact_quotient(each, content, work));
  }
  return content;
}

// For 2/3 and 4 the denominator is 3 and the integers are 2 and 12; their content 2 leaves 1 and 6
// with the scale 2/3.
Result<PrimitivePart> primitive_part(std::span<const NumericValue* const> numbers, Work& work) {
  Footprint footprint;
  TRY(footprint.add(numbers.size(), sizeof(Integer)));
  TRY(work.pay(numbers.size()));
  Integer denominator = TRY(common_denominator(numbers, work));

  std::vector<Integer> integers(numbers.size());
  for (size_t i = 0; i < numbers.size(); ++i) {
    if (!numbers[i]) continue;
    const auto* fraction = numbers[i]->get_if<Rational>();
    assert(fraction || numbers[i]->get_if<Integer>());
    const Integer& numerator = fraction ? fraction->numerator() : *numbers[i]->get_if<Integer>();
    const Integer factor =
        fraction ? TRY(exact_quotient(denominator, fraction->denominator(), work)) : denominator.clone();
    TRY(work.pay_product(numerator, factor));
    TRY(footprint.replace(integers[i], Integer::mul(numerator, factor)));
  }
  Integer content = TRY(remove_content(integers, work));
  TRY(work.pay_product(content, denominator));
  return PrimitivePart{std::move(integers), Rational::make(std::move(content), std::move(denominator))};
}

Result<NumericValue> scaled(const Integer& integer, const Rational& scale, Work& work) {
  TRY(work.pay_product(integer, scale));
  if (scale.is_integer()) return NumericValue(Integer::mul(integer, scale.numerator()));
  return NumericValue::from_rational_normalized(Rational::mul(integer.clone(), scale));
}

}  // namespace morvex_engine::polynomial
