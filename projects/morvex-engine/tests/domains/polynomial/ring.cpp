/*
 * Checks which identifiers the ring table hands out and which requests it refuses. A ring is known
 * by its coefficient domain, its variables in sequence and its monomial order: a change in one of
 * them makes a new ring, and asking again gives the old identifier. Failures are compared by name
 * or by their full text.
 */
#include "morvex-engine/src/domains/polynomial/ring.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/domains/polynomial/polynomials.hpp"

namespace morvex_engine::polynomial {
namespace {

using testing::Polynomials;

TEST(RingTable, EqualRingsShareAnIdentifier) {
  Polynomials p;
  // The second round has to find 0 to 10 again and add nothing.
  for (int round : {0, 1}) {
    const RingId made[] = {
        p.ring("Q", "xy"),
        p.ring("Q", "yx"),
        p.ring("Q", "xy", MonomialOrder::graded_lex()),
        p.ring("Q", "xy", MonomialOrder::weighted({1, 2})),
        p.ring("Q", "xy", MonomialOrder::weighted({2, 1})),
        p.ring("Q", ""),
        p.ring("Z", "xy"),
        p.ring("Z/12", "xy"),
        p.ring("Z/13", "xy"),
        p.ring("13", "xy"),
        p.ring("7", "xy"),
    };
    for (uint32_t i = 0; i < std::size(made); ++i) EXPECT_EQ(made[i], RingId(i)) << round;
  }
  EXPECT_EQ(p.rings.get(RingId(6))->characteristic, std::nullopt);
  EXPECT_EQ(p.rings.get(RingId(7))->characteristic, Integer(12));
  EXPECT_EQ(p.rings.get(RingId(10))->characteristic, Integer(7));
  EXPECT_EQ(p.rings.get(RingId(11)), nullptr);
  EXPECT_EQ(p.rings.coefficient_kernel(RingId(11)).error().to_string(),
            "MORVEX_UNSUPPORTED_OPERATION details={domain=polynomial, operation=unknown_ring, ring_id=11}");
  // Ring 8 is Z/13, which gets no kernel even though 13 is prime. Its coefficient ring is 3
  // because Q, Z and Z/12 came first.
  EXPECT_EQ(p.rings.coefficient_kernel(RingId(8)).error().to_string(),
            "MORVEX_UNSUPPORTED_OPERATION details={coefficient_ring_id=3, domain=polynomial, "
            "operation=coefficient_domain_unsupported}");
}

TEST(RingTable, RefusesInOrderAndKeepsNothing) {
  Polynomials p;
  const SymbolId x(1), y(2);
  // An order without weights fits no ring with variables, so each request below has at least one
  // fault and some have several. The name that comes back shows which check goes first: the
  // domain, then repeated variables, then the order.
  const auto refused = [&](CoefficientDomain domain, std::vector<SymbolId> variables) {
    return p.word(p.rings.intern(std::move(domain), variables, MonomialOrder::weighted({})).error());
  };
  EXPECT_EQ(refused(CoefficientDomain::finite_field(morvex_types::FieldId(9)), {x, x}), "unknown_field");
  EXPECT_EQ(refused(CoefficientDomain::finite_field(p.rings.fields().rationals()), {x, x}),
            "coeff_presentation_unsupported");
  EXPECT_EQ(refused(CoefficientDomain::approximate(), {x, x}), "approximate_coefficient_domain");
  EXPECT_EQ(refused(CoefficientDomain::integer(), {x, y, x}), "duplicate_variable");
  EXPECT_EQ(refused(CoefficientDomain::integer(), {x, y}), "weighted_length");

  const RingDescriptor* first = p.rings.get(p.ring("Q", "x"));
  // Had a refused request left a ring or a coefficient ring behind, these numbers would not start
  // at 0.
  EXPECT_EQ(first->id.value, 0);
  EXPECT_EQ(first->coefficient_ring.value, 0);
}

}  // namespace
}  // namespace morvex_engine::polynomial
