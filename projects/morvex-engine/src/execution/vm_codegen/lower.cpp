// One pass gives each block its place in the program, the second writes the instructions there.
//
// The moves of an edge happen at once: where an argument is also a parameter of the target, all of them go through
// fresh registers above every number counted so far. Values of blocks further down may have the same numbers; that
// is safe because a block stands after those that dominate it, so nothing defined further down is alive at the edge.
#include "morvex-engine/src/execution/vm_codegen/lower.hpp"

#include <algorithm>
#include <cassert>

#include "morvex-engine/src/execution/ir/id_table.hpp"
#include "morvex-ir/src/operator/semantic.hpp"

namespace morvex_engine::execution::vm_codegen {
namespace {

using morvex_vm::Instruction;
using morvex_vm::SlotValue;
using namespace ir;

Diagnostic refuse(std::string_view reason) {
  return Diagnostic(DiagnosticCode::UnsupportedOperation).detail("component", "vm_codegen").detail("reason", reason);
}

// Stays at the largest 32-bit number instead of wrapping round: 4294967295 + 1 gives 4294967295,
// not 0. A wrapped address or register count would look small and valid.
uint32_t capped_sum(uint64_t left, uint64_t right) {
  return static_cast<uint32_t>(std::min<uint64_t>(left + right, UINT32_MAX));
}

// Whether the machine has an instruction for the operation; it is always a single one.
Result<void> check_form(const Operation& operation) {
  switch (operation.kind) {
    case OperationKind::OpaquePayload:
    case OperationKind::OpaqueUnary:
      return refuse("lower_unsupported_operation");
    case OperationKind::ExitScope:
      if (operation.result) return refuse("lower_rejects_exit_scope_result");
      return {};
    case OperationKind::Guard:
      if (operation.mode == 0) return refuse("lower_unsupported_guard_failure");
      if (operation.result) return refuse("lower_rejects_guard_result");
      return {};
    default:
      if (!operation.result) return refuse("lower_rejects_unit_only_op");
      return {};
  }
}

Result<void> check_operands(const ExecutionModule& module, const Operation& operation) {
  const bool too_many = operation.operands.count > morvex_vm::max_arguments;
  switch (operation.kind) {
    case OperationKind::LoadTermRoot:
      if (operation.index >= module.captured_roots.size()) return refuse("lower_missing_root");
      // Only form 0 is a term; `instruction` later reads the term from the root without looking at
      // the form again.
      if (module.captured_roots[operation.index].form != 0) return refuse("lower_root_not_term");
      return {};
    case OperationKind::LoadConstant:
      if (operation.index >= module.constants.size()) return refuse("lower_missing_constant");
      return {};
    case OperationKind::ApplySemantic:
    case OperationKind::ApplyExtension:
    case OperationKind::CallProvider:
      if (too_many) return refuse("lower_argc_overflow");
      return {};
    case OperationKind::ConstructCollection:
      if (too_many) return refuse("lower_collection_argc_overflow");
      return {};
    default:
      return {};
  }
}

SlotValue loaded(ConstantValue constant) {
  switch (constant.kind) {
    case ConstantValue::Kind::Bool:
      return SlotValue::boolean(constant.payload != 0);
    case ConstantValue::Kind::Symbol:
      return SlotValue::symbol(morvex_types::SymbolId(constant.payload));
    case ConstantValue::Kind::Term:
      return SlotValue::term(morvex_types::TermId(constant.payload));
    case ConstantValue::Kind::Value:
      return SlotValue::value(morvex_types::ValueId(constant.payload));
    case ConstantValue::Kind::Unit:
      break;
  }
  return SlotValue::unit();
}

// What one edge hands over. The module is well formed, so there are as many arguments as parameters.
struct Moves {
  // Both spans are views into the module, which has to outlive them.
  std::span<const SsaValueId> arguments;
  std::span<const BlockParam> params;
  uint32_t target;  // the position of the block

  // Even an argument handed to its own parameter counts, as in (v1, v2) to (v1, v2). The moves
  // then take the longer way, with the same values at the end.
  bool interfere() const {
    return std::ranges::any_of(arguments, [&](SsaValueId argument) {
      return std::ranges::any_of(params, [&](const BlockParam& param) { return param.value == argument; });
    });
  }
  // One move for each argument, or two through fresh registers, and a jump at the end: a swap of
  // two values takes 2 * 2 + 1 = 5. An edge without arguments takes 0, since the branch goes
  // straight to the target. `write(const Moves&)` has to emit exactly this many instructions, or
  // the addresses behind it are off.
  uint64_t length() const { return arguments.empty() ? 0 : arguments.size() * (interfere() ? 2 : 1) + 1; }
};

// `lay_out` has to succeed before `write` is called, which relies on its addresses and repeats
// none of its checks. `write` moves the finished parts out, so one object serves for one program.
class Lowering {
 public:
  explicit Lowering(const ExecutionModule& module) : module_(module) {}

  // Checks that the machine runs all of the module, which is well formed, and gives each block its place.
  Result<void> lay_out() {
    if (module_.regions.size() != 1) return refuse("lower_requires_single_region");
    const std::vector<BasicBlock>& blocks = module_.regions[0].blocks;
    // The entry has to stand first, which gives it address 0.
    if (blocks.empty() || blocks[0].id != module_.regions[0].entry) return refuse("lower_requires_blocks");
    // Positions of all blocks are needed before the first length is taken, because an edge may
    // lead to a block further down.
    for (uint32_t at = 0; at < blocks.size(); ++at) positions_.insert(blocks[at].id.value, at);

    uint32_t pc = 0;
    for (const BasicBlock& block : blocks) {
      pcs_.push_back(pc);
      for (const Operation& operation : block.ops) TRY(check_form(operation));
      // Each operation is one instruction. If a block at address 0 has 3 operations and a branch
      // whose edges carry nothing, the next block starts at 4.
      pc = capped_sum(pc, block.ops.size() + TRY(length(block.terminator)));
    }
    length_ = pc;
    bool returns = false;
    for (const BasicBlock& block : blocks) {
      for (const Operation& operation : block.ops) TRY(check_operands(module_, operation));
      returns |= std::holds_alternative<Return>(block.terminator);
    }
    // Asked last, so that a refusal for another reason is reported first. `compiled` in run.cpp
    // turns this reason into a rejected run.
    if (!returns) return refuse("lower_requires_return");
    return {};
  }

  CompiledRequest write() {
    code_.reserve(length_);
    // An estimate: a constant loaded twice is stored twice, and one that is not loaded isn't
    // stored.
    constants_.reserve(module_.constants.size() + module_.captured_roots.size());
    arguments_.reserve(module_.operands.size());
    for (size_t at = 0; at < pcs_.size(); ++at) {
      const BasicBlock& block = module_.regions[0].blocks[at];
      // Branches and jumps use addresses of the first pass, so both passes have to agree on the
      // length of every block.
      assert(code_.size() == pcs_[at]);
      // Counted even if no operation uses them. Where a parameter comes back as an argument, its
      // block dominates the edge and so was written earlier or is this one. All parameters of that
      // block are therefore counted before fresh registers are chosen above them.
      for (const BlockParam& param : block.params) slot(param.value);
      for (const Operation& operation : block.ops) write(operation);
      if (const Branch* branch = std::get_if<Branch>(&block.terminator)) {
        write(*branch);
      } else if (const Return* end = std::get_if<Return>(&block.terminator)) {
        // `lay_out` has checked that there is exactly one value. Of several returns, the last one
        // written stays in result_slot.
        lowered_.result_slot = slot(module_.operands_at(end->values)[0]);
        code_.push_back(Instruction::return_(lowered_.result_slot));
      } else {
        // `lay_out` lets no terminator through but Branch, Return and Reject, so this is a Reject.
        code_.push_back(Instruction::reject());
      }
    }
    // The register count is final only now, since an edge of any block can add fresh registers.
    lowered_.program =
        morvex_vm::VmModule::from_parts(std::move(code_), std::move(arguments_), std::move(constants_), slot_count_);
    lowered_.provider_calls = module_.provider_calls;
    return std::move(lowered_);
  }

 private:
  Moves moves(const Edge& edge) const {
    // Needs the positions filled in by `lay_out` and a target that exists in the module.
    const uint32_t target = *positions_.find(edge.target.value);
    return {module_.operands_at(edge.arguments), module_.regions[0].blocks[target].params, target};
  }

  Result<uint64_t> length(const Terminator& terminator) const {
    if (const Branch* branch = std::get_if<Branch>(&terminator)) {
      // The branch itself, then the moves of both edges, in the order in which `write(const
      // Branch&)` puts them.
      return 1 + moves(branch->then).length() + moves(branch->else_).length();
    }
    if (const Return* end = std::get_if<Return>(&terminator)) {
      if (end->values.count != 1) return refuse("lower_requires_single_return");
      return uint64_t{1};
    }
    if (!std::holds_alternative<Reject>(terminator)) return refuse("lower_unsupported_terminator");
    return uint64_t{1};
  }

  // A value's register, counted into the size of the register file.
  uint32_t slot(SsaValueId value) {
    // Value 7 needs a file of at least 8 registers.
    slot_count_ = std::max(slot_count_, capped_sum(value.value, 1));
    return value.value;
  }

  Instruction load(uint32_t to, SlotValue constant) {
    constants_.push_back(constant);
    return Instruction::load_const(to, static_cast<uint32_t>(constants_.size() - 1));
  }

  uint32_t index_row(const Operation& operation) {
    // Rows are copied in the order of their use, so the instruction gets the row's number in the
    // new table, which can differ from the operation's own index.
    lowered_.index_specs.push_back(module_.index_specs[operation.index]);
    return static_cast<uint32_t>(lowered_.index_specs.size() - 1);
  }

  void write(const Operation& operation) {
    // For Guard and ExitScope, which have no result, 0 is a filler that their instructions don't
    // take.
    const uint32_t to = operation.result ? slot(*operation.result) : 0;
    // One buffer serves all operations in turn; `instruction` reads the registers of the current
    // one from it.
    operands_.clear();
    for (SsaValueId operand : operands_of(module_, operation)) operands_.push_back(slot(operand));
    code_.push_back(instruction(operation, to));
  }

  Instruction instruction(const Operation& operation, uint32_t to) {
    const std::vector<uint32_t>& from = operands_;
    const uint32_t index = operation.index;
    using enum OperationKind;
    switch (operation.kind) {
      case LoadTermRoot:
        return load(to, SlotValue::term(module_.captured_roots[index].term.term));
      case LoadConstant:
        return load(to, loaded(module_.constants[index]));
      case ApplySemantic: {
        const auto head = morvex_ir::SemanticOperator::from_byte(static_cast<uint8_t>(index));
        return Instruction::apply_semantic(to, head.discriminant(), from, arguments_);
      }
      case ApplyExtension:
        return Instruction::apply_extension(to, index, from, arguments_);
      case ConstructCollection:
        return Instruction::construct_collection(to, static_cast<uint8_t>(index), operation.extra, from, arguments_);
      case CallProvider:
        return Instruction::call_provider(to, index, from, arguments_);
      case Index:
        return Instruction::apply_index(to, from[0], index_row(operation));
      case StoreIndex:
        return Instruction::apply_store_index(to, from[0], from[1], index_row(operation));
      case ReadBinding:
        return Instruction::read_binding(to, from[0]);
      case WriteBinding:
        return Instruction::write_binding(to, from[0], from[1], operation.mode, operation.delayed);
      case RegisterRuleDispatch:
        return Instruction::register_rule_dispatch(to, from[0], index, from[1], from[2], arguments_);
      case RegisterCompiledRule:
        return Instruction::register_compiled_rule(to, index, operation.extra);
      case EnterScope:
        return Instruction::enter_scope(to, from.empty() ? std::nullopt : std::optional(from[0]));
      case ExitScope:
        return Instruction::exit_scope(from[0]);
      case Guard:
        return Instruction::guard(from[0]);
      case Move:
        return Instruction::move(to, from[0]);
      case OpaquePayload:
      case OpaqueUnary:
        break;  // refused before
    }
    __builtin_unreachable();
  }

  void write(const Branch& branch) {
    const uint32_t condition = slot(branch.condition);
    const Moves then = moves(branch.then), else_ = moves(branch.else_);
    // With the branch at 10 and two plain moves on the first edge, that edge starts at 11 and
    // takes 3 instructions, so the second starts at 14. An edge without arguments has no code here
    // and gets the address of its target block instead.
    const auto behind = static_cast<uint32_t>(code_.size() + 1);
    const auto behind_then = static_cast<uint32_t>(behind + then.length());
    code_.push_back(Instruction::branch(condition, then.arguments.empty() ? pcs_[then.target] : behind,
                                        else_.arguments.empty() ? pcs_[else_.target] : behind_then));
    write(then);
    write(else_);
  }

  void write(const Moves& moves) {
    const size_t count = moves.arguments.size();
    // No jump either: the branch already holds the address of the target.
    if (count == 0) return;
    // Here no parameter is read as an argument, so the moves can go in any order.
    if (!moves.interfere()) {
      for (size_t at = 0; at < count; ++at) {
        code_.push_back(Instruction::move(slot(moves.params[at].value), slot(moves.arguments[at])));
      }
    } else {
      // To swap v1 and v2 with 3 registers counted, 3 gets 2 and 4 gets 1, and only then 1 gets 3
      // and 2 gets 4. Writing 1 directly would lose the value that 2 still needs.
      std::vector<uint32_t> held;
      for (SsaValueId argument : moves.arguments) {
        const uint32_t from = slot(argument);
        // Takes the number just above all counted ones and counts it at once, so the next argument
        // gets another register.
        held.push_back(slot(SsaValueId{slot_count_}));
        code_.push_back(Instruction::move(held.back(), from));
      }
      for (size_t at = 0; at < count; ++at) {
        code_.push_back(Instruction::move(slot(moves.params[at].value), held[at]));
      }
    }
    // Also keeps the moves of the first edge from running on into those of the second.
    code_.push_back(Instruction::jump(pcs_[moves.target]));
  }

  const ExecutionModule& module_;
  IdTable<uint32_t> positions_;  // of the blocks
  std::vector<uint32_t> pcs_;    // by position
  uint32_t length_ = 0;          // of the program
  std::vector<Instruction> code_;
  morvex_vm::ArgumentArray arguments_;
  std::vector<morvex_vm::VmConstant> constants_;
  std::vector<uint32_t> operands_;  // of the operation at hand
  // One above the highest register counted so far; it grows during the second pass, and fresh
  // registers start from it.
  uint32_t slot_count_ = 0;
  CompiledRequest lowered_;
};

}  // namespace

Result<CompiledRequest> try_lower_verified_cfg_module(const VerifiedModule& module) {
  Lowering lowering(*module);
  TRY(lowering.lay_out());
  return lowering.write();
}

Result<void> validate_vm_codegen_subset(const ExecutionModule& module) {
  // `lay_out` follows edges without checking their targets, so the module is verified first. The
  // layout is thrown away and no code is written.
  TRY(verify_module(module));
  return Lowering(module).lay_out();
}

Result<void> pin_module_terms(const morvex_ir::TermStore& terms, const ExecutionModule& module) {
  for (const CapturedRoot& root : module.captured_roots) {
    // A root carries a full reference that check_ref can test. A constant has only a bare id, so
    // below just its presence in the store is tested.
    if (root.form == 0) TRY(terms.check_ref(root.term));
  }
  for (ConstantValue constant : module.constants) {
    if (constant.kind == ConstantValue::Kind::Term && !terms.contains(morvex_types::TermId(constant.payload))) {
      return Diagnostic(DiagnosticCode::UnsupportedOperation)
          .detail("component", "pin_module_terms")
          .detail("reason", "term_out_of_range")
          .detail("term", constant.payload);
    }
  }
  return {};
}

Result<CompiledRequest> generate_program(const morvex_ir::TermStore& terms, const VerifiedModule& module) {
  // Comes before lowering, because `write` copies term ids into the program's constants as they
  // are.
  TRY(pin_module_terms(terms, *module));
  CompiledRequest made = TRY(try_lower_verified_cfg_module(module));
  // `execute_verified_cfg_on_vm` compares this id with that of the session's store before it runs
  // the program.
  made.store = terms.id();
  return made;
}

}  // namespace morvex_engine::execution::vm_codegen
