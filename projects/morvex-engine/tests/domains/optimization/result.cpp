/*
 * Sends four kinds of request through execute_optimization and expects each to be refused with a
 * diagnostic that names the operation, then tests equality of frontiers. std::get throws if a
 * result is no refusal, so a kind that starts to work fails here.
 */
#include "morvex-engine/src/domains/optimization/result.hpp"

#include <gtest/gtest.h>

#include <cmath>

namespace morvex_engine::optimization {
namespace {

using Request = OptimizationRequest;

TEST(OptimizationRequests, EachKindIsRefusedByItsName) {
  const std::pair<Request, std::string> cases[] = {
      {{Request::ValidateProblem{}}, "validate_problem"},
      {{Request::SolveProblem{}}, "solve"},
      {{Request::VerifyCertificate{}}, "verify_certificate"},
      {{Request::Resume{}}, "resume"},
  };
  for (const auto& [request, operation] : cases) {
    EXPECT_EQ(std::get<OptimizationResult::Refused>(execute_optimization(request).value).diagnostic.to_string(),
              "MORVEX_UNSUPPORTED_OPERATION details={domain=optimization, note=bootstrap_contract_only, operation=" +
                  operation + "}");
  }
}

TEST(OptimizationRequests, AFrontierWithANaNEqualsNothing) {
  OptimizationFrontier frontier;
  frontier.certificates.resize(1);
  EXPECT_TRUE(frontier == OptimizationFrontier(frontier));
  // NaN is unequal even to itself, so one such gap makes a copy differ from its source.
  frontier.certificates[0].gap = NAN;
  EXPECT_FALSE(frontier == OptimizationFrontier(frontier));
}

}  // namespace
}  // namespace morvex_engine::optimization
