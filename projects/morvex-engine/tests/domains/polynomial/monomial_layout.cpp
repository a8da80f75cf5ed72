/*
 * Checks that exponent lists survive packing into 64-bit words, and that sums, least common
 * multiples and differences of lists come out right. A layout is compiled for a fixed number of
 * variables and refuses lists of another length. Failures are compared by the word that
 * Polynomials::word cuts from the diagnostic.
 */
#include "morvex-engine/src/domains/polynomial/monomial_layout.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/domains/polynomial/polynomials.hpp"

namespace morvex_engine::polynomial {
namespace {

using testing::Polynomials;

using List = std::vector<uint32_t>;
using Words = std::vector<uint64_t>;

MonomialLayout layout(size_t variables) { return MonomialLayout::compile(MonomialOrder::lex(), variables).value(); }
std::string word(const auto& result) { return result ? "fine" : Polynomials::word(result.error()); }

TEST(MonomialLayout, PacksShortExponentsUpToEightVariables) {
  const List eight{1, 2, 3, 65535, 5, 0, 0, 8}, nine{1, 65536, 0, 0, 0, 0, 0, UINT32_MAX, 9};
  // Four 16-bit exponents share a word, the first variable lowest, so 1, 2, 3, 65535 give
  // 0xffff000300020001.
  EXPECT_EQ(layout(8).pack(eight), (Words{0xffff000300020001, 0x0008000000000005}));
  // With a ninth variable the fields are 32 bits wide, two to a word: 65536 now fits, and the 9 is
  // left alone in the last word.
  EXPECT_EQ(layout(9).pack(nine), (Words{0x0001000000000001, 0, 0, 0xffffffff00000000, 9}));
  EXPECT_EQ(layout(8).unpack(*layout(8).pack(eight)), eight);
  EXPECT_EQ(layout(9).unpack(*layout(9).pack(nine)), nine);
  EXPECT_EQ(word(layout(1).pack(List{65536})), "packed_exponent_overflow");
  EXPECT_EQ(word(layout(2).pack(List{65536})), "monomial_layout_exponent_length");
  EXPECT_EQ(word(layout(2).unpack(Words{})), "packed_monomial_word_length");
}

TEST(MonomialLayout, ExponentArithmetic) {
  const MonomialLayout two = layout(2);
  EXPECT_EQ(two.add_exponents(List{65535, 1}, List{1, 2}), (List{65536, 3}));
  EXPECT_EQ(word(two.add_exponents(List{0, UINT32_MAX}, List{0, 1})), "exponent_add");
  EXPECT_EQ(two.lcm_exponents(List{3, 1}, List{1, 2}), (List{3, 2}));
  EXPECT_EQ(word(two.lcm_exponents(List{3, 1}, List{1})), "monomial_layout_exponent_length");
  EXPECT_EQ(two.exponents_delta(List{2, 1}, List{1, 1}), (List{1, 0}));
  // 0 - 1 has no unsigned answer, so the whole difference fails although 1 - 0 before it is fine.
  EXPECT_EQ(word(two.exponents_delta(List{1, 0}, List{0, 1})), "packed_exponent_overflow");
  EXPECT_EQ(two.packed_divides(*two.pack(List{1, 1}), *two.pack(List{2, 1})), true);
  EXPECT_EQ(two.packed_divides(*two.pack(List{2, 0}), *two.pack(List{1, 2})), false);
}

}  // namespace
}  // namespace morvex_engine::polynomial
