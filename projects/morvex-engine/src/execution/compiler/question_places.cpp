/*
 * Makes a copy of a question to a domain in which terms, names and matrix operands are replaced by
 * what the given callbacks answer. rebuild finds the type of the request, copies the object behind
 * its shared pointer and sends a Visitor over the copy, so other holders of the original see no
 * change. The Visitor goes through the variants to the overload for the form asked, which passes
 * its fields on to be replaced according to their type. Requests of other domains are returned as
 * they came.
 */
#include "morvex-engine/src/execution/compiler/question_places.hpp"

#include "morvex-engine/src/domains/calculus/request.hpp"
#include "morvex-engine/src/domains/linear_algebra/request.hpp"
#include "morvex-engine/src/domains/solve/request.hpp"

namespace morvex_engine::execution::compiler {

namespace {

class Visitor {
 public:
  explicit Visitor(const QuestionPlaces& places) : places_(places) {}

  void operator()(calculus::CalculusRequest& request) {
    // The visitor is its own callable, so the forms inside the variant are found among the
    // overloads below. A new form in the variant doesn't compile until it has one.
    std::visit(*this, request.value);
    for (auto& condition : request.assumptions.conditions) {
      operand(condition.lhs);
      // The right side is taken as a term only in a relation; for other kinds of condition the
      // number is left untouched.
      if (is_relation(condition.kind)) operand(condition.rhs);
    }
  }
  void operator()(linear_algebra::LinearAlgebraRequest& request) {
    // The callback gets the whole operand, and its answer is assigned through the reference into
    // the request.
    for (MatrixOperand& operand : request.used_operands()) operand = places_.matrix(operand);
  }
  void operator()(solve::SolveRequest& request) { std::visit(*this, request.value); }

  void operator()(calculus::request::Derivative& asked) { all(asked.term, asked.variable); }
  void operator()(calculus::request::Limit& asked) {
    all(asked.term, asked.variable);
    // Any other kind of point stays as it was copied.
    if (auto* point = std::get_if<calculus::FinitePoint>(&asked.point)) all(point->term);
  }
  void operator()(calculus::request::Integral& asked) { all(asked.term, asked.variable); }
  void operator()(calculus::request::DefiniteIntegral& asked) {
    all(asked.term, asked.variable, asked.lower, asked.upper);
  }
  void operator()(calculus::request::Taylor& asked) { all(asked.term, asked.variable, asked.point); }
  void operator()(calculus::request::Laurent& asked) { all(asked.term, asked.variable, asked.point); }
  void operator()(calculus::request::Asymptotic& asked) { all(asked.term, asked.variable); }
  void operator()(calculus::request::Residue& asked) { all(asked.term, asked.variable, asked.point); }
  void operator()(calculus::request::Gradient& asked) { all(asked.term, asked.variables); }
  void operator()(calculus::request::Jacobian& asked) { all(asked.terms, asked.variables); }
  void operator()(calculus::request::Hessian& asked) { all(asked.term, asked.variables); }
  void operator()(calculus::request::Divergence& asked) { all(asked.components, asked.variables); }
  void operator()(calculus::request::Curl& asked) { all(asked.components, asked.variables); }
  void operator()(calculus::request::DSolve& asked) {
    all(asked.equation, asked.function, asked.variable);
    // The initial condition is optional, and both of its halves are replaced when it is there.
    if (asked.initial) all(asked.initial->first, asked.initial->second);
  }
  void operator()(calculus::request::Transform& asked) { all(asked.term, asked.from, asked.to); }
  void operator()(solve::UnivariateEquation& asked) { all(asked.equation, asked.unknown); }
  void operator()(solve::LinearEquations& asked) { all(asked.equations, asked.unknowns); }

 private:
  // The fold runs from left to right, so the callbacks are asked in the order in which the fields
  // are listed. This matters if a callback keeps state.
  template <class... Places>
  void all(Places&... each) {
    (place(each), ...);
  }
  void place(TermId& term) { term = places_.term(term); }
  void place(SymbolId& name) { name = places_.name(name); }
  // Goes through the elements in order and picks the overload by their type; an empty vector asks
  // nothing.
  template <class T>
  void place(std::vector<T>& each) {
    for (T& one : each) place(one);
  }
  // Conditions keep their operands as plain numbers, which are wrapped for the callback and
  // unwrapped again.
  void operand(uint32_t& term) { term = places_.term(TermId(term)).value; }

  // A reference, so the callbacks have to outlive the visitor. Each kind that the request uses
  // must be set, as calling an empty std::function throws.
  const QuestionPlaces& places_;
};

}  // namespace

DomainRequest rebuild(const DomainRequest& request, const QuestionPlaces& places) {
  const auto rebuilt = [&]<class T>(const std::shared_ptr<const T>& asked) {
    // The pointer must not be null. The copy is mutable only until it is wrapped as const again
    // below.
    auto made = std::make_shared<T>(*asked);
    Visitor visitor(places);
    visitor(*made);
    return DomainRequest{std::shared_ptr<const T>(std::move(made))};
  };
  const auto& value = request.value;
  using Calculus = std::shared_ptr<const calculus::CalculusRequest>;
  using LinearAlgebra = std::shared_ptr<const linear_algebra::LinearAlgebraRequest>;
  using Solve = std::shared_ptr<const solve::SolveRequest>;
  if (const auto* asked = std::get_if<Calculus>(&value)) return rebuilt(*asked);
  if (const auto* asked = std::get_if<LinearAlgebra>(&value)) return rebuilt(*asked);
  if (const auto* asked = std::get_if<Solve>(&value)) return rebuilt(*asked);
  return request;
}

}  // namespace morvex_engine::execution::compiler
