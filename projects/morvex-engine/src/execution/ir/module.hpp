// The intermediate form that a request is compiled into before it runs: blocks of operations in static single
// assignment form.
//
// Every value is defined once, by a block parameter or an operation. Control passes between blocks only through
// terminators, whose edges carry one argument for each parameter of the target. Side effects are ordered by effect
// tokens. Terms are not copied into a module: it refers to those of the session.
//
// A module is built by the compiler, sealed with its fingerprint, verified once and then only read.
#pragma once

#include <compare>
#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <variant>
#include <vector>

#include "morvex-types/src/ids.hpp"
#include "morvex-types/src/index_spec.hpp"

namespace morvex_engine::execution::ir {

struct SsaValueId {
  uint32_t value = 0;
  friend auto operator<=>(SsaValueId, SsaValueId) = default;
};
struct BlockId {  // unique within its region
  uint32_t value = 0;
  friend auto operator<=>(BlockId, BlockId) = default;
};
struct RegionId {
  uint32_t value = 0;
  friend auto operator<=>(RegionId, RegionId) = default;
};
struct EffectToken {  // a point in the order of side effects
  uint32_t value = 0;
  friend auto operator<=>(EffectToken, EffectToken) = default;
};
struct ExitId {
  uint32_t value = 0;
  friend auto operator<=>(ExitId, ExitId) = default;
};

// What an operation produces or a parameter receives. Carried and fingerprinted; no check depends on it.
enum class ValueKind : uint8_t { Boolean = 1, Symbol = 2, Term = 3, Value = 4, Scope = 7, Unit = 8 };

enum class EffectKind : uint8_t {
  BindingRead = 0,
  BindingWrite = 1,
  ScopeEnter = 2,
  ScopeExit = 3,
  ProviderCall = 4,
  ProviderResult = 5,
  Loop = 7,
};

struct TypedValue {
  SsaValueId value;
  ValueKind kind = ValueKind::Term;
};
using BlockParam = TypedValue;

struct ConstantValue {
  enum class Kind : uint8_t { Bool, Symbol, Term, Value, Unit };
  Kind kind = Kind::Unit;
  uint32_t payload = 0;  // 0 or 1, or the number of the symbol, term or stored value

  static ConstantValue boolean(bool value) { return {Kind::Bool, value}; }
  static ConstantValue symbol(morvex_types::SymbolId id) { return {Kind::Symbol, id.value}; }
  static ConstantValue term(morvex_types::TermId id) { return {Kind::Term, id.value}; }
  static ConstantValue value(morvex_types::ValueId id) { return {Kind::Value, id.value}; }
  static ConstantValue unit() { return {}; }
};

struct CapturedRoot {
  uint32_t form = 0;  // 0: `term`. The compiler builds no other, and code generation refuses to load one
  morvex_types::TermRef term{};
  uint32_t value = 0;  // of the other forms
};

struct EffectEdge {
  EffectToken token;
  std::optional<EffectToken> predecessor;  // the token that must come before it
  EffectKind kind = EffectKind::BindingRead;
};

struct GuardExit {
  ExitId id;
  uint8_t kind = 0;
  std::optional<uint32_t> value;
  std::string name;
};

struct ProviderCallDescriptor {
  uint32_t id = 0;         // its own position in the module
  uint32_t operator_ = 0;  // the code that the provider's capability is derived from
  std::string name;
  ValueKind result_kind = ValueKind::Unit;
  uint8_t flag = 1;
  std::optional<uint64_t> request;  // position among the session's pending domain requests
};

// A run of entries in `ExecutionModule::operands`.
struct OperandRange {
  uint32_t first = 0;
  uint32_t count = 0;
};

// The comment gives the operands in order, then what else the operation carries.
enum class OperationKind : uint8_t {
  OpaquePayload,         // ; index: any number. Never built, never run
  LoadTermRoot,          // ; index: the captured root
  LoadConstant,          // ; index: the constant
  ApplySemantic,         // arguments; index: the byte of the semantic operator
  ApplyExtension,        // arguments; index: the extension head
  ConstructCollection,   // items; index: the collection kind, extra: its parameter
  Index,                 // target; index: the row of index specifications
  StoreIndex,            // target, value; index: the row of index specifications
  ReadBinding,           // key
  WriteBinding,          // key, value; mode, delayed
  RegisterRuleDispatch,  // head, pattern, replacement; index: the dispatch parameter
  RegisterCompiledRule,  // ; index, extra: its two numbers
  EnterScope,            // the parent, or nothing
  ExitScope,             // scope
  CallProvider,          // arguments; index: the descriptor
  Guard,                 // condition; mode: 0 leaves through the exit `index`, 1 rejects
  OpaqueUnary,           // one value. Never built, never run
  Move,                  // source
};

struct Operation {
  OperationKind kind = OperationKind::OpaquePayload;
  ValueKind result_kind = ValueKind::Term;
  uint8_t mode = 0;
  uint8_t delayed = 0;
  std::optional<SsaValueId> result = {};
  std::optional<EffectToken> effect_in = {};  // both tokens or neither
  std::optional<EffectToken> effect_out = {};
  OperandRange operands = {};
  uint32_t index = 0;
  uint32_t extra = 0;
};

struct Edge {
  BlockId target;          // in the same region
  OperandRange arguments;  // one for each parameter of the target
};

struct Branch {
  SsaValueId condition;
  Edge then;
  Edge else_;
};
struct SwitchCase {
  uint32_t key = 0;
  Edge edge;
};
struct Switch {
  SsaValueId scrutinee;
  std::vector<SwitchCase> cases;
  Edge default_;
};
struct Return {
  OperandRange values;
};
struct Reject {
  std::optional<ExitId> exit;
};
struct Suspend {
  OperandRange values;
  Edge resume;
};
// The compiler writes `Branch`, `Return` of one value and `Reject` without exit. A jump is a `Branch` on a freshly
// loaded true, with two equal edges.
using Terminator = std::variant<Branch, Switch, Return, Reject, Suspend>;

// Calls `visit` with each edge, in the order in which the successors of a block are counted.
template <class Visit>
void for_each_edge(const Terminator& terminator, Visit&& visit) {
  if (const Branch* branch = std::get_if<Branch>(&terminator)) {
    visit(branch->then);
    visit(branch->else_);
  } else if (const Switch* choice = std::get_if<Switch>(&terminator)) {
    for (const SwitchCase& one : choice->cases) visit(one.edge);
    visit(choice->default_);
  } else if (const Suspend* end = std::get_if<Suspend>(&terminator)) {
    visit(end->resume);
  }
}

struct BasicBlock {
  BlockId id;
  std::vector<BlockParam> params;
  std::vector<Operation> ops;
  Terminator terminator;
};

struct Region {
  RegionId id;
  BlockId entry;
  std::vector<ValueKind> result_kinds;
  std::vector<BasicBlock> blocks;  // in the order of their creation
};

struct ExecutionModule {
  std::vector<TypedValue> inputs;  // always empty
  std::vector<ConstantValue> constants;
  std::vector<CapturedRoot> captured_roots;
  std::vector<EffectEdge> effect_edges;
  std::vector<GuardExit> exits;  // always empty
  std::vector<ProviderCallDescriptor> provider_calls;
  std::vector<Region> regions;  // always one
  uint64_t fingerprint = 0;     // `ModuleFingerprint::of_module` of the rest

  // Shared by all blocks.
  std::vector<SsaValueId> operands;
  std::vector<std::vector<morvex_types::IndexSpec>> index_specs;

  std::span<const SsaValueId> operands_at(OperandRange range) const {
    return std::span(operands).subspan(range.first, range.count);
  }
};

// The values an operation uses, in the order in which they are checked.
inline std::span<const SsaValueId> operands_of(const ExecutionModule& module, const Operation& operation) {
  return module.operands_at(operation.operands);
}

}  // namespace morvex_engine::execution::ir
