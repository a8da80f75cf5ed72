/*
 * Checks the two mappings between names and semantic operators: surface_to_semantic for what is
 * typed and semantic_to_surface for what is printed. They are not inverses, since several names
 * can lead to one operator and some printed names cannot be typed.
 */
#include "dialects/zun-dialect-mathematica/src/surface.hpp"

#include <gtest/gtest.h>

#include <set>
#include <string>

namespace zun_dialect_mathematica {
namespace {

using morvex_ir::SemanticOperator;

// Codes that a name stands for, and the name that comes back.
TEST(Surface, NamesThatDifferFromTheLabel) {
  struct Row {
    std::string_view typed;
    uint32_t code;
    std::string_view printed;
  };
  // Span and Range share code 28 and both print as Range. SameQ prints as Identical, which is
  // itself refused as input below.
  constexpr Row rows[] = {
      {"Plus", 1, "Plus"},
      {"Times", 3, "Times"},
      {"SameQ", 12, "Identical"},
      {"Span", 28, "Range"},
      {"Range", 28, "Range"},
      {"Total", 32, "Sum"},
      {"Det", 34, "Determinant"},
      {"Abs", 21, "Abs"},
      {"Sqrt", 26, "Sqrt"},
      {"Sin", 103, "Sin"},
      {"HoldForm", 45, "Hold"},
      {"Dimensions", 31, "Dimensions"},
      {"Re", 219, "Re"},
      {"UnsameQ", 274, "Unidentical"},
      {"PolynomialRemainder", 291, "PolynomialRemainder"},
  };
  for (const Row& row : rows) {
    const auto semantic = surface_to_semantic(row.typed);
    ASSERT_TRUE(semantic) << row.typed;
    EXPECT_EQ(semantic->discriminant(), row.code) << row.typed;
    EXPECT_EQ(semantic_to_surface(*semantic), row.printed);
  }
  for (const char* name : {"", "plus", "Add", "Identical", "ApplyHead", "TrueQ", "Limit", "Curl", "List", "Size"})
    EXPECT_FALSE(surface_to_semantic(name)) << name;
}

// 138 names reach 134 operators; the others only come out of evaluation.
TEST(Surface, TypedOperators) {
  std::set<uint32_t> reached;
  // Codes without an operator are skipped. The bound has to stay above the highest code, or
  // operators beyond it go unchecked.
  for (uint32_t code = 0; code < 300; ++code) {
    const auto semantic = SemanticOperator::from_discriminant(code);
    if (!semantic) continue;
    EXPECT_FALSE(semantic_to_surface(*semantic).empty());
    // Collects the code that is read back, so operators printing the same name count once: 134
    // less the three that do not return leaves 131.
    if (const auto back = surface_to_semantic(semantic_to_surface(*semantic))) reached.insert(back->discriminant());
  }
  EXPECT_EQ(reached.size(), 131u);  // SameQ, UnsameQ and Det print otherwise
}

}  // namespace
}  // namespace zun_dialect_mathematica
