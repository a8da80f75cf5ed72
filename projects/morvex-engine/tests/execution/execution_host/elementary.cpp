/*
 * Evaluates elementary functions written as text, each in a session of its own, and compares the
 * written answers.
 */
#include <gtest/gtest.h>

#include "../../support/operation.hpp"

namespace morvex_engine {
namespace {

TEST(Elementary, knows_exact_values_and_machine_numbers) {
  // Exact arguments give exact answers or stay: Gamma[5] is 4! = 24, but Exp[2] is left alone,
  // while Exp[2.0] becomes a machine number. A call also stays where no finite real answer exists,
  // as Log[0.0], Log[-1.5] and Gamma[0] do, where the result overflows a double, as in
  // Exp[1000.0], or where the number of arguments is wrong, as in Sin[0, 1].
  const std::pair<const char*, const char*> rows[] = {
      {"Exp[0.0]", "1"},
      {"Log[1]", "0"},
      {"Log[E]", "1"},
      {"Cosh[0]", "1"},
      {"Erf[0]", "0"},
      {"ArcSin[1]", "Divide[Pi, 2]"},
      {"ArcSin[-1]", "Multiply[-1, Divide[Pi, 2]]"},
      {"ArcCos[-1]", "Pi"},
      {"ArcCos[0]", "Divide[Pi, 2]"},
      {"ArcTan[1]", "Divide[Pi, 4]"},
      {"Sin[0]", "0"},
      {"Tan[Multiply[-2, Pi]]", "0"},
      {"Cos[Pi]", "-1"},
      {"Cos[Multiply[4, Pi]]", "1"},
      {"Sin[Divide[Pi, 2]]", "residual Sin[Divide[Pi, 2]]"},
      {"Gamma[5]", "24"},
      {"Gamma[0]", "residual Gamma[0]"},
      {"Gamma[1/2]", "residual Sqrt[Pi]"},
      {"Gamma[10002]", "residual Gamma[10002]"},
      {"Sign[-7/2]", "-1"},
      {"Sign[0.0]", "0"},
      {"Exp[2]", "residual Exp[2]"},
      {"Exp[2.0]", "7.38905609893065"},
      {"Exp[1000.0]", "residual Exp[1000]"},
      {"Log[-1.5]", "residual Log[-1.5]"},
      {"Log[0.0]", "residual Log[0]"},
      {"ArcTan[0.5]", "residual ArcTan[0.5]"},
      {"112[4.0]", "residual Sqrt[4]"},
      {"Sin[0, 1]", "residual Sin[0, 1]"},
  };
  for (const auto& [text, answer] : rows) {
    Session session;
    EXPECT_EQ(apply(session, text), answer) << text;
  }
}

}  // namespace
}  // namespace morvex_engine
