/*
 * Reports whether a module can run on the VM and, if not, why: modules are read from a short text
 * form, and a report counts as supported exactly when its list of gaps is empty.
 */
#include "morvex-engine/src/execution/backend/capability.hpp"

#include <gtest/gtest.h>

#include "../ir/module_text.hpp"

namespace morvex_engine::execution::backend {
namespace {

TEST(VmCapability, names_the_first_kind_of_gap) {
  using enum VmCapabilityGap;
  const struct {
    std::string text;
    std::vector<VmCapabilityGap> gaps;
  } rows[] = {
      {"b0; v0 = true; return v0", {}},
      {"b0; v0 = true; return v0; region; b0; v1 = payload; reject", {RegionCount}},
      {"b0; v0 = true; v1 = unary v0; switch v0 b1 / b1; b1; return v0", {UnsupportedConstruct}},
      {"b0; v0 = true; suspend v0 / b1; b1; return v0", {UnsupportedConstruct}},
      {"b0; reject", {CodegenRejected}},
  };
  for (const auto& row : rows) {
    const VmCapabilityReport report = analyze_vm_capability(ir::ModuleText::read(row.text));
    EXPECT_EQ(report.gaps, row.gaps) << row.text;
    EXPECT_EQ(report.supported, row.gaps.empty()) << row.text;
  }
}

}  // namespace
}  // namespace morvex_engine::execution::backend
