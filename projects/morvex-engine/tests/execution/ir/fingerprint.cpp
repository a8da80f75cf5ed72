/*
 * Pins down what goes into the fingerprint of a module, and in which order. Some cases spell out
 * the exact hash input by hand; the others compare two module texts that differ in one respect and
 * say whether the fingerprint may notice. The texts are only read, not verified, so they may use
 * values that nothing defines.
 */
#include "morvex-engine/src/execution/ir/fingerprint.hpp"

#include <gtest/gtest.h>

#include "module_text.hpp"

namespace morvex_engine::execution::ir {
namespace {

uint64_t of(const std::string& text) { return ModuleText::read(text).fingerprint; }

TEST(ModuleFingerprint, covers_what_counts_and_nothing_else) {
  EXPECT_EQ(ModuleFingerprint::of_module({}), SipHash13().u64(0x4D4F525645584558).u64(2).finish());
  ExecutionModule flag;
  flag.constants = {ConstantValue::boolean(true)};
  // One boolean constant adds eight bytes of 0 and one byte of 1 to what the empty module feeds.
  EXPECT_EQ(ModuleFingerprint::of_module(flag), SipHash13().u64(0x4D4F525645584558).u64(2).u64(0).u8(1).finish());

  // "same" marks a difference that the fingerprint leaves out. The second number of a collection
  // is such a one, its first number and the order of its operands are not.
  const struct {
    std::string left, right;
    bool same;
  } rows[] = {
      {"b0; v0 = apply #2; reject", "b0; v0 = apply #3; reject", true},     // Sin, Cos
      {"b0; v0 = apply #16; reject", "b0; v0 = apply #17; reject", false},  // Add, Subtract
      {"b0; v0 = collection #8 #1; reject", "b0; v0 = collection #8 #2; reject", true},
      {"b0; v0 = collection #8; reject", "b0; v0 = collection #2; reject", false},
      {"b0; v0 = collection #2 v1 v2; reject", "b0; v0 = collection #2 v2 v1; reject", false},
      {"b0; v0 = dispatch v1 v2 v3 #4; reject", "b0; v0 = dispatch v1 v4 v3 #2; reject", false},
      {"b0; v0 = enter; reject", "b0; v0 = enter v0; reject", false},
      {"b0; guard v0 #1 #0; reject", "b0; guard v0 #2 #0; reject", false},
      {"b0; guard v0 #1 #1; reject", "b0; guard v0 #2 #1; reject", true},  // the exit of a guard that rejects
  };
  for (const auto& row : rows) EXPECT_EQ(of(row.left) == of(row.right), row.same) << row.left;
}

TEST(ModuleFingerprint, feeds_index_specifications_without_counts) {
  using morvex_types::IndexSpec;
  const auto of_spec = [](const IndexSpec& spec) {
    SipHash13 hasher;
    hash_index_spec(hasher, spec);
    return hasher.finish();
  };
  EXPECT_EQ(of_spec({IndexSpec::Nested{}}), SipHash13().u64(6).finish());
  // The 3 after the 6 opens the span and is no count of the three parts: 3, 1, -2, 3 is the span,
  // 7 and 9 the reference, 4 the last part.
  EXPECT_EQ(of_spec({IndexSpec::Nested{{{IndexSpec::Span{1, -2, 3}}, {IndexSpec::Reference{9}}, {IndexSpec::All{}}}}}),
            SipHash13().u64(6).u64(3).u64(1).u64(-2).u64(3).u64(7).u32(9).u64(4).finish());
}

}  // namespace
}  // namespace morvex_engine::execution::ir
