/*
 * Sends operators through one long-lived host and checks that each answer refers to something the
 * session really holds. The fixture fills a list of operands once, and the test picks from it by
 * index. Unlike the control, which each call sets up for itself, the session is kept for all
 * operators of a mode, so what one call stores or binds is there for the next. A failure can
 * therefore depend on the calls before it.
 */
#include <gtest/gtest.h>

#include <limits>
#include <random>

#include "../../domains/linear_algebra/matrices.hpp"
#include "../../support/term_text.hpp"
#include "morvex-engine/src/domains/linear_algebra/object_ref.hpp"
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "morvex-engine/src/execution/vm.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-numeric/src/value/complex.hpp"

namespace morvex_engine {
namespace {

class EveryOperator : public testing::TestWithParam<bool> {
 protected:
  EveryOperator() {
    // The mode is set before the operands are built, so all of them are read and stored under it.
    session.matlab_numeric_mode = session.matrix_surface_mode = GetParam();
    for (const char* text : {"0",
                             "3",
                             "-9223372036854775808",
                             "100000000000000000000",
                             "-2/3",
                             "0.5",
                             "Infinity",
                             "x",
                             "\"text\"",
                             "{}",
                             "{2, 1, 2}",
                             "{{1, 2}, {3, 4}}",
                             "{{x}, 1}",
                             "f[x, 2]",
                             "Add[x, 2]",
                             "f[]",
                             "Function[x, Add[x, 1]]",
                             "Rule[x, 2]",
                             "True",
                             "{k, 2}"})
      operands.push_back(SlotValue::term(read_term(session, text)));
    // Numbers that are pushed directly, without going through the reader of terms.
    const auto number = [&](NumericValue value) {
      operands.push_back(SlotValue::term(push_number(session, std::move(value))));
    };
    number(std::numeric_limits<double>::infinity());
    number(std::numeric_limits<double>::quiet_NaN());
    number(morvex_numeric::Complex::try_new(1.5, -2.0).value());
    operands.push_back(SlotValue::symbol(session.terms.symbols.intern("x")));
    operands.push_back(SlotValue::boolean(false));
    operands.push_back(SlotValue::unit());
    // The fixture itself opens no scope, so this handle is a bare number to the operators.
    operands.push_back(SlotValue::scope(0));
    operands.push_back(SlotValue::value(
        session.values.insert(session.matrices().intern(linear_algebra::matrix("integers 1 2; 3 4")))));
  }

  // Every call refuses or answers with something that exists.
  void call(uint32_t code, std::initializer_list<size_t> chosen) {
    std::vector<SlotValue> arguments;
    for (size_t operand : chosen) arguments.push_back(operands[operand]);
    // The scope lives to the end of the call, so the check of the answer still runs inside it.
    const RunScope scope(session, RunScope::Budget::Root);
    *session.control->budget = 100'000;
    const Outcome outcome = host.apply_semantic(code, arguments);
    EXPECT_TRUE(!outcome || exists(outcome->slot()))
        << "operator " << code << ", operands " << testing::PrintToString(std::vector(chosen));
  }
  // A term or value id must be found in its store. Booleans and symbols pass as they are, while a
  // unit, a scope or an empty slot as an answer fails the test.
  bool exists(SlotValue slot) const {
    if (slot.is(SlotValue::Kind::Term)) return session.terms.contains(slot.as_term());
    if (slot.is(SlotValue::Kind::Value)) return session.values.find(slot.as_value());
    return slot.is(SlotValue::Kind::Boolean) || slot.is(SlotValue::Kind::Symbol);
  }

  Session session;
  CompiledRequest request;
  // The host is built from the session and the request, so it has to be declared after both.
  ExecutionHost host{session, request};
  std::vector<SlotValue> operands;
};

TEST_P(EveryOperator, answers_or_refuses) {
  // The fixed seed and a plain remainder give the same triples in each run and with each standard
  // library, which a distribution would not promise. The numbers are drawn in the order of the
  // calls, so a new operator or operand shifts the triples that follow.
  std::mt19937 random(1);
  for (uint32_t code = 1; code < 296; ++code) {
    if (!SemanticOperator::from_discriminant(code)) continue;
    call(code, {});
    for (size_t first = 0; first < operands.size(); ++first) {
      call(code, {first});
      for (size_t second = 0; second < operands.size(); ++second) {
        call(code, {first, second});
        call(code, {first, second, random() % operands.size()});
      }
    }
  }
}

// The suite runs twice, with false as with_lists and true as with_the_matrix_surface. The prefix
// is left empty.
INSTANTIATE_TEST_SUITE_P(, EveryOperator, testing::Bool(),
                         [](const auto& mode) { return mode.param ? "with_the_matrix_surface" : "with_lists"; });

}  // namespace
}  // namespace morvex_engine
