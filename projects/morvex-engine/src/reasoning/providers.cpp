/*
 * Builds the table that leads from a domain to the function that answers it, and calls the entry
 * that fits a request. Each provider takes the payload out of the request's variant, runs the
 * domain's execute function with the parts of the session it needs, and wraps the outcome as a
 * DomainResult. Calculus, polynomials and matrices have functions of their own, while the rest are
 * made by provider_of. call_domain_provider reads the table through the session, so which table is
 * used depends on the session.
 */
#include "morvex-engine/src/reasoning/providers.hpp"

#include <cassert>

#include "morvex-engine/src/domains/calculus/provider.hpp"
#include "morvex-engine/src/domains/field/result.hpp"
#include "morvex-engine/src/domains/galois/compute.hpp"
#include "morvex-engine/src/domains/graph_theory/result.hpp"
#include "morvex-engine/src/domains/group/result.hpp"
#include "morvex-engine/src/domains/linear_algebra/result.hpp"
#include "morvex-engine/src/domains/number_theory/result.hpp"
#include "morvex-engine/src/domains/optimization/result.hpp"
#include "morvex-engine/src/domains/polynomial/provider.hpp"
#include "morvex-engine/src/domains/solve/execute.hpp"
#include "morvex-engine/src/reasoning/mgraph/cached_polynomial.hpp"
#include "morvex-engine/src/reasoning/resolve.hpp"
#include "morvex-engine/src/reasoning/state.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

DomainResult answer_calculus(Session& session, const DomainRequest& request) {
  using namespace calculus;
  const auto& question = *std::get<std::shared_ptr<const CalculusRequest>>(request.value);
  DomainState& domains = session.domains();
  // The payload has the same type as the one that answer_from_fact builds from a known claim, so
  // callers handle a computed and a remembered answer alike.
  return {std::make_shared<const CalculusResult<CalculusValue>>(
      execute_calculus(session, question, domains.series, domains.calculus_answers))};
}

DomainResult answer_polynomial(Session& session, const DomainRequest& request) {
  using namespace polynomial;
  const auto& question = *std::get<std::shared_ptr<const PolynomialRequest>>(request.value);
  const DomainState& domains = session.domains();
  return {std::make_shared<const PolynomialResult>(
      execute_polynomial_with_rings(question, domains.rings, domains.polynomials, session.meter()))};
}

// Differs from answer_polynomial in that it also hands over the claims. What comes back goes into
// the result as it is, without a make_shared around it.
DomainResult answer_polynomial_and_remember(Session& session, const DomainRequest& request) {
  const auto& question = *std::get<std::shared_ptr<const polynomial::PolynomialRequest>>(request.value);
  DomainState& domains = session.domains();
  return {execute_polynomial_mgraph(question, domains.rings, domains.polynomials, domains.claims, session.meter())};
}

DomainResult answer_linear_algebra(Session& session, const DomainRequest& request) {
  using namespace linear_algebra;
  const auto& question = *std::get<std::shared_ptr<const LinearAlgebraRequest>>(request.value);
  // Names are resolved into a copy on every run, so the request keeps its names and a later run
  // sees the bindings of that time. For a name that the copy still holds, the lookup finds only
  // bindings to a matrix.
  return {std::make_shared<LinearAlgebraResult>(execute_linear_algebra_with_bindings(
      resolve_own_numeric_bindings(session, question), session.matrices(), matrix_lookup(session), session.meter()))};
}

// A provider from a function that takes the session and the payload of a request, and gives that of the result.
template <class Request>
DomainProvider provider_of(auto execute) {
  // `execute` is captured by copy because the provider outlives this call. The payload type of the
  // answer is deduced from what `execute` returns, so it must be one that DomainResult can hold.
  // Request must belong to the slot that the provider is put in, or std::get throws on the first
  // question.
  return [execute](Session& session, const DomainRequest& request) {
    auto answer = execute(session, *std::get<std::shared_ptr<const Request>>(request.value));
    return DomainResult{std::make_shared<const decltype(answer)>(std::move(answer))};
  };
}

}  // namespace

const Providers& standard_providers() {
  // Filled once, on the first call, even if several threads arrive together. The lambda lets the
  // table be written slot by slot and still be const afterwards.
  static const Providers providers = [] {
    Providers table;
    table[Domain::Calculus] = answer_calculus;
    table[Domain::Polynomial] = answer_polynomial;
    // Kept outside the slots by domain, so call_domain_provider doesn't reach it and uses
    // answer_polynomial.
    table.remembering_polynomial = answer_polynomial_and_remember;
    table[Domain::LinearAlgebra] = answer_linear_algebra;
    table[Domain::NumberTheory] = provider_of<number_theory::NumberTheoryRequest>(
        [](Session& session, const auto& request) { return execute_number_theory(request, session.meter()); });
    table[Domain::Group] = provider_of<group::GroupRequest>([](Session& session, const auto& request) {
      return execute_group_with_table_mut(request, session.domains().groups, session.meter());
    });
    table[Domain::Field] = provider_of<field::FieldRequest>([](Session& session, const auto& request) {
      return execute_field_with_table_mut(request, session.domains().rings.fields(), session.meter());
    });
    table[Domain::Galois] = provider_of<galois::GaloisRequest>([](Session& session, const auto& request) {
      DomainState& domains = session.domains();
      return execute_galois_with_tables(request, domains.rings.fields(), domains.groups, session.meter());
    });
    table[Domain::GraphTheory] = provider_of<graph_theory::GraphTheoryRequest>(
        [](Session& session, const auto& request) { return execute_graph_theory(request, session.meter()); });
    // The only entry that passes on neither the session nor its meter.
    table[Domain::Optimization] = provider_of<optimization::OptimizationRequest>(
        [](Session&, const auto& request) { return execute_optimization(request); });
    table[Domain::Solve] = provider_of<solve::SolveRequest>(
        [](Session& session, const auto& request) { return execute_solve(session, request, session.domains().rings); });
    return table;
  }();
  return providers;
}

DomainResult call_domain_provider(Session& session, const DomainRequest& request) {
  const DomainProvider& provider = (*session.domains().providers)[request.domain()];
  // Callers have to test the slot first, as execute_domain_goal does. Where asserts are compiled
  // out, calling an empty std::function throws std::bad_function_call.
  assert(provider);
  DomainResult answer = provider(session, request);
  // Catches a provider that was put in the slot of another domain.
  assert(answer.domain() == request.domain());
  return answer;
}

}  // namespace morvex_engine
