// Matrices written as text, for tables in tests: the kind of the entries, then the rows.
//
//   "integers 1 2; 3 4"   "rationals 1/2 3"   "machine 0.5 -inf"   "complex 1,2 0,-1/2"   "integers 0x3" (empty)
//
// Answers are written the same way, or as the failure's text behind "! ".
#pragma once

#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "base/src/number_text.hpp"
#include "morvex-engine/src/domains/linear_algebra/ops/access.hpp"
#include "morvex-engine/src/domains/linear_algebra/value.hpp"

namespace morvex_engine::linear_algebra {

// Returns one part more than there are separators, so even an empty text gives one, empty, part.
// The parts point into the text, which must outlive them.
inline std::vector<std::string_view> split(std::string_view text, char separator) {
  std::vector<std::string_view> parts;
  for (size_t at; (at = text.find(separator)) != text.npos; text.remove_prefix(at + 1))
    parts.push_back(text.substr(0, at));
  parts.push_back(text);
  return parts;
}

// Rationals and complex numbers are split and their pieces parsed again as a simpler kind. "3"
// becomes 3/1, while a complex entry needs both halves: without a comma, at(1) throws.
template <class T>
T parse_entry(std::string_view text) {
  if constexpr (std::same_as<T, Integer>) {
    return Integer::parse(text).value();
  } else if constexpr (std::same_as<T, double>) {
    return text == "NaN" ? __builtin_nan("") : parse_double(text).value();
  } else {
    const auto parts = split(text, std::same_as<T, Rational> ? '/' : ',');
    if constexpr (std::same_as<T, Rational>) {
      return Rational::make(parse_entry<Integer>(parts[0]),
                            parts.size() > 1 ? parse_entry<Integer>(parts[1]) : Integer(1));
    } else {
      return {parse_entry<Rational>(parts.at(0)), parse_entry<Rational>(parts.at(1))};
    }
  }
}

// The number of columns is derived, not read: "1 2; 3 4" gives four entries over two rows, hence
// two columns. Rows must be of equal length, since just the total is counted.
template <class T>
MatrixValue parse_entries(std::string_view text) {
  std::vector<T> entries;
  // An 'x' marks a shape, such as "0x3". The entries stay empty there, so this form is for
  // matrices with a side of zero.
  if (const size_t at = text.find('x'); at != text.npos) {
    const auto side = [](std::string_view number) { return *parse_entry<Integer>(number).to_u64(); };
    return MatrixValue::from_row_major(side(text.substr(0, at)), side(text.substr(at + 1)), std::move(entries)).value();
  }
  const auto rows = split(text, ';');
  for (std::string_view row : rows) {
    // Without this, the blank after ';' would split off an empty first entry.
    if (row.starts_with(' ')) row.remove_prefix(1);
    for (std::string_view entry : split(row, ' ')) entries.push_back(parse_entry<T>(entry));
  }
  const size_t cols = entries.size() / rows.size();
  return MatrixValue::from_row_major(rows.size(), cols, std::move(entries)).value();
}

// The kind ends at the first blank. A kind other than the three compared here is read as complex.
inline MatrixValue matrix(std::string_view text) {
  const size_t blank = text.find(' ');
  const std::string_view kind = text.substr(0, blank), entries = text.substr(blank + 1);
  if (kind == "integers") return parse_entries<Integer>(entries);
  if (kind == "rationals") return parse_entries<Rational>(entries);
  if (kind == "machine") return parse_entries<double>(entries);
  return parse_entries<ExactComplex>(entries);
}
// The same entries, held column by column.
inline MatrixValue view(std::string_view text) {
  // The inner transpose is written out row by row, so 1 2; 3 4 is stored as 1 3 2 4. The outer one
  // restores the shape.
  return transpose(transpose(matrix(text)).materialize_row_major().value());
}

inline std::string show(const Integer& value) { return value.to_decimal_string(); }
inline std::string show(const Rational& value) { return value.to_wire_string(); }
inline std::string show(double value) { return structural_text(value); }
inline std::string show(const ExactComplex& value) { return show(value.re) + "," + show(value.im); }
inline std::string show(const MatrixValue& value) {
  // Indexed by the parent kind, so the order must follow that enumeration.
  static constexpr const char* kinds[] = {"integers ", "rationals ", "machine ", "complex "};
  std::string text = kinds[static_cast<size_t>(value.parent())];
  if (value.is_empty()) return text + to_string(value.shape());
  value.visit([&](const auto& entries) {
    for (uint64_t row = 0; row < value.rows(); ++row) {
      for (uint64_t col = 0; col < value.cols(); ++col) {
        // The first entry gets no separator; a later entry in column 0 starts a new row.
        if (row + col > 0) text += col ? " " : "; ";
        text += show(entries(row, col));
      }
    }
  });
  return text;
}
template <class T>
std::string show(const Result<T>& outcome) {
  return outcome ? show(*outcome) : "! " + outcome.error().to_string();
}

}  // namespace morvex_engine::linear_algebra
