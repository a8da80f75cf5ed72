/*
 * Pins the exact texts of errors, conditions and evidence, since callers compare them literally. A
 * changed space or word in one of them fails here.
 */
#include <gtest/gtest.h>

#include "zun-types/src/condition_summary.hpp"
#include "zun-types/src/error.hpp"
#include "zun-types/src/evidence_summary.hpp"

namespace zun_types {
namespace {

using morvex_types::ConditionKind, morvex_types::Diagnostic, morvex_types::DiagnosticCode;

// The code is the same with and without details, while the message grows by them.
TEST(ZunError, SaysWhatTheDiagnosticSays) {
  // Without details the message is just the code.
  const auto bare = ZunError::from_diagnostic(Diagnostic(DiagnosticCode::DivideByZero));
  EXPECT_EQ(bare, (ZunError{"MORVEX_DIVIDE_BY_ZERO", "MORVEX_DIVIDE_BY_ZERO"}));
  const auto full = ZunError::from_diagnostic(Diagnostic(DiagnosticCode::DomainError).detail("operation", "div_zero"));
  EXPECT_EQ(full, (ZunError{"MORVEX_DOMAIN_ERROR details={operation=div_zero}", "MORVEX_DOMAIN_ERROR"}));
}

// The conditions differ in their numbers too, but these must not appear in the text. The largest
// 64-bit fact shows that it is printed unsigned, and the last row keeps the space before an empty
// summary.
TEST(Summaries, AreFixedTexts) {
  // The first of each pair owns its text, as the functions return temporary strings; the expected
  // literals can be views.
  const std::pair<std::string, std::string_view> cases[] = {
      {condition_summary({ConditionKind::NonNegative, 1, 0, true}), "NonNegative resolved=true"},
      {condition_summary({ConditionKind::Equal, 1, 2, false}), "Equal resolved=false"},
      {condition_summary({ConditionKind::SymbolReal, 1, 2, false}), "SymbolReal resolved=false"},
      {admitted_relation_evidence_summary(0), "AdmittedRelation fact=0"},
      {admitted_relation_evidence_summary(UINT64_MAX), "AdmittedRelation fact=18446744073709551615"},
      {trusted_kernel_evidence_summary("LinearAlgebra", "exact det"),
       "TrustedKernelSummary provider=LinearAlgebra exact det"},
      {trusted_kernel_evidence_summary("LinearAlgebra", ""), "TrustedKernelSummary provider=LinearAlgebra "},
  };
  for (const auto& [text, expected] : cases) EXPECT_EQ(text, expected);
}

}  // namespace
}  // namespace zun_types
