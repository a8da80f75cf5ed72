// Answers and failures as short texts, for tables in tests; and coordinates from such texts.
//
// A failure is "! ", its code without the prefix, and the values of its details in the order of their keys:
// "! UNSUPPORTED_OPERATION field 7 unknown_field".
#pragma once

#include <sstream>
#include <string>
#include <vector>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-numeric/src/value/rational.hpp"

namespace morvex_engine::algebra {

// Running out of steps is compared as a whole and gets its own wording.
inline std::string said(const Diagnostic& failure) {
  if (failure == budget_exceeded()) return "! out of steps";
  // The size of the literal counts its terminating null, hence the minus one: seven characters are
  // cut off.
  std::string text = "! " + std::string(as_str(failure.code()).substr(sizeof "MORVEX_" - 1));
  for (const auto& [key, value] : failure.details()) text += " " + value.to_string();
  return text;
}

// Leaves the value out, so it also works for results whose type has no text form here.
template <class Outcome>
std::string refusal(const Outcome& outcome) {
  return outcome ? "none" : said(outcome.error());
}

inline std::string said(uint32_t number) { return std::to_string(number); }
inline std::string said(const morvex_numeric::Integer& number) { return number.to_decimal_string(); }
inline std::string said(const morvex_numeric::Rational& number) { return number.to_wire_string(); }

// Nested lists work through the overload for their items, giving "[[1 0] [0 1]]", and an empty
// list gives "[]". The overloads for plain numbers and the numeric types must stand above, as
// lookup by argument would not find them in this namespace.
template <class T>
std::string said(const std::vector<T>& items) {
  std::string text;
  for (const T& item : items) text += (text.empty() ? "" : " ") + said(item);
  return "[" + text + "]";
}

// A value appears bare and a failure starts with "! ", so one table column can hold either.
template <class T>
std::string said(const Result<T>& outcome) {
  return outcome ? said(*outcome) : said(outcome.error());
}

// "1 -2/3 0"
inline std::vector<morvex_numeric::Rational> rationals(const std::string& text) {
  using morvex_numeric::Integer;
  // Words are split at whitespace, so an empty text gives an empty list. Each must be a decimal
  // integer or two of them around a slash.
  std::vector<morvex_numeric::Rational> numbers;
  std::istringstream words(text);
  for (std::string word; words >> word;) {
    const size_t bar = word.find('/');
    numbers.push_back(morvex_numeric::Rational::make(*Integer::parse(word.substr(0, bar)),
                                                     bar == word.npos ? 1 : *Integer::parse(word.substr(bar + 1))));
  }
  return numbers;
}

// Keeps numerators alone, so the text must hold whole numbers: "1/2" would turn into 1.
inline std::vector<morvex_numeric::Integer> integers(const std::string& text) {
  std::vector<morvex_numeric::Integer> numbers;
  for (auto& number : rationals(text)) numbers.push_back(std::move(number).numerator());
  return numbers;
}

}  // namespace morvex_engine::algebra
