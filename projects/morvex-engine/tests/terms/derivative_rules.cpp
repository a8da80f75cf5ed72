/*
 * Compares the derivative rules for functions of one argument with two independent measures. The
 * first test builds each derivative as a term, computes its value with a small interpreter and
 * sets that against the slope of the C++ function. The second fixes the exact shape of the built
 * terms for an argument that is itself a product.
 */
#include "morvex-engine/src/terms/derivative_rules.hpp"

#include <gtest/gtest.h>

#include <cmath>

#include "morvex-engine/tests/support/term_text.hpp"

namespace morvex_engine {
namespace {

// The value of a term at u, for the operators that derivatives are made of.
double value_at(const TermContext& context, TermId term, double u) {
  const TermStore& terms = context.terms;
  // Every symbol stands for u, so a term may have only one variable.
  if (terms.symbol(term)) return u;
  if (const auto* number = terms.number(term)) return static_cast<double>(number->as_exact_integer().value());
  if (terms.is_kind(term, morvex_ir::TermKind::Constant)) return M_PI;
  const Children parts = terms.children(term);
  const auto part = [&](size_t at) { return value_at(context, parts[at], u); };
  // Symbols, numbers and constants have to be dealt with above, since what is left is taken for an
  // application whose head is a semantic operator.
  const SemanticOperator head = *terms.head(term)->semantic();
  if (const auto function = head.elementary()) {
    switch (*function) {
      case ElementaryFunction::Exp:
        return std::exp(part(0));
      case ElementaryFunction::Sin:
        return std::sin(part(0));
      case ElementaryFunction::Cos:
        return std::cos(part(0));
      case ElementaryFunction::Sinh:
        return std::sinh(part(0));
      case ElementaryFunction::Cosh:
        return std::cosh(part(0));
      case ElementaryFunction::Gamma:
        return std::tgamma(part(0));
      default:
        // The failure names the head and the 0 lets the run go on, so a rule that uses a new
        // operator shows up here.
        ADD_FAILURE() << head.debug_label();
        return 0;
    }
  }
  // The neutral element, so that a product starts at 1 and a sum at 0.
  double result = head == SemanticOperator::Multiply ? 1 : 0;
  switch (head) {
    case SemanticOperator::Add:
      for (size_t at = 0; at < parts.size(); ++at) result += part(at);
      return result;
    case SemanticOperator::Multiply:
      for (size_t at = 0; at < parts.size(); ++at) result *= part(at);
      return result;
    case SemanticOperator::Power:
      return std::pow(part(0), part(1));
    case SemanticOperator::Sqrt:
      return std::sqrt(part(0));
    case SemanticOperator::Abs:
      return std::abs(part(0));
    case SemanticOperator::PolyGamma: {  // of order 0: how lgamma grows
      // The order in part(0) isn't looked at; the slope of lgamma at part(1) is right for order 0
      // alone.
      constexpr double h = 1e-5;
      return (std::lgamma(part(1) + h) - std::lgamma(part(1) - h)) / (2 * h);
    }
    default:
      ADD_FAILURE() << head.debug_label();
      return 0;
  }
}

TEST(Registry, derivatives_are_how_the_functions_grow) {
  // The position in this array is the number of the rule, so the order has to follow the numbering
  // that lookup_unary uses.
  double (*const functions[])(double) = {
      std::exp,    std::log,  std::sin,  std::cos,  std::tan,  std::sinh, std::cosh,
      std::tanh,   std::asin, std::acos, std::atan, std::sqrt, std::fabs, [](double u) { return u > 0 ? 1.0 : -1.0; },
      std::tgamma, std::erf};
  TermContext context;
  TermBuilder terms(context.terms);
  const TermId u = push_symbol_name(context, "u");
  for (uint8_t function = 0; function < 16; ++function) {
    const UnaryDerivativeRule& rule = lookup_unary(function);
    EXPECT_EQ(rule.function, function);
    const TermId derivative = rule.derivative(terms, u);
    // Both points, with h to either side, lie where all the functions are smooth and defined:
    // above 0 for log and sqrt, below 1 for asin and acos.
    for (double at : {0.3, 0.7}) {
      constexpr double h = 1e-5;
      // The error of a difference taken to both sides shrinks with h squared, here 1e-10, which
      // leaves ample room below the tolerance of 1e-6.
      const double growth = (functions[function](at + h) - functions[function](at - h)) / (2 * h);
      EXPECT_NEAR(value_at(context, derivative, at), growth, 1e-6) << write_term(context, derivative);
    }
  }
}

TEST(Registry, derivatives_stand_as_they_are_built) {
  const std::pair<ElementaryFunction, const char*> rows[] = {
      {ElementaryFunction::Exp, "Exp[Multiply[2, x]]"},
      {ElementaryFunction::ArcCos, "Multiply[-1, Power[Sqrt[Add[1, Multiply[-1, Power[Multiply[2, x], 2]]]], -1]]"},
      {ElementaryFunction::Abs, "Multiply[Abs[Multiply[2, x]], Power[Multiply[2, x], -1]]"},
      {ElementaryFunction::Erf, "Multiply[2, Power[Sqrt[Pi], -1], Exp[Multiply[-1, Power[Multiply[2, x], 2]]]]"},
  };
  TermContext context;
  TermBuilder terms(context.terms);
  // With a compound argument it shows that a rule doesn't multiply by the derivative of the
  // argument: Exp gives Exp[2x] without a factor 2.
  const TermId u = read_term(context, "Multiply[2, x]");
  for (const auto& [function, text] : rows) {
    const TermId derivative = lookup_unary(static_cast<uint8_t>(function)).derivative(terms, u);
    // Compares ids, which works because equal terms in one context have the same id.
    EXPECT_EQ(derivative, read_term(context, text)) << write_term(context, derivative);
  }
}

}  // namespace
}  // namespace morvex_engine
