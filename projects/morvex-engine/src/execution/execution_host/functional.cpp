// Functions applied to arguments and lists, rules, and tests against patterns.
//
// What applies a function runs a request for each call, inside the running one. Whatever an operation can't work on
// stays as it was asked.
#include <algorithm>
#include <unordered_map>
#include <unordered_set>

#include "base/src/stack_guard.hpp"
#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/execution/execution_host/dispatch_functions.hpp"
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "morvex-engine/src/prices.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/apply.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-engine/src/terms/map.hpp"
#include "morvex-engine/src/terms/patterns.hpp"
#include "morvex-engine/src/terms/search.hpp"

namespace morvex_engine {

namespace {

// Whether this many arguments are enough for the function; an operator value takes any number.
bool takes(const Session& session, TermId function, size_t arguments) {
  if (is_operator_value(session.terms, function)) return true;
  const auto parameters = function_binders(session, function);
  return parameters && takes_arguments(session, *parameters, arguments);
}

// The operands, the first of them a function.
Result<std::vector<TermId>> function_and_operands(ExecutionHost& host, Args operands) {
  std::vector<TermId> terms = TRY(host.slots_as_terms(operands));
  terms[0] = function_by_name(host.session(), terms[0]);
  return terms;
}

}  // namespace

// ---- Functions applied to arguments

Outcome apply_apply(ExecutionHost& host, SemanticOperator operation, Args operands) {
  Session& session = host.session();
  const std::vector<TermId> terms = TRY(function_and_operands(host, operands));
  const TermId function = terms[0];
  if (!is_list(session, terms[1])) return answer(push_semantic(session, operation, terms));
  const Terms items = session.terms.children(terms[1]);
  if (!spend(session, place_steps(items.size()))) return budget_exceeded();
  if (!is_operator_value(session.terms, function)) {
    return answer(TRY(evaluate_apply_head_terms(session, function, items)));
  }
  return answer(TRY(re_eval_term(session, rebuild_application(session, function, items))));
}

Outcome apply_apply_head(ExecutionHost& host, SemanticOperator operation, Args operands) {
  if (operands.empty()) return unsupported(operation);
  Session& session = host.session();
  const TermId named = TRY(host.slot_as_term(operands[0]));
  const Args arguments = operands.subspan(1);
  if (const TermId function = function_by_name(session, named); function != named) {
    // The arguments are values. To evaluate them again with the call would make a loop that adds to a list quadratic.
    if (StackGuard::low()) return too_deep();
    const auto head = *session.terms.head(function);
    return head.semantic() ? host.apply_semantic(head.semantic()->discriminant(), arguments)
                           : host.apply_extension(head.extension()->value, arguments);
  }
  return answer(TRY(evaluate_apply_head_terms(session, named, TRY(host.slots_as_terms(arguments)))));
}

// ---- Functions applied to the items of lists

Outcome apply_map(ExecutionHost& host, SemanticOperator operation, Args operands) {
  Session& session = host.session();
  const std::vector<TermId> terms = TRY(function_and_operands(host, operands));
  if (!is_list(session, terms[1]) || !takes(session, terms[0], 1)) {
    return answer(push_semantic(session, operation, terms));
  }
  std::vector<TermId> results;
  for (TermId item : session.terms.children(terms[1])) {
    results.push_back(TRY(map_apply_one(session, terms[0], item)));
  }
  return answer(TRY(new_list(session, results)));
}

Outcome apply_map_indexed(ExecutionHost& host, SemanticOperator operation, Args operands) {
  Session& session = host.session();
  const std::vector<TermId> terms = TRY(function_and_operands(host, operands));
  const auto parameters = function_binders(session, terms[0]);
  const auto unevaluated = [&] { return answer(push_semantic(session, operation, terms)); };
  if (!is_list(session, terms[1]) || !parameters || !takes_arguments(session, *parameters, 2)) return unevaluated();
  std::vector<TermId> results;
  for (TermId item : session.terms.children(terms[1])) {
    const TermId position = TRY(new_list(session, {push_int(session, static_cast<int64_t>(results.size()) + 1)}));
    const auto result = TRY(try_apply_callable(session, terms[0], {item, position}));
    if (!result) return unevaluated();
    results.push_back(*result);
  }
  return answer(TRY(new_list(session, results)));
}

Outcome apply_map_thread(ExecutionHost& host, SemanticOperator operation, Args operands) {
  Session& session = host.session();
  const TermStore& store = session.terms;
  const std::vector<TermId> terms = TRY(function_and_operands(host, operands));
  const auto unevaluated = [&] { return answer(push_semantic(session, operation, terms)); };
  if (!is_list(session, terms[1])) return unevaluated();
  const Terms lists = store.children(terms[1]);
  if (lists.empty()) return unevaluated();
  if (!spend(session, lists.size())) return budget_exceeded();
  const size_t length = store.children(lists[0]).size();
  for (TermId list : lists) {
    if (!is_list(session, list) || store.children(list).size() != length) return unevaluated();
  }

  std::vector<TermId> results;
  std::vector<TermId> arguments(lists.size());
  for (size_t at = 0; at < length; ++at) {
    if (!spend(session, lists.size())) return budget_exceeded();
    for (size_t list = 0; list < lists.size(); ++list) arguments[list] = store.children(lists[list])[at];
    if (is_operator_value(store, terms[0])) {
      results.push_back(TRY(re_eval_term(session, rebuild_application(session, terms[0], arguments))));
    } else {
      const auto result = TRY(try_apply_callable(session, terms[0], arguments));
      if (!result) return unevaluated();
      results.push_back(*result);
    }
  }
  return answer(TRY(new_list(session, results)));
}

Outcome apply_map_at(ExecutionHost& host, SemanticOperator operation, Args operands) {
  Session& session = host.session();
  const std::vector<TermId> terms = TRY(function_and_operands(host, operands));
  const Terms items = session.terms.children(terms[1]);
  const int64_t position = exact_integer(session.terms, terms[2]).value_or(0);
  const bool inside = position >= 1 && static_cast<uint64_t>(position) <= items.size();
  if (!is_list(session, terms[1]) || !inside || !takes(session, terms[0], 1)) {
    return answer(push_semantic(session, operation, terms));
  }
  // The call comes first: it may get here again, and each level would hold a copy that isn't paid for yet.
  const size_t at = static_cast<size_t>(position) - 1;
  const TermId item = TRY(map_apply_one(session, terms[0], items[at]));
  std::vector<TermId> changed(items.begin(), items.end());
  changed[at] = item;
  return answer(TRY(new_list(session, changed)));
}

Outcome apply_map_all(ExecutionHost& host, SemanticOperator operation, Args operands) {
  Session& session = host.session();
  const std::vector<TermId> terms = TRY(function_and_operands(host, operands));
  const bool is_function = is_operator_value(session.terms, terms[0]) || function_binders(session, terms[0]);
  // Only lists are entered, so the arguments of a call would be passed over.
  const auto is_call = [&](TermId part) { return session.terms.head(part) && !is_operator_value(session.terms, part); };
  if (!is_function || has_unknown_item(session, terms[1]) || TRY(search_parts(session, terms[1], is_call))) {
    return answer(push_semantic(session, operation, terms));
  }
  return answer(TRY(map_all_recursive(session, terms[0], terms[1])));
}

// ---- Rules and patterns

Outcome apply_form(ExecutionHost& host, SemanticOperator operation, Args operands) {
  return host.apply_residual_echo(operation, operands);
}

// In the matrix-surface mode the compiler hands over the whole function, the list of its free names and the list of
// their values.
Outcome apply_function(ExecutionHost& host, SemanticOperator operation, Args operands) {
  Session& session = host.session();
  const TermStore& store = session.terms;
  const std::vector<TermId> terms = TRY(host.slots_as_terms(operands));
  if (!session.matrix_surface_mode || terms.size() != 3 || !store.is_application(terms[0], operation)) {
    return apply_form(host, operation, operands);
  }
  const Terms names = store.children(terms[1]), values = store.children(terms[2]);
  morvex_rewriter::BindingMap known;
  for (size_t at = 0; at < std::min(names.size(), values.size()); ++at) {
    const auto name = store.symbol(names[at]);
    if (name && names[at] != values[at]) known.insert(*name, values[at]);
  }
  return answer(substitute_binds(session, terms[0], known));
}

namespace {

// The variables of a derivative, integral, limit, series, sum, product or equation that stayed. The heads go by name,
// since a form that isn't built, D[f, x, y], has no operator.
std::vector<TermId> bound_variables(const Session& session, std::string_view head, Terms operands) {
  constexpr std::string_view with_iterators[] = {"D",       "Differentiate", "Integrate",     "NIntegrate",
                                                 "Limit",   "Series",        "LaurentSeries", "Asymptotic",
                                                 "Residue", "Sum",           "Product"};
  constexpr std::string_view with_list[] = {"Grad", "Jacobian", "Hessian", "Div", "Divergence", "Curl", "Solve"};
  constexpr std::string_view transforms[] = {"LaplaceTransform", "FourierTransform", "ZTransform"};
  const TermStore& terms = session.terms;
  const auto is_among = [&](const auto& heads) { return std::ranges::find(heads, head) != std::end(heads); };
  if (operands.size() < 2) return {};
  if (is_among(transforms)) return {operands[1]};
  if (is_among(with_list)) {
    const Terms listed = is_list(session, operands[1]) ? terms.children(operands[1]) : operands.subspan(1, 1);
    return {listed.begin(), listed.end()};
  }
  if (!is_among(with_iterators)) return {};
  std::vector<TermId> variables;
  for (TermId iterator : operands.subspan(1)) {
    // x, {x, 0, 1} or x -> 0. In {n} stands a count.
    const bool has_bounds = is_list(session, iterator) || terms.is_application(iterator, SemanticOperator::Rule);
    variables.push_back(has_bounds && terms.children(iterator).size() > 1 ? terms.children(iterator)[0] : iterator);
  }
  return variables;
}

// Replacing finds parts as they stand, and takes every name for a free one. This tells where that isn't good enough.
class LeftSides {
 public:
  LeftSides(Session& session, std::span<const Replacement> rules) : session_(session), terms_(session.terms) {
    for (const Replacement& rule : rules) {
      has_literal_ |= terms_.is_literal(rule.literal);
      if (const auto name = symbol_name(session, rule.literal)) names_.insert(*name);
      if (has_name(session, rule.by)) bringing_.push_back({session.as_written(rule.literal), rule.by});
      if (session.matrix_surface_mode || terms_.is_literal(rule.literal) || terms_.children(rule.literal).empty())
        continue;
      const TermId written = session.as_written(rule.literal), sorted = sorted_form(session, written);
      compounds_.insert(written);
      if (sorted_.insert(sorted).second && is_sum_or_product(terms_, sorted)) sums_and_products_.push_back(sorted);
    }
  }

  Result<bool> would_go_wrong_in(TermId term) {
    // A number may be in the value of an opaque term.
    if (has_literal_ && has_unknown_part(session_, term)) return true;
    if (names_.empty() && compounds_.empty() && bringing_.empty()) return false;
    const auto is_replaced = [&](TermId part) { return compounds_.contains(part); };
    const auto goes_wrong = [&](TermId part) {
      return !terms_.node(part).is_atom() && !is_replaced(part) && (is_named(part) || is_missed(part));
    };
    return search_parts(session_, session_.as_written(term), goes_wrong, is_replaced);
  }

 private:
  // Its head is a left side, or a variable that it binds; or that variable would catch a name on a right side.
  bool is_named(TermId part) {
    const auto head = names_.empty() && bringing_.empty() ? std::nullopt : head_name(session_, part);
    if (!head || names_.contains(*head)) return head.has_value();
    if (session_.matrix_surface_mode) return false;
    return std::ranges::any_of(bound_variables(session_, *head, terms_.children(part)), [&](TermId variable) {
      const auto name = terms_.symbol(variable);
      return name && (names_.contains(terms_.symbols.name(*name)) || is_brought_into(part, *name));
    });
  }

  // The variable stands in what a rule would put into the question. The rules are searched once for each variable,
  // since many questions may have the same.
  bool is_brought_into(TermId question, SymbolId variable) {
    const auto [known, is_new] = left_sides_bringing_.try_emplace(variable);
    std::unordered_set<TermId>& left_sides = known->second;
    if (is_new) {
      for (const Replacement& rule : bringing_) {
        if (!spend(session_, 1)) return true;
        if (morvex_rewriter::occurs_free(terms_, rule.by, variable)) left_sides.insert(rule.literal);
      }
    }
    const auto is_left_side = [&](TermId part) { return left_sides.contains(part); };
    return !left_sides.empty() && any_part(terms_, question, is_left_side, session_.meter());
  }

  // It is a left side in another order, or a sum or product that has all operands of one.
  bool is_missed(TermId part) const {
    if (compounds_.empty()) return false;
    const TermId sorted = sorted_form(session_, part);
    if (sorted_.contains(sorted)) return true;
    if (!is_sum_or_product(terms_, part)) return false;
    const Terms operands = terms_.children(sorted);
    return std::ranges::any_of(sums_and_products_, [&](TermId left) {
      if (!spend(session_, 1 + operands.size() / 16)) return true;
      return terms_.head(left) == terms_.head(part) && std::ranges::includes(operands, terms_.children(left));
    });
  }

  Session& session_;
  const TermStore& terms_;
  bool has_literal_ = false;
  std::unordered_set<std::string_view> names_;
  std::vector<Replacement> bringing_;  // the rules whose right sides hold names, with the left sides as written
  std::unordered_map<SymbolId, std::unordered_set<TermId>> left_sides_bringing_;  // by variable, as far as asked
  std::unordered_set<TermId> compounds_, sorted_;  // as written, and in their sorted forms
  std::vector<TermId> sums_and_products_;          // sorted
};

}  // namespace

Outcome apply_replace_all(ExecutionHost& host, SemanticOperator operation, Args operands) {
  Session& session = host.session();
  const TermStore& store = session.terms;
  const std::vector<TermId> terms = TRY(host.slots_as_terms(operands));
  if (!spend(session, store.children(terms[1]).size())) return budget_exceeded();
  std::vector<Replacement> rules = replacements_in(session, terms[1]);
  const auto unevaluated = [&] { return answer(push_semantic(session, operation, terms)); };
  const auto is_pattern = [&](const Replacement& rule) { return has_pattern(session, rule.literal); };
  if (rules.empty() || std::ranges::any_of(rules, is_pattern)) return unevaluated();
  if (!session.matrix_surface_mode && has_unknown_item(session, terms[1])) return unevaluated();  // it may be a rule
  // A rule has evaluated its left side, unless it comes from Solve or from the matrix-surface mode.
  for (Replacement& rule : rules) {
    const auto name = store.symbol(rule.literal);
    if (name ? session.find_binding(*name).has_value() : session.matrix_surface_mode) {
      rule.literal = TRY(re_eval_term(session, rule.literal));
    }
  }
  if (TRY(LeftSides(session, rules).would_go_wrong_in(terms[0]))) return unevaluated();
  const TermId replaced = replace_literals(session, terms[0], rules);
  const bool has_stayed = has_unknown_part(session, terms[0]);  // and may hold another replacement
  return answer(TRY(has_stayed ? evaluate_value(session, replaced) : re_eval_term(session, replaced)));
}

namespace {

// What terms are tested with: a pattern that the request brought along, or a term that is to be met as it stands.
struct Test {
  Session& session;
  const StoredPattern pattern;
  const bool is_stored;

  bool operator()(TermId term) const {
    morvex_rewriter::BindingMap bindings;
    return match_pattern(session.terms, term, pattern.pattern, bindings) != pattern.rejects;
  }
  // Not when the term or the pattern has something opaque in it.
  bool can_judge(TermId term) const {
    const auto is_open = [&](TermId part) { return has_unknown_part(session, part); };
    return !is_open(term) && std::ranges::none_of(morvex_rewriter::literals_of(pattern.pattern), is_open);
  }
};

Result<Test> test_of(ExecutionHost& host, SlotValue slot) {
  Session& session = host.session();
  if (slot.is(SlotValue::Kind::Value)) {
    const StoredValue* value = session.values.find(slot.as_value());
    const auto* stored = value ? std::get_if<std::unique_ptr<const StoredPattern>>(value) : nullptr;
    if (stored) return Test{session, {TRY(with_values(session, (*stored)->pattern)), (*stored)->rejects}, true};
  }
  const TermId term = TRY(host.slot_as_term(slot));
  TRY(search_parts(session, term, [&](TermId) { return !spend(session, 4); }));  // each part becomes one of the pattern
  return Test{session, {structural_pattern_from_term(session, term)}, false};
}

// A pattern that the request brought along can't be written out, so the request is refused as one that can't be
// compiled.
Outcome untested(ExecutionHost& host, SemanticOperator operation, Args operands, const Test& test) {
  if (!test.is_stored) return host.unevaluated(operation, operands);
  return Diagnostic(DiagnosticCode::UnsupportedOperation)
      .detail("component", "ExecutionCompiler")
      .detail("status",
              test.pattern.rejects ? "collect_rejects_source_not_collection" : "collect_matches_source_not_collection");
}

}  // namespace

Outcome apply_collect_matches(ExecutionHost& host, SemanticOperator operation, Args operands) {
  Session& session = host.session();
  const TermId list = TRY(host.slot_as_term(operands[0]));
  const Test fits = TRY(test_of(host, operands[1]));
  if (!is_list(session, list) || !fits.can_judge(list)) return untested(host, operation, operands, fits);
  if (!spend(session, session.terms.children(list).size())) return budget_exceeded();
  std::vector<TermId> chosen;
  for (TermId item : session.terms.children(list)) {
    if (fits(item)) chosen.push_back(item);
  }
  return answer(TRY(new_list(session, chosen)));
}

Outcome apply_matches(ExecutionHost& host, SemanticOperator operation, Args operands) {
  const TermId term = TRY(host.slot_as_term(operands[0]));
  const Test fits = TRY(test_of(host, operands[1]));
  return fits.can_judge(term) ? answer(fits(term)) : untested(host, operation, operands, fits);
}

}  // namespace morvex_engine
