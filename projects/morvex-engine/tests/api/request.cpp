/*
 * Builds a plan of 300,000 nested levels, then copies, reads and drops it, the last on another
 * thread, to show that none of this needs a stack frame for each level.
 */
#include "morvex-engine/src/api/request.hpp"

#include <gtest/gtest.h>

#include <thread>

#include "morvex-engine/src/api/request/control_plan.hpp"

namespace morvex_engine {
namespace {

// A thread's small stack would not hold one frame for each level.
TEST(Request, DeepPlansAreDroppedWithoutRecursion) {
  MorvexRequest request = EvaluateTerm{TermId(7)};
  for (int level = 0; level < 300'000; ++level) {
    if (level % 2) {
      request = ControlPlan{control::Branch{TermId(1), std::move(request), EvaluateTerm{TermId(2)}}};
    } else {
      request = ControlPlan{control::Sequence{{std::move(request), EvaluateTerm{TermId(3)}}}};
    }
  }
  // Level 299,999 is odd, so the outermost plan is a Branch with a Sequence in it.
  MorvexRequest copy = request;
  request = EvaluateTerm{TermId(0)};
  const auto& outer = std::get<control::Branch>(std::get<MorvexRequest::Plan>(copy.form())->form);
  EXPECT_EQ(outer.condition, TermId(1));
  EXPECT_EQ(outer.then.name(), "Sequence");
  std::thread([&] { copy = EvaluateTerm{TermId(0)}; }).join();
}

}  // namespace
}  // namespace morvex_engine
