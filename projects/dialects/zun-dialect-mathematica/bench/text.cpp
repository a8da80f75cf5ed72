// Text in and out grows with its length only.
#include <string>

#include "base/src/measure.hpp"
#include "dialects/zun-dialect-mathematica/src/parse.hpp"
#include "dialects/zun-dialect-mathematica/src/render.hpp"

using namespace zun_dialect_mathematica;

namespace {

// A list that repeats the items until it has the wanted length.
std::string list_text(std::string_view items, size_t length) {
  // The leading 0 lets each copy of the items start with a comma. Items are never cut, so the text
  // can miss the wanted length by some characters.
  std::string text = "{0";
  while (text.size() + items.size() < length) text.append(", ").append(items);
  return text + "}";
}

// The 3 stands for "{0" and "}", and each item brings a comma and a space, so exactly `count`
// items fit: two times a + 1 is {0, a + 1, a + 1}, 17 characters.
std::string list_of(std::string_view item, size_t count) { return list_text(item, (item.size() + 2) * count + 3); }

double parse_time(const std::string& text) {
  return median_time([&] { keep(*parse_mathematica(text)); });
}

double render_time(const WolframForm& form) {
  return median_time([&] { keep(render(form)); });
}

double copy_time(const WolframForm& form) {
  return median_time([&] { keep(form.clone()); });
}

}  // namespace

int main() {
  constexpr std::string_view items = "a*x^2 + 1, f[x, #1] && b, \"text\", -3.5 b, {1/2, x_}";
  const std::string large = list_text(items, 1 << 20), small = list_text(items, 1 << 10);
  // Each time is divided by the real size of its text, as the sizes only come close to 1 MB and 1
  // KB.
  print_ratio(
      "parse time per byte, 1 MB / 1 KB",
      parse_time(large) / static_cast<double>(large.size()) / (parse_time(small) / static_cast<double>(small.size())),
      2);
  print_ratio("parsing 10,000 times a === b / 1,000 times",
              parse_time(list_of("a === b", 10000)) / parse_time(list_of("a === b", 1000)), 12);

  const WolframForm long_list = *parse_mathematica(list_of("a + 1", 100000));
  print_ratio("printing a list of 100,000 short items / of 10,000",
              render_time(long_list) / render_time(*parse_mathematica(list_of("a + 1", 10000))), 12);
  // A copy only shares the node, so the size shouldn't matter. The small form has 10 parts: the
  // list, a, b, c, the call, f, x, y, z and 1.
  print_ratio("copying a form of 100,000 parts / of 10 parts",
              copy_time(long_list) / copy_time(*parse_mathematica("{a, b, c, f[x, y, z], 1}")), 2);
}
