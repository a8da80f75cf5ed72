// A request of its own for every fold would compile and run the whole term again at every level of a rule, and as a
// tree. The workspace goes up the term once instead and calls the routines that the host would call. Whatever might
// take another way through the host (lists, truth values, names with values, all other heads) gets its request after
// all, so both always agree.
#include "morvex-engine/src/domains/calculus/workspace.hpp"

#include <algorithm>
#include <ranges>

#include "base/src/stack_guard.hpp"
#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/arithmetic.hpp"
#include "morvex-engine/src/terms/containers.hpp"
#include "morvex-engine/src/terms/conversions.hpp"
#include "morvex-engine/src/terms/elementary.hpp"
#include "morvex-engine/src/terms/search.hpp"
#include "morvex-vm/src/instruction.hpp"

namespace morvex_engine::calculus {
namespace {

using morvex_ir::TermKind;

// Has to be at least 2, or the runs below would never reduce the number of operands.
constexpr size_t max_run = morvex_vm::max_arguments;

// The term fills the upper 32 bits and the symbol the lower ones, so term 3 with symbol 5 and term
// 5 with symbol 3 have different keys.
uint64_t derivative_key(TermId term, SymbolId variable) { return uint64_t{term.value} << 32 | variable.value; }

// Long sums and products in the same runs as compiled code, since the form of the result depends on them.
Result<TermId> evaluate_in_runs(Session& session, SemanticOperator operation, Terms operands) {
  if (operands.size() <= max_run) return evaluate_arithmetic_terms(session, operation, operands);
  std::vector<TermId> partial;
  // With runs of 4, nine operands would give partial results for 4, 4 and 1, the last passed on as
  // it is, and the three would then be combined in one more call. The recursion repeats this until
  // one run is enough.
  for (size_t at = 0; at < operands.size(); at += max_run) {
    const Terms run = operands.subspan(at, std::min(max_run, operands.size() - at));
    partial.push_back(run.size() == 1 ? run[0] : TRY(evaluate_arithmetic_terms(session, operation, run)));
  }
  return evaluate_in_runs(session, operation, partial);
}

}  // namespace

bool is_arithmetic(SemanticOperator operation) {
  using enum SemanticOperator::Kind;
  return operation == Add || operation == Subtract || operation == Multiply || operation == Divide ||
         operation == Power || operation == Negate;
}

Workspace::Workspace(Session& session) : context_(session), terms_(session.terms) {}

Result<void> Workspace::spend(uint64_t steps) const {
  if (!session().meter().spend(steps)) return budget_exceeded();
  return {};
}

// Terms that fold to themselves, and so are never looked for in folded_. A name with a value isn't
// among them, as folding has to take its value into account.
bool Workspace::stays(TermId term) const {
  if (const auto name = terms_.symbol(term)) return !session().find_binding(*name);
  return terms_.is_kind(term, TermKind::Number) || terms_.is_kind(term, TermKind::Constant);
}

// Tells whether a term can be folded from its folded operands. Elementary functions must have one
// operand, sums and products at least one, and the other arithmetic one or two; with other counts
// the term goes to the host whole.
bool Workspace::is_folded_by_parts(TermId term) const {
  const auto head = terms_.head(term);
  const auto operation = head ? head->semantic() : std::nullopt;
  if (!operation) return false;
  const size_t count = terms_.children(term).size();
  if (operation->elementary()) return count == 1;
  if (*operation == SemanticOperator::Add || *operation == SemanticOperator::Multiply) return count >= 1;
  return is_arithmetic(*operation) && (count == 1 || count == 2);
}

// The operands are folded already.
Result<TermId> Workspace::fold_around_parts(TermId term) {
  const Children given = terms_.children(term);
  TRY(spend(given.size()));
  std::vector<TermId>& parts = parts_;
  parts.clear();
  for (TermId operand : given) {
    // An operand that doesn't stay must be in folded_ by now; the order of the stack in fold sees
    // to that.
    const TermId part = stays(operand) ? operand : folded_.at(operand);
    const bool is_opaque = session().matrix_surface_mode && is_unknown_list(session(), part);
    // One such operand is enough to hand over the whole term, and it goes as it was given, not
    // with its folded parts.
    if (is_opaque || (!terms_.head(part) && !stays(part))) return context_.fold_term(term);
    parts.push_back(part);
  }
  const SemanticOperator operation = *terms_.head(term)->semantic();
  const auto function = operation.elementary();
  if (!function) return evaluate_in_runs(session(), operation, parts);
  if (const auto value = elementary_value(session(), *function, parts[0])) return *value;
  // Without a value the function stays, and it is rebuilt only if its operand changed: Sin[x]
  // returns the same term, while Sin[x + 0] becomes Sin[x] once the operand is folded to x.
  return parts[0] == given[0] ? term : apply(operation, parts);
}

// Walks the term with a stack of its own instead of recursion, so deep terms don't use up the call
// stack here. A term that is folded by parts goes back marked as done, beneath its operands, and
// is met again once they are in folded_. For a*b + c*d the order is a*b, c*d, then the sum.
Result<TermId> Workspace::fold(TermId term) {
  TRY(spend(1));
  if (stays(term)) return term;
  if (const auto known = folded_.find(term); known != folded_.end()) return known->second;

  std::vector<Step>& pending = pending_;
  // The stack is a member and is reset here, so a fold must not start while another is still going
  // up its term.
  pending.assign(1, {term});
  while (true) {
    // A copy, since the pop ends the life of the entry.
    const auto [next, parts_done] = pending.back();
    pending.pop_back();
    // A part that occurs twice may be folded by the time its second entry comes up. The stack
    // can't be empty then, as the term asked for still lies at the bottom.
    if (!parts_done && folded_.contains(next)) continue;
    if (!parts_done && is_folded_by_parts(next)) {
      pending.push_back({next, true});
      // Pushed in reverse, so that the first operand comes off first and the operands are folded
      // from left to right.
      for (TermId operand : std::views::reverse(terms_.children(next))) {
        if (!stays(operand)) pending.push_back({operand});
      }
      continue;
    }
    const TermId result = TRY(parts_done ? fold_around_parts(next) : context_.fold_term(next));
    // A fold that runs out of steps leaves its work half done.
    if (session().meter().gone() || terms_.depth(result) > max_form_levels) return budget_exceeded();
    // Stored only after the check above, so that no half-done result is found by a later fold.
    folded_.emplace(next, result);
    // The entry at the bottom is the term asked for, so the result that empties the stack is the
    // answer.
    if (pending.empty()) return result;
  }
}

TermId Workspace::symbol_list(const std::vector<SymbolId>& names) const {
  std::vector<TermId> items;
  for (SymbolId name : names) items.push_back(symbol(name));
  return list(items);
}

// Sqrt and Abs are tested as elementary functions first, so that callers can compare them with the
// plain operators of those names.
std::optional<SemanticOperator> Workspace::operator_of(TermId term) const {
  const auto head = terms_.head(term);
  if (!head) return std::nullopt;
  if (head->is(ElementaryFunction::Sqrt)) return SemanticOperator::Sqrt;
  if (head->is(ElementaryFunction::Abs)) return SemanticOperator::Abs;
  return head->semantic();
}

std::optional<Children> Workspace::operands(TermId term, ApplicationHead head) const {
  return terms_.is_application(term, head) ? std::optional(terms_.children(term)) : std::nullopt;
}

std::optional<Children> Workspace::operands(TermId term, ApplicationHead head, size_t count) const {
  return terms_.children(term).size() == count ? operands(term, head) : std::nullopt;
}

// Base a of a^-1. Neither a^-2 nor a quotient written with Divide has one.
std::optional<TermId> Workspace::reciprocal_base(TermId term) const {
  const auto parts = operands(term, SemanticOperator::Power, 2);
  return parts && int_exp((*parts)[1]) == -1 ? std::optional((*parts)[0]) : std::nullopt;
}

// For x^3 this is 3. A bare x is no Power, so it gives nothing rather than 1.
std::optional<int64_t> Workspace::exponent_of(TermId term, SymbolId variable) const {
  const auto parts = operands(term, SemanticOperator::Power, 2);
  return parts && is_var_symbol((*parts)[0], variable) ? int_exp((*parts)[1]) : std::nullopt;
}

// The operand has to be the variable itself: Sin[x] passes, Sin[2*x] doesn't.
bool Workspace::is_function_of(TermId term, ApplicationHead head, SymbolId variable) const {
  const auto parts = operands(term, head, 1);
  return parts && is_var_symbol((*parts)[0], variable);
}

// The product must have exactly two factors, in either order, and the factor is matched by its id,
// not by its value.
std::optional<TermId> Workspace::other_factor(TermId term, TermId factor) const {
  const auto parts = operands(term, SemanticOperator::Multiply, 2);
  if (parts && (*parts)[0] == factor) return (*parts)[1];
  if (parts && (*parts)[1] == factor) return (*parts)[0];
  return std::nullopt;
}

// When both factors are numbers the first is split off: 2*3 gives the number 2 and the rest 3.
std::optional<Workspace::Multiple> Workspace::split_numeric_factor(TermId term) const {
  const auto parts = operands(term, SemanticOperator::Multiply, 2);
  if (parts && number_of((*parts)[0])) return Multiple{(*parts)[0], (*parts)[1]};
  if (parts && number_of((*parts)[1])) return Multiple{(*parts)[1], (*parts)[0]};
  return std::nullopt;
}

bool Workspace::is_imaginary_name(TermId term) const {
  return terms_.symbol(term) && term_scalar_complex_session(session(), term);
}

bool Workspace::any_part(TermId term, const std::function<bool(TermId)>& is_wanted) const {
  return morvex_engine::any_part(terms_, term, is_wanted, session().meter());
}

bool Workspace::is_open(TermId term) const { return has_open_calculus(terms_, term, session().meter()); }

// Nothing means that no derivative has been noted yet, not that it is zero.
std::optional<TermId> Workspace::known_derivative(TermId term, SymbolId variable) const {
  const auto known = derivatives_.find(derivative_key(term, variable));
  return known == derivatives_.end() ? std::nullopt : std::optional(known->second);
}

// An earlier entry for the same term and variable stays as it is.
void Workspace::note_derivative(TermId term, SymbolId variable, TermId derivative) {
  derivatives_.emplace(derivative_key(term, variable), derivative);
}

// No fold follows here, so a caller that needs a value folds the result itself, as at_simple_pole
// does with the slope.
TermId replace_symbol(const Workspace& work, TermId term, SymbolId symbol, TermId replacement) {
  return morvex_rewriter::substitute(work.terms(), term, {{symbol, replacement}});
}

// Looks through the parts of the term, not just at its top, and the search runs against the
// session's meter.
bool contains_symbol(const Workspace& work, TermId term, SymbolId symbol) {
  return work.any_part(term, [&](TermId part) { return work.is_var_symbol(part, symbol); });
}

}  // namespace morvex_engine::calculus
