/*
 * Checks the hash that identifies a calculus request against a byte layout written out by hand.
 * Each case pairs a request with the fields expected in its image; `hash_of` turns these into
 * bytes and hashes them with SipHash13, and the result must equal the identity. Two fixed numbers
 * at the end tie down the hash itself.
 */
#include "morvex-engine/src/domains/calculus/identity.hpp"

#include <gtest/gtest.h>

#include <sstream>

#include "base/src/hash.hpp"

namespace morvex_engine::calculus {
namespace {

using namespace request;
using morvex_types::ConditionKind;

// Hashes numbers written as "width:value", the tag before them.
uint64_t hash_of(const std::string& image) {
  // The hex escape ends at Q, which is no hex digit, so the tag is eight bytes long.
  std::string bytes("\x01QERCLAC");
  std::istringstream fields(image);
  for (uint64_t width, value; fields >> width && fields.ignore() && fields >> value;) {
    // The lowest byte goes first: "4:70" appends 46 00 00 00 in hex. Widths must not exceed 8, or
    // the shift would pass the 64 bits of `value`.
    for (uint64_t byte = 0; byte < width; ++byte) bytes += static_cast<char>(value >> 8 * byte);
  }
  return SipHash13().bytes(bytes).finish();
}

TEST(CalculusRequestIdentity, CoversEverythingButTheTermAndItsVariable) {
  const TermId f(70), g(71), a(5), b(6);
  const SymbolId x(80), y(1), z(2);
  // An image starts with the kind of request. An optional value is a flag and then the value:
  // order 2 is "8:1 4:2", no order is "8:0". Assumptions close the image, where the last case
  // shows Real adding only the first of its two operands.
  struct {
    CalculusRequest request;
    const char* image;
  } cases[]{
      {{Derivative{f, x, {}}, {}}, "8:0 8:0 8:0"},
      {{Derivative{f, x, 2}, {}}, "8:0 8:1 4:2 8:0"},
      {{Limit{f, x, FinitePoint{a}, LimitDirection::FromBelow}, {}}, "8:1 8:0 4:5 8:1 8:0"},
      {{Limit{f, x, NegativeInfinity{}, LimitDirection::FromAbove}, {}}, "8:1 8:2 8:2 8:0"},
      {{Integral{f, x}, {}}, "8:2 8:0"},
      {{DefiniteIntegral{f, x, a, b}, {}}, "8:3 4:5 4:6 8:0"},
      {{Taylor{f, x, a, 9}, {}}, "8:4 4:5 4:9 8:0"},
      {{Laurent{f, x, a, 9}, {}}, "8:5 4:5 4:9 8:0"},
      {{Asymptotic{f, x, 9}, {}}, "8:6 4:9 8:0"},
      {{Residue{f, x, a}, {}}, "8:7 4:5 8:0"},
      {{Gradient{f, {y, z}}, {}}, "8:8 4:1 4:2 8:0"},
      {{Jacobian{{f, g}, {y, z}}, {}}, "8:9 4:70 4:71 4:1 4:2 8:0"},
      {{Hessian{f, {y, z}}, {}}, "8:10 4:1 4:2 8:0"},
      {{Divergence{{f, g}, {y, z}}, {}}, "8:11 4:70 4:71 4:1 4:2 8:0"},
      {{Curl{{f, g}, {y, z}}, {}}, "8:12 4:70 4:71 4:1 4:2 8:0"},
      {{DSolve{f, y, z, {}}, {}}, "8:13 4:1 4:2 8:0 8:0"},
      {{DSolve{f, y, z, std::pair(a, b)}, {}}, "8:13 4:1 4:2 8:1 4:5 4:6 8:0"},
      {{Transform{TransformKind::Z, f, y, z}, {}}, "8:14 8:2 4:1 4:2 8:0"},
      {{Integral{f, x}, {{{ConditionKind::Less, 3, 4}, {ConditionKind::Real, 3, 4}}, 7}},
       "8:2 8:1 4:7 8:2 4:3 4:4 8:9 4:3"},
  };
  for (const auto& [request, image] : cases) EXPECT_EQ(calculus_request_identity(request), hash_of(image)) << image;

  // Both sides above use SipHash13, so a change in it would go unnoticed there; these constants
  // would catch it.
  EXPECT_EQ(calculus_request_identity({Integral{f, x}, {}}), 0x442EABB9B190B784u);
  EXPECT_EQ(calculus_request_identity({Derivative{f, x, 2}, {}}), 0x2CF873E61511E30Bu);
}

}  // namespace
}  // namespace morvex_engine::calculus
