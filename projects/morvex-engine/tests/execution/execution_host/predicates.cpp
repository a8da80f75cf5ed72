/*
 * Checks predicates for three outcomes: True, False, or the call itself when the operand doesn't
 * settle the question yet. A wrong number of operands is an error instead.
 */
#include <gtest/gtest.h>

#include "../../support/operation.hpp"

namespace morvex_engine {
namespace {

// EvenQ declines 1180591620717411303424, which is 2 to the 70th and beyond 64 bits, though
// IntegerQ still answers for it. A bare x leaves IntegerQ open but makes StringQ False. MemberOf
// goes by the value, so 4/2 is an integer. MatrixQ wants rows of equal length but lets a name be
// an entry.
TEST(Predicates, answer_or_stay) {
  const std::pair<const char*, const char*> rows[] = {
      {"EvenQ[-3]", "False"},
      {"EvenQ[4]", "True"},
      {"EvenQ[4.5]", "EvenQ[4.5]"},
      {"EvenQ[1180591620717411303424]", "EvenQ[1180591620717411303424]"},
      {"IntegerQ[1180591620717411303424]", "True"},
      {"IntegerQ[2.0]", "False"},
      {"IntegerQ[x]", "IntegerQ[x]"},
      {"AtomQ[Pi]", "True"},
      {"AtomQ[{}]", "False"},
      {"ListQ[{}]", "True"},
      {"ListQ[f[x]]", "False"},
      {"NumericQ[Pi]", "True"},
      {"NumberQ[{1, 2}]", "NumberQ[{1, 2}]"},
      {"PossibleZeroQ[-0.0]", "True"},
      {"PossibleZeroQ[x]", "PossibleZeroQ[x]"},
      {"StringQ[x]", "False"},
      {"Positive[3/2]", "True"},
      {"Positive[0]", "False"},
      {"VectorQ[{1, {2}}]", "False"},
      {"VectorQ[{{1}, 2}]", "False"},
      {"MatrixQ[{}]", "False"},
      {"MatrixQ[{{1, 2}, {3}}]", "False"},
      {"MatrixQ[{{1, 2}, {3, x}}]", "True"},
      {"BooleanQ[True]", "True"},
      {"BooleanQ[3]", "BooleanQ[3]"},
      {"EvenQ[1, 2]", "! apply_semantic_unsupported"},
      {"MemberOf[4/2, Integers]", "True"},
      {"MemberOf[1/2, Integers]", "False"},
      {"MemberOf[1.5, Reals]", "True"},
      {"MemberOf[2, Primes]", "MemberOf[2, Primes]"},
      {"MemberOf[E, Reals]", "True"},
      {"MemberOf[Pi, Integers]", "False"},
      {"MemberOf[Infinity, Reals]", "MemberOf[Infinity, Reals]"},
      {"MemberOf[y, Integers]", "MemberOf[y, Integers]"},  // y may get a value
  };
  for (const auto& [text, answer] : rows) {
    Session session;
    EXPECT_EQ(apply(session, text), answer) << text;
  }
}

}  // namespace
}  // namespace morvex_engine
