/*
 * Names the enums of a result, allocates a record's details on demand, and stores and links
 * records. A record carries its details behind a pointer that stays null until something is
 * written, so reading and editing go through separate methods. Ids are positions in the store,
 * which is why a bounds check is enough to tell whether a record exists.
 */
#include "morvex-engine/src/runtime/results/store.hpp"

#include <algorithm>
#include <array>
#include <utility>

#include "morvex-engine/src/runtime/append.hpp"

namespace morvex_engine {

using namespace std::string_view_literals;

std::string_view to_string(ResultStatus status) {
  // Indexed by the enum's number, so the names must stay in the order of the enumerators.
  static constexpr std::array names{"Verified"sv,  "Exact"sv,   "Conditional"sv,     "Approximate"sv, "Probable"sv,
                                    "Candidate"sv, "Partial"sv, "ResourceLimited"sv, "Unknown"sv,     "Invalid"sv};
  return names[std::to_underlying(status)];
}

std::string_view to_string(ResultCoverage coverage) {
  static constexpr std::array names{"Full"sv, "Partial"sv, "Unknown"sv, "Unsupported"sv};
  return names[std::to_underlying(coverage)];
}

std::string_view to_string(ResultLabel label) {
  static constexpr std::array names{"ExecutionIR/morvex-vm"sv, "ExecutionIR/parameterized"sv, "DomainGoal"sv,
                                    "CallProvider"sv};
  return names[std::to_underlying(label)];
}

std::string_view to_string(ProviderKind provider) {
  static constexpr std::array names{"Unknown"sv,       "Calculus"sv,     "NumberTheory"sv, "Polynomial"sv,
                                    "Group"sv,         "Field"sv,        "Galois"sv,       "GraphTheory"sv,
                                    "LinearAlgebra"sv, "Optimization"sv, "Solve"sv};
  const uint32_t number = std::to_underlying(provider);
  // The kinds start at 1, which leaves 0 for "Unknown". A number past the end, such as 11, falls
  // back to it as well.
  return names[number < names.size() ? number : 0];
}

const ResultDetails& ResultRecord::details() const {
  // One empty object serves all records without details, so reading never allocates.
  static const ResultDetails empty;
  return details_ ? *details_ : empty;
}

ResultDetails& ResultRecord::edit_details() {
  if (!details_) details_ = std::make_unique<ResultDetails>();
  return *details_;
}

ResultId ResultStore::insert(ResultRecord record) { return ResultId(append(records_, std::move(record))); }

Result<TermId> ResultStore::require_symbolic_term(ResultId id) const {
  // An id without a record and a record without a term fail with the same diagnostic.
  if (const ResultRecord* record = get(id); record && record->symbolic()) return *record->symbolic();
  return Diagnostic(DiagnosticCode::UnsupportedOperation)
      .arg("result_id", std::to_string(id.value))
      .detail("component", "ResultStore")
      .detail("reason", "result_has_no_symbolic_term");
}

bool ResultStore::link_derived_from(ResultId result, ResultId parent) {
  if (result.value >= records_.size() || parent.value >= records_.size()) return false;
  // A copy, so the parent keeps its own list. With a and b here and b and c in the result, the
  // result ends up with a, b, c.
  std::vector<morvex_types::Condition> conditions = records_[parent.value].details().conditions;
  for (const auto& own : records_[result.value].details().conditions) {
    if (std::ranges::find(conditions, own) == conditions.end()) conditions.push_back(own);
  }
  ResultDetails& details = records_[result.value].edit_details();
  details.conditions = std::move(conditions);
  // A result has one parent at most: linking again replaces it, but the conditions gathered
  // earlier stay.
  details.derived_from = parent;
  return true;
}

}  // namespace morvex_engine
