/*
 * Evaluates a term at evenly spaced values of one variable and notes where the curve has to be
 * broken. Options and domain are checked first, then a run scope is opened and the term compiled,
 * all before the loop. Each pass binds the variable as a local, runs the plan and reads a double
 * from the symbolic answer.
 */
#include "morvex-engine/src/plot/sample.hpp"

#include <cmath>

#include "base/src/number_text.hpp"
#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/execution/parameterized.hpp"
#include "morvex-engine/src/execution/vm.hpp"
#include "morvex-engine/src/plot/numeric_value.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"

namespace morvex_engine::plot {
namespace {

constexpr uint32_t max_samples = 1'000'000;

Diagnostic refusal(DiagnosticCode code) {
  return Diagnostic(code).detail("domain", "plot").detail("operation", "sample_1d");
}

Result<void> go_on(const SampleOptions& options) {
  if (options.cancel && *options.cancel) return refusal(DiagnosticCode::SamplingCancelled);
  return {};
}

}  // namespace

Result<SampledCurve> sample_1d(Session& session, TermId term, std::string_view variable, const SampleOptions& options,
                               double start, double end) {
  TRY(go_on(options));
  const double span = end - start;
  // The span is tested too, because two finite ends such as -1e308 and 1e308 differ by more than a
  // double holds.
  if (!std::isfinite(start) || !std::isfinite(end) || !std::isfinite(span) || span <= 0) {
    return refusal(DiagnosticCode::SamplingDomainInvalid).arg("start", plain_text(start)).arg("end", plain_text(end));
  }
  if (options.samples < 2 || options.samples > max_samples) {
    return refusal(DiagnosticCode::SamplingResourceLimit).arg("max_samples", options.samples);
  }

  const RunScope scope(session, RunScope::Budget::Root);
  if (!scope.admitted()) return too_deep();

  const auto plan = TRY(ParameterizedTermPlan::compile(session, term));
  // The empty TermId is only a placeholder, replaced before each run.
  ParameterizedTermPlan::Local local(session.terms.symbols.intern(variable), TermId());
  SampledCurve curve;
  curve.points.reserve(options.samples);
  for (uint32_t i = 0; i < options.samples; ++i) {
    TRY(go_on(options));
    // Five samples from 0 to 2 give 3 / 4 * 2 + 0 = 1.5 at i = 3. The division by samples - 1
    // needs at least two samples.
    const double x = static_cast<double>(i) / (options.samples - 1) * span + start;
    local.second = push_number(session, x);
    const Result<ResultId> result = plan.execute_with_locals(session, {&local, 1});
    // Only a spent meter ends the call here. Other errors fall through and leave an invalid point.
    if (!result && session.meter().gone()) return result.error();

    const ResultRecord* record = result ? session.results.get(*result) : nullptr;
    const std::optional<TermId> answer = record ? record->symbolic() : std::nullopt;
    const auto value = answer ? numeric_value(session, *answer) : std::nullopt;
    const bool undecided = !value && (!answer || is_undecided(session, *answer));
    // The last point is looked at only if there is one and it's valid, so a jump is never measured
    // against NaN.
    const bool jumps = value && options.detect_discontinuities && i > 0 && curve.points.back().valid &&
                       is_discontinuity_jump(curve.points.back().y, *value, options.jump_tolerance);
    if (!value || jumps) curve.breaks.push_back(i);
    curve.points.push_back({x, value.value_or(NAN), value.has_value(), undecided});
  }
  return curve;
}

bool is_discontinuity_jump(double previous, double current, double tolerance) {
  if (std::fabs(current - previous) > (1 + std::fabs(previous) + std::fabs(current)) * tolerance) return true;
  // By this test 10 followed by -10 is a jump, as beside a pole, but 3 followed by -3 isn't.
  return std::fabs(previous) > 4 && std::fabs(current) > 4 && std::signbit(previous) != std::signbit(current);
}

}  // namespace morvex_engine::plot
