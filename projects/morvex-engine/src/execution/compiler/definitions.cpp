// Session commands. A definition binds its value as it stands when it is delayed or needs no evaluation; otherwise the
// value is computed first and a further block binds what comes out.
#include "morvex-engine/src/execution/compiler/lowering.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine::execution::compiler {

// Key comes before value in the operands. The result is only the unit of the write, so a caller
// that wants to answer with the bound value must keep that value's own id.
SsaValueId RequestLowering::write_binding(Code& code, SsaValueId key, SsaValueId value, BindingOrigin origin,
                                          bool delayed) {
  const auto effects = builder_.effects(EffectKind::BindingWrite);
  return builder_.emit(code,
                       {.kind = OperationKind::WriteBinding,
                        .result_kind = ValueKind::Unit,
                        .mode = static_cast<uint8_t>(origin),
                        .delayed = delayed,
                        .effect_in = effects.in,
                        .effect_out = effects.out},
                       std::array{key, value});
}

Result<void> RequestLowering::lower_command(BlockId block, const SessionCommand& command) {
  if (const auto* define = std::get_if<command::Define>(&command.form)) {
    if (!define->delayed) {
      if (!terms_.contains(define->value)) return missing_term();
      const auto& value = terms_.node(define->value);
      // For an immediate definition, x = 5 is bound as it stands, while x = y has to read y first
      // and x = y + 1 has to be computed. The delayed x := y + 1 never gets this far and is
      // captured whole.
      if (!value.is_atom() || value.kind() == morvex_ir::TermKind::Symbol)
        return lower_define_evaluated(block, *define);
    }
    return lower_define_capture(block, *define);
  }
  if (const auto* matrix = std::get_if<command::DefineMatrix>(&command.form)) {
    // The matrix enters the session's values during lowering, not when the block runs; the block
    // merely loads the id it was given.
    const ValueId stored = session_.values.insert(matrix->matrix);
    lower_write(block, matrix->symbol, ConstantValue::value(stored), matrix->origin);
  } else if (const auto* clear = std::get_if<command::ClearDefinition>(&command.form)) {
    lower_write(block, clear->symbol, ConstantValue::unit(), clear->origin);
  } else {
    // The last form is taken without a test, so a new alternative in SessionCommand needs a branch
    // above, or std::get throws here.
    const auto& dispatch = std::get<command::RegisterRuleDispatch>(command.form);
    const auto effects = builder_.effects(EffectKind::BindingWrite);
    Code code;
    const SsaValueId done = builder_.emit(code, {.kind = OperationKind::RegisterCompiledRule,
                                                 .result_kind = ValueKind::Unit,
                                                 .effect_in = effects.in,
                                                 .effect_out = effects.out,
                                                 .index = dispatch.target,
                                                 .extra = dispatch.rule.value});
    builder_.end_with_return(block, std::move(code), done);
  }
  return {};
}

void RequestLowering::lower_write(BlockId block, SymbolId symbol, ConstantValue value, BindingOrigin origin) {
  Code code;
  const SsaValueId key = builder_.load(code, ConstantValue::symbol(symbol));
  const SsaValueId loaded = builder_.load(code, value);
  const SsaValueId done = write_binding(code, key, loaded, origin);
  builder_.end_with_return(block, std::move(code), done);
}

Result<void> RequestLowering::lower_define_capture(BlockId block, const command::Define& define) {
  Code code;
  const SsaValueId key = builder_.load(code, ConstantValue::symbol(define.symbol));
  // Loaded, not evaluated. If the term mentions a parameter, hold also notes it in captures_.
  const SsaValueId value = TRY(hold(code, define.value));
  const SsaValueId done = write_binding(code, key, value, define.origin, define.delayed);
  // A delayed definition answers with the unit of the write, an immediate one with the value it
  // bound.
  builder_.end_with_return(block, std::move(code), define.delayed ? done : value);
  return {};
}

// Three blocks: the given one jumps to the evaluation, whose returns are led on to the write. For
// x = 1 + 2 the evaluation yields 3, and the write block receives it, binds x and returns 3.
Result<void> RequestLowering::lower_define_evaluated(BlockId block, const command::Define& define) {
  const SsaValueId always = builder_.next_value();
  const BlockId evaluation = builder_.next_block();
  const BlockId write = builder_.next_block();
  Code start;
  builder_.load_into(always, start, ConstantValue::boolean(true));
  builder_.end_with_jump(block, std::move(start), always, evaluation);

  // The mark must precede lower_term so that the returns added there are joined. The write block's
  // own return comes after the join and so isn't led back to itself.
  const auto before = builder_.mark();
  TRY(lower_term(evaluation, define.value));
  builder_.join_returns(before, write);

  // No operation produces this id. It is declared as the write block's parameter below and stands
  // for whatever the evaluation returned.
  const SsaValueId value = builder_.next_value();
  Code code;
  const SsaValueId key = builder_.load(code, ConstantValue::symbol(define.symbol));
  write_binding(code, key, value, define.origin);
  builder_.end_with_return(write, std::move(code), value, {{value, ValueKind::Term}});
  return {};
}

}  // namespace morvex_engine::execution::compiler
