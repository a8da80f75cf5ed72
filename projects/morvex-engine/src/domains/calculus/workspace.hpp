// Workspace: where the rules of calculus and equation solving build, read and fold their terms.
//
// One for each run of a provider. It remembers folds and derivatives, so it must not outlive the definitions that it
// began under, and a replay gets a new one.
#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "morvex-engine/src/domains/context.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"

namespace morvex_engine::calculus {

class Workspace {
 public:
  explicit Workspace(Session& session);
  Workspace(const Workspace&) = delete;
  Workspace& operator=(const Workspace&) = delete;

  Session& session() const { return context_.session(); }
  const DomainExecutionContext& context() const { return context_; }
  TermStore& terms() const { return terms_; }

  // What `fold_term` gives, but each part is folded once, and plain algebra needs neither a request nor a record.
  // Every call spends a step. A result is not its own fold: a second one can change the form.
  Result<TermId> fold(TermId term);
  // Pays for work that is about to be done. Fails when the budget is gone.
  Result<void> spend(uint64_t steps) const;

  // Builders. They fold nothing.
  TermId integer(int64_t value) const { return TermBuilder(terms_).int_(value); }
  TermId number(NumericValue value) const { return terms_.push(std::move(value)); }
  TermId constant(Constant which) const { return terms_.push(which); }
  TermId symbol(SymbolId name) const { return terms_.push(name); }
  TermId symbol(std::string_view name) const { return context_.symbol(name); }
  TermId list(Children items) const { return TermBuilder(terms_).list(items); }
  TermId symbol_list(const std::vector<SymbolId>& names) const;
  TermId apply(ApplicationHead head, Children operands) const { return terms_.push_application(head, operands); }
  TermId add(Children summands) const { return apply(SemanticOperator::Add, summands); }
  TermId times(Children factors) const { return apply(SemanticOperator::Multiply, factors); }
  TermId divide(TermId dividend, TermId divisor) const { return apply(SemanticOperator::Divide, {dividend, divisor}); }
  TermId power(TermId base, TermId exponent) const { return apply(SemanticOperator::Power, {base, exponent}); }
  TermId power(TermId base, int64_t exponent) const { return power(base, integer(exponent)); }
  TermId negative(TermId term) const { return times({integer(-1), term}); }
  TermId difference(TermId left, TermId right) const { return add({left, negative(right)}); }

  // Readers. They look at the term as it stands, and what they hand out stays good while terms are added.
  const NumericValue* number_of(TermId term) const { return terms_.number(term); }
  std::optional<int64_t> int_exp(TermId term) const { return context_.int_exp(term); }
  bool is_zero_term(TermId term) const { return number_of(term) && number_of(term)->is_zero(); }
  bool is_var_symbol(TermId term, SymbolId variable) const { return terms_.symbol(term) == variable; }
  // The operator of an application. The elementary Sqrt and Abs are given as the operators of these names.
  std::optional<SemanticOperator> operator_of(TermId term) const;
  // The operands of an application of this head; with a count, only if it has so many.
  std::optional<Children> operands(TermId term, ApplicationHead head) const;
  std::optional<Children> operands(TermId term, ApplicationHead head, size_t count) const;
  // The base of a power with the exponent -1.
  std::optional<TermId> reciprocal_base(TermId term) const;
  // The n of x^n, if it is an integer.
  std::optional<int64_t> exponent_of(TermId term, SymbolId variable) const;
  // head[x], with nothing but the variable inside.
  bool is_function_of(TermId term, ApplicationHead head, SymbolId variable) const;
  // Of a product of two factors: the one beside this one; a number, the left one first, and what it multiplies.
  std::optional<TermId> other_factor(TermId term, TermId factor) const;
  struct Multiple {
    TermId number, rest;
  };
  std::optional<Multiple> split_numeric_factor(TermId term) const;
  // A name that stands for the imaginary unit.
  bool is_imaginary_name(TermId term) const;
  // Both are paid for, and true at once when the budget is gone, which the next fold notices.
  bool any_part(TermId term, const std::function<bool(TermId)>& is_wanted) const;
  bool is_open(TermId term) const;  // an unevaluated question of calculus stands in it

  std::optional<TermId> known_derivative(TermId term, SymbolId variable) const;
  void note_derivative(TermId term, SymbolId variable, TermId derivative);

 private:
  struct Step {
    TermId term;
    bool parts_done = false;
  };

  bool stays(TermId term) const;
  bool is_folded_by_parts(TermId term) const;
  Result<TermId> fold_around_parts(TermId term);

  DomainExecutionContext context_;
  TermStore& terms_;
  std::unordered_map<TermId, TermId> folded_;
  std::unordered_map<uint64_t, TermId> derivatives_;  // by term and variable
  // Only `fold` uses these, and it never calls itself. Most folds are too small to be worth an allocation.
  std::vector<Step> pending_;
  std::vector<TermId> parts_;
};

// Add, Subtract, Multiply, Divide, Power or Negate.
bool is_arithmetic(SemanticOperator operation);

// Every occurrence, wherever it stands. Nothing is folded.
TermId replace_symbol(const Workspace& work, TermId term, SymbolId symbol, TermId replacement);
bool contains_symbol(const Workspace& work, TermId term, SymbolId symbol);

}  // namespace morvex_engine::calculus
