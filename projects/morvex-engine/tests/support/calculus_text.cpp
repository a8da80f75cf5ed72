/*
 * Puts a calculus question to the session as a domain goal and writes the answer as term text. ask
 * builds on answer and adds the conditions, or the code and the question itself on failure; terms
 * are read and written in the one session that also runs the goals.
 */
#include "calculus_text.hpp"

#include "morvex-engine/src/domains/calculus/materialize.hpp"
#include "morvex-engine/src/reasoning/from_domain.hpp"
#include "morvex-engine/src/reasoning/semantic_entry.hpp"
#include "term_text.hpp"

namespace morvex_engine::calculus {

CalculusResult<CalculusValue> Asker::answer(Question question, CalculusAssumptions assumptions) {
  const auto request =
      std::make_shared<const CalculusRequest>(CalculusRequest{std::move(question), std::move(assumptions)});
  Result<SemanticOutcome> outcome = execute_domain_goal(session, {request});
  if (!outcome) return {{}, {}, std::move(outcome).error()};
  const DomainResult found = domain_result_from_semantic_outcome(session, *std::move(outcome)).value();
  return *std::get<std::shared_ptr<const CalculusResult<CalculusValue>>>(found.value);
}

std::string Asker::ask(Question question, CalculusAssumptions assumptions) {
  // The question is copied here, since the failure branch still needs it for the echo.
  const CalculusResult<CalculusValue> found = answer(question, assumptions);
  if (found.failure) {
    const std::string_view code = as_str(found.failure->code());
    // Cuts the code after its first underscore; without one, npos + 1 is 0 and the code stays
    // whole.
    return "! " + std::string(code.substr(code.find('_') + 1)) + " " +
           text(question_term(Workspace(session), {std::move(question), {}}));
  }
  std::string written = text(calculus_bridge_term(session, found.value).value());
  for (const auto& condition : found.conditions) {
    written += " if " + std::string(as_str(condition.kind)) + " " + text(TermId(condition.lhs));
  }
  return written;
}

TermId Asker::term(std::string_view text) { return read_term(session, text); }
std::string Asker::text(TermId term) const { return write_term(session, term); }

void Asker::limit_steps(uint64_t steps) {
  // The budget is set after the new control is in place; set before, it would be lost with the old
  // one.
  session.control = SharedExecutionControl::new_root();
  *session.control->budget = steps;
}

}  // namespace morvex_engine::calculus
