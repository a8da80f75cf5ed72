// The session front: one engine session, spoken to in source text, forms and result ids.
//
// Whatever an evaluation makes (terms, results, definitions) stays until the front goes. Handles and the objects of
// JavaScript share a front by std::shared_ptr; it belongs to the thread that made it, and to one call at a time.
// HeapExhausted and std::bad_alloc pass through; the front can be used afterwards.
#pragma once

#include <expected>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "base/src/scope_guard.hpp"
#include "dialects/zun-dialect-mathematica/src/form.hpp"
#include "morvex-engine/src/api/request.hpp"
#include "morvex-engine/src/reasoning/footprint.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "zun-types/src/error.hpp"
#include "zun-types/src/eval_outcome.hpp"

namespace zun_dialect_matlab {
class MatlabForm;
}

namespace zun_napi::session {

using morvex_engine::ResultId;
using morvex_engine::TermId;
using zun_dialect_mathematica::WolframForm;
using zun_dialect_matlab::MatlabForm;
using zun_types::EvalOutcome;
using zun_types::ZunError;

template <class T>
using Outcome = std::expected<T, ZunError>;

// Runs one request and reads back how far it got.
Outcome<EvalOutcome> execute_lowered(morvex_engine::Session& engine, const morvex_engine::MorvexRequest& request);

// While it lives, the session computes as MATLAB does: 0^0 is 1, and every list is a matrix.
class MatlabMode {
 public:
  explicit MatlabMode(morvex_engine::Session& engine)
      : numbers_(engine.matlab_numeric_mode, true), matrices_(engine.matrix_surface_mode, true) {}

 private:
  Restore<bool> numbers_, matrices_;
};

class Session {
 public:
  // The engine's session, for lowering and reading. Never while a request runs in it.
  morvex_engine::Session& engine();
  const morvex_engine::Session& engine() const;

  // About what the session holds in memory.
  size_t bytes();
  // Memory of a handle that lives as long as the session, and so is reported with it.
  void count_as_own(size_t bytes) { held_bytes_ += bytes; }

  Outcome<EvalOutcome> evaluate_mathematica(std::string_view source);
  Outcome<EvalOutcome> evaluate_wolfram_form(const WolframForm& form);
  Outcome<EvalOutcome> evaluate_matlab(std::string_view source);
  Outcome<EvalOutcome> evaluate_matlab_form(const MatlabForm& form);

  // The new result of the two `_result` operations is recorded as derived from the old one; nothing else is linked.
  // A term is simplified as it stands: evaluating would multiply out what was factored.
  Outcome<EvalOutcome> simplify_outcome(TermId term);
  Outcome<EvalOutcome> simplify_result(ResultId result);
  Outcome<EvalOutcome> simplify_matlab_form(const MatlabForm& form);
  Outcome<EvalOutcome> differentiate_result(ResultId result, std::string_view variable);
  Outcome<EvalOutcome> differentiate_wolfram_form(const WolframForm& form, std::string_view variable);
  Outcome<EvalOutcome> differentiate_matlab_form(const MatlabForm& form, std::string_view variable);

  Outcome<TermId> try_project_symbolic(ResultId result) const;
  // What is known about a result, as texts. An unknown id gives none.
  std::vector<std::string> project_evidence(ResultId result) const;
  std::optional<std::string> project_provider(ResultId result) const;  // "LinearAlgebra@v1"
  std::vector<std::string> project_conditions(ResultId result) const;
  std::vector<std::string> project_diagnostics(ResultId result) const;
  std::optional<ResultId> derived_from(ResultId result) const;

  std::string render_as_wolfram(TermId term);

 private:
  morvex_engine::Session engine_;
  morvex_engine::Footprint footprint_;
  size_t held_bytes_ = 0;
};

}  // namespace zun_napi::session
