// RequestLowering: turns one request into the blocks of a module.
//
// Each `lower_` function with a block id creates that block and any further ones, and leaves the answer of every path
// in a `Return`, or rejects. Expressions become operations of one block. Identifiers are taken in the order in which
// the functions are written, and fingerprints depend on it.
//
// In the request of a rule the parameters stand for terms that each call puts in: they are loaded and never read as
// names. What mentions one is noted in `captures`.
#pragma once

#include <optional>
#include <span>
#include <unordered_set>
#include <variant>
#include <vector>

#include "morvex-engine/src/api/request/control_plan.hpp"
#include "morvex-engine/src/execution/compiler/bind_request.hpp"
#include "morvex-engine/src/execution/compiler/builder.hpp"
#include "morvex-engine/src/execution/compiler/parameters.hpp"
#include "morvex-engine/src/names.hpp"

namespace morvex_engine {
class Session;
}

namespace morvex_engine::execution::compiler {

using morvex_ir::SemanticOperator;
using morvex_numeric::NumericValue;

class RequestLowering {
 public:
  explicit RequestLowering(Session& session, std::span<const SymbolId> parameters = {});

  Result<void> lower_request(BlockId block, const MorvexRequest& request);
  Result<void> lower_term(BlockId block, TermId term);
  Result<void> lower_command(BlockId block, const SessionCommand& command);
  Result<void> lower_control(BlockId block, const ControlPlan& plan);
  void lower_provider_call(BlockId block, uint64_t question);

  // The module, and what its calls have to fill in.
  Result<VerifiedModule> finish() && { return std::move(builder_).finish(); }
  RuleParameters& captures() { return captures_; }

 private:
  // Values that a loop runs over: these terms, or first, first + step, ... , last.
  struct Progression {
    int64_t first, step, last;
    uint64_t count;
  };
  using LoopValues = std::variant<std::vector<TermId>, Progression>;

  // Definitions
  void lower_write(BlockId block, SymbolId symbol, ConstantValue value, BindingOrigin origin);
  Result<void> lower_define_capture(BlockId block, const command::Define& define);
  Result<void> lower_define_evaluated(BlockId block, const command::Define& define);
  SsaValueId write_binding(Code& code, SsaValueId key, SsaValueId value, BindingOrigin origin, bool delayed = false);

  // Control forms
  Result<void> lower(BlockId block, const control::Sequence& plan);
  Result<void> lower(BlockId block, const control::Branch& plan);
  Result<void> lower(BlockId block, const control::Cond& plan);
  Result<void> lower(BlockId block, const control::LoopWhile& plan);
  Result<void> lower(BlockId block, const control::CountedLoop& plan);
  Result<void> lower(BlockId block, const control::Iterate& plan);
  Result<void> lower(BlockId block, const control::Recover& plan);
  Result<void> lower(BlockId block, const control::Reject& plan);
  Result<void> lower(BlockId block, const control::LocalScope& plan) { return lower_scope(block, plan.body); }
  Result<void> lower(BlockId block, const control::LexicalScope& plan) { return lower_scope(block, plan.body); }
  Result<void> lower(BlockId block, const control::DynamicScope& plan) { return lower_scope(block, plan.body); }
  Result<void> lower(BlockId block, const control::EarlyReturn& plan);
  Result<void> lower_scope(BlockId block, const MorvexRequest& body);
  template <class LowerBody>
  Result<void> in_scope(BlockId block, LowerBody lower_body);
  void lower_unit(BlockId block);
  Result<void> lower_unrolled_loop(BlockId block, SymbolId variable, std::span<const TermId> items,
                                   const MorvexRequest& body);
  Result<void> lower_progression(BlockId block, SymbolId variable, const Progression& values,
                                 const MorvexRequest& body);

  // Bodies of tables
  bool reaches_further(TermId body, SymbolId variable) const;
  TermId declaring_body(SymbolId variable, TermId body);

  // Parts and patterns
  Result<void> lower(BlockId block, const control::Index& plan);
  Result<void> lower(BlockId block, const control::StoreIndex& plan);
  Result<void> lower(BlockId block, const control::Match& plan);
  Result<void> lower(BlockId block, const control::CollectMatches& plan);
  Result<void> lower(BlockId block, const control::CollectRejects& plan);
  Result<void> lower_collect(BlockId block, TermId source, const control::TermPattern& pattern, bool rejects);
  Result<void> lower_pattern_test(BlockId block, SemanticOperator head, TermId subject,
                                  const control::TermPattern& pattern, bool rejects);

  // Expressions
  Result<SsaValueId> lower_pure_expr(Code& code, TermId term);
  Result<SsaValueId> lower_predicate_expr(Code& code, TermId term);
  Result<SsaValueId> lower_closure(Code& code, TermId function);
  struct Frame;
  Result<void> open_term(Code& code, TermId term, std::vector<Frame>& frames, std::vector<SsaValueId>& values);
  Frame open_application(TermId term, SemanticOperator head);
  Frame open_call(TermId call);
  bool has_assignment(TermId call);  // in an argument, where it would be evaluated
  SsaValueId close(Code& code, const Frame& frame, Values values);
  SsaValueId construct(Code& code, morvex_ir::CollectionKind kind, Values items);
  SsaValueId apply(Code& code, SemanticOperator head, Values arguments);
  template <class Combine>
  std::vector<SsaValueId> in_runs(Values values, Combine combine);
  // A term as it stands: the whole, or the part of it that the path leads to.
  Result<SsaValueId> hold(Code& code, TermId whole, CapturePath path = {});
  bool mentions_parameter(TermId term) const { return mentions(session_, term, parameters_); }
  bool mentions_parameter(const control::TermPattern& pattern) const {
    return mentions(session_, pattern, parameters_);
  }
  bool is_parameter(SymbolId symbol) const;

  // Operands of loops
  Result<SymbolId> require_symbol_atom(TermId term) const;
  Result<LoopValues> loop_values(TermId term) const;
  Result<Progression> progression(std::span<const TermId> bounds) const;
  std::vector<TermId> terms_of(const Progression& values);
  bool is_range(TermId term) const;
  bool has_computed_bounds(TermId range) const;
  std::optional<int64_t> literal_integer(TermId term) const;
  std::optional<Progression> evenly_spaced(std::span<const TermId> items) const;

  Session& session_;
  const morvex_ir::TermStore& terms_;
  std::span<const SymbolId> parameters_;
  ModuleBuilder builder_;
  RuleParameters captures_;
  std::unordered_set<TermId> without_assignment_;
};

// Whether the operator gets the argument as it is written.
bool holds(const Session& session, SemanticOperator head, size_t position, morvex_ir::Children arguments);

// Failures with a word under "reason", and those of loop and pattern operands under "status".
Diagnostic refuse(std::string_view reason);
Diagnostic refuse_operand(std::string_view status);
Diagnostic missing_term();

}  // namespace morvex_engine::execution::compiler
