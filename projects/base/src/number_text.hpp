// Doubles as text and back. No locale, no streams; the text is the shortest that reads back as the value,
// save for fixed3_text. What isn't finite reads "NaN", "inf" and "-inf".
#pragma once

#include <optional>
#include <string>
#include <string_view>

// Never with an exponent: "0.1", "3", "100000000000000000000000" for 1e23. Both zeros are "0".
std::string plain_text(double value);
std::string plain_text(float value);

// As in source code, always told from an integer: "1.0", "-0.0", "0.0001", "1e16", "1.5e-7". The exponent comes
// from 1e16 on and below 1e-4.
std::string structural_text(double value);

// Three places after the point, correctly rounded: "12.000", "-0.500".
std::string fixed3_text(double value);

// The nearest double of an optional sign, digits with an optional fraction (".5" and "5." too) and an optional
// exponent. Too large is infinity, too small is zero; any other text, blanks around it included, is nothing.
std::optional<double> parse_double(std::string_view text);
