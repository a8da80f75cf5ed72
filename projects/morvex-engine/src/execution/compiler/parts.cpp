// Reading and changing parts of a value, and testing terms against patterns.
//
// A term without names and calls is tested here and now. Any other one has to be evaluated first, so the pattern
// travels with the program as a stored value.
#include <algorithm>

#include "morvex-engine/src/execution/compiler/lowering.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine::execution::compiler {

using control::TermPattern;
using enum morvex_ir::SemanticOperator::Kind;

Result<void> RequestLowering::lower(BlockId block, const control::Index& plan) {
  Code code;
  const SsaValueId target = TRY(lower_pure_expr(code, plan.target));
  const SsaValueId part =
      builder_.emit(code, {.kind = OperationKind::Index, .index = builder_.add_index_specs(plan.specs)}, {&target, 1});
  builder_.end_with_return(block, std::move(code), part);
  return {};
}

// A name gets the changed whole and the answer is the value stored; otherwise the changed whole is the answer.
Result<void> RequestLowering::lower(BlockId block, const control::StoreIndex& plan) {
  const auto name = plan.write_back ? terms_.symbol(plan.target) : std::nullopt;
  Code code;
  SsaValueId key, target, value;
  if (name) {
    value = TRY(lower_pure_expr(code, plan.value));  // first, since it may store into the same name
    key = builder_.load(code, ConstantValue::symbol(*name));
    target = builder_.emit(code, {.kind = OperationKind::ReadBinding}, {&key, 1});
  } else {
    target = TRY(lower_pure_expr(code, plan.target));
    value = TRY(lower_pure_expr(code, plan.value));
  }
  const SsaValueId changed =
      builder_.emit(code, {.kind = OperationKind::StoreIndex, .index = builder_.add_index_specs(plan.specs)},
                    std::array{target, value});
  if (name) write_binding(code, key, changed, BindingOrigin::Ordinary);
  builder_.end_with_return(block, std::move(code), name ? value : changed);
  return {};
}

namespace {

// Whether nothing in the pattern has to be evaluated. What mentions a parameter is never literal.
bool is_literal(const morvex_ir::TermStore& terms, const TermPattern& pattern) {
  return std::ranges::all_of(morvex_rewriter::literals_of(pattern),
                             [&](TermId term) { return terms.is_literal(term); });
}

}  // namespace

Result<void> RequestLowering::lower(BlockId block, const control::Match& plan) {
  if (!terms_.is_literal(plan.subject) || !is_literal(terms_, plan.pattern)) {
    return lower_pattern_test(block, Matches, plan.subject, plan.pattern, false);
  }
  morvex_rewriter::BindingMap bindings;
  const bool matches = morvex_rewriter::match_pattern(terms_, plan.subject, plan.pattern, bindings);
  return lower_term(block, session_.terms.push(matches));
}

Result<void> RequestLowering::lower(BlockId block, const control::CollectMatches& plan) {
  return lower_collect(block, plan.source, plan.pattern, false);
}
Result<void> RequestLowering::lower(BlockId block, const control::CollectRejects& plan) {
  return lower_collect(block, plan.source, plan.pattern, true);
}

Result<void> RequestLowering::lower_collect(BlockId block, TermId source, const TermPattern& pattern, bool rejects) {
  const bool is_collection = terms_.is_kind(source, morvex_ir::TermKind::Collection);
  if (!terms_.contains(source) || (terms_.is_literal(source) && !is_collection)) {
    return refuse_operand(rejects ? "collect_rejects_source_not_collection" : "collect_matches_source_not_collection");
  }
  if (!terms_.is_literal(source) || !is_literal(terms_, pattern)) {
    return lower_pattern_test(block, CollectMatches, source, pattern, rejects);
  }
  std::vector<TermId> kept;
  for (TermId item : terms_.children(source)) {
    morvex_rewriter::BindingMap bindings;
    if (morvex_rewriter::match_pattern(terms_, item, pattern, bindings) != rejects) kept.push_back(item);
  }
  return lower_term(block, session_.terms.push_collection(morvex_ir::list_kind, kept));
}

Result<void> RequestLowering::lower_pattern_test(BlockId block, SemanticOperator head, TermId subject,
                                                 const TermPattern& pattern, bool rejects) {
  Code code;
  const SsaValueId value = TRY(lower_pure_expr(code, subject));
  const ValueId stored = session_.values.insert(std::make_unique<const StoredPattern>(pattern, rejects));
  const SsaValueId test = builder_.load(code, ConstantValue::value(stored));
  if (mentions_parameter(pattern)) captures_.patterns.push_back({test.value, stored});
  const SsaValueId answer = apply(code, head, std::array{value, test});
  builder_.end_with_return(block, std::move(code), answer);
  return {};
}

}  // namespace morvex_engine::execution::compiler
