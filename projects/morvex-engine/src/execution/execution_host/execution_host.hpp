// ExecutionHost: what the register machine asks for everything that has a meaning in mathematics.
//
// One is made for every run, also for those that run inside another one, so it holds references only. Local names live
// in the session's frames, which all runs share.
//
// Operands arrive as slots. An operation first tries a slot as a matrix, where it has a way for matrices, and takes it
// as a term otherwise.
#pragma once

#include <cstdint>
#include <optional>
#include <vector>

#include "morvex-engine/src/domains/linear_algebra/value.hpp"
#include "morvex-engine/src/execution/compiled_request.hpp"
#include "morvex-engine/src/terms/outcome.hpp"

namespace morvex_engine {

struct EmbeddedRequest;
struct FreeName;
class Session;

class ExecutionHost final : public morvex_vm::VmHost {
 public:
  // Both must outlive the host.
  ExecutionHost(Session& session, const CompiledRequest& request);
  ExecutionHost(const ExecutionHost&) = delete;
  ExecutionHost& operator=(const ExecutionHost&) = delete;
  ~ExecutionHost() override;

  Session& session() { return session_; }
  const CompiledRequest& request() const { return request_; }

  // The term that a slot stands for. A matrix becomes a list.
  Result<TermId> slot_as_term(SlotValue slot);
  Result<std::vector<TermId>> slots_as_terms(Args slots);  // the first failure counts

  // The matrix that a slot names, directly or as a name bound to one. In the matrix-surface mode a name in an operand
  // is never looked up, here or anywhere else.
  std::optional<MatrixRef> matrix_ref_from_slot(SlotValue slot);
  // The same, and a nested list of numbers counts as a matrix too; in the matrix-surface mode every list of numbers.
  // Names are followed through their values.
  Maybe<MatrixRef> matrix_ref_or_intern_numeric(SlotValue slot);
  // The value of a name: a term or a matrix. Delayed definitions are passed over.
  std::optional<SlotValue> own_binding_value(SymbolId name);

  // A matrix as the answer of an operation on lists: the list of its rows, and a flat list where a single row was asked
  // for. In the matrix-surface mode both stay matrices.
  Outcome host_outcome_from_structure_matrix(linear_algebra::MatrixValue matrix);
  Outcome row_outcome(linear_algebra::MatrixValue row);
  Outcome matrix_value(linear_algebra::MatrixValue matrix);  // stays a matrix in every mode

  // The operator applied to its operands, as it was asked.
  Outcome unevaluated(SemanticOperator operation, Args operands);
  Outcome apply_residual_echo(SemanticOperator operation, Args operands);  // marks the run

  Outcome apply_to_terms(SemanticOperator operation, Terms operands);

  // Reading a matrix by name, indexed assignment and writing a name tell the matrix store who can still show a matrix.
  SlotValue shown_matrix(MatrixRef matrix);  // a new value, noted until the run ends
  void release_target(SlotValue target);     // an indexed value that this run read: it isn't shown any longer
  Outcome stored_matrix(MatrixRef matrix);   // the answer of an indexed assignment, which one name may take over
  ValueId first_value() const { return first_value_; }  // the next free value when the run began

  Outcome apply_semantic(uint32_t operator_code, Args operands) override;
  Outcome call_provider(uint32_t provider_call, Args arguments) override;
  Outcome read_binding(SlotValue key) override;
  Outcome write_binding(SlotValue key, SlotValue value, uint8_t mode, uint8_t delayed) override;
  Outcome enter_scope(std::optional<SlotValue> parent) override;
  Outcome exit_scope(SlotValue scope) override;
  Outcome construct_collection(uint32_t kind, uint32_t parameter, Args items) override;
  Outcome apply_index(uint32_t spec_row, SlotValue target) override;
  Outcome apply_store_index(uint32_t spec_row, SlotValue target, SlotValue value) override;
  Outcome apply_extension(uint32_t extension, Args arguments) override;
  Outcome register_rule_dispatch(SlotValue head, uint32_t dispatch, SlotValue pattern, SlotValue replacement) override;
  Outcome register_compiled_rule(uint32_t first, uint32_t second) override;

 private:
  struct Note {
    MatrixRef matrix;
    ValueId value;
  };

  std::optional<MatrixRef> matrix_of_list(TermId list);
  // A call by its rules; without any that fits it stays as it is.
  Outcome call_function(ExtensionOperatorId function, Terms arguments);
  // The request that the private head stands for, with these terms in the place of its names.
  Outcome run_embedded(EmbeddedRequest& request, ExtensionOperatorId head, Terms places);
  Result<TermId> kept_place(const FreeName& name, TermId place, bool wants_values);

  Session& session_;
  const CompiledRequest& request_;
  const ValueId first_value_;
  std::optional<ValueId> stored_;  // the answer of the last indexed assignment, until a name takes it
  std::vector<Note> notes_;        // what this run has noted in the matrix store, by rising value
};

}  // namespace morvex_engine
