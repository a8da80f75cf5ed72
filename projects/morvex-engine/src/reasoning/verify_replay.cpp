/*
 * Runs the provider of a request once more and compares the new answer with the stored one;
 * agreement gives an empty result, a difference a failure whose word says what differed. The
 * function at the end picks a path by domain: calculus, polynomials and linear algebra go through
 * replay and a compare of their own, the discrete domains through replay_discrete, which reads
 * outcomes by shape_of, failure_of and values_match. Both paths look at the session's meter
 * between the run and the comparison, since a run cut short by the budget proves nothing about the
 * stored answer.
 */
#include "morvex-engine/src/reasoning/verify_replay.hpp"

#include <algorithm>
#include <optional>
#include <span>
#include <string>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/calculus/value.hpp"
#include "morvex-engine/src/domains/field/result.hpp"
#include "morvex-engine/src/domains/galois/result.hpp"
#include "morvex-engine/src/domains/graph_theory/result.hpp"
#include "morvex-engine/src/domains/group/result.hpp"
#include "morvex-engine/src/domains/linear_algebra/result.hpp"
#include "morvex-engine/src/domains/number_theory/result.hpp"
#include "morvex-engine/src/domains/optimization/result.hpp"
#include "morvex-engine/src/domains/polynomial/groebner/verify.hpp"
#include "morvex-engine/src/domains/polynomial/provider.hpp"
#include "morvex-engine/src/reasoning/providers.hpp"
#include "morvex-engine/src/reasoning/state.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

using calculus::CalculusValue;
using linear_algebra::LinearAlgebraResult;
using number_theory::NumberTheoryResult;
using optimization::OptimizationResult;
using polynomial::PolynomialResult;
using CalculusAnswer = calculus::CalculusResult<CalculusValue>;

Diagnostic mismatch(std::string_view reason) { return stage_failure("plan_exec", reason); }

// Two runs may leave equal content under different references, so terms are compared by structure
// and series by what the store holds for them. Mixed kinds and the rest fall to plain equality at
// the end.
bool values_match(Session& session, const CalculusValue& replayed, const CalculusValue& stored) {
  const auto *term = std::get_if<TermId>(&replayed.value), *stored_term = std::get_if<TermId>(&stored.value);
  if (term && stored_term) return session.terms.structural_eq(*term, *stored_term);
  const auto *series = std::get_if<calculus::SeriesRef>(&replayed.value),
             *stored_series = std::get_if<calculus::SeriesRef>(&stored.value);
  if (series && stored_series && *series != *stored_series) {
    const auto *found = session.domains().series.get(*series),
               *stored_found = session.domains().series.get(*stored_series);
    return found && stored_found && *found == *stored_found;
  }
  return replayed == stored;
}

Result<void> compare(Session& session, const CalculusAnswer& replayed, const CalculusAnswer& stored) {
  if (replayed.failure.has_value() != stored.failure.has_value() ||
      replayed.is_unconditional() != stored.is_unconditional()) {
    return mismatch("calculus_result_shape_mismatch");
  }
  // The shapes agree here, so the second run failed as well; the two failures are accepted without
  // comparing their reasons.
  if (stored.failure) return {};
  if (replayed.conditions != stored.conditions) return mismatch("calculus_conditions_mismatch");
  if (!values_match(session, replayed.value, stored.value)) return mismatch("calculus_recompute_mismatch");
  return {};
}

Result<void> compare(Session& session, const PolynomialResult& replayed, const PolynomialResult& stored) {
  // This has to stand before the shape check, which would otherwise report a passing failure of
  // the second run as a mismatch.
  if (stored && !replayed && polynomial::is_passing_failure(replayed.error())) return replayed.error();
  if (replayed.has_value() != stored.has_value()) return mismatch("polynomial_result_shape_mismatch");
  if (!stored) return {};
  if (*replayed != *stored) return mismatch("polynomial_recompute_mismatch");
  const auto* basis = std::get_if<polynomial::GroebnerBasisValue>(&stored->value);
  if (!basis || !basis->is_proven()) return {};
  // Equality shows only that the provider repeats itself, so a basis marked as proven must also
  // pass a check of its own. That check can itself end in a passing failure, which is handed on
  // and not counted as a mismatch.
  const auto checked = verify_groebner_basis(basis->basis, session.domains().rings, session.meter());
  if (!checked && polynomial::is_passing_failure(checked.error())) return checked.error();
  if (!checked) return mismatch("groebner_independent_verify_failed");
  if (!checked->passed) return mismatch("groebner_basis_not_complete");
  return {};
}

// Whether a second run could be expected to give this polynomial answer again. Not so for a passing failure, nor for
// a basis that was proven for the same generators in another order.
bool is_repeatable(Session& session, const DomainRequest& request, const DomainResult& stored) {
  // An answer of another kind counts as repeatable, so that replay gets to see it and reports the
  // kind.
  const auto* answer = std::get_if<std::shared_ptr<const PolynomialResult>>(&stored.value);
  if (!answer) return true;
  if (!**answer) return !polynomial::is_passing_failure((*answer)->error());
  const DomainState& domains = session.domains();
  const auto& asked = *std::get<std::shared_ptr<const polynomial::PolynomialRequest>>(request.value);
  const auto key = cache_key_for_request(asked, domains.rings, domains.polynomials);
  const PolynomialCacheEntry* entry = key ? domains.claims.polynomials.lookup(*key) : nullptr;
  // Only a cache entry that holds this very answer under another request_order stops the second
  // run, say when g, f is asked after f, g was proven. Without a key or an entry, the run goes
  // ahead.
  return !entry || entry->outcome != *answer || entry->key.request_order == key->request_order;
}

using DetailKeys = std::span<const std::string_view>;
constexpr std::string_view by_reason[] = {"reason"}, by_reason_and_operation[] = {"reason", "operation"};

// Two failures count as the same when they have the same of these details, and lack the same.
bool failures_match(const Diagnostic& replayed, const Diagnostic& stored, DetailKeys keys) {
  const auto detail = [](const Diagnostic& failure, std::string_view key) {
    const auto found = failure.details().find(key);
    // Values are compared as text, and a missing detail stays apart from one whose text is empty.
    return found == failure.details().end() ? std::nullopt : std::optional(found->second.to_string());
  };
  return std::ranges::all_of(keys, [&](std::string_view key) { return detail(replayed, key) == detail(stored, key); });
}

Result<void> compare(Session&, const LinearAlgebraResult& replayed, const LinearAlgebraResult& stored) {
  if (replayed.has_value() != stored.has_value()) return mismatch("linear_algebra_result_shape_mismatch");
  if (!stored) {
    // Unlike in calculus and polynomials, two failures must also give the same reason.
    if (failures_match(replayed.error(), stored.error(), by_reason)) return {};
    return mismatch("linear_algebra_error_reason_mismatch");
  }
  if (*replayed != *stored) return mismatch("linear_algebra_recompute_mismatch");
  return {};
}

// Answer is the payload of this domain's results.
template <class Answer>
Result<void> replay(Session& session, const DomainRequest& request, const DomainResult& stored,
                    std::string_view kind_mismatch) {
  // The alternative is looked up by its exact type, const included, which is why the callers write
  // const CalculusAnswer but plain LinearAlgebraResult.
  const auto* answer = std::get_if<std::shared_ptr<Answer>>(&stored.value);
  if (!answer) return mismatch(kind_mismatch);
  const DomainResult replayed = call_domain_provider(session, request);
  if (session.meter().gone()) return budget_exceeded();  // which is why they would differ
  return compare(session, *std::get<std::shared_ptr<Answer>>(replayed.value), **answer);
}

// The outcome of a discrete domain has a shape, and then either a failure or a value.
bool shape_of(const auto& outcome) { return outcome.has_value(); }
// For these two, plain overloads win over the template above: number theory is compared by its
// status, optimisation by which alternative of the variant it holds.
auto shape_of(const NumberTheoryResult& outcome) { return outcome.status; }
size_t shape_of(const OptimizationResult& outcome) { return outcome.value.index(); }

// Where error() is read, an outcome with a value gives null. The pointer leads into the outcome
// and must not outlive it.
template <class Answer>
const Diagnostic* failure_of(const Answer& outcome) {
  if constexpr (requires { outcome.diagnostic(); }) {
    return outcome.diagnostic();
  } else {
    return outcome ? nullptr : &outcome.error();
  }
}

template <class Answer>
bool values_match(Session&, const Answer& replayed, const Answer& stored) {
  // Dereferencing needs a value on both sides. replay_discrete sees to that first, by equal shapes
  // and by taking two failures elsewhere.
  if constexpr (requires { *stored; }) {
    return *replayed == *stored;
  } else {
    return replayed == stored;
  }
}

// Each run hands out a new identifier for a subgroup or a homomorphism, so what they stand for is compared.
bool values_match(Session& session, const group::GroupResult& replayed, const group::GroupResult& stored) {
  // Equal records settle it at once. Otherwise two subgroups are compared by parent and group
  // alone, and two maps as homomorphisms; a subgroup against a map leaves one pointer null and so
  // doesn't match.
  if (*replayed == *stored) return true;
  const auto *subgroup = std::get_if<group::SubgroupRecord>(&*replayed),
             *stored_subgroup = std::get_if<group::SubgroupRecord>(&*stored);
  if (subgroup && stored_subgroup) {
    return subgroup->parent == stored_subgroup->parent && subgroup->group == stored_subgroup->group;
  }
  const auto *map = std::get_if<group::AlgebraMapId>(&*replayed),
             *stored_map = std::get_if<group::AlgebraMapId>(&*stored);
  return map && stored_map && session.domains().groups.maps().same_homomorphism(*map, *stored_map);
}

// `name` begins each word for a mismatch. Optimisation has none for the shape.
template <class Answer>
Result<void> replay_discrete(Session& session, const DomainRequest& request, const DomainResult& stored_result,
                             std::string_view name, DetailKeys keys) {
  // The name and the ending make one word: group_theory and _error_reason_mismatch give
  // group_theory_error_reason_mismatch.
  const auto differs = [&](const char* what) { return mismatch(std::string(name) + what); };
  // Tested before the run, so that a wrong kind costs no second run and std::get below can rely on
  // the stored alternative.
  if (stored_result.domain() != request.domain()) return differs("_result_kind_mismatch");
  const DomainResult replayed_result = call_domain_provider(session, request);
  if (session.meter().gone()) return budget_exceeded();  // which is why they would differ
  const Answer &replayed = *std::get<std::shared_ptr<const Answer>>(replayed_result.value),
               &stored = *std::get<std::shared_ptr<const Answer>>(stored_result.value);
  if (shape_of(replayed) != shape_of(stored)) {
    return differs(request.domain() == Domain::Optimization ? "_recompute_mismatch" : "_result_shape_mismatch");
  }
  const Diagnostic *failure = failure_of(replayed), *stored_failure = failure_of(stored);
  if (failure && stored_failure) {
    if (!failures_match(*failure, *stored_failure, keys)) return differs("_error_reason_mismatch");
  } else if (!values_match(session, replayed, stored)) {
    return differs("_recompute_mismatch");
  }
  return {};
}

}  // namespace

Result<void> verify_recompute_domain_result(Session& session, const DomainRequest& request,
                                            const DomainResult& stored) {
  switch (request.domain()) {
    case Domain::Calculus:
      return replay<const CalculusAnswer>(session, request, stored, "calculus_result_kind_mismatch");
    case Domain::Polynomial:
      // An answer that can't be expected again is accepted as it stands; replaying it could report
      // a mismatch that says nothing about it.
      if (!is_repeatable(session, request, stored)) return {};
      return replay<const PolynomialResult>(session, request, stored, "polynomial_result_kind_mismatch");
    case Domain::LinearAlgebra:
      return replay<LinearAlgebraResult>(session, request, stored, "linear_algebra_result_kind_mismatch");
    case Domain::Solve:
      return {};
    case Domain::NumberTheory:
      return replay_discrete<NumberTheoryResult>(session, request, stored, "number_theory", by_reason);
    case Domain::Group:
      return replay_discrete<group::GroupResult>(session, request, stored, "group_theory", by_reason_and_operation);
    case Domain::Field:
      return replay_discrete<field::FieldResult>(session, request, stored, "field_theory", by_reason_and_operation);
    case Domain::Galois:
      return replay_discrete<galois::GaloisResult>(session, request, stored, "galois_theory", by_reason_and_operation);
    case Domain::GraphTheory:
      return replay_discrete<graph_theory::GraphTheoryResult>(session, request, stored, "graph_theory", by_reason);
    case Domain::Optimization:
      return replay_discrete<OptimizationResult>(session, request, stored, "optimization", by_reason_and_operation);
  }
  // Each case returns, so this is reached only by a value outside the enumeration. A new domain
  // needs a case above, or control would run into undefined behaviour here.
  __builtin_unreachable();
}

}  // namespace morvex_engine
