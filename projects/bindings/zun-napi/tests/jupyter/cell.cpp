/*
 * Feeds a column of cells to one session and compares what each displays. Order matters: n, c and
 * the counter built up by earlier rows are used by later ones, and the rows after a failure show
 * that the session goes on.
 */
#include "bindings/zun-napi/src/jupyter/cell.hpp"

#include <gtest/gtest.h>

namespace zun_napi::jupyter {
namespace {

// One notebook: each cell meets what the cells above it did.
TEST(Cell, AnswersInOneSession) {
  // 100,000 nested calls, which must end in an ordinary error and not exhaust the stack.
  const std::string deep = [] {
    std::string text;
    for (int i = 0; i < 100'000; ++i) text += "f[";
    return text + "1" + std::string(100'000, ']');
  }();
  const std::pair<std::string, std::string> rows[] = {
      {" \n\t\u3000", ""},
      {"n = 0", "0"},
      {"\u00a0n = n + 1\n", "1"},
      {"n", "1"},
      {"x*(1 + y) - x*y", "x"},
      {deep, "! mathematica(ast): error node"},
      {"Solve[x == 1, x]", "{{x -> 1}}"},
      {"Solve[x^2 == 4, x]", "{{x -> -2}, {x -> 2}}"},
      {"Solve[x^4 - 4 x^2 + 3 == 0, x]", "{{x -> -1}, {x -> 1}} (* there may be more solutions *)"},
      {"c = 8; Solve[x^3 == c, x]", "{{x -> 2}} (* there may be more solutions *)"},
      // Partial, but no answer of Solve; and a question that comes back.
      {"Length[Solve[x^3 == c, x]]", "1"},
      {"Solve[x^3 == c, x];", "Null"},
      {"Limit[x + 1, x -> 2]", "3"},
      {"Solve[x^2 == 2, x]", "Solve[Equal[x^2, 2], x]"},
      {"s = {1}; Do[s = {s, s}, {40}]; s", "! out of memory"},
      {"n", "1"},
  };
  session::Session front;
  for (const auto& [code, expected] : rows) {
    const auto output = evaluate_mathematica(front, code);
    // std::get throws if the output is something other than Text, which fails the test.
    const std::string text = output ? std::get<Text>(*output).text : "! " + output.error();
    // Of an error only the beginning is fixed, so its details may vary.
    if (expected.starts_with("! ")) {
      EXPECT_TRUE(text.starts_with(expected)) << text;
    } else {
      EXPECT_EQ(text, expected) << code;
    }
  }
}

}  // namespace
}  // namespace zun_napi::jupyter
