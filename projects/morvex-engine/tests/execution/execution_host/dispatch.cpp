/*
 * Calls operators with operands of many kinds and checks that each call ends in a refusal, a fault
 * or a defined slot. A helper builds the operands inside a session, and the test runs through the
 * codes below 296 in both modes, skipping those that name no operator. An operator gets no
 * operand, then each one, each pair and one triple per pair.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <vector>

#include "../../support/term_text.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/execution/execution_host/dispatch.hpp"
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "morvex-engine/src/execution/reference/helpers/terms.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-numeric/src/value/complex.hpp"

namespace morvex_engine {
namespace {

// Operands of every kind that the machine can pass.
std::vector<SlotValue> operands_of_all_kinds(Session& session) {
  std::vector<SlotValue> operands = {SlotValue::boolean(true), SlotValue::unit(),
                                     SlotValue::symbol(session.terms.symbols.intern("x"))};
  const char* texts[] = {"0", "-3", "98765432109876543210", "2/3", "2.5", "Pi", "y", "\"text\"", "{}", "{3, 1, x}",
                         "{{1, 2}, {3, 4}}", "{{1}, {2, {x}}}", "f[x, 2]", "Add[x, Power[y, 2]]", "Rule[x, 1]",
                         "{i, 1, 3}", "Function[x, Add[x, 1]]"};
  for (const char* text : texts) operands.push_back(SlotValue::term(read_term(session, text)));
  for (double value : {HUGE_VAL, std::nan("")}) operands.push_back(SlotValue::term(push_number(session, value)));
  operands.push_back(SlotValue::term(push_number(session, morvex_numeric::Complex::try_new(1.5, -2.0).value())));
  const auto matrix = term_to_exact_matrix_session(session, read_term(session, "{{1, 1/2}, {3, 4}}"));
  operands.push_back(SlotValue::value(session.values.insert(session.matrices().intern(*matrix))));
  return operands;
}

// What they answer stands in the tests of the operations. Here it only counts that they do.
TEST(Dispatch, every_operator_answers_or_refuses) {
  const CompiledRequest request;
  for (const bool matlab : {false, true}) {
    for (uint32_t code = 0; code < 296; ++code) {
      const auto operation = SemanticOperator::from_discriminant(code);
      if (!operation) continue;
      // Operands are ids into the stores of this session, so both are made anew for each operator
      // and mode.
      Session session;
      session.matlab_numeric_mode = session.matrix_surface_mode = matlab;
      ExecutionHost host(session, request);
      const std::vector<SlotValue> kinds = operands_of_all_kinds(session);
      const auto call = [&](std::initializer_list<SlotValue> operands) {
        // A new control for each call gives it the full budget, however much the call before it
        // used.
        session.control = SharedExecutionControl::new_root();
        *session.control->budget = 100'000;
        const Outcome outcome = host.apply_semantic(code, {operands.begin(), operands.size()});
        EXPECT_TRUE(!outcome || outcome->kind() == HostOutcome::Kind::Fault || outcome->slot().defined());
      };
      // Names the operator in a failure, which the check inside the lambda can't do.
      SCOPED_TRACE(operation->debug_label());
      call({});
      for (size_t i = 0; i < kinds.size(); ++i) {
        call({kinds[i]});
        for (size_t j = 0; j < kinds.size(); ++j) {
          call({kinds[i], kinds[j]});
          // There are 24 kinds, and 5 shares no factor with 24, so for a fixed i the third operand
          // takes each kind once. With i = 1 and j = 2 it is kinds[13].
          call({kinds[i], kinds[j], kinds[(3 * i + 5 * j) % kinds.size()]});
        }
      }
    }
  }
}

}  // namespace
}  // namespace morvex_engine
