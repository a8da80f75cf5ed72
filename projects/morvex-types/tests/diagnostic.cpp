/*
 * Tests how a Diagnostic renders and compares, how the texts of the codes follow from their names,
 * and how a Result carries failures through nested calls. Most cases start from one plain
 * diagnostic and add parts to it, so that a mismatch points to the part that was added. Three
 * small functions with different result types form the chain that a failure has to climb.
 */
#include "morvex-types/src/diagnostic.hpp"

#include <gtest/gtest.h>

#include "morvex-types/src/result.hpp"

namespace morvex_types {
namespace {

Diagnostic invalid_index() { return Diagnostic(DiagnosticCode::InvalidIndex); }

// Arguments and details come out sorted by key, whatever the order of the calls, and a repeated
// key keeps its last value. The position and the path leave the text unchanged.
TEST(Diagnostic, Renders) {
  const std::pair<Diagnostic, std::string> cases[] = {
      {invalid_index(), "MORVEX_INVALID_INDEX"},
      {invalid_index().arg("length", 3u).arg("index", -1), "MORVEX_INVALID_INDEX args={index=-1, length=3}"},
      {invalid_index()
           .detail("reason", "old")
           .detail("operation", true)
           .detail("component", "TermStore")
           .detail("reason", std::string("new")),
       "MORVEX_INVALID_INDEX details={component=TermStore, operation=true, reason=new}"},
      {invalid_index().arg("a", INT64_MIN).detail("b", UINT64_MAX),
       "MORVEX_INVALID_INDEX args={a=-9223372036854775808} details={b=18446744073709551615}"},
      // Keys go by their bytes, a prefix first.
      {invalid_index().arg("\u00e9", 1).arg("z", 2).arg("ab", 3).arg("a", 4).arg("B", 5),
       "MORVEX_INVALID_INDEX args={B=5, a=4, ab=3, z=2, \u00e9=1}"},
      {invalid_index().at({1, 2}).along({{"x"}}), "MORVEX_INVALID_INDEX"},
  };
  for (const auto& [diagnostic, text] : cases) EXPECT_EQ(diagnostic.to_string(), text);
}

// The signed 1, the unsigned 1, true and "1" are four different values, and an empty path differs
// from no path.
TEST(Diagnostic, EveryPartCountsInEquality) {
  const Diagnostic all_different[] = {
      invalid_index(),
      Diagnostic(DiagnosticCode::InvalidIndex, Severity::Warning),
      Diagnostic(DiagnosticCode::InvalidNumber),
      invalid_index().arg("a", 1),
      invalid_index().arg("a", 1u),
      invalid_index().arg("a", true),
      invalid_index().arg("a", "1"),
      invalid_index().detail("a", 1),
      invalid_index().at({1, 2}),
      invalid_index().at({1, 3}),
      invalid_index().along({}),
      invalid_index().along({{"x", "y"}}),
      invalid_index().along({{"y", "x"}}),
  };
  for (const Diagnostic& left : all_different) {
    // Two addresses agree only for the same element, so each pair of different elements must
    // compare unequal, in both orders.
    for (const Diagnostic& right : all_different) EXPECT_EQ(left == right, &left == &right) << left << " / " << right;
    const Diagnostic copy = left;
    EXPECT_EQ(copy, left);
  }
  // The width of an unsigned number doesn't count, unlike its signedness above.
  EXPECT_EQ(invalid_index().detail("n", std::uint32_t{7}), invalid_index().detail("n", std::uint64_t{7}));
}

// The text is the name in capitals, so a slip in either shows.
TEST(Diagnostic, CodeTextsFollowTheNames) {
#define X(name, text) {#name, DiagnosticCode::name},
  const std::pair<std::string, DiagnosticCode> codes[] = {MORVEX_DIAGNOSTIC_CODES(X)};
#undef X
  for (const auto& [name, code] : codes) {
    std::string text = "MORVEX";
    for (const char c : name) {
      // Each capital brings an underscore before it: InvalidIndex gives "MORVEX" + "_INVALID" +
      // "_INDEX".
      if (c >= 'A' && c <= 'Z') text += '_';
      text += static_cast<char>(std::toupper(c));
    }
    EXPECT_EQ(as_str(code), text);
  }
  // The loop above compares names with texts and would still pass if the codes were reordered;
  // these rows pin some of the numbers.
  const std::pair<int, std::string_view> fixed[] = {{0, "MORVEX_INVALID_NUMBER"},
                                                    {8, "MORVEX_INVALID_INDEX"},
                                                    {31, "MORVEX_DOMAIN_MISMATCH"},
                                                    {68, "MORVEX_NUMERIC_RESOURCE_LIMIT"},
                                                    {73, "MORVEX_SAMPLING_CANCELLED"}};
  for (const auto& [value, text] : fixed) EXPECT_EQ(as_str(static_cast<DiagnosticCode>(value)), text);
}

// The value is move-only, so a Result that copied it on the way wouldn't compile.
Result<std::unique_ptr<int>> checked(int value) {
  if (value < 0) return invalid_index().arg("index", value);
  return std::make_unique<int>(value);
}
// Drops the number and passes on only the failure, from one result type to another.
Result<void> nothing(int value) {
  TRY(checked(value));
  return {};
}
// For -1 the first TRY already returns, with the failure that checked made and nothing handed on.
Result<bool> is_zero(int value) {
  TRY(nothing(value));
  auto number = TRY(checked(value));
  return *number == 0;
}

TEST(Result, PassesFailuresOnAndStaysSmall) {
  // An expected holds its value or its error in place, so a Diagnostic and the flag must fit into
  // 16 bytes together.
  static_assert(sizeof(Result<TermId>) == 16);
  EXPECT_EQ(is_zero(0), true);
  EXPECT_EQ(is_zero(1), false);
  EXPECT_EQ(is_zero(-1).error(), invalid_index().arg("index", -1));
  // A copied or moved "no" stays one; it doesn't turn into "there is an answer".
  Result<bool> no = false;
  // The converting constructor of Result leaves out types derived from its base, so both of these
  // use the copy and move constructors.
  Result<bool> copy = no, moved = std::move(no);
  EXPECT_FALSE(*copy);
  EXPECT_FALSE(*moved);
  EXPECT_EQ(copy, moved);
}

}  // namespace
}  // namespace morvex_types
