/*
 * Turns an answer about matrices into a result record. A failed answer becomes an Invalid record
 * that carries its diagnostic. For any other, the matrix is interned, the term is set, the
 * guarantee fixes status and coverage, the disposition of an equation may lower them, and a
 * visitor writes the evidence. The order matters: `claim` overwrites both fields, so `limit` has
 * to come after it, and the evidence prints the reference that interning writes into the answer.
 */
#include "morvex-engine/src/reasoning/from_linear_algebra.hpp"

#include "base/src/number_text.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/runtime/limits.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/conversions.hpp"

namespace morvex_engine {

using namespace linear_algebra;

namespace {

using Kind = LinearAlgebraValue::Kind;

// The text is longer than 1 only once a number is in it, so the first gets no comma: {1, 3} gives
// "[1, 3]", and an empty list gives "[]".
std::string list_text(const std::vector<uint64_t>& numbers) {
  std::string text = "[";
  for (uint64_t number : numbers) text += (text.size() > 1 ? ", " : "") + std::to_string(number);
  return text + "]";
}

// Writes what supports one answer into its record.
class Evidence {
 public:
  // Keeps a reference, so the details must outlive the visitor; here it lives for a single visit.
  explicit Evidence(ResultDetails& details) : details_(details) {}

  // A rank or a scalar adds no line of evidence; its guarantee still sets status and coverage.
  void operator()(const RankResult&) {}
  void operator()(const ExactScalarResult&) {}
  void operator()(const ConditionNumberResult& answer) {
    add("condition_number=" + plain_text(answer.condition_number) +
        " numerical_rank=" + std::to_string(answer.numerical_rank));
  }
  void operator()(const RrefResult& answer) {
    // The numbers of the reduction go first; the call for the matrix then adds its own lines and
    // diagnostics below them.
    add("rank=" + std::to_string(answer.rank()) + " pivot_cols=" + std::to_string(answer.pivot_cols.size()));
    (*this)(answer.matrix);
  }
  void operator()(const NullSpaceResult& answer) {
    add("nullity=" + std::to_string(answer.nullity()) + " free_cols=" + list_text(answer.free_cols));
    (*this)(answer.basis);
  }
  void operator()(const ExactSolveOutcome& answer) {
    add(solve_disposition_summary(answer.disposition));
    // Without a solution the disposition is all the evidence there is.
    if (answer.solution) (*this)(*answer.solution);
  }
  void operator()(const MachineSolveOutcome& answer) {
    add(solve_disposition_summary(answer.disposition));
    // A missing residual is written as "none", so the line has the same three fields for each
    // machine outcome.
    add("numerical_rank=" + std::to_string(answer.rank) + " pivot_threshold=" + plain_text(answer.tolerance) +
        " residual_inf=" + (answer.residual_inf ? plain_text(*answer.residual_inf) : "none"));
    if (answer.solution) (*this)(*answer.solution);
  }
  void operator()(const MatrixResult& matrix) {
    std::string accuracy;
    if (matrix.residual_inf) accuracy = "residual_inf=" + plain_text(*matrix.residual_inf);
    if (matrix.conditioning) {
      // The space goes in only when a residual stands before it, so the text is right with either
      // number alone or with both.
      accuracy += (accuracy.empty() ? "" : " ") + ("conditioning=" + plain_text(*matrix.conditioning));
    }
    if (!accuracy.empty()) add(std::move(accuracy));
    // A reference says which matrix is meant only together with its revision, so one without the
    // other gives no line.
    if (matrix.matrix_ref && matrix.revision) {
      add("matrix_ref=" + std::to_string(matrix.matrix_ref->value) + " revision=" + std::to_string(*matrix.revision));
    }
    add("shape=" + std::to_string(matrix.rows()) + "x" + std::to_string(matrix.cols()) + " element_domain=" +
        std::string(as_str(matrix.element_domain())) + " guarantee=" + std::string(as_str(matrix.guarantee)));
    // Appended, so diagnostics that are already in the record stay.
    details_.diagnostics.insert(details_.diagnostics.end(), matrix.diagnostics.begin(), matrix.diagnostics.end());
  }

 private:
  void add(std::string text) {
    details_.evidence.push_back(TrustedKernelSummary{ProviderKind::LinearAlgebra, std::move(text)});
  }

  ResultDetails& details_;
};

void claim(ResultRecord& record, AlgorithmGuarantee guarantee) {
  using enum AlgorithmGuarantee;
  // Full is the starting point, and just Partial and Unsupported take it back. A probable or
  // approximate answer still covers the whole question; it is only less sure.
  record.coverage = ResultCoverage::Full;
  switch (guarantee) {
    case Exact:
      record.status = ResultStatus::Exact;
      return;
    case Probable:
      record.status = ResultStatus::Probable;
      return;
    case Approximate:
      record.status = ResultStatus::Approximate;
      return;
    case Partial:
      record.status = ResultStatus::Partial;
      record.coverage = ResultCoverage::Partial;
      return;
    case Unsupported:
      record.status = ResultStatus::Unknown;
      record.coverage = ResultCoverage::Unsupported;
      return;
  }
}

// What an equation turned out to be limits the claim. "There is no solution" answers an equation in full, but not the
// question for an inverse.
void limit(ResultRecord& record, SolveDisposition::Kind disposition, bool asked_for_inverse) {
  using enum SolveDisposition::Kind;
  // Infinite lowers the coverage alone: an exact answer with free variables stays Exact but covers
  // the question in part. The same goes for Inconsistent when an inverse was asked for.
  if (disposition == Unique || (disposition == Inconsistent && !asked_for_inverse)) return;
  record.coverage = ResultCoverage::Partial;
  // These two also replace the status that `claim` took from the guarantee, so an exact guarantee
  // doesn't survive a singular matrix or a run that hit its limits.
  if (disposition == Singular) record.status = ResultStatus::Partial;
  if (disposition == ResourceLimited) record.status = ResultStatus::ResourceLimited;
}

}  // namespace

std::string solve_disposition_summary(const SolveDisposition& disposition) {
  std::string text = "disposition=" + std::string(as_str(disposition.kind));
  if (disposition.kind == SolveDisposition::Kind::Infinite) {
    text += " free_var_count=" + std::to_string(disposition.free_vars.size()) +
            " free_vars=" + list_text(disposition.free_vars);
  }
  return text;
}

ResultRecord record_from_linear_algebra(Session& session, LinearAlgebraResult& answer) {
  ResultRecord record(ResultLabel::DomainGoal);
  ResultDetails& details = record.edit_details();
  details.provider = ProviderStamp{ProviderKind::LinearAlgebra};
  // There is no payload to visit after a failure, so the record ends here, without a term or
  // evidence.
  if (!answer) {
    record.status = ResultStatus::Invalid;
    record.coverage = ResultCoverage::Unsupported;
    details.diagnostics.push_back(answer.error());
    return record;
  }
  // A matrix that already has a reference keeps it and isn't interned again. The revision is read
  // from the store under the new reference, so the two belong together.
  if (MatrixResult* matrix = answer->matrix(); matrix && !matrix->matrix_ref) {
    matrix->matrix_ref = new_matrix(session, matrix->value);
    matrix->revision = session.matrices().revision(*matrix->matrix_ref);
  }
  if (const auto term = linear_algebra_value_symbolic_term(session, *answer)) record.set_symbolic(*term);
  std::visit([&](const auto& payload) { claim(record, payload.guarantee); }, answer->payload);
  if (const auto* exact = std::get_if<ExactSolveOutcome>(&answer->payload)) {
    // An inverse comes in the same payload type as the solution of an equation; only the kind of
    // the answer tells them apart.
    limit(record, exact->disposition.kind, answer->kind == Kind::InverseOutcome);
  } else if (const auto* machine = std::get_if<MachineSolveOutcome>(&answer->payload)) {
    // A machine outcome is treated as an equation, so Inconsistent leaves its coverage Full.
    limit(record, machine->disposition.kind, false);
  }
  std::visit(Evidence(details), answer->payload);
  return record;
}

}  // namespace morvex_engine
