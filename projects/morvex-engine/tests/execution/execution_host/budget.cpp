// Wherever the budget ends, a request has its right answer or none.
#include <gtest/gtest.h>

#include "../../support/script.hpp"
#include "morvex-engine/src/execution/vm.hpp"

namespace morvex_engine {
namespace {

// The one refusal that is allowed when the steps run out; any other error fails the test.
constexpr const char* spent =
    "! UNSUPPORTED_OPERATION details={cause=budget_exceeded, reason=vm_backend_failed_no_fallback}";

std::string run_with(uint64_t steps, std::string_view program) {
  Script script;
  // The outer scope starts without a limit, and its budget is then set to the given steps. It has
  // to stay open while the program runs.
  const RunScope outer(script.session, RunScope::Budget::Unlimited);
  *script.session.control->budget = steps;
  return script.run(program);
}

TEST(Budget, never_ends_in_a_wrong_answer) {
  for (const char* program : {
           "Multiply[Add[a, b], Add[a, c], Add[b, c, 1]]",
           "Reverse[Flatten[{{1, {2, 3}}, {x, {{y}}}}]]",
           "Join[Range[5], Union[{3, x, 3}, {y, x}], Partition[{1, 2, 3, 4}, 2]]",
           "Map[Function[k, Power[k, 2]], Range[6]]",
           "Sum[Multiply[k, x], {k, 1, 5}]",
           "ReplaceAll[{f[a], g[f[a]]}, {Rule[a, b], Rule[f[a], c]}]",
           "m = {{1, 2}, {3, 4}}; ElementwiseMultiply[m, m]",
           "m = {{1, 2}, {3, 4}}; ?Inverse m",
           "m = {{1, 2}, {3, 4}}; m@1,2 = 7; m",
           "f[0] := 1; f[n_] := Multiply[n, f[Subtract[n, 1]]]; f[6]",
           "l = {}; do k 6 (l = Append[l, k]); l",
       }) {
    const std::string answer = Script().run(program);
    // The full answer must not be a refusal itself, or the loop below would compare refusals with
    // each other.
    EXPECT_FALSE(answer.starts_with("!")) << program << ": " << answer;
    // Tries every budget from 0 upwards, each in a new Script, until the answer is right. Each
    // smaller budget must end in the refusal, and the upper bound stops a program that never gets
    // there.
    for (uint64_t steps = 0;; ++steps) {
      const std::string actual = run_with(steps, program);
      if (actual == answer) break;
      ASSERT_EQ(actual, spent) << program << " with " << steps << " steps";
      ASSERT_LT(steps, 100'000u) << program;
    }
  }
}

}  // namespace
}  // namespace morvex_engine
