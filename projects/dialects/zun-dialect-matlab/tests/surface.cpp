/*
 * Sends MATLAB function names through the mapping to an application head, the pushing of a term,
 * and the way back to a printed name. Each row makes one such trip in a shared term context, with
 * the symbol x as the only argument. Known names must become semantic operators and others
 * extensions, and the last checks ask for a name where there is no application.
 */
#include "dialects/zun-dialect-matlab/src/surface.hpp"

#include <gtest/gtest.h>

namespace zun_dialect_matlab {
namespace {

using morvex_ir::SemanticOperator;

TEST(Surface, FromTypedNameToTermAndBack) {
  struct Row {
    std::string_view typed;
    // Empty means that the head must be an extension. Letter case decides: max becomes an
    // operator, MAX stays an extension.
    std::optional<SemanticOperator> semantic;
    // Not always what was typed: real comes back as RealPart.
    std::string_view printed;
  };
  const Row rows[] = {
      {"sin", morvex_ir::ElementaryFunction::Sin, "sin"},
      {"sqrt", SemanticOperator::Sqrt, "sqrt"},
      {"abs", SemanticOperator::Abs, "abs"},
      {"det", SemanticOperator::Determinant, "det"},
      {"diag", SemanticOperator::DiagonalMatrix, "diag"},
      {"angle", SemanticOperator::Arg, "angle"},
      {"real", SemanticOperator::RealPart, "RealPart"},
      {"max", SemanticOperator::Max, "Max"},
      {"Times", SemanticOperator::Multiply, "Times"},
      {"inv", {}, "inv"},
      {"diff", {}, "diff"},
      {"Floor", {}, "Floor"},
      {"Application", {}, "Application"},
      {"MAX", {}, "MAX"},
  };
  morvex_ir::TermContext session;
  const morvex_ir::TermId x = session.terms.push(session.terms.symbols.intern("x"));
  for (const auto& [typed, semantic, printed] : rows) {
    const morvex_ir::TermId term = push_matlab_call(session, map_matlab_head(typed), {x});
    const morvex_ir::ApplicationHead head = *session.terms.head(term);
    EXPECT_TRUE(semantic ? head.is(*semantic) : head.extension().has_value()) << typed;
    EXPECT_EQ(head_matlab_name(application_surface_name(session, term).value()), printed);
  }
  EXPECT_FALSE(application_surface_name(session, x));
  EXPECT_FALSE(application_surface_name(session, morvex_ir::TermId(session.terms.size())));
}

}  // namespace
}  // namespace zun_dialect_matlab
