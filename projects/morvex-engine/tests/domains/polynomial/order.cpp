/*
 * Checks monomial orders by the sequence in which a polynomial read into a ring lists its terms,
 * largest first, and checks which orders can be compiled for a given number of variables. Each
 * sorting case makes a ring with its own order and compares the shown text.
 */
#include "morvex-engine/src/domains/polynomial/order.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/domains/polynomial/polynomials.hpp"

namespace morvex_engine::polynomial {
namespace {

using testing::Polynomials;

using Order = MonomialOrder;

TEST(MonomialOrder, SortsTerms) {
  // Lexicographic order puts x before y^2, the graded ones do not; y^2 against xz then tells the
  // two graded orders apart.
  const char* quadrics = "z^2 + yz + y^2 + xz + xy + x^2 + x + 1";
  // With weights 1 and 2, x^2 and y both weigh 2 and x^2 goes first. In the case with the largest
  // weights the long term weighs 2^64 + 2^32 - 2 and y^2 weighs 2^33 - 2; a sum cut to 64 bits
  // would leave 2^32 - 2 and swap them. Blocks share the variables evenly, and a later block
  // counts only when the earlier ones tie.
  const struct {
    Order order;
    const char *variables, *terms, *sorted;
  } cases[] = {
      {Order::lex(), "xyz", quadrics, "x^2 + xy + xz + x + y^2 + yz + z^2 + 1"},
      {Order::graded_lex(), "xyz", quadrics, "x^2 + xy + xz + y^2 + yz + z^2 + x + 1"},
      {Order::graded_reverse_lex(), "xyz", quadrics, "x^2 + xy + y^2 + xz + yz + z^2 + x + 1"},
      {Order::weighted({1, 2}), "xy", "x + y + x^2 + x^3", "x^3 + x^2 + y + x"},
      {Order::weighted({0, 1}), "xy", "1 + x + x^2 + y", "y + x^2 + x + 1"},
      // The weighted degree passes 2^64.
      {Order::weighted({UINT32_MAX, UINT32_MAX}), "xy", "y^2 + x^4294967295 y^3", "x^4294967295 y^3 + y^2"},
      {Order::block({Order::graded_lex(), Order::weighted({1, 3})}), "xyzw", "z^9 + xz^2 + xw + y^2",
       "y^2 + xw + xz^2 + z^9"},
      {Order::elimination(2, Order::graded_lex()), "xyzw", "z + w^2 + y^5 + x", "x + y^5 + w^2 + z"},
      {Order::elimination(0, Order::graded_lex()), "xy", "x + y^2", "y^2 + x"},
      {Order::block({Order::elimination(1, Order::graded_lex()), Order::graded_reverse_lex()}), "abcxyz",
       "xz + y^2 + b + c^2 + a", "a + c^2 + b + y^2 + xz"},
  };
  for (const auto& each : cases) {
    Polynomials p;
    EXPECT_EQ(p.show(p.read(p.ring("Q", each.variables, each.order), each.terms)), each.sorted);
  }
}

TEST(MonomialOrder, HasToFitTheVariables) {
  const Order two_blocks = Order::block({Order::lex(), Order::lex()});
  // Two blocks split neither 5 variables nor the 3 that elimination(1, ...) leaves of 4.
  // Eliminating 3 fails inside a block of 2, and this is named before the missing weights of the
  // second block.
  const struct {
    Order order;
    size_t variables;
    const char* outcome;
  } cases[] = {
      {Order::weighted({1, 2}), 3, "weighted_length"},
      {two_blocks, 0, "block_empty"},
      {Order::block({}), 2, "block_empty"},
      {two_blocks, 5, "block_width"},
      {Order::block({Order::elimination(3, Order::lex()), Order::weighted({})}), 4, "elimination_width"},
      {Order::elimination(1, two_blocks), 4, "block_width"},
      {Order::elimination(2, Order::lex()), 2, "fits"},
      {Order::graded_lex(), 0, "fits"},
  };
  for (const auto& each : cases) {
    const auto compiled = CompiledMonomialOrder::compile(each.order, each.variables);
    EXPECT_EQ(compiled ? "fits" : Polynomials::word(compiled.error()), each.outcome);
  }
}

}  // namespace
}  // namespace morvex_engine::polynomial
