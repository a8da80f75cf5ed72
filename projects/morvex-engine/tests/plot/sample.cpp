/*
 * Checks how a term in x is sampled into points over a range, where the curve is broken, and when
 * sampling stops with an error. The fixture reads terms into one session, which some tests alter
 * first: they bind x, replace the host factory or set a step budget. Refusals are compared as
 * text.
 */
#include "morvex-engine/src/plot/sample.hpp"

#include <gtest/gtest.h>

#include <cmath>

#include "../support/term_text.hpp"
#include "morvex-engine/src/execution/vm.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-numeric/src/policy/context.hpp"

namespace morvex_engine::plot {
namespace {

struct Sampling : testing::Test {
  Result<SampledCurve> sample(std::string_view term, SampleOptions options = {}, double start = 0, double end = 1) {
    return sample_1d(session, read_term(session, term), "x", options, start, end);
  }
  // Gives "none" on success, so a test for an error also fails when sampling succeeds.
  std::string failure(std::string_view term, SampleOptions options = {}, double start = 0, double end = 1) {
    const auto curve = sample(term, options, start, end);
    return curve ? "none" : curve.error().to_string();
  }

  Session session;
};

TEST_F(Sampling, PointsAndBreaks) {
  // The binding of x to 7 must not show: five samples from -1 to 3 lie one apart, and each takes
  // its own x.
  session.definitions.write_binding(session.terms.symbols.intern("x"), read_term(session, "7"));
  const SampledCurve line = sample("Multiply[x, 1/2]", {.samples = 5}, -1, 3).value();
  ASSERT_EQ(line.points.size(), 5u);
  for (size_t i = 0; i < 5; ++i) {
    EXPECT_EQ(line.points[i].x, i - 1.0);
    EXPECT_EQ(line.points[i].y, (i - 1.0) / 2);
  }
  EXPECT_TRUE(line.breaks.empty());

  // Break 67 is the first sample behind the pole at half of Pi.
  EXPECT_EQ(sample("Tan[x]", {}, 0, 3)->breaks, std::vector<size_t>{67});
  // The logarithm has no real value for x between -1 and 1; these are samples 47 to 92, so 46
  // breaks.
  const SampledCurve logarithm = sample("Log[Add[Power[x, 2], -1]]", {}, -3, 2.5).value();
  ASSERT_EQ(logarithm.breaks.size(), 46u);  // the first valid point behind them is no break
  EXPECT_EQ(logarithm.breaks.front(), 47u);
  EXPECT_EQ(logarithm.breaks.back(), 92u);
  EXPECT_TRUE(std::isnan(logarithm.points[60].y) && !logarithm.points[60].valid);
  EXPECT_TRUE(sample("Tan[x]", {.detect_discontinuities = false}, 0, 3)->breaks.empty());
  EXPECT_EQ(sample("Add[x, y]", {.samples = 3})->breaks, (std::vector<size_t>{0, 1, 2}));
}

TEST(Jump, LargeStepsAndPoles) {
  // The rows for 0 to 10 fit a step of 10 / (1 + 10): it exceeds 0.9 but not 10/11, as equality is
  // no jump. A change of sign counts from 5 to -5, yet not from 4 to -5.
  const struct {
    double previous, current, tolerance;
    bool jumps;
  } cases[] = {
      {1, 100, 32, false}, {0, 10, 0.9, true}, {0, 10, 10.0 / 11, false}, {5, -5, 32, true},
      {4, -5, 32, false},  {5, 6, 32, false},  {-5, -6, 0, true},
  };
  for (const auto& [previous, current, tolerance, jumps] : cases) {
    EXPECT_EQ(is_discontinuity_jump(previous, current, tolerance), jumps) << previous << " " << current;
  }
}

TEST_F(Sampling, RefusesInOrder) {
  const std::string where = " details={domain=plot, operation=sample_1d}";
  const auto set = std::make_shared<const std::atomic<bool>>(true);
  // Three faults at once: the cancelled flag is reported before the empty range, and below the
  // range before the sample count.
  EXPECT_EQ(failure("x", {.samples = 0, .cancel = set}, 1, 1), "MORVEX_SAMPLING_CANCELLED" + where);
  const std::tuple<double, double, const char*> ranges[] = {
      {1, 1, "{end=1, start=1}"},
      {0.25, -1, "{end=-1, start=0.25}"},
      {NAN, 1, "{end=1, start=NaN}"},
      {0, INFINITY, "{end=inf, start=0}"},
  };
  for (const auto& [start, end, args] : ranges) {
    EXPECT_EQ(failure("x", {.samples = 0}, start, end),
              std::string("MORVEX_SAMPLING_DOMAIN_INVALID args=") + args + where);
  }
  EXPECT_TRUE(failure("x", {}, -1e308, 1e308).starts_with("MORVEX_SAMPLING_DOMAIN_INVALID"));  // the way is infinite
  for (const uint32_t samples : {0u, 1u, 1'000'001u}) {
    EXPECT_EQ(failure("x", {.samples = samples}),
              "MORVEX_SAMPLING_RESOURCE_LIMIT args={max_samples=" + std::to_string(samples) + "}" + where);
  }
}

std::atomic<bool>* stop_after_three = nullptr;

TEST_F(Sampling, CanBeCancelledBetweenSamples) {
  static int runs = 0;
  // The flag rises while the host of the third sample is made, so a count of 3 shows that no
  // fourth sample began.
  session.make_host = [](Session& session, const CompiledRequest& request) {
    if (++runs == 3) *stop_after_three = true;
    return make_execution_host(session, request);
  };
  const auto flag = std::make_shared<std::atomic<bool>>(false);
  stop_after_three = flag.get();
  EXPECT_TRUE(failure("x", {.cancel = flag}).starts_with("MORVEX_SAMPLING_CANCELLED"));
  EXPECT_EQ(runs, 3);
}

TEST_F(Sampling, SharesTheBudgetOfARequest) {
  EXPECT_TRUE(sample("Add[x, 1]", {.samples = 10}));  // only the first call pays for compiling
  const RunScope request(session, RunScope::Budget::Root);
  std::optional<uint64_t>& budget = *session.control->budget;
  EXPECT_TRUE(sample("Add[x, 1]", {.samples = 10}));
  const uint64_t spent = SharedExecutionControl::root_budget - *budget;
  EXPECT_GE(spent, 10u);
  // The same ten samples cost `spent` again, so one step less must run out. The first call stays
  // outside the scope to keep compiling out of the measure.
  budget = spent - 1;
  EXPECT_NE(failure("Add[x, 1]", {.samples = 10}).find("budget_exceeded"), std::string::npos);
}

TEST_F(Sampling, AllSamplesHaveOneBudget) {
  session.make_host = [](Session& session, const CompiledRequest& request) {
    // Each host takes a twentieth of the budget: ten samples use half of it, thirty would need one
    // and a half.
    session.meter().spend(SharedExecutionControl::root_budget / 20);
    return make_execution_host(session, request);
  };
  EXPECT_TRUE(sample("x", {.samples = 10}));
  EXPECT_NE(failure("x", {.samples = 30}).find("budget_exceeded"), std::string::npos);
}

TEST_F(Sampling, ExhaustedMemoryPassesThrough) {
  session.make_host = [](Session&, const CompiledRequest&) -> std::unique_ptr<morvex_vm::VmHost> {
    throw morvex_numeric::HeapExhausted(Diagnostic(DiagnosticCode::NumericResourceLimit));
  };
  // The exception must pass through instead of becoming an error result, and the control must be
  // gone afterwards so that the next call works.
  EXPECT_THROW((void)sample("x"), morvex_numeric::HeapExhausted);
  session.make_host = make_execution_host;
  EXPECT_FALSE(session.control);
  EXPECT_TRUE(sample("x")->breaks.empty());
}

}  // namespace
}  // namespace morvex_engine::plot
