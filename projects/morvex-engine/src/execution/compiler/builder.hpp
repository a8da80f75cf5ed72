// ModuleBuilder: collects the tables and blocks of one module and hands out its identifiers.
//
// Every lowered form leaves its answer in blocks that end in `Return`. The form around it turns these into jumps: it
// takes a mark first, lowers the inner form, and redirects what has come since. A `Return` that survives to the end
// returns from the whole module, and an early return is never redirected.
//
// A jump is a branch on a true constant with two equal edges.
#pragma once

#include <cstdint>
#include <initializer_list>
#include <optional>
#include <span>
#include <vector>

#include "morvex-engine/src/execution/ir/verify.hpp"
#include "morvex-engine/src/names.hpp"
#include "morvex-ir/src/store.hpp"

namespace morvex_engine::execution::compiler {

using namespace ir;

using Code = std::vector<Operation>;
using Values = std::span<const SsaValueId>;

class ModuleBuilder {
 public:
  explicit ModuleBuilder(const morvex_ir::TermStore& terms);

  static constexpr size_t max_operations = 10'000'000;
  bool is_full() const { return operations_ > max_operations; }
  size_t operations() const { return operations_; }

  SsaValueId next_value() { return {next_value_++}; }
  BlockId next_block() { return {next_block_++}; }  // 0 is the entry

  struct Effects {
    EffectToken in, out;
  };
  Effects effects(EffectKind kind, std::optional<EffectToken> after = std::nullopt);

  // Each appends one operation, whose result is a new value.
  SsaValueId emit(Code& code, Operation operation, Values operands = {});
  SsaValueId load(Code& code, ConstantValue constant);
  Result<SsaValueId> load_term(Code& code, TermId term);
  // The same for a value that was taken before.
  void load_into(SsaValueId result, Code& code, ConstantValue constant, std::optional<Effects> effects = std::nullopt);
  void append(Code& code, Operation operation, Values operands);

  // Each appends one block, the first one with the id that the form was given.
  void end_with_return(BlockId id, Code code, SsaValueId value, std::vector<BlockParam> params = {});
  void end_with_early_return(BlockId id, Code code, SsaValueId value);
  void end_with_reject(BlockId id, Code code);
  void end_with_branch(BlockId id, Code code, SsaValueId condition, Edge then, Edge else_,
                       std::vector<BlockParam> params = {});
  // The jump on a condition that the caller has loaded.
  void end_with_jump(BlockId id, Code code, SsaValueId always, BlockId target, Values arguments = {},
                     std::vector<BlockParam> params = {});

  Edge edge(BlockId target, Values arguments = {}) { return {target, operands(arguments)}; }

  struct Mark {
    size_t returns, rejects;
  };
  Mark mark() const { return {open_returns_.size(), open_rejects_.size()}; }
  // The answers since the mark go to the target, as its one argument or dropped.
  void join_returns(Mark since, BlockId target) { redirect(open_returns_, since.returns, target, true); }
  void chain_returns(Mark since, BlockId target) { redirect(open_returns_, since.returns, target, false); }
  void catch_rejects(Mark since, BlockId handler) { redirect(open_rejects_, since.rejects, handler, false); }

  uint32_t add_provider_call(uint64_t question);
  uint32_t add_index_specs(std::vector<morvex_types::IndexSpec> specs);

  // Sealed with its fingerprint and verified.
  Result<VerifiedModule> finish() &&;

 private:
  OperandRange operands(Values values);
  void add_block(BasicBlock block);
  void redirect(std::vector<uint32_t>& blocks, size_t since, BlockId target, bool with_value);

  const morvex_ir::TermStore& terms_;
  ExecutionModule module_;
  std::vector<BasicBlock> blocks_;
  std::vector<uint32_t> open_returns_, open_rejects_;  // positions of blocks that a form around may redirect
  size_t operations_ = 0;
  uint32_t next_value_ = 0, next_block_ = 1, next_effect_ = 0;
};

}  // namespace morvex_engine::execution::compiler
