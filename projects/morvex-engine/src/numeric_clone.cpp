/*
 * Copies and resizes vectors of numbers, whose copies are made through clone(). Two templates hold
 * the logic, and the exported functions only fix the element type.
 */
#include "morvex-engine/src/numeric_clone.hpp"

namespace morvex_engine {
namespace {

template <class T>
std::vector<T> clone_all(std::span<const T> values) {
  std::vector<T> copies;
  copies.reserve(values.size());
  for (const T& value : values) copies.push_back(value.clone());
  return copies;
}

// A length equal to the present size takes the first branch, erases nothing and never reads
// `fill`.
template <class T>
void resize_with(std::vector<T>& values, size_t length, const T& fill) {
  if (length <= values.size()) {
    values.erase(values.begin() + static_cast<std::ptrdiff_t>(length), values.end());
    return;
  }
  const T kept = fill.clone();  // reserving moves the values
  // With the room reserved once, the push_back calls below never reallocate, and each new element
  // gets a clone of its own.
  values.reserve(length);
  while (values.size() < length) values.push_back(kept.clone());
}

}  // namespace

std::vector<NumericValue> clone_numbers(std::span<const NumericValue> values) { return clone_all(values); }
std::vector<Integer> clone_integers(std::span<const Integer> values) { return clone_all(values); }
std::vector<Rational> clone_rationals(std::span<const Rational> values) { return clone_all(values); }

void resize_numbers(std::vector<NumericValue>& values, size_t length, const NumericValue& fill) {
  resize_with(values, length, fill);
}
void resize_integers(std::vector<Integer>& values, size_t length, const Integer& fill) {
  resize_with(values, length, fill);
}
void resize_rationals(std::vector<Rational>& values, size_t length, const Rational& fill) {
  resize_with(values, length, fill);
}

}  // namespace morvex_engine
