/*
 * Turns numbers in their wire form, mostly text, into numeric values and compares the result, or
 * the refusal, as text. Integers may carry blanks around them, a plus sign and leading zeros, but
 * need at least one digit and no fraction.
 */
#include "morvex-numeric/src/format/wire.hpp"

#include <gtest/gtest.h>

#include "morvex-numeric/tests/numbers.hpp"

using namespace morvex_numeric;
namespace wire = morvex_types::wire;

TEST(Wire, TextsBecomeNumbersOrRefusals) {
  const std::string unreadable = "! MORVEX_NUMERIC_CONVERSION_FORBIDDEN details={domain=numeric, operation=from_wire}";
  for (const auto& [text, answer] : std::initializer_list<std::pair<std::string, std::string>>{{"12", "12"},
                                                                                               {" +007 ", "7"},
                                                                                               {"-0", "0"},
                                                                                               {"abc", unreadable},
                                                                                               {"-", unreadable},
                                                                                               {"", unreadable},
                                                                                               {"  ", unreadable},
                                                                                               {"1.5", unreadable}}) {
    EXPECT_EQ(show(from_wire(wire::Integer{text})), answer) << text;
  }
  // A fraction that comes out whole becomes an integer; a rational left as it was would be shown
  // as 2/1.
  EXPECT_EQ(show(from_wire(wire::Rational{"6", "3"})), "2");
  EXPECT_EQ(show(from_wire(wire::Rational{"1", "-2"})), "-1/2");
  // Both parts are read before the denominator is tested for 0, so the unreadable x wins over the
  // division by zero.
  EXPECT_EQ(show(from_wire(wire::Rational{"x", "0"})), unreadable);
  EXPECT_EQ(show(from_wire(wire::Rational{"1", "0"})),
            "! MORVEX_DIVIDE_BY_ZERO details={domain=numeric, operation=rational_normalize}");
  EXPECT_EQ(show(from_wire(wire::Number(__builtin_nan("")))), "NaN");
  // The limit is inclusive: exactly wire_payload_limit digits still convert, one more is refused.
  const std::string nines(wire_payload_limit, '9');
  EXPECT_EQ(show(from_wire(wire::Integer{nines})), nines);
  EXPECT_EQ(show(from_wire(wire::Integer{std::string(wire_payload_limit + 1, '9')})),
            "! MORVEX_NUMERIC_CONVERSION_FORBIDDEN details={domain=numeric, operation=wire_payload_limit}");
}
