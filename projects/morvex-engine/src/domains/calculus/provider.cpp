/*
 * Runs a calculus request: execute_calculus visits it with Operations, whose overloads call the
 * function for each kind and bring the different result types into one ValueAnswer. Failures take
 * two ways. One that an operation reports inside its result keeps the value that came with it,
 * while an error that breaks the operation off gets its echo from leading_term. Plain terms that
 * hold without conditions are also noted under the identity of the request.
 */
#include "morvex-engine/src/domains/calculus/provider.hpp"

#include "morvex-engine/src/domains/calculus/derivative.hpp"
#include "morvex-engine/src/domains/calculus/differential.hpp"
#include "morvex-engine/src/domains/calculus/expansion.hpp"
#include "morvex-engine/src/domains/calculus/identity.hpp"
#include "morvex-engine/src/domains/calculus/integral.hpp"
#include "morvex-engine/src/domains/calculus/limit.hpp"
#include "morvex-engine/src/domains/calculus/residue.hpp"
#include "morvex-engine/src/domains/calculus/transform.hpp"
#include "morvex-engine/src/domains/calculus/vector.hpp"

namespace morvex_engine::calculus {
namespace {

using ValueAnswer = CalculusResult<CalculusValue>;

// Made for a single visit; it borrows the workspace, the assumptions of the request and the store,
// and owns none of them.
struct Operations {
  Workspace& work;
  const CalculusAssumptions& assumptions;
  SeriesObjectStore& store;

  Result<ValueAnswer> operator()(const request::Derivative& asked) const {
    // A missing order means the first derivative. This kind doesn't go through `answer`, because
    // it yields a term with conditions and has no failure to carry over: an error leaves through
    // TRY.
    ConditionalTerm found =
        TRY(differentiate_repeatedly(work, asked.term, asked.variable, asked.order.value_or(1), assumptions));
    return ValueAnswer{{found.term}, std::move(found.conditions)};
  }
  Result<ValueAnswer> operator()(const request::Limit& asked) const { return answer(limit_checked(work, asked)); }
  Result<ValueAnswer> operator()(const request::Taylor& asked) const {
    return answer(taylor(work, asked.term, asked.variable, asked.point, asked.order));
  }
  Result<ValueAnswer> operator()(const request::Laurent& asked) const {
    return answer(laurent(work, asked.term, asked.variable, asked.point, asked.order));
  }
  Result<ValueAnswer> operator()(const request::Asymptotic& asked) const {
    return answer(asymptotic(work, asked.term, asked.variable, asked.order));
  }
  Result<ValueAnswer> operator()(const request::Residue& asked) const { return answer(residue_checked(work, asked)); }
  Result<ValueAnswer> operator()(const request::Gradient& asked) const {
    return answer(gradient_checked(work, asked, assumptions));
  }
  Result<ValueAnswer> operator()(const request::Jacobian& asked) const {
    return answer(jacobian_checked(work, asked, assumptions));
  }
  Result<ValueAnswer> operator()(const request::Hessian& asked) const {
    return answer(hessian_checked(work, asked, assumptions));
  }
  Result<ValueAnswer> operator()(const request::Divergence& asked) const {
    return answer(divergence_checked(work, asked, assumptions));
  }
  Result<ValueAnswer> operator()(const request::Curl& asked) const {
    return answer(curl_checked(work, asked, assumptions));
  }
  Result<ValueAnswer> operator()(const request::Integral& asked) const {
    return answer(integrate_checked(work, asked));
  }
  Result<ValueAnswer> operator()(const request::DefiniteIntegral& asked) const {
    return answer(definite_integrate_checked(work, asked));
  }
  Result<ValueAnswer> operator()(const request::DSolve& asked) const { return answer(solve_ode_checked(work, asked)); }
  Result<ValueAnswer> operator()(const request::Transform& asked) const {
    return answer(transform_checked(work, asked));
  }

  // Only the type of the value changes here; conditions and failure are handed on as they are. TRY
  // returns early for an operation that broke off, so such an error reaches execute_calculus
  // without any value.
  template <class Value>
  Result<ValueAnswer> answer(Result<CalculusResult<Value>> outcome) const {
    CalculusResult<Value> found = TRY(std::move(outcome));
    return ValueAnswer{value_of(std::move(found.value)), std::move(found.conditions), std::move(found.failure)};
  }
  // Being no template, this overload is preferred for a Series, which is moved into the store and
  // replaced by its reference. All other values take the overload below and are wrapped directly.
  CalculusValue value_of(Series series) const { return {store.intern(std::move(series))}; }
  CalculusValue value_of(auto value) const { return {std::move(value)}; }
};

// The echo of an operation that broke off.
TermId leading_term(const Workspace& work, const CalculusRequest& request) {
  // A request may have an empty list of functions or components. The echo still has to be a term,
  // so it is 0 then.
  const auto first = [&](const std::vector<TermId>& terms) { return terms.empty() ? work.integer(0) : terms[0]; };
  return std::visit(
      [&](const auto& asked) {
        // Each kind of request has exactly one of these four members, so one return remains per
        // kind. A new kind without any of them would make the lambda return void there, and
        // std::visit wouldn't compile, as it needs the same type from every alternative.
        if constexpr (requires { asked.term; }) return asked.term;
        if constexpr (requires { asked.equation; }) return asked.equation;
        if constexpr (requires { asked.terms; }) return first(asked.terms);
        if constexpr (requires { asked.components; }) return first(asked.components);
      },
      request.value);
}

}  // namespace

CalculusResult<CalculusValue> execute_calculus(Session& session, const CalculusRequest& request,
                                               SeriesObjectStore& series,
                                               std::unordered_map<uint64_t, TermId>& answers) {
  Workspace work(session);
  Result<ValueAnswer> answer = std::visit(Operations{work, request.assumptions, series}, request.value);
  // For a limit of f this echo is f alone, not the whole question. Nothing is noted in `answers`
  // on this way out.
  if (!answer) return {{leading_term(work, request)}, {}, std::move(answer).error()};
  // Points into `answer`, so it has to be used before the move in the last line. It is null for
  // every other alternative, so a residue isn't noted although it is a single term too.
  const TermId* term = std::get_if<TermId>(&answer->value.value);
  // A request that is asked again replaces its earlier entry.
  if (term && answer->is_unconditional()) answers.insert_or_assign(calculus_request_identity(request), *term);
  return *std::move(answer);
}

}  // namespace morvex_engine::calculus
