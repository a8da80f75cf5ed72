#include "morvex-engine/src/execution/ir/fingerprint.hpp"

#include <string_view>

namespace morvex_engine::execution::ir {
namespace {

constexpr uint64_t stream_tag = 0x4D4F525645584558;  // "MORVEXEX"
constexpr uint64_t format_version = 2;

// Tags and one-byte kinds enter as 8 bytes, identifiers and 32-bit fields as 4. Lists have no count before them.
class Stream {
 public:
  explicit Stream(const ExecutionModule& module) : module_(module) { hasher_.u64(stream_tag).u64(format_version); }

  void write() {
    for (const TypedValue& input : module_.inputs) write(input);
    for (ConstantValue constant : module_.constants) write(constant);
    for (const CapturedRoot& root : module_.captured_roots) write(root);
    for (const EffectEdge& edge : module_.effect_edges) {
      hasher_.u32(edge.token.value);
      write(edge.predecessor);
      write(edge.kind);
    }
    for (const GuardExit& exit : module_.exits) {
      hasher_.u32(exit.id.value).u64(exit.kind).u64(exit.value.has_value());
      if (exit.value) hasher_.u32(*exit.value);
      write(exit.name);
    }
    for (const ProviderCallDescriptor& call : module_.provider_calls) {
      hasher_.u32(call.id).u32(call.operator_);
      write(call.name);
      write(call.result_kind);
      hasher_.u8(call.flag).u64(call.request.has_value());
      if (call.request) hasher_.u64(*call.request);
    }
    for (const Region& region : module_.regions) {
      hasher_.u32(region.id.value).u32(region.entry.value);
      for (ValueKind kind : region.result_kinds) write(kind);
      for (const BasicBlock& block : region.blocks) write(block);
    }
  }
  uint64_t finish() const { return hasher_.finish(); }

 private:
  template <class Kind>
  requires std::is_enum_v<Kind>
  void write(Kind kind) { hasher_.u64(static_cast<uint64_t>(kind)); }
  template <class Id>
  void write(const std::optional<Id>& id) {
    hasher_.u64(id.has_value());
    if (id) hasher_.u32(id->value);
  }
  void write(std::string_view text) {
    for (char byte : text) hasher_.u64(static_cast<unsigned char>(byte));
  }
  void write(OperandRange range) {
    for (SsaValueId value : module_.operands_at(range)) hasher_.u32(value.value);
  }
  void write(const TypedValue& value) {
    hasher_.u32(value.value.value);
    write(value.kind);
  }
  void write(ConstantValue constant) {
    write(constant.kind);
    if (constant.kind == ConstantValue::Kind::Bool) {
      hasher_.u8(static_cast<uint8_t>(constant.payload));
    } else if (constant.kind != ConstantValue::Kind::Unit) {
      hasher_.u32(constant.payload);
    }
  }
  void write(const CapturedRoot& root) {
    hasher_.u64(root.form);
    if (root.form == 0) {
      hasher_.u32(root.term.term.value).u32(root.term.generation).u64(root.term.store);
    } else {
      hasher_.u32(root.value);
    }
  }
  void write(const BasicBlock& block) {
    hasher_.u32(block.id.value);
    for (const BlockParam& param : block.params) write(param);
    for (const Operation& operation : block.ops) write(operation);
    hasher_.u64(block.terminator.index());
    std::visit([this](const auto& terminator) { write(terminator); }, block.terminator);
  }
  void write(const Operation& operation);

  void write(const Edge& edge) {
    hasher_.u32(edge.target.value);
    write(edge.arguments);
  }
  void write(const Branch& branch) {
    hasher_.u32(branch.condition.value);
    write(branch.then);
    write(branch.else_);
  }
  void write(const Switch& choice) {
    hasher_.u32(choice.scrutinee.value);
    for (const SwitchCase& one : choice.cases) {
      hasher_.u32(one.key);
      write(one.edge);
    }
    write(choice.default_);
  }
  void write(const Return& end) { write(end.values); }
  void write(const Reject& end) { write(end.exit); }
  void write(const Suspend& end) {
    write(end.values);
    write(end.resume);
  }

  const ExecutionModule& module_;
  SipHash13 hasher_;
};

// The elementary functions are the operators below 16 and share one number.
uint64_t operator_index(uint32_t operator_byte) { return operator_byte < 16 ? 122 : operator_byte - 16; }

void Stream::write(const Operation& operation) {
  write(operation.result);
  write(operation.result_kind);
  write(operation.effect_in);
  write(operation.effect_out);
  write(operation.kind);

  const auto operands = operands_of(module_, operation);
  using enum OperationKind;
  switch (operation.kind) {
    case OpaquePayload:
    case LoadTermRoot:
    case LoadConstant:
      hasher_.u32(operation.index);
      return;
    case ApplySemantic:
      hasher_.u64(operator_index(operation.index));
      break;
    case ApplyExtension:
    case CallProvider:
      hasher_.u32(operation.index);
      break;
    case ConstructCollection:
      hasher_.u64(operation.index);
      break;
    case RegisterCompiledRule:
      hasher_.u32(operation.index).u32(operation.extra);
      return;
    case RegisterRuleDispatch:  // its number stands between head and pattern
      hasher_.u32(operands[0].value).u32(operation.index).u32(operands[1].value).u32(operands[2].value);
      return;
    case EnterScope:
      hasher_.u64(operands.size());
      break;
    case Index:
    case StoreIndex:
    case ReadBinding:
    case WriteBinding:
    case ExitScope:
    case Guard:
    case OpaqueUnary:
    case Move:
      break;
  }
  write(operation.operands);
  if (operation.kind == Index || operation.kind == StoreIndex) {
    for (const auto& spec : module_.index_specs[operation.index]) hash_index_spec(hasher_, spec);
  } else if (operation.kind == WriteBinding) {
    hasher_.u64(operation.mode).u64(operation.delayed);
  } else if (operation.kind == Guard) {
    hasher_.u8(operation.mode);
    if (operation.mode == 0) hasher_.u32(operation.index);
  }
}

}  // namespace

uint64_t ModuleFingerprint::of_module(const ExecutionModule& module) {
  Stream stream(module);
  stream.write();
  return stream.finish();
}

void hash_index_spec(SipHash13& hasher, const morvex_types::IndexSpec& spec) {
  using morvex_types::IndexSpec;
  struct Payload {
    SipHash13& hasher;
    void number(int64_t value) { hasher.u64(static_cast<uint64_t>(value)); }
    void operator()(const IndexSpec::Position& form) { number(form.position); }
    void operator()(const IndexSpec::Linear& form) { number(form.position); }
    void operator()(const IndexSpec::FromEnd& form) { number(form.offset); }
    void operator()(const IndexSpec::Span& form) { number(form.start), number(form.end), number(form.step); }
    void operator()(const IndexSpec::Reference& form) { hasher.u32(form.identifier); }
    void operator()(const IndexSpec::Nested& form) {
      for (const IndexSpec& index : form.indices) hash_index_spec(hasher, index);
    }
    void operator()(const IndexSpec::Colon&) {}
    void operator()(const IndexSpec::All&) {}
  };
  hasher.u64(spec.form.index());
  std::visit(Payload{hasher}, spec.form);
}

}  // namespace morvex_engine::execution::ir
