// ResultStore: every result that a session has produced, with what is known about it: how sure it is, how much of the
// question it answers, why it can be trusted, under which conditions, and who answered. Nothing is ever removed.
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

#include "base/src/stable_vector.hpp"
#include "morvex-engine/src/names.hpp"
#include "morvex-types/src/assumption.hpp"

namespace morvex_engine {

enum class ResultStatus : uint8_t {
  Verified,
  Exact,
  Conditional,
  Approximate,
  Probable,
  Candidate,
  Partial,
  ResourceLimited,
  Unknown,
  Invalid,
};
std::string_view to_string(ResultStatus status);

enum class ResultCoverage : uint8_t { Full, Partial, Unknown, Unsupported };
std::string_view to_string(ResultCoverage coverage);

// Who made the record. A host's provider call also leaves the fingerprint of the provider's capability.
enum class ResultLabel : uint8_t { Machine, Parameterized, DomainGoal, CallProvider };
std::string_view to_string(ResultLabel label);  // "ExecutionIR/morvex-vm", "DomainGoal"

enum class ProviderKind : uint32_t {
  Calculus = 1,
  NumberTheory,
  Polynomial,
  Group,
  Field,
  Galois,
  GraphTheory,
  LinearAlgebra,
  Optimization,
  Solve,
};
std::string_view to_string(ProviderKind provider);  // "Unknown" for any other number

struct ProviderStamp {
  ProviderKind kind;
  uint32_t version = 1;
  bool operator==(const ProviderStamp&) const = default;
};

struct AdmittedRelation {
  uint64_t fact = 0;  // in the session's claim graph
};
struct TrustedKernelSummary {
  ProviderKind provider;
  std::string summary;
};
using ResultEvidence = std::variant<AdmittedRelation, TrustedKernelSummary>;

// What most records don't have.
struct ResultDetails {
  std::vector<morvex_types::Condition> conditions;
  std::vector<Diagnostic> diagnostics;
  std::vector<ResultEvidence> evidence;
  std::optional<ProviderStamp> provider;
  std::optional<ResultId> derived_from;
  std::optional<uint64_t> origin_id;  // the capability, of a `CallProvider` record
};

class ResultRecord {
 public:
  explicit ResultRecord(ResultLabel label, ResultStatus status = ResultStatus::Exact,
                        ResultCoverage coverage = ResultCoverage::Full)
      : status(status), coverage(coverage), label(label) {}

  std::optional<TermId> symbolic() const { return has_symbolic_ ? std::optional(symbolic_) : std::nullopt; }
  std::optional<ValueId> value() const { return has_value_ ? std::optional(value_) : std::nullopt; }
  void set_symbolic(TermId term) { symbolic_ = term, has_symbolic_ = true; }
  void set_value(ValueId value) { value_ = value, has_value_ = true; }

  const ResultDetails& details() const;  // empty ones when there are none
  ResultDetails& edit_details();

 private:
  TermId symbolic_;
  ValueId value_;

 public:
  ResultStatus status;
  ResultCoverage coverage;
  ResultLabel label;

 private:
  bool has_symbolic_ : 1 = false;
  bool has_value_ : 1 = false;
  std::unique_ptr<ResultDetails> details_;
};
static_assert(sizeof(ResultRecord) == 24);

class ResultStore {
 public:
  ResultId insert(ResultRecord record);
  const ResultRecord* get(ResultId id) const { return id.value < records_.size() ? &records_[id.value] : nullptr; }
  size_t size() const { return records_.size(); }

  Result<TermId> require_symbolic_term(ResultId id) const;
  // Puts the parent's conditions before those that only the result has. False, and no change, without both records.
  bool link_derived_from(ResultId result, ResultId parent);

 private:
  StableVector<ResultRecord> records_;
};

}  // namespace morvex_engine
