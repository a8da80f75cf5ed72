// Operations of algebra on terms.
#include "morvex-engine/src/terms/algebra.hpp"

#include "morvex-engine/src/execution/execution_host/dispatch_functions.hpp"
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {

namespace {

std::optional<TermId> compute(Session& session, SemanticOperator operation, Terms operands) {
  // The operands are read by position without a check of their number: one for the first four
  // cases, three for the resultant and the remainder, two for the others. An operation outside the
  // list is undefined behaviour, so a new one needs its case here before it is sent this way.
  switch (operation) {
    case SemanticOperator::Cancel:
      return cancel(session, operands[0]);
    case SemanticOperator::Expand:
      return expand(session, operands[0]);
    case SemanticOperator::Factor:
      return factor(session, operands[0]);
    case SemanticOperator::Simplify:
      return simplify(session, operands[0]);
    case SemanticOperator::Collect:
      return collect(session, operands[0], operands[1]);
    case SemanticOperator::Exponent:
      return exponent(session, operands[0], operands[1]);
    case SemanticOperator::Coefficient:
      return coefficient(session, operands[0], operands[1]);
    case SemanticOperator::Discriminant:
      return discriminant(session, operands[0], operands[1]);
    case SemanticOperator::PolynomialGCD:
      return polynomial_gcd(session, operands[0], operands[1]);
    case SemanticOperator::Resultant:
      return resultant(session, operands[0], operands[1], operands[2]);
    case SemanticOperator::PolynomialRemainder:
      return polynomial_remainder(session, operands[0], operands[1], operands[2]);
    default:
      std::unreachable();
  }
}

}  // namespace

Outcome apply_algebra(ExecutionHost& host, SemanticOperator operation, Args operands) {
  Session& session = host.session();
  const std::vector<TermId> terms = TRY(host.slots_as_terms(operands));
  const auto computed = compute(session, operation, terms);
  // Without an answer the operation is put back around its operands, which by now are terms and no
  // longer slots.
  const SlotValue result = SlotValue::term(computed ? *computed : push_semantic(session, operation, terms));
  // What stays unevaluated marks the run, but for these.
  const bool is_value = operation == SemanticOperator::Exponent || operation == SemanticOperator::Coefficient ||
                        operation == SemanticOperator::Simplify;
  // The head of the result decides, not whether compute had an answer: a Factor that comes back as
  // a Factor application is residual either way, while a sum or product is a value. Exponent,
  // Coefficient and Simplify are values even when they come back under their own head.
  if (is_value || !session.terms.is_application(result.as_term(), operation)) return HostOutcome::value(result);
  return HostOutcome::residual(result);
}

}  // namespace morvex_engine
