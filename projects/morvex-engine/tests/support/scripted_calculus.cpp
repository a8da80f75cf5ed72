/*
 * Swaps the session's calculus provider for one that folds the term asked about, lets the test
 * change the answer and returns it. An unconditional term is also entered in the session's
 * calculus answers under the identity of its question.
 */
#include "scripted_calculus.hpp"

#include "morvex-engine/src/domains/calculus/identity.hpp"
#include "morvex-engine/src/domains/context.hpp"
#include "morvex-engine/src/reasoning/state.hpp"

namespace morvex_engine {

ScriptedCalculus::ScriptedCalculus(Session& session) {
  // The provider keeps this and the session a pointer to providers_, so the object must stay where
  // it is.
  providers_[Domain::Calculus] = [this](Session& asked, const DomainRequest& request) -> DomainResult {
    ++runs;
    const auto& question = *std::get<std::shared_ptr<const calculus::CalculusRequest>>(request.value);
    const TermId term = std::visit(
        [](const auto& part) {
          // Questions without a member called term fold a default TermId instead.
          if constexpr (requires { part.term; }) return part.term;
          return TermId();
        },
        question.value);
    const Result<TermId> value = DomainExecutionContext(asked).fold_term(term);
    Answer answer{{value.value_or(term)}};
    if (!value) answer.failure = value.error();
    // Runs before the entry below is made, so the changed answer is the one kept.
    change(answer);
    if (const TermId* found = std::get_if<TermId>(&answer.value.value); found && answer.is_unconditional()) {
      asked.domains().calculus_answers.insert_or_assign(calculus_request_identity(question), *found);
    }
    return {std::make_shared<const Answer>(std::move(answer))};
  };
  session.domains().providers = &providers_;
}

}  // namespace morvex_engine
