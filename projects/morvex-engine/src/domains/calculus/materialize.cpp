/*
 * Turns answers and questions of calculus into single terms, each by one std::visit over a
 * variant. TermOfValue takes an answer apart: plain terms pass through, vectors and matrices
 * become lists, and a series is looked up in the store and rebuilt as a term. TermOfQuestion goes
 * the other way and writes a request back as the unevaluated application that asks it. A new
 * alternative in either variant needs an overload in its visitor, or the visit doesn't compile.
 */
#include "morvex-engine/src/domains/calculus/materialize.hpp"

#include <cassert>

#include "morvex-engine/src/domains/calculus/expansion.hpp"
#include "morvex-engine/src/domains/calculus/integral.hpp"
#include "morvex-engine/src/domains/calculus/limit.hpp"
#include "morvex-engine/src/domains/calculus/residue.hpp"
#include "morvex-engine/src/domains/calculus/transform.hpp"
#include "morvex-engine/src/domains/calculus/vector.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine::calculus {
namespace {

// Holds references only, so it must not outlive the visit that it is made for.
struct TermOfValue {
  Workspace& work;
  const SeriesObjectStore& store;

  Result<TermId> operator()(TermId term) const { return term; }
  Result<TermId> operator()(SeriesRef series) const {
    // The reference must come from the store that was passed in: the lookup is dereferenced right
    // away, and the assert checks it in debug builds only.
    assert(store.get(series));
    return to_term(work, *store.get(series));
  }
  Result<TermId> operator()(const value::Gradient& found) const { return work.list(found.components); }
  Result<TermId> operator()(const value::Jacobian& found) const { return nested_list(found.rows); }
  Result<TermId> operator()(const value::Hessian& found) const { return nested_list(found.rows); }
  Result<TermId> operator()(const value::Divergence& found) const { return found.divergence; }
  Result<TermId> operator()(const value::Curl& found) const {
    // A curl of one component is shown as that term itself and not as a list of one: {c} gives c,
    // while {a, b, c} stays a list.
    return found.curl.size() == 1 ? found.curl[0] : work.list(found.curl);
  }
  Result<TermId> operator()(const value::Residue& found) const { return found.residue; }
  Result<TermId> operator()(const DifferentialSolution& found) const { return to_equal_term(work, found); }
  Result<TermId> operator()(const value::Transform& found) const { return found.term; }

  // Each row becomes a list before the outer list is built, so two rows of a and b, c and d give
  // {{a, b}, {c, d}}. No rows give an empty list.
  TermId nested_list(const value::Rows& rows) const {
    std::vector<TermId> items;
    for (const auto& row : rows) items.push_back(work.list(row));
    return work.list(items);
  }
};

struct TermOfQuestion {
  const Workspace& work;

  TermId operator()(const request::Derivative& asked) const {
    const TermId x = work.symbol(asked.variable);
    // The echo keeps the form of the question: without an order the second operand is the bare x,
    // while an explicit order of 1 is shown as {x, 1}.
    return work.apply(SemanticOperator::Differentiate,
                      {asked.term, asked.order ? work.list({x, work.integer(*asked.order)}) : x});
  }
  TermId operator()(const request::Limit& asked) const { return limit_form(work, asked); }
  TermId operator()(const request::Integral& asked) const {
    return residual_integrate(work, asked.term, asked.variable);
  }
  TermId operator()(const request::DefiniteIntegral& asked) const { return residual_definite(work, asked); }
  TermId operator()(const request::Taylor& asked) const {
    return with_range(SemanticOperator::Series, asked, asked.point, work.integer(asked.order));
  }
  TermId operator()(const request::Laurent& asked) const {
    return with_range(SemanticOperator::LaurentSeries, asked, asked.point, work.integer(asked.order));
  }
  TermId operator()(const request::Asymptotic& asked) const {
    // The request has no point of its own, since the expansion is around plus infinity. Infinity
    // takes the place that the point has in the other two series, which keeps the shape of the
    // range the same.
    return with_range(SemanticOperator::Asymptotic, asked, work.constant(Constant::Infinity),
                      work.integer(asked.order));
  }
  TermId operator()(const request::Residue& asked) const { return residue_echo(work, asked); }
  TermId operator()(const request::Gradient& asked) const { return named("Grad", asked.term, asked.variables); }
  TermId operator()(const request::Jacobian& asked) const {
    // The functions go into one list first, because `named` takes a single subject.
    return named("Jacobian", work.list(asked.terms), asked.variables);
  }
  TermId operator()(const request::Hessian& asked) const { return named("Hessian", asked.term, asked.variables); }
  TermId operator()(const request::Divergence& asked) const { return divergence_echo(work, asked); }
  TermId operator()(const request::Curl& asked) const {
    return work.apply(SemanticOperator::Curl, {work.list(asked.components), work.symbol_list(asked.variables)});
  }
  TermId operator()(const request::DSolve& asked) const {
    return work.apply(SemanticOperator::DSolve,
                      {asked.equation, work.symbol(asked.function), work.symbol(asked.variable)});
  }
  TermId operator()(const request::Transform& asked) const { return echo_transform(work, asked); }

  // head[f, {x, first, second}]
  TermId with_range(SemanticOperator head, const auto& asked, TermId first, TermId second) const {
    // Fits every request that has a `term` and a `variable`. Sin[x] around 0 to order 3 becomes
    // Series[Sin[x], {x, 0, 3}].
    return work.apply(head, {asked.term, work.list({work.symbol(asked.variable), first, second})});
  }
  // For heads that are given by their name instead of a SemanticOperator. The variables always
  // follow as a list, even a single one.
  TermId named(std::string_view head, TermId subject, const std::vector<SymbolId>& variables) const {
    return push_extension(work.session(), head, {subject, work.symbol_list(variables)});
  }
};

}  // namespace

Result<TermId> materialize_expression(Workspace& work, const CalculusValue& value, const SeriesObjectStore& series) {
  return std::visit(TermOfValue{work, series}, value.value);
}

TermId to_equal_term(const Workspace& work, const DifferentialSolution& solution) {
  // The solution holds its function as a symbol, but an application y[x] is built from a head's
  // name, so the name is looked up first. With y, x and Exp[x] the result is Equal[y[x], Exp[x]].
  const std::string_view name = symbol_name(work.session(), work.symbol(solution.function)).value_or("");
  const TermId function = push_extension(work.session(), name, {work.symbol(solution.variable)});
  return work.apply(SemanticOperator::Equal, {function, solution.solution});
}

TermId question_term(const Workspace& work, const CalculusRequest& request) {
  return std::visit(TermOfQuestion{work}, request.value);
}

}  // namespace morvex_engine::calculus
