/*
 * Gives f'(u) as a term for an elementary function f, found in a constant table by the function's
 * number. Small helpers build the recurring shapes (a negated factor, a whole power, one plus
 * something, a root), and the rule functions nest them from the inside out. A rule whose result is
 * just another function of u, or the inverse square of one, is an instance of a template instead
 * of a function of its own.
 */
#include "morvex-engine/src/terms/derivative_rules.hpp"

#include <cassert>
#include <iterator>

namespace morvex_engine {

namespace {

using morvex_ir::Constant;
using morvex_ir::ElementaryFunction;
using morvex_ir::SemanticOperator;
using morvex_ir::TermBuilder;
using morvex_ir::TermId;

// A product with -1, the same form that fold_subtract_symbolic uses, so no rule makes a Subtract
// term.
TermId negative(TermBuilder& terms, TermId factor) {
  return terms.application(SemanticOperator::Multiply, {terms.int_(-1), factor});
}
TermId power(TermBuilder& terms, TermId base, int64_t exponent) {
  return terms.application(SemanticOperator::Power, {base, terms.int_(exponent)});
}
TermId one_plus(TermBuilder& terms, TermId summand) {
  return terms.application(SemanticOperator::Add, {terms.int_(1), summand});
}
TermId sqrt(TermBuilder& terms, TermId radicand) { return terms.application(SemanticOperator::Sqrt, {radicand}); }

// Functions whose derivative is another function of u.
template <ElementaryFunction function>
TermId deriv_to(TermBuilder& terms, TermId u) {
  return terms.application(function, {u});
}
// ... or its square below 1.
template <ElementaryFunction function>
TermId deriv_to_inverse_square(TermBuilder& terms, TermId u) {
  // For Tan this is Cos[u]^-2, a single Power term with no Divide.
  return power(terms, terms.application(function, {u}), -2);
}

TermId deriv_log(TermBuilder& terms, TermId u) { return power(terms, u, -1); }
TermId deriv_cos(TermBuilder& terms, TermId u) {
  return negative(terms, terms.application(ElementaryFunction::Sin, {u}));
}
TermId deriv_arcsin(TermBuilder& terms, TermId u) {
  // From the inside out: u^2, -1*u^2, 1 + -1*u^2, its root, and that to the power -1.
  return power(terms, sqrt(terms, one_plus(terms, negative(terms, power(terms, u, 2)))), -1);
}
TermId deriv_arccos(TermBuilder& terms, TermId u) { return negative(terms, deriv_arcsin(terms, u)); }
TermId deriv_arctan(TermBuilder& terms, TermId u) { return power(terms, one_plus(terms, power(terms, u, 2)), -1); }
TermId deriv_sqrt(TermBuilder& terms, TermId u) {
  // The 2 stands inside the inverted product: at u = 4 it is (2*2)^-1, so 1/4.
  return power(terms, terms.application(SemanticOperator::Multiply, {terms.int_(2), sqrt(terms, u)}), -1);
}
TermId deriv_abs(TermBuilder& terms, TermId u) {
  // Abs[u]/u is the sign of u: for u = -3 it is 3 * -1/3 = -1.
  return terms.application(SemanticOperator::Multiply,
                           {terms.application(SemanticOperator::Abs, {u}), power(terms, u, -1)});
}
// Flat on both sides of zero. The jump at zero shows only in the 2 that ends its row in the table.
TermId deriv_sign(TermBuilder& terms, TermId) { return terms.int_(0); }
TermId deriv_gamma(TermBuilder& terms, TermId u) {
  // PolyGamma[0, u] is Gamma'(u)/Gamma(u), so its product with Gamma[u] is the derivative.
  const TermId polygamma = terms.application(SemanticOperator::PolyGamma, {terms.int_(0), u});
  return terms.application(SemanticOperator::Multiply, {terms.application(ElementaryFunction::Gamma, {u}), polygamma});
}
TermId deriv_erf(TermBuilder& terms, TermId u) {
  const TermId bell = terms.application(ElementaryFunction::Exp, {negative(terms, power(terms, u, 2))});
  return terms.application(SemanticOperator::Multiply,
                           {terms.int_(2), power(terms, sqrt(terms, terms.constant(Constant::Pi)), -1), bell});
}

// A row's position must equal its third field, since lookup_unary indexes by position alone. A row
// names the derivative, not the function: row 2 is for Sin and so holds Cos.
constexpr UnaryDerivativeRule rules[] = {
    {1, deriv_to<ElementaryFunction::Exp>, 0, 0},
    {1, deriv_log, 1, 0},
    {1, deriv_to<ElementaryFunction::Cos>, 2, 0},
    {1, deriv_cos, 3, 0},
    {1, deriv_to_inverse_square<ElementaryFunction::Cos>, 4, 0},
    {1, deriv_to<ElementaryFunction::Cosh>, 5, 0},
    {1, deriv_to<ElementaryFunction::Sinh>, 6, 0},
    {1, deriv_to_inverse_square<ElementaryFunction::Cosh>, 7, 0},
    {1, deriv_arcsin, 8, 0},
    {1, deriv_arccos, 9, 0},
    {1, deriv_arctan, 10, 0},
    {1, deriv_sqrt, 11, 0},
    {1, deriv_abs, 12, 2},
    {1, deriv_sign, 13, 2},
    {1, deriv_gamma, 14, 0},
    {1, deriv_erf, 15, 0},
};

}  // namespace

const UnaryDerivativeRule& lookup_unary(uint8_t function) {
  // The assert vanishes under NDEBUG, so callers must keep to the range themselves.
  assert(function < std::size(rules));
  return rules[function];
}

}  // namespace morvex_engine
