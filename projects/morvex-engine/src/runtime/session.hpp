// Session: everything that one evaluation context owns, from its heap of large numbers to its terms, definitions,
// results and what the domains keep.
//
// It belongs to one thread, and to one request at a time. What the domains keep is made on first use, so an empty
// session is small. `domains`, `embed` and `term_from_matrix_literal` need higher floors and are defined in
// execution/session.cpp.
#pragma once

#include <array>
#include <cstdint>
#include <memory>
#include <optional>
#include <vector>

#include "base/src/stable_vector.hpp"
#include "morvex-engine/src/domains/dispatch.hpp"
#include "morvex-engine/src/names.hpp"
#include "morvex-engine/src/runtime/compiled_terms.hpp"
#include "morvex-engine/src/runtime/definitions.hpp"
#include "morvex-engine/src/runtime/embedded.hpp"
#include "morvex-engine/src/runtime/local_frames.hpp"
#include "morvex-engine/src/runtime/results/store.hpp"
#include "morvex-engine/src/runtime/run.hpp"
#include "morvex-engine/src/runtime/term_memo.hpp"
#include "morvex-engine/src/runtime/values/store.hpp"
#include "morvex-engine/src/step_meter.hpp"
#include "morvex-gc/src/heap/state.hpp"
#include "morvex-ir/src/context.hpp"

namespace morvex_vm {
struct Interpreter;
}

namespace morvex_engine {

namespace linear_algebra {
class MatrixObjectStore;
class MatrixValue;
}  // namespace linear_algebra
struct DomainState;

// The cancel flag and the step budget of a running request. Every run inside it holds the same two cells.
struct SharedExecutionControl {
  std::shared_ptr<bool> cancel;
  std::shared_ptr<std::optional<uint64_t>> budget;  // steps left; nothing: unlimited

  static constexpr uint64_t root_budget = 100'000'000;
  static SharedExecutionControl new_root();
};

// What the steps of a request have reported about their answers, the worse the higher.
enum class Doubt : uint8_t { None, Approximate, Residual };

// What is known about the values of terms.
struct TermTraits {
  std::array<std::vector<uint16_t>, 2> found;  // by term, for each matrix_surface_mode
  std::vector<TermId> by_rules;                // those that hold only under this revision of the rules
  uint64_t rules_revision = 0;
};

class Session : public morvex_ir::TermContext {
 public:
  Session();
  ~Session();
  Session(const Session&) = delete;
  Session& operator=(const Session&) = delete;

  morvex_gc::HeapHandle heap;  // never collects by itself
  DefinitionLayer definitions;
  LocalFrames frames;
  ValueStore values;
  ResultStore results;
  CompiledTerms compiled_terms;
  std::array<TermMemo<std::optional<MatrixRef>>, 2> list_matrices;  // lists as matrices, for each matrix_surface_mode
  TermMemo<std::shared_ptr<RequestRule>> functions;                 // pure functions as rules
  TermMemo<std::vector<SymbolId>> names_in_values;                  // the names that occur in a term
  mutable TermTraits term_traits;                                   // of terms/containers
  std::vector<uint32_t> sorted_forms;                               // of terms/patterns, by term
  EmbeddedRequests embedded;
  StableVector<DomainQuestion> questions;         // the pending domain requests, by position
  StableVector<CompiledRule> compiled_rules;      // by CompiledRuleId
  std::optional<SharedExecutionControl> control;  // only while a request runs
  uint32_t open_requests = 0;                     // inside one another
  Doubt doubt = Doubt::None;                      // shared by the runs of a request
  bool matlab_numeric_mode = false;               // 0^0 is 1
  bool matrix_surface_mode = false;               // a matrix stays a matrix value and doesn't become a nested list
  HostFactory make_host = make_execution_host;
  // The head that calls of a name have, for a function that is handed over by its name. Each dialect sets its own.
  morvex_ir::ApplicationHead (*head_by_name)(Session&, std::string_view name) = nullptr;

  linear_algebra::MatrixObjectStore& matrices();
  DomainState& domains();
  // The budget of the running request; without a limit between requests.
  StepMeter meter() const { return control ? StepMeter(*control->budget) : StepMeter(); }
  void raise_doubt(Doubt reported) { doubt = reported > doubt ? reported : doubt; }

  // What a name stands for: frames first, then definitions. Nothing when it has no value.
  std::optional<LocalBinding> find_binding(SymbolId name) const;
  // A number for everything that evaluation reads besides the term: under the same stamp a term has the same value.
  // None while a local name has one, since nothing counts their changes.
  std::optional<uint64_t> definition_stamp() const;
  void clear_definitions();
  // Forgets a name's value and the rules of the extension head of the same name.
  void clear_definition(SymbolId name);

  // Requests inside terms. `written` is the call as an ordinary term with nothing embedded in it.
  std::optional<TermId> find_embedded(TermId written, uint8_t dialect) const;
  // What stands for the call in other terms. The same for the same text.
  TermId embed(TermId written, uint8_t dialect, MorvexRequest request);
  // The request that an application stands for; none for any other term.
  EmbeddedRequest* embedded_request(TermId term);
  const EmbeddedRequest* embedded_request(TermId term) const;
  // The term with each embedded request written out. Goes before a term leaves the session.
  TermId as_written(TermId term);

  // The machine of the innermost open request. Requests at one level of nesting use the same one after the other.
  morvex_vm::Interpreter& machine();

  // Evaluates a term as a request of its own.
  Result<TermId> evaluate(TermId term);
  Result<TermId> term_from_matrix_literal(linear_algebra::MatrixValue matrix);

 private:
  std::shared_ptr<linear_algebra::MatrixObjectStore> matrices_;
  std::shared_ptr<DomainState> domains_;
  std::vector<std::unique_ptr<morvex_vm::Interpreter>> machines_;
};

}  // namespace morvex_engine
