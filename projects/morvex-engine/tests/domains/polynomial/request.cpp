/*
 * Checks that refs_from_request lists the polynomials of a request in the order of its fields,
 * keeps repeats and leaves rings and numbers out.
 */
#include "morvex-engine/src/domains/polynomial/request.hpp"

#include <gtest/gtest.h>

namespace morvex_engine::polynomial {
namespace {

using namespace request;

TEST(PolynomialRequest, NamesItsPolynomialsInOrder) {
  const PolynomialRef a{1}, b{2}, c{3}, d{4};
  // The pair {0, 1} is made of plain numbers and adds nothing to the list.
  const ResumeGroebner stopped{{a, b, c}, d, {{0, 1}}};
  // Operands are given as b before a, so a sorted list would fail.
  const std::pair<PolynomialRequest, std::vector<PolynomialRef>> cases[]{
      {{Normalize{b}}, {b}},
      {{Add{b, a}}, {b, a}},
      {{Mul{b, a}}, {b, a}},
      {{Div{b, a, 1}}, {b, a}},
      {{Gcd{b, a}}, {b, a}},
      {{Factor{b, 64, 10}}, {b}},
      {{Groebner{{{c, a, c}}}}, {c, a, c}},
      {{GroebnerF4{}}, {}},
      {{Eliminate{{{c, a}}}}, {c, a}},
      {{stopped}, {a, b, c, d}},
      {{ResumeGroebnerF4{{{a}, {}, {}}, {}, {}}}, {a}},
      {{request::ModularImage{b, {}}}, {b}},
      {{ReconstructModular{b, {}}}, {b}},
      {{CrtCombineModular{{c, b}, {}, {}}}, {c, b}},
  };
  for (const auto& [request, refs] : cases) EXPECT_EQ(refs_from_request(request), refs) << request.value.index();
}

}  // namespace
}  // namespace morvex_engine::polynomial
