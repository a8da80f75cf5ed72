/*
 * Checks the verifier of execution modules and the dominator relation. Modules are written as
 * text, read without verification and handed to the verifier, whose error carries the name of the
 * broken rule. The dominators are compared on random graphs with a slow but plain computation that
 * takes one block away at a time.
 */
#include "morvex-engine/src/execution/ir/verify.hpp"

#include <gtest/gtest.h>

#include <random>

#include "module_text.hpp"
#include "morvex-engine/src/execution/ir/dominators.hpp"

namespace morvex_engine::execution::ir {
namespace {

// Empty for a module that passes. An error has to carry the detail "reason".
std::string reason(const ExecutionModule& module) {
  const auto outcome = verify_module(module);
  return outcome ? "" : outcome.error().details().at("reason").to_string();
}

TEST(VerifyModule, names_the_first_rule_broken) {
  // The second row passes although both edges of a branch lead to one block, b1 loops to itself,
  // and b1 uses v3 from b0, which dominates it. In the row with the switch every edge has the
  // right number of arguments, but v9 is defined nowhere. "v1 = move v1" fails because operands
  // are read before the result exists. In the cycle of 1, 2 and 3 the valid pair 5 and 0 comes
  // first, so looking at the first token alone isn't enough.
  const struct {
    std::string text, reason;
  } rows[] = {
      {"b0; v0 = true; return v0", ""},
      {"b0; v0 = true; v1 = symbol #1; v2 = symbol #2; v3 = false; branch v0 b1 v1 v2 v0 / b1 v1 v2 v0;"
       "b1 v4 v5 v6; branch v6 b1 v5 v4 v3 / b2 v4; b2 v7; return v7",
       ""},
      // Effect tokens.
      {"effect 0; effect 1 < 0; b0; v0 = enter @0>1; return v0", ""},
      {"effect 0; effect 0 < 1; b0; reject", "duplicate_effect_token"},
      {"effect 0 < 0; b0; reject", "effect_self_predecessor"},
      {"effect 0 < 1; b0; reject", "effect_predecessor_unknown"},
      {"effect 0 < 1; effect 1 < 0; b0; reject", "effect_cycle"},
      {"effect 5; effect 0 < 5; effect 1 < 2; effect 2 < 3; effect 3 < 1; b0; reject", "effect_cycle"},
      {"effect 0; b0; v0 = enter @0>; return v0", "effect_token_pair_mismatch"},
      {"effect 0; b0; v0 = enter @>0; return v0", "effect_token_pair_mismatch"},
      {"effect 0; b0; v0 = enter @0>1; return v0", "effect_token_unknown"},
      // Blocks and edges.
      {"entry b0", "missing_entry_block"},
      {"b0; reject; entry b1", "missing_entry_block"},
      {"b0; reject; b0; reject", "duplicate_block_id"},
      {"b0; v0 = true; branch v0 b1 / b0", "terminator_unknown_target"},
      {"b0; v0 = true; branch v0 b0 v0 / b0", "terminator_arity_mismatch"},
      {"b0; reject; b1; v0 = true; branch v0 b0 v0 / b0", "terminator_arity_mismatch"},
      {"b0; v0 = true; switch v0 b1 v0 / b2; b1 v1; return v1; b2; suspend v0 / b1 v9", "use_before_def"},
      // Values.
      {"b0 v0; v0 = true; return v0", "duplicate_ssa_definition"},
      {"b0; v0 = true; return v0; region; b0; v0 = true; return v0", "duplicate_ssa_definition"},
      {"b0; return v0", "use_before_def"},
      {"b0; v1 = move v0; v0 = true; return v1", "use_before_def"},
      {"b0; v1 = move v1; return v1", "use_before_def"},
      {"b0; v0 = true; branch v0 b1 / b2; b1; v1 = true; return v1; b2; return v1", "ssa_def_does_not_dominate_use"},
      {"b0; v0 = true; branch v0 b1 / b2; b1; v1 = true; branch v0 b3 / b3; b2; reject; b3; return v1", ""},
      {"b0; v0 = true; branch v0 b1 / b2; b1; v1 = true; branch v0 b3 / b3; b2; branch v0 b3 / b3; b3; return v1",
       "ssa_def_does_not_dominate_use"},
      {"b0; v0 = true; return v0; region; b0; return v0", "cross_region_ssa_use"},
      // A block that nothing reaches may use what any other block of the regions so far defines.
      {"b0; reject; b1; return v0; b2; v0 = true; return v0", ""},
      {"b0; reject; b1; v1 = move v0; v0 = true; return v0", "use_before_def"},
      {"b0; reject; b1; v0 = move v7; return v0", "use_before_def"},
      {"b0; v0 = true; return v0; region; b0; reject; b1; return v0", ""},
      {"b0; reject; b1; v1 = move v0; return v1; region; b0; v0 = true; return v0", "use_before_def"},
      // Two regions may carry one id, as long as their blocks differ; each is judged by its own blocks.
      {"b0; v0 = true; return v0; region r0; b0; reject", "duplicate_block_id"},
      {"b0; reject; region r0; b1 v2; v0 = true; branch v0 b2 v0 / b2 v0; b2 v1; return v1", ""},
      // Guards.
      {"b0; v0 = true; guard v0 #0 #1; return v0", ""},
      {"b0; v0 = true; guard v0 #4 #0; return v0", "guard_exit_unknown"},
      {"exit x4; b0; v0 = true; guard v0 #4 #0; return v0", ""},
  };
  for (const auto& row : rows) EXPECT_EQ(reason(ModuleText::read(row.text)), row.reason) << row.text;

  EXPECT_EQ(reason({}), "empty_regions");
  // Only the constant changes after reading. The structure still keeps the rules, so the stale
  // fingerprint is what gets the module refused.
  ExecutionModule changed = ModuleText::read("b0; v0 = true; return v0");
  changed.constants[0] = ConstantValue::boolean(false);
  EXPECT_EQ(reason(changed), "fingerprint_mismatch");
  EXPECT_FALSE(VerifiedModule::verify(std::move(changed)));
}

// Against the definition: a block is dominated by those without which it can't be reached.
TEST(Dominators, agree_with_removing_blocks) {
  // A fixed seed makes a failing round come back on the next run.
  std::mt19937 random(20);
  for (int round = 0; round < 300; ++round) {
    // From 2 to 13 blocks with up to two edges each. Loops to the block itself, double edges and
    // blocks out of reach all occur.
    const uint32_t count = 2 + random() % 12;
    std::vector<std::vector<uint32_t>> successors(count);
    for (auto& list : successors) {
      for (uint32_t edges = random() % 3; edges-- > 0;) list.push_back(random() % count);
    }
    // The entry may be any block, so nothing can rely on it being block 0.
    const uint32_t entry = random() % count;
    // Walks the graph from the entry as if "removed" weren't there. Blocks are marked when they
    // are put on the stack, so each goes there once at most and loops come to an end.
    const auto reached_without = [&](uint32_t removed) {
      std::vector<bool> reached(count);
      std::vector<uint32_t> pending;
      if (entry != removed) pending.push_back(entry), reached[entry] = true;
      while (!pending.empty()) {
        const uint32_t block = pending.back();
        pending.pop_back();
        for (uint32_t next : successors[block]) {
          if (next != removed && !reached[next]) pending.push_back(next), reached[next] = true;
        }
      }
      return reached;
    };
    const Dominators dominators(successors, entry);
    // No block has the number count, so this removes nothing.
    const auto all = reached_without(count);
    for (uint32_t upper = 0; upper < count; ++upper) {
      EXPECT_EQ(dominators.reaches(upper), all[upper]);
      const auto rest = reached_without(upper);
      for (uint32_t lower = 0; lower < count; ++lower) {
        // With edges 0 to 1, 0 to 2, 1 to 3 and 2 to 3 and entry 0, block 3 is still reached
        // without 1, so 1 doesn't dominate it, but 0 does. A block in reach dominates itself, as
        // it is never reached when removed. Blocks out of reach neither dominate nor are
        // dominated.
        EXPECT_EQ(dominators.dominates(upper, lower), all[upper] && all[lower] && !rest[lower]) << "round " << round;
      }
    }
  }
}

}  // namespace
}  // namespace morvex_engine::execution::ir
