#include "morvex-engine/src/reasoning/providers.hpp"

#include <cassert>

#include "morvex-engine/src/domains/calculus/provider.hpp"
#include "morvex-engine/src/domains/linear_algebra/result.hpp"
#include "morvex-engine/src/reasoning/resolve.hpp"
#include "morvex-engine/src/reasoning/state.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

DomainResult answer_calculus(Session& session, const DomainRequest& request) {
  using namespace calculus;
  const auto& question = *std::get<std::shared_ptr<const CalculusRequest>>(request.value);
  DomainState& domains = session.domains();
  return {std::make_shared<const CalculusResult<CalculusValue>>(
      execute_calculus(session, question, domains.series, domains.calculus_answers))};
}

DomainResult answer_linear_algebra(Session& session, const DomainRequest& request) {
  using namespace linear_algebra;
  const auto& question = *std::get<std::shared_ptr<const LinearAlgebraRequest>>(request.value);
  return {std::make_shared<LinearAlgebraResult>(execute_linear_algebra_with_bindings(
      resolve_own_numeric_bindings(session, question), session.matrices(), matrix_lookup(session)))};
}

}  // namespace

const Providers& standard_providers() {
  static const Providers providers = [] {
    Providers table;
    table[Domain::Calculus] = answer_calculus;
    table[Domain::LinearAlgebra] = answer_linear_algebra;
    return table;
  }();
  return providers;
}

DomainResult call_domain_provider(Session& session, const DomainRequest& request) {
  const DomainProvider& provider = (*session.domains().providers)[request.domain()];
  assert(provider);
  DomainResult answer = provider(session, request);
  assert(answer.domain() == request.domain());
  return answer;
}

}  // namespace morvex_engine
