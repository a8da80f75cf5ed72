// Operations of one operand on terms: parts of numbers, lists and applications.
#pragma once

#include <array>

#include "morvex-engine/src/terms/outcome.hpp"

namespace morvex_engine {

class Session;

// The operators that `evaluate_unary_term` knows.
inline constexpr auto unary_operators = [] {
  using enum SemanticOperator::Kind;
  // clang-format off
  return std::to_array<SemanticOperator>({
      Length, First, Rest, Most, Reverse, Flatten, IntegerDigits, Head, Variables, SemanticOperator::Abs, Factorial,
      SemanticOperator::Sqrt, Floor, Ceiling, Round, Numerator, Denominator, Sinc, UnitStep, RealPart, ImaginaryPart,
      Conjugate, Arg});
  // clang-format on
}();

// What the operation can't compute on stays as it was asked.
Result<TermId> evaluate_unary_term(Session& session, SemanticOperator operation, TermId operand);

// A term as it is compared: operations of one operand, Mod and Quotient are evaluated, inside one another too.
Result<TermId> evaluate_compare_operand(Session& session, TermId term);

}  // namespace morvex_engine
