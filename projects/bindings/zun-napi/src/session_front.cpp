/*
 * Runs sources and follow-up questions on one engine and reads results back as plain text. A
 * source is parsed into a form of its dialect, lowered to a request and passed to
 * `execute_lowered`, which returns an EvalOutcome with the ResultId. Later calls take that id:
 * `simplify_result` and `differentiate_result` fetch the symbolic term, compute a new result and
 * link it to the old one, while the `project_` methods for evidence, provider, conditions and
 * diagnostics read the stored record.
 */
#include "bindings/zun-napi/src/session_front.hpp"

#include <cassert>
#include <memory>

#include "base/src/try.hpp"
#include "dialects/zun-dialect-mathematica/src/lower.hpp"
#include "dialects/zun-dialect-mathematica/src/parse.hpp"
#include "dialects/zun-dialect-mathematica/src/render.hpp"
#include "dialects/zun-dialect-matlab/src/lower.hpp"
#include "dialects/zun-dialect-matlab/src/parse.hpp"
#include "morvex-engine/src/api/engine.hpp"
#include "morvex-engine/src/domains/calculus/request.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"
#include "zun-types/src/condition_summary.hpp"
#include "zun-types/src/evidence_summary.hpp"

namespace zun_napi::session {

using morvex_engine::DomainQuestion;
using morvex_engine::DomainRequest;
using morvex_engine::MorvexRequest;
using morvex_engine::ResultDetails;
using morvex_engine::ResultRecord;

namespace {

// An unknown id gives the empty details, so the methods built on this answer with an empty list or
// nothing, not with an error. `none` is static because a reference to it is returned.
const ResultDetails& details_of(const morvex_engine::Session& engine, ResultId result) {
  static const ResultDetails none;
  const ResultRecord* record = engine.results.get(result);
  return record ? record->details() : none;
}

std::string evidence_text(const morvex_engine::AdmittedRelation& entry) {
  return zun_types::admitted_relation_evidence_summary(entry.fact);
}
std::string evidence_text(const morvex_engine::TrustedKernelSummary& entry) {
  return zun_types::trusted_kernel_evidence_summary(to_string(entry.provider), entry.summary);
}

template <class Entries, class Text>
std::vector<std::string> texts(const Entries& entries, Text text) {
  std::vector<std::string> made;
  for (const auto& entry : entries) made.push_back(text(entry));
  return made;
}

// Runs a request about a value that was computed before.
Outcome<EvalOutcome> execute_about(morvex_engine::Session& engine, TermId value, const MorvexRequest& request) {
  // In matrix mode the request first goes through `without_variables`, which also gets the value
  // it is about.
  if (!engine.matrix_surface_mode) return execute_lowered(engine, request);
  return execute_lowered(engine, zun_dialect_matlab::without_variables(engine, value, request));
}

}  // namespace

// Fails only when the engine does. A result without a record still counts as success, with
// `Unknown` for both texts and the id kept.
Outcome<EvalOutcome> execute_lowered(morvex_engine::Session& engine, const MorvexRequest& request) {
  auto result = morvex_engine::MorvexEngine::execute_request(engine, request);
  if (!result) return std::unexpected(ZunError::from_diagnostic(std::move(result).error()));
  const ResultRecord* record = engine.results.get(*result);
  if (!record) return EvalOutcome{"Unknown", "Unknown", *result};
  return EvalOutcome{std::string(to_string(record->status)), std::string(to_string(record->coverage)), *result};
}

morvex_engine::Session& Session::engine() {
  // No request may be open while the engine is handed out. The check vanishes in builds with
  // NDEBUG.
  assert(engine_.open_requests == 0);
  return engine_;
}
const morvex_engine::Session& Session::engine() const {
  assert(engine_.open_requests == 0);
  return engine_;
}

size_t Session::bytes() { return footprint_.bytes(engine_) + held_bytes_; }

Outcome<EvalOutcome> Session::evaluate_mathematica(std::string_view source) {
  return evaluate_wolfram_form(TRY(zun_dialect_mathematica::parse_mathematica(source)));
}

Outcome<EvalOutcome> Session::evaluate_wolfram_form(const WolframForm& form) {
  return execute_lowered(engine(), zun_dialect_mathematica::lower_request(engine(), form));
}

Outcome<EvalOutcome> Session::evaluate_matlab(std::string_view source) {
  return evaluate_matlab_form(TRY(zun_dialect_matlab::parse_matlab_form(source)));
}

Outcome<EvalOutcome> Session::evaluate_matlab_form(const MatlabForm& form) {
  // Has to live until the request has run: it covers both the lowering and the execution in the
  // next line.
  const MatlabMode mode(engine());
  return execute_lowered(engine(), zun_dialect_matlab::lower_request(engine(), form));
}

// Built from the inside out, as Simplify(Unevaluated(term)): the inner operator is pushed first
// because the outer one needs its id. The wrapper hands the term to Simplify as it stands.
Outcome<EvalOutcome> Session::simplify_outcome(TermId term) {
  using enum morvex_engine::SemanticOperator::Kind;
  const TermId as_it_stands = morvex_engine::push_semantic(engine(), Unevaluated, {term});
  const TermId simplify = morvex_engine::push_semantic(engine(), Simplify, {as_it_stands});
  return execute_lowered(engine(), morvex_engine::EvaluateTerm{simplify});
}

Outcome<EvalOutcome> Session::simplify_result(ResultId result) {
  EvalOutcome outcome = TRY(simplify_outcome(TRY(try_project_symbolic(result))));
  // Reached only after success, so a failed simplification leaves no link.
  engine().results.link_derived_from(outcome.result, result);
  return outcome;
}

// Going through `evaluate_matlab_form` sets the mode just as for a source that was typed in.
Outcome<EvalOutcome> Session::simplify_matlab_form(const MatlabForm& form) {
  return evaluate_matlab_form(MatlabForm::call("Simplify", {zun_dialect_matlab::as_argument(form)}));
}

Outcome<EvalOutcome> Session::differentiate_result(ResultId result, std::string_view variable) {
  using namespace morvex_engine::calculus;
  // Fetched first, so a result with no term fails before the variable is interned. The name is
  // interned as given, without parsing.
  const TermId term = TRY(try_project_symbolic(result));
  const CalculusRequest question{request::Derivative{term, engine().terms.symbols.intern(variable), std::nullopt}, {}};
  EvalOutcome outcome = TRY(execute_about(
      engine(), term, DomainQuestion{.request = DomainRequest{std::make_shared<const CalculusRequest>(question)}}));
  engine().results.link_derived_from(outcome.result, result);
  return outcome;
}

// For the form of `x^2` and the variable `x` this evaluates `D[x^2, x]`. No link is made, because
// there is no earlier result to point to.
Outcome<EvalOutcome> Session::differentiate_wolfram_form(const WolframForm& form, std::string_view variable) {
  return evaluate_wolfram_form(WolframForm::call("D", {form, WolframForm::symbol(std::string(variable))}));
}

Outcome<EvalOutcome> Session::differentiate_matlab_form(const MatlabForm& form, std::string_view variable) {
  return evaluate_matlab_form(
      MatlabForm::call("diff", {zun_dialect_matlab::as_argument(form), MatlabForm::symbol(std::string(variable))}));
}

// Two failures are told apart: the id is unknown, or the record holds no symbolic term. The second
// message carries status and coverage, so the caller sees what the result was instead.
Outcome<TermId> Session::try_project_symbolic(ResultId result) const {
  const ResultRecord* record = engine().results.get(result);
  if (!record) return std::unexpected(ZunError{"unknown ResultId", {}});
  if (const auto term = record->symbolic()) return *term;
  return std::unexpected(
      ZunError{"result has no symbolic Term projection (status=" + std::string(to_string(record->status)) +
                   ", coverage=" + std::string(to_string(record->coverage)) + ")",
               {}});
}

// Evidence is a variant, and the visitor picks the `evidence_text` overload by type, so a new
// alternative needs an overload before this compiles.
std::vector<std::string> Session::project_evidence(ResultId result) const {
  return texts(details_of(engine(), result).evidence, [](const morvex_engine::ResultEvidence& evidence) {
    return std::visit([](const auto& entry) { return evidence_text(entry); }, evidence);
  });
}

// Version 2 gives the name of the kind followed by `@v2`. Without a provider nothing is returned.
std::optional<std::string> Session::project_provider(ResultId result) const {
  const auto& provider = details_of(engine(), result).provider;
  if (!provider) return std::nullopt;
  return std::string(to_string(provider->kind)) + "@v" + std::to_string(provider->version);
}

std::vector<std::string> Session::project_conditions(ResultId result) const {
  return texts(details_of(engine(), result).conditions, zun_types::condition_summary);
}

std::vector<std::string> Session::project_diagnostics(ResultId result) const {
  return texts(details_of(engine(), result).diagnostics, std::mem_fn(&morvex_types::Diagnostic::to_string));
}

std::optional<ResultId> Session::derived_from(ResultId result) const {
  return details_of(engine(), result).derived_from;
}

// Takes two steps: `wexpr_from_session` rebuilds an expression from the term, and `render` prints
// it.
std::string Session::render_as_wolfram(TermId term) {
  return zun_dialect_mathematica::render(zun_dialect_mathematica::wexpr_from_session(engine(), term));
}

}  // namespace zun_napi::session
