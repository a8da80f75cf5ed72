// Parsing grows with the length of the text only.
#include <string>

#include "base/src/measure.hpp"
#include "dialects/zun-dialect-matlab/src/parse.hpp"

namespace {

// Whole statements are appended until the length is reached, so the time is divided by the actual
// size.
double parse_time_per_byte(size_t length) {
  constexpr std::string_view statements = "x = a*b^2 + 1; v(k) = [1 -2.5; 3 4]';\nif x > 0, s = f('text', x); end\n";
  std::string text;
  while (text.size() < length) text += statements;
  return median_time([&] { keep(zun_dialect_matlab::parse_matlab_form(text).value()); }) /
         static_cast<double>(text.size());
}

}  // namespace

int main() {
  // Linear parsing keeps this ratio near 1, while quadratic parsing would bring it near 1024.
  print_ratio("MATLAB parse time per byte, short statements: 1 MB / 1 KB",
              parse_time_per_byte(1 << 20) / parse_time_per_byte(1 << 10), 2);
}
