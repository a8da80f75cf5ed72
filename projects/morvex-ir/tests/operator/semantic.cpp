/*
 * Pins the numbers by which operators are known, a byte and a discriminant for each, and checks
 * that the discriminant leads back to its operator. The last test keeps application heads of
 * different kinds apart even where their numbers or labels agree.
 */
#include "morvex-ir/src/operator/semantic.hpp"

#include <gtest/gtest.h>

namespace morvex_ir {
namespace {

TEST(SemanticOperator, CodesAndBytesOfTheVocabulary) {
  struct Row {
    SemanticOperator semantic;
    uint8_t byte;
    uint32_t code;
    std::string_view label;
  };
  // Bytes and codes follow separate orders, so neither can be computed from the other. Sqrt stands
  // here twice, as an operator (103, 26) and as an elementary function (11, 112), under one label.
  const Row rows[] = {
      {SemanticOperator::Add, 16, 1, "Add"},
      {SemanticOperator::DiagonalMatrix, 121, 49, "DiagonalMatrix"},
      {SemanticOperator::Sqrt, 103, 26, "Sqrt"},
      {ElementaryFunction::Sqrt, 11, 112, "Sqrt"},
      {ElementaryFunction::Exp, 0, 101, "Exp"},
      {ElementaryFunction::Erf, 15, 116, "Erf"},
      {SemanticOperator::Function, 137, 46, "Function"},
      {SemanticOperator::PolyGamma, 139, 200, "PolyGamma"},
      {SemanticOperator::Arg, 161, 295, "Arg"},
  };
  for (const Row& row : rows) {
    EXPECT_EQ(row.semantic.byte(), row.byte) << row.label;
    EXPECT_EQ(row.semantic.discriminant(), row.code) << row.label;
    EXPECT_EQ(row.semantic.debug_label(), row.label);
  }
}

TEST(SemanticOperator, EveryCodeLeadsBackAndNoOtherIsTaken) {
  size_t operators = 0;
  for (uint32_t code = 0; code < 400; ++code) {
    const auto semantic = SemanticOperator::from_discriminant(code);
    const bool known = (code >= 1 && code <= 49) || (code >= 101 && code <= 116) || (code >= 200 && code <= 295);
    ASSERT_EQ(semantic.has_value(), known) << code;
    if (semantic) {
      EXPECT_EQ(semantic->discriminant(), code);
    }
    operators += known;
  }
  // The three ranges hold 49 + 16 + 96 codes.
  EXPECT_EQ(operators, 161u);
  EXPECT_FALSE(SemanticOperator::from_discriminant(UINT32_MAX));
}

TEST(ApplicationHead, BuiltInAndExtensionNeverMeet) {
  const ApplicationHead add(SemanticOperator::Add);
  // Built from Add's own byte, 16, so that only the kind of head tells the two apart.
  const ApplicationHead extension(ExtensionOperatorId(SemanticOperator(SemanticOperator::Add).byte()));
  EXPECT_FALSE(add == extension);
  EXPECT_FALSE(extension.is(ElementaryFunction::Exp));
  EXPECT_FALSE(ApplicationHead(SemanticOperator::Sqrt) == ApplicationHead(ElementaryFunction::Sqrt));
  EXPECT_TRUE(extension == ApplicationHead(ExtensionOperatorId(16)));
}

}  // namespace
}  // namespace morvex_ir
