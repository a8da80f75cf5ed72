/*
 * Turns a domain's answer into a result record and keeps the answer itself among the session's
 * values, where the record points to it. Linear algebra has its own conversion; any other answer
 * is recorded as unknown and unsupported.
 */
#include "morvex-engine/src/runtime/results/from_domain.hpp"

#include "morvex-engine/src/runtime/results/from_linear_algebra.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

ResultRecord record_of(Session& session, const DomainResult& answer) {
  if (const auto* matrices = std::get_if<std::shared_ptr<linear_algebra::LinearAlgebraResult>>(&answer.value)) {
    return record_from_linear_algebra(session, **matrices);
  }
  // Nothing answers for the other domains yet.
  return ResultRecord(ResultLabel::DomainGoal, ResultStatus::Unknown, ResultCoverage::Unsupported);
}

}  // namespace

ResultRecord computation_from_domain(Session& session, DomainResult answer) {
  // Has to come first, because the next line moves the answer away.
  ResultRecord record = record_of(session, answer);
  record.set_value(session.values.insert(std::make_unique<DomainResult>(std::move(answer))));
  return record;
}

}  // namespace morvex_engine
