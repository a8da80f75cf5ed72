/*
 * Fills the flat tables of one module and hands out the positions by which operations find their
 * constants, operands and roots. Code grows in a vector of the caller and enters the module only
 * when a block is ended with it. Blocks that end in an open return or a reject are remembered by
 * position, so that an enclosing form can give them another end later. Finally the blocks move
 * into one region and the module is sealed.
 */
#include "morvex-engine/src/execution/compiler/builder.hpp"

#include <cassert>
#include <utility>

namespace morvex_engine::execution::compiler {

namespace {

ValueKind kind_of(ConstantValue constant) {
  switch (constant.kind) {
    case ConstantValue::Kind::Bool:
      return ValueKind::Boolean;
    case ConstantValue::Kind::Symbol:
      return ValueKind::Symbol;
    case ConstantValue::Kind::Term:
      return ValueKind::Term;
    case ConstantValue::Kind::Value:
      return ValueKind::Value;
    case ConstantValue::Kind::Unit:
      break;
  }
  return ValueKind::Unit;
}

}  // namespace

// Most terms are small, and are compiled once: growing five tables step by step would cost more than filling them.
ModuleBuilder::ModuleBuilder(const morvex_ir::TermStore& terms) : terms_(terms) {
  module_.constants.reserve(16);
  module_.captured_roots.reserve(8);
  module_.effect_edges.reserve(16);
  module_.operands.reserve(32);
}

// Takes two consecutive tokens and chains them: in follows the token given as after, if there is
// one, and out follows in. With next_effect_ at 4 the pair is 4 and 5, and the next call starts at
// 6.
ModuleBuilder::Effects ModuleBuilder::effects(EffectKind kind, std::optional<EffectToken> after) {
  const Effects made{{next_effect_}, {next_effect_ + 1}};
  next_effect_ += 2;
  module_.effect_edges.push_back({made.in, after, kind});
  module_.effect_edges.push_back({made.out, made.in, kind});
  return made;
}

// Copies the values, so the caller's span may point to a local. With 5 entries in the table, two
// values give the range {5, 2} and no values give {5, 0}.
OperandRange ModuleBuilder::operands(Values values) {
  const auto first = static_cast<uint32_t>(module_.operands.size());
  module_.operands.insert(module_.operands.end(), values.begin(), values.end());
  return {first, static_cast<uint32_t>(values.size())};
}

void ModuleBuilder::append(Code& code, Operation operation, Values values) {
  operation.operands = operands(values);
  code.push_back(operation);
  ++operations_;
}

SsaValueId ModuleBuilder::emit(Code& code, Operation operation, Values values) {
  operation.result = next_value();
  append(code, operation, values);
  return *operation.result;
}

// The result number was handed out earlier, so other blocks can name it ahead of the load. Equal
// constants aren't shared: each load adds an entry of its own.
void ModuleBuilder::load_into(SsaValueId result, Code& code, ConstantValue constant, std::optional<Effects> effects) {
  Operation load{.kind = OperationKind::LoadConstant, .result_kind = kind_of(constant), .result = result};
  load.index = static_cast<uint32_t>(module_.constants.size());
  module_.constants.push_back(constant);
  if (effects) {
    load.effect_in = effects->in;
    load.effect_out = effects->out;
  }
  append(code, load, {});
}

SsaValueId ModuleBuilder::load(Code& code, ConstantValue constant) {
  const SsaValueId result = next_value();
  load_into(result, code, constant);
  return result;
}

Result<SsaValueId> ModuleBuilder::load_term(Code& code, TermId term) {
  if (!terms_.contains(term)) {
    return Diagnostic(DiagnosticCode::UnsupportedOperation)
        .detail("component", "ModuleBuilder")
        .detail("reason", "term_out_of_range")
        .detail("term", term.value);
  }
  // The size before the push is the index of the new root. The range check came first, so a
  // refused term leaves the tables unchanged.
  const auto root = static_cast<uint32_t>(module_.captured_roots.size());
  module_.captured_roots.push_back({.form = 0, .term = terms_.reference(term)});
  return emit(code, {.kind = OperationKind::LoadTermRoot, .index = root});
}

void ModuleBuilder::add_block(BasicBlock block) {
  // Block 0 has to be added before the others; next_block counts from 1 and never hands it out.
  assert(block.id.value != 0 || blocks_.empty());
  blocks_.push_back(std::move(block));
  ++operations_;  // a block costs something also when it is empty
}

void ModuleBuilder::end_with_return(BlockId id, Code code, SsaValueId value, std::vector<BlockParam> params) {
  // The position that the block is about to get, so it must be taken before add_block.
  open_returns_.push_back(static_cast<uint32_t>(blocks_.size()));
  add_block({id, std::move(params), std::move(code), Return{operands({&value, 1})}});
}

void ModuleBuilder::end_with_early_return(BlockId id, Code code, SsaValueId value) {
  add_block({id, {}, std::move(code), Return{operands({&value, 1})}});
}

void ModuleBuilder::end_with_reject(BlockId id, Code code) {
  open_rejects_.push_back(static_cast<uint32_t>(blocks_.size()));
  add_block({id, {}, std::move(code), Reject{}});
}

void ModuleBuilder::end_with_branch(BlockId id, Code code, SsaValueId condition, Edge then, Edge else_,
                                    std::vector<BlockParam> params) {
  add_block({id, std::move(params), std::move(code), Branch{condition, then, else_}});
}

void ModuleBuilder::end_with_jump(BlockId id, Code code, SsaValueId always, BlockId target, Values arguments,
                                  std::vector<BlockParam> params) {
  // Built once, so that both edges share one operand range and the arguments are copied a single
  // time.
  const Edge both = edge(target, arguments);
  end_with_branch(id, std::move(code), always, both, both, std::move(params));
}

// Gives the blocks recorded from since on a jump as their end, and forgets them so that an outer
// form can't redirect them again. With {2, 5, 7} and since 1, the blocks at positions 5 and 7 jump
// to the target and {2} stays open.
void ModuleBuilder::redirect(std::vector<uint32_t>& blocks, size_t since, BlockId target, bool with_value) {
  for (size_t at = since; at < blocks.size(); ++at) {
    BasicBlock& block = blocks_[blocks[at]];
    const SsaValueId always = load(block.ops, ConstantValue::boolean(true));
    // Has to be read before the terminator is replaced. The range of the returned value serves as
    // it is for the arguments; a block that ends in Reject has none, so with_value must be false
    // there.
    const OperandRange arguments = with_value ? std::get<Return>(block.terminator).values : OperandRange{};
    block.terminator = Branch{always, {target, arguments}, {target, arguments}};
  }
  blocks.resize(since);
}

uint32_t ModuleBuilder::add_provider_call(uint64_t question) {
  const auto id = static_cast<uint32_t>(module_.provider_calls.size());
  module_.provider_calls.push_back({.id = id, .name = {}, .request = question});
  return id;
}

uint32_t ModuleBuilder::add_index_specs(std::vector<morvex_types::IndexSpec> specs) {
  module_.index_specs.push_back(std::move(specs));
  return static_cast<uint32_t>(module_.index_specs.size() - 1);
}

Result<VerifiedModule> ModuleBuilder::finish() && {
  module_.regions.push_back({.id = {}, .entry = {}, .result_kinds = {ValueKind::Term}, .blocks = std::move(blocks_)});
  return VerifiedModule::seal(std::move(module_));
}

}  // namespace morvex_engine::execution::compiler
