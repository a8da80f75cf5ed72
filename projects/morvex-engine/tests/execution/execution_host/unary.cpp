/*
 * Checks how operators with one argument evaluate, by sending written terms through the evaluator
 * and comparing the printed answers. An answer that repeats its question means the term was left
 * as it stood, and one that begins with "!" is a failure. A second test calls the evaluator
 * directly on nested lists that share their parts, since their written form would be far too long.
 */
#include "morvex-engine/src/terms/unary.hpp"

#include <gtest/gtest.h>

#include "../../support/operation.hpp"
#include "../../support/script.hpp"
#include "../../support/term_text.hpp"

namespace morvex_engine {
namespace {

TEST(Unary, computes_on_numbers_and_takes_lists_apart) {
  // Halves round to the even neighbour, so 5/2 gives 2 and -7/2 gives -4. The large numbers sit at
  // the edge of signed 64 bits: -2^63 as a float still becomes an exact integer while 2^63
  // doesn't, and the digits of -2^63 must come out although its absolute value has no signed
  // 64-bit form. Flatten opens lists within lists but leaves the list inside g alone.
  const std::pair<const char*, const char*> rows[] = {
      {"Floor[-1/2]", "-1"},
      {"Ceiling[-1/2]", "0"},
      {"Ceiling[7/2]", "4"},
      {"Round[5/2]", "2"},
      {"Round[-7/2]", "-4"},
      {"Round[-2/3]", "-1"},
      {"Round[1/3]", "0"},
      {"Round[2.5]", "2"},
      {"Round[3.5]", "4"},
      {"Floor[-9223372036854775808.0]", "-9223372036854775808"},
      {"Floor[9223372036854775808.0]", "9223372036854776000"},  // still a machine number
      {"Floor[x]", "Floor[x]"},
      {"Abs[-3/2]", "3/2"},
      {"Factorial[20]", "2432902008176640000"},
      {"Factorial[10001]", "Factorial[10001]"},
      {"Sqrt[4/9]", "2/3"},
      {"Sqrt[2]", "Sqrt[2]"},
      {"Sqrt[-4]", "Sqrt[-4]"},
      {"Numerator[6/4]", "3"},
      {"Denominator[5]", "1"},
      {"Denominator[0.5]", "Denominator[0.5]"},
      {"UnitStep[0]", "1"},
      {"UnitStep[0.5]", "1"},
      {"UnitStep[1/2]", "UnitStep[1/2]"},
      {"Sinc[0]", "1"},
      {"Sinc[Multiply[2, Pi]]", "0"},
      {"Sinc[1]", "Sinc[1]"},
      {"ImaginaryPart[2]", "0"},
      {"Arg[-2]", "Pi"},
      {"Arg[0]", "Arg[0]"},
      {"IntegerDigits[0]", "{0}"},
      {"IntegerDigits[-305]", "{3, 0, 5}"},
      {"IntegerDigits[-9223372036854775808]", "{9, 2, 2, 3, 3, 7, 2, 0, 3, 6, 8, 5, 4, 7, 7, 5, 8, 0, 8}"},
      {"IntegerDigits[Length[{1, 2}]]", "{2}"},

      {"Length[5]", "Length[5]"},
      {"Length[{}]", "0"},
      {"Length[Add[x, y]]", "2"},
      {"Length[{{1, 2, 3}}]", "1"},
      {"Length[{{1, 2}, {3, 4}, {5, 6}}]", "3"},
      {"Length[Rest[x]]", "Length[Rest[x]]"},  // a list that isn't known
      {"First[{}]", "! first_empty"},
      {"First[{{1/2, 2}}]", "{1/2, 2}"},
      {"First[{{1, 2}, {3, 4}}]", "{1, 2}"},
      {"Rest[{7}]", "{}"},
      {"Rest[{{1, 2, 3}}]", "{}"},
      {"Rest[f[x]]", "f[]"},
      {"Rest[f[]]", "! rest_empty"},
      {"Most[{{1, 2}, {3, 4}, {5, 6}}]", "{{1, 2}, {3, 4}}"},
      {"Most[{{}}]", "{}"},
      {"Reverse[f[x]]", "Reverse[f[x]]"},
      {"Reverse[f[a, b]]", "f[b, a]"},
      {"Reverse[{{1, 2}, {3, 4}}]", "{{3, 4}, {1, 2}}"},
      {"Reverse[{}]", "{}"},
      {"Flatten[{1, {2, {3, g[{4}]}}, {}}]", "{1, 2, 3, g[{4}]}"},
      {"Flatten[{{1, 2}, {3, 4}}]", "{1, 2, 3, 4}"},
      {"Flatten[x]", "Flatten[x]"},
      {"Head[3]", "Integer"},
      {"Head[1/2]", "Rational"},
      {"Head[True]", "Symbol"},
      {"Head[Sin[x]]", "Sin"},
      {"Variables[f[y, x, Multiply[2, x], Pi]]", "Variables[f[y, x, Multiply[2, x], Pi]]"},
      {"Variables[Add[y, x, Multiply[2, x], Pi]]", "{x, y}"},
      {"Variables[3]", "{}"},
      {"Length[1, 2]", "! apply_semantic_unsupported"},
  };
  // A fresh session for each row, so that no row can lean on terms or definitions left by another.
  for (const auto& [text, answer] : rows) {
    Session session;
    EXPECT_EQ(apply(session, text), answer) << text;
  }
  EXPECT_EQ(Script().run("m = {{1, 2}, {3, 4}}; {Length[m], First[m]}"), "{2, {1, 2}}");
}

// Every level holds the level below twice, so 60 levels make 2^60 paths through "empty" without a
// single item at their ends. Flatten can't finish here if it walks every path; it has to notice
// that a shared part yields nothing. "full" stops after 20 doublings, with 2^20 items.
TEST(Unary, takes_long_lists_and_shared_ones_in_their_stride) {
  Session session;
  TermId empty = push_list(session, {});
  TermId full = push_list(session, {push_symbol_name(session, "x")});
  for (int level = 0; level < 60; ++level) {
    empty = push_list(session, {empty, empty});
    if (level < 20) full = push_list(session, {full, full});
  }
  const auto flat = [&](TermId list) { return evaluate_unary_term(session, SemanticOperator::Flatten, list).value(); };
  // Twice 2^20 items from the two "full" lists and none from "empty" make 2^21, which is 2 << 20.
  EXPECT_EQ(session.terms.children(flat(push_list(session, {full, empty, full}))).size(), size_t{2} << 20);
  // 2^24 items are too many for a list.
  for (int level = 20; level < 24; ++level) full = push_list(session, {full, full});
  // Compares ids, so this relies on an equal term built again getting the id it already has.
  EXPECT_EQ(flat(full), push_semantic(session, SemanticOperator::Flatten, {full}));
}

}  // namespace
}  // namespace morvex_engine
