// What the readers of polynomials and of linear forms share: the term that they are given, and arithmetic that is paid
// for and refuses in the solver's words.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "morvex-engine/src/domains/calculus/workspace.hpp"

namespace morvex_engine::solve {

using calculus::Workspace;

// The left side less the right one, folded twice: only the second fold makes a number of some powers.
Result<TermId> equation_to_zero_form(Workspace& work, TermId equation);

class Reader {
 protected:
  using Refusal = Diagnostic (*)(std::string_view reason);

  Reader(const Workspace& work, Refusal refusal) : work_(work), refusal_(refusal) {}

  // Comes before each part: spends its step, and refuses when the stack is low.
  Result<void> enter() const;
  // The operator of a sum or a product, or of other arithmetic with as many operands as it takes.
  Result<SemanticOperator> arithmetic_of(TermId term) const;
  Result<int64_t> exponent_of(TermId term) const;
  Result<const NumericValue*> denominator_of(TermId term) const;

  Result<void> add_to(NumericValue& sum, const NumericValue& summand) const;
  Result<NumericValue> product(const NumericValue& left, const NumericValue& right) const;
  Result<NumericValue> quotient(const NumericValue& dividend, const NumericValue& divisor) const;
  Result<NumericValue> power(const NumericValue& base, int64_t exponent) const;  // from 0 on; 0^0 is 1

  const Workspace& work_;

 private:
  Result<NumericValue> or_refused(Result<NumericValue> outcome, std::string_view reason) const;

  Refusal refusal_;
};

}  // namespace morvex_engine::solve
