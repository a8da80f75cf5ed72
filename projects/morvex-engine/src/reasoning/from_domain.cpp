/*
 * Turns the answer of a domain into a session record with a status, a coverage and the term,
 * diagnostics or evidence that belong to it. computation_from_domain lets record_of pick the
 * converter by domain, then stores the answer among the session's values and links it to the
 * record. The converters here start from unanswered, which stamps the provider, and set a better
 * grade where the answer allows it. For calculus and polynomials, Exact is reached only through
 * admit, with a fact of the claim graph.
 */
#include "morvex-engine/src/reasoning/from_domain.hpp"

#include "morvex-engine/src/domains/calculus/materialize.hpp"
#include "morvex-engine/src/domains/field/result.hpp"
#include "morvex-engine/src/domains/galois/result.hpp"
#include "morvex-engine/src/domains/graph_theory/result.hpp"
#include "morvex-engine/src/domains/group/result.hpp"
#include "morvex-engine/src/domains/number_theory/result.hpp"
#include "morvex-engine/src/domains/optimization/result.hpp"
#include "morvex-engine/src/domains/polynomial/value.hpp"
#include "morvex-engine/src/domains/solve/solution.hpp"
#include "morvex-engine/src/reasoning/from_linear_algebra.hpp"
#include "morvex-engine/src/reasoning/state.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

using calculus::CalculusValue;
using polynomial::PolynomialResult;
using CalculusAnswer = calculus::CalculusResult<CalculusValue>;

// Providers are numbered like the domains, from 1.
static_assert(static_cast<size_t>(ProviderKind::Calculus) == static_cast<size_t>(Domain::Calculus) + 1 &&
              static_cast<size_t>(ProviderKind::Solve) == static_cast<size_t>(Domain::Solve) + 1);

// The weakest grade, and the starting point of the helpers below. A converter that learns nothing
// better returns it with these values.
ResultRecord unanswered(ProviderKind provider) {
  ResultRecord record(ResultLabel::DomainGoal, ResultStatus::Unknown, ResultCoverage::Unsupported);
  record.edit_details().provider = ProviderStamp{provider};
  return record;
}

// The diagnostic is copied into the record, which therefore doesn't depend on the answer that is
// moved away later.
ResultRecord failed(ProviderKind provider, const Diagnostic& failure) {
  ResultRecord record = unanswered(provider);
  record.edit_details().diagnostics.push_back(failure);
  return record;
}

ResultRecord graded(ProviderKind provider, ResultStatus status, ResultCoverage coverage) {
  ResultRecord record = unanswered(provider);
  record.status = status;
  record.coverage = coverage;
  return record;
}

// For an answer that is there but that no claim backs: admit may raise it afterwards.
ResultRecord candidate(ProviderKind provider) {
  return graded(provider, ResultStatus::Candidate, ResultCoverage::Partial);
}

// The claim graph says the same.
void admit(ResultRecord& record, FactId fact) {
  // Both grades are overwritten, whatever they were, and the index of the fact is kept so that the
  // exactness can be traced to its claim.
  record.status = ResultStatus::Exact;
  record.coverage = ResultCoverage::Full;
  record.edit_details().evidence.emplace_back(AdmittedRelation{fact.index});
}

// The order of the cases matters. A failure leaves the grade at Unknown, and conditions come
// before the fact, so a conditional answer never becomes Exact even when a fact is given.
ResultRecord record_from_calculus(Session& session, const CalculusAnswer& answer, std::optional<FactId> fact) {
  ResultRecord record = answer.failure ? unanswered(ProviderKind::Calculus) : candidate(ProviderKind::Calculus);
  // The echo of a series has no terms, but it isn't 0.
  const bool is_shown = !answer.failure || !std::holds_alternative<calculus::SeriesRef>(answer.value.value);
  const auto term = is_shown ? calculus_bridge_term(session, answer.value) : std::nullopt;
  // A value that can't be written as a term leaves the record without a symbolic part, but doesn't
  // change its grade.
  if (term) record.set_symbolic(*term);
  if (answer.failure) {
    record.edit_details().diagnostics.push_back(*answer.failure);
  } else if (!answer.conditions.empty()) {
    // The coverage stays Partial, as candidate has set it.
    record.status = ResultStatus::Conditional;
    record.edit_details().conditions = answer.conditions;
  } else if (fact) {
    admit(record, *fact);
  }
  return record;
}

ResultRecord record_from_polynomial(Session& session, const PolynomialResult& answer) {
  if (!answer) return failed(ProviderKind::Polynomial, answer.error());
  ResultRecord record = candidate(ProviderKind::Polynomial);
  DomainState& domains = session.domains();
  // The fact isn't handed in, as it is for calculus, but looked up by the value itself. Without a
  // claim the record stays a candidate.
  if (const auto fact = domains.claimed_values.claim_of(domains.claims, *answer)) admit(record, *fact);
  return record;
}

ResultRecord record_from_number_theory(const number_theory::NumberTheoryResult& answer) {
  using enum ResultStatus;
  using Coverage = ResultCoverage;
  // The status is the index, so the rows must keep the order of the enumerators, and a new
  // enumerator needs a row or the lookup reads past the end. The value 1, for example, gives
  // Probable with Partial coverage.
  constexpr std::pair<ResultStatus, Coverage> grades[] = {
      // by NumberTheoryStatus
      {Exact, Coverage::Full},          {Probable, Coverage::Partial},
      {Partial, Coverage::Partial},     {ResourceLimited, Coverage::Partial},
      {Unknown, Coverage::Unknown},     {Invalid, Coverage::Unsupported},
      {Unknown, Coverage::Unsupported},
  };
  const auto [status, coverage] = grades[std::to_underlying(answer.status)];
  ResultRecord record = graded(ProviderKind::NumberTheory, status, coverage);
  // A diagnostic is only attached here. Unlike in the converters that use failed, it doesn't lower
  // the grade from the table.
  if (answer.diagnostic()) record.edit_details().diagnostics.push_back(*answer.diagnostic());
  return record;
}

ResultRecord record_from_optimization(const optimization::OptimizationResult& answer) {
  using enum ResultStatus;
  // Past this return the variant must hold an Answer, or std::get below throws.
  if (answer.diagnostic()) return failed(ProviderKind::Optimization, *answer.diagnostic());
  const ResultStatus status = std::get<optimization::OptimizationResult::Answer>(answer.value).status;
  // Partial remains for each status that neither test below names. The status itself is taken over
  // unchanged.
  ResultCoverage coverage = ResultCoverage::Partial;
  if (status == Verified || status == Exact || status == Approximate) coverage = ResultCoverage::Full;
  if (status == Unknown || status == Invalid) coverage = ResultCoverage::Unknown;
  return graded(ProviderKind::Optimization, status, coverage);
}

// For the domains whose values no claim ever backs.
template <class Answer>
ResultRecord candidate_or_failed(ProviderKind provider, const DomainResult& result) {
  // The variant holds a shared pointer to a result, so `answer` is tested for success, not for
  // null. The caller has to name the type and the provider that fit the domain, since std::get
  // throws on another type and nothing checks the provider.
  const Answer& answer = *std::get<std::shared_ptr<const Answer>>(result.value);
  return answer ? candidate(provider) : failed(provider, answer.error());
}

ResultRecord record_from_solve(const solve::SolveOutcome& answer) {
  using enum ResultStatus;
  using Coverage = ResultCoverage;
  // As with number theory, the row number is the underlying value of the status, so the order of
  // the rows must follow the enumeration.
  constexpr std::pair<ResultStatus, Coverage> grades[] = {
      // by CoverageStatus; solutions are neither replayed nor admitted, so none is more than a candidate
      {Candidate, Coverage::Full},          {Candidate, Coverage::Full},      {Candidate, Coverage::Partial},
      {Candidate, Coverage::Partial},       {Candidate, Coverage::Partial},   {Candidate, Coverage::Partial},
      {ResourceLimited, Coverage::Partial}, {Unknown, Coverage::Unsupported}, {Invalid, Coverage::Unsupported},
  };
  ResultRecord record = unanswered(ProviderKind::Solve);
  // Set before the coverage is looked at, so a record that carries only a diagnostic still shows
  // the term.
  record.set_symbolic(answer.term);
  if (!answer.coverage) {
    record.edit_details().diagnostics.push_back(answer.coverage.error());
    return record;
  }
  std::tie(record.status, record.coverage) = grades[std::to_underlying(*answer.coverage)];
  // This is added for each coverage, including those graded Unknown or Invalid, so its presence
  // alone doesn't mean that the solutions are good.
  record.edit_details().evidence.push_back(
      TrustedKernelSummary{ProviderKind::Solve, "solution_rules coverage=" + std::string(as_str(*answer.coverage))});
  return record;
}

// domain() and the alternative held by the variant must agree, or std::get throws. The fact
// reaches only the calculus converter; for other domains it has no effect.
ResultRecord record_of(Session& session, const DomainResult& answer, std::optional<FactId> fact) {
  switch (answer.domain()) {
    case Domain::Calculus:
      return record_from_calculus(session, *std::get<std::shared_ptr<const CalculusAnswer>>(answer.value), fact);
    case Domain::Polynomial:
      return record_from_polynomial(session, *std::get<std::shared_ptr<const PolynomialResult>>(answer.value));
    case Domain::LinearAlgebra:
      return record_from_linear_algebra(session,
                                        *std::get<std::shared_ptr<linear_algebra::LinearAlgebraResult>>(answer.value));
    case Domain::NumberTheory:
      return record_from_number_theory(
          *std::get<std::shared_ptr<const number_theory::NumberTheoryResult>>(answer.value));
    case Domain::Group:
      return candidate_or_failed<group::GroupResult>(ProviderKind::Group, answer);
    case Domain::Field:
      return candidate_or_failed<field::FieldResult>(ProviderKind::Field, answer);
    case Domain::Galois:
      return candidate_or_failed<galois::GaloisResult>(ProviderKind::Galois, answer);
    case Domain::GraphTheory:
      return candidate_or_failed<graph_theory::GraphTheoryResult>(ProviderKind::GraphTheory, answer);
    case Domain::Optimization:
      return record_from_optimization(*std::get<std::shared_ptr<const optimization::OptimizationResult>>(answer.value));
    case Domain::Solve:
      return record_from_solve(*std::get<std::shared_ptr<const solve::SolveOutcome>>(answer.value));
  }
  // Each case returns. A new domain needs its own case, because arriving here is undefined
  // behaviour.
  std::unreachable();
}

}  // namespace

std::optional<TermId> calculus_bridge_term(Session& session, const CalculusValue& value) {
  const calculus::SeriesObjectStore& store = session.domains().series;
  const auto* series = std::get_if<calculus::SeriesRef>(&value.value);
  // A reference that the store can't resolve ends here, before any work on the expression begins.
  if (series && !store.get(*series)) return std::nullopt;
  calculus::Workspace work(session);
  const Result<TermId> term = materialize_expression(work, value, store);
  // The reason of a failure is dropped, so callers can tell only that there is no term.
  return term ? std::optional(*term) : std::nullopt;
}

ResultRecord computation_from_domain(Session& session, DomainResult answer, std::optional<FactId> fact) {
  // The record must be made first: the next line moves the answer into the session's values, and
  // `answer` can't be read after that.
  ResultRecord record = record_of(session, answer, fact);
  record.set_value(session.values.insert(std::make_unique<DomainResult>(std::move(answer))));
  return record;
}

}  // namespace morvex_engine
