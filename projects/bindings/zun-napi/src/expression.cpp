/*
 * Computes on a handle that holds either a parsed form or a stored result. The methods that
 * compute put the session into the handle's dialect with a DialectMode and then branch on the
 * content: form() gives null for any other content, and once both forms are ruled out, outcome()
 * can be dereferenced. materialize_root() brings either content down to a term, on which plotting,
 * comparing and rendering in another language build. New handles come out of derive() and
 * from_outcome() and share the session.
 */
#include "bindings/zun-napi/src/expression.hpp"

#include <utility>

#include "base/src/try.hpp"
#include "dialects/zun-dialect-mathematica/src/lower.hpp"
#include "dialects/zun-dialect-mathematica/src/plot.hpp"
#include "dialects/zun-dialect-mathematica/src/render.hpp"
#include "dialects/zun-dialect-matlab/src/lower.hpp"
#include "dialects/zun-dialect-matlab/src/plot.hpp"
#include "dialects/zun-dialect-matlab/src/render.hpp"

namespace zun_napi {

using session::TermId;
using zun_dialect_mathematica::WolframForm;
using zun_dialect_matlab::MatlabForm;
using zun_types::EvalOutcome;
using zun_types::ZunError;

template <class T>
using Outcome = session::Outcome<T>;

namespace {

// What is made from a result is no surer than it. "Unknown" with "Partial" says that something stayed unevaluated,
// which a step may have resolved, unless it gave the same term again.
Outcome<EvalOutcome> no_surer_than(const EvalOutcome& source, EvalOutcome made, const session::Session& front) {
  // If simplifying an "Unknown" and "Partial" source gives another term, the new labels stand. If
  // it gives the same term, the two lines below put "Unknown" and "Partial" back.
  if (source.status == "Unknown" && source.coverage == "Partial" &&
      TRY(front.try_project_symbolic(source.result)) != TRY(front.try_project_symbolic(made.result))) {
    return made;
  }
  // Labels are only taken over from a source that is weaker than the best: one that is "Verified"
  // and "Full" changes nothing in what was made.
  if (source.status != "Exact" && source.status != "Verified") made.status = source.status;
  if (source.coverage != "Full") made.coverage = source.coverage;
  return made;
}

}  // namespace

Outcome<Expression> Expression::parse(SharedSession session, std::string_view source,
                                      const std::optional<std::string>& dialect) {
  const Dialect chosen = TRY(dialect_from_str(dialect));
  HeldForm form = TRY(parse_held(source, chosen));
  // Each part of the form counts 128 on top of the text: 10 bytes of source with 3 parts count as
  // 10 + 3 * 128 = 394.
  constexpr size_t each_part = 128;
  // Texts, names and numbers take no more room than they were typed in.
  session->count_as_own(source.size() + each_part * std::visit([](const auto& held) { return held.parts(); }, form));
  return Expression(std::move(session), chosen, std::move(form));
}

Outcome<Expression> Expression::from_outcome(SharedSession session, Dialect dialect, EvalOutcome outcome,
                                             bool simplify) {
  // Set here as well, because HostSession::invoke() arrives without a mode, and simplifying has to
  // follow the dialect's rules.
  const DialectMode mode(*session, dialect);
  if (simplify) outcome = TRY(no_surer_than(outcome, TRY(session->simplify_result(outcome.result)), *session));
  return Expression(std::move(session), dialect, std::move(outcome));
}

// Wraps what the session computed in a handle of the same session and dialect; a failure passes
// through TRY and no handle is made.
Outcome<Expression> Expression::derive(Outcome<EvalOutcome> outcome) const {
  return Expression(session_, dialect_, TRY(std::move(outcome)));
}

// A parsed form has no outcome yet, so status and coverage read "Unknown", and the getters below
// give nullopt or an empty list.
std::string Expression::status() const { return outcome() ? outcome()->status : "Unknown"; }
std::string Expression::coverage() const { return outcome() ? outcome()->coverage : "Unknown"; }
std::string Expression::dialect() const { return std::string(display_name(dialect_)); }

std::optional<std::string> Expression::provider() const {
  return outcome() ? session_->project_provider(outcome()->result) : std::nullopt;
}

std::optional<uint32_t> Expression::derived_from() const {
  if (!outcome()) return std::nullopt;
  const auto source = session_->derived_from(outcome()->result);
  return source ? std::optional(source->value) : std::nullopt;
}

std::vector<std::string> Expression::evidence() const {
  return outcome() ? session_->project_evidence(outcome()->result) : std::vector<std::string>();
}
std::vector<std::string> Expression::conditions() const {
  return outcome() ? session_->project_conditions(outcome()->result) : std::vector<std::string>();
}
std::vector<std::string> Expression::diagnostics() const {
  return outcome() ? session_->project_diagnostics(outcome()->result) : std::vector<std::string>();
}

Outcome<Expression> Expression::d(const std::string& variable) const {
  // Any other text would become a name that occurs nowhere, and the derivative 0.
  if (!is_name(variable, dialect_)) return zun_types::refusal("the variable is no name");

  const DialectMode mode(*session_, dialect_);
  if (const auto* matlab = form<MatlabForm>()) return derive(session_->differentiate_matlab_form(*matlab, variable));
  if (const auto* wolfram = form<WolframForm>()) {
    return derive(session_->differentiate_wolfram_form(*wolfram, variable));
  }
  return derive(session_->differentiate_result(outcome()->result, variable));
}

Outcome<Expression> Expression::evaluate(const EvaluateOptions& options) const {
  const DialectMode mode(*session_, dialect_);
  // Read before anything is evaluated, so that bad options fail without an effect on the session.
  const bool simplify = TRY(asks_to_simplify(options));
  EvalOutcome made;
  if (const auto* matlab = form<MatlabForm>()) {
    made = TRY(session_->evaluate_matlab_form(*matlab));
  } else if (const auto* wolfram = form<WolframForm>()) {
    made = TRY(session_->evaluate_wolfram_form(*wolfram));
  } else {
    // A stored result is evaluated again from its term alone, which carries no labels.
    // no_surer_than() therefore compares with the old outcome, or a partial result could come back
    // as a full one.
    made = TRY(session::execute_lowered(session_->engine(), morvex_engine::EvaluateTerm{TRY(materialize_root())}));
    made = TRY(no_surer_than(*outcome(), std::move(made), *session_));
  }
  return from_outcome(session_, dialect_, std::move(made), simplify);
}

Outcome<Expression> Expression::simplify() const {
  const DialectMode mode(*session_, dialect_);
  if (const auto* matlab = form<MatlabForm>()) return derive(session_->simplify_matlab_form(*matlab));
  if (const auto* wolfram = form<WolframForm>()) {
    // Goes by way of the evaluated outcome, so that from_outcome() can hold the simplified result
    // to the certainty of the evaluation.
    return from_outcome(session_, dialect_, TRY(session_->evaluate_wolfram_form(*wolfram)), true);
  }
  return from_outcome(session_, dialect_, *outcome(), true);
}

Outcome<bool> Expression::is_equal(const Expression& other) const {
  const auto* left = std::get_if<HeldForm>(&content_);
  const auto* right = std::get_if<HeldForm>(&other.content_);
  // The same index means the same dialect's form. Otherwise both sides become Wolfram forms, also
  // where only one of them is a stored result.
  if (left && right && left->index() == right->index()) return *left == *right;
  // MATLAB's imaginary unit only becomes I to meet the other dialect. In its own, I is another name.
  const bool is_mixed = dialect_ != other.dialect_;
  const auto as_form = [&](const Expression& side) -> Outcome<WolframForm> {
    const TermId term = TRY(side.materialize_root());
    const DialectMode mode(*side.session_, is_mixed ? side.dialect_ : Dialect::Mathematica);
    return zun_dialect_mathematica::wexpr_from_session(side.session_->engine(), term);
  };
  // Forms are compared and not term ids, because the two handles may belong to different sessions,
  // whose ids say nothing about each other.
  const WolframForm own_form = TRY(as_form(*this));
  return own_form == TRY(as_form(other));
}

Outcome<std::string> Expression::plot_svg() const {
  const DialectMode mode(*session_, dialect_);
  const TermId term = TRY(materialize_root());
  // A failure leaves through TRY, while an empty picture means that the term has no form that can
  // be plotted and becomes an error below.
  auto picture = TRY(dialect_ == Dialect::Matlab ? zun_dialect_matlab::try_plot_svg(session_->engine(), term)
                                                 : zun_dialect_mathematica::try_plot_svg(session_->engine(), term));
  if (!picture) return std::unexpected(ZunError{"not a supported 1-D plot form", {}});
  return *std::move(picture);
}

// Whatever isn't MATLAB is written in the Wolfram language, SimpleMath included.
Outcome<std::string> Expression::to_string() const { return dialect_ == Dialect::Matlab ? to_matlab() : to_wolfram(); }

Outcome<std::string> Expression::to_wolfram() const {
  // A form of the target language is rendered directly and needs no term in the engine;
  // to_matlab() does the same with its own.
  if (const auto* wolfram = form<WolframForm>()) return zun_dialect_mathematica::render(*wolfram);
  const DialectMode mode(*session_, dialect_);  // which says what the imaginary unit is called
  return session_->render_as_wolfram(TRY(materialize_root()));
}

Outcome<std::string> Expression::to_matlab() const {
  if (const auto* matlab = form<MatlabForm>()) return zun_dialect_matlab::render_matlab_form(*matlab);
  const DialectMode mode(*session_, dialect_);
  const TermId term = TRY(materialize_root());
  return zun_dialect_matlab::render_matlab(session_->engine(), term);
}

// Sets the mode itself, since is_equal() and HostSession::term_to_json() call it without one. The
// handle keeps no term, so a parsed form is lowered anew in each call.
Outcome<TermId> Expression::materialize_root() const {
  const DialectMode mode(*session_, dialect_);
  if (const auto* matlab = form<MatlabForm>()) return zun_dialect_matlab::form_to_term(session_->engine(), *matlab);
  if (const auto* wolfram = form<WolframForm>()) {
    return zun_dialect_mathematica::lower_wexpr(session_->engine(), *wolfram);
  }
  return session_->try_project_symbolic(outcome()->result);
}

}  // namespace zun_napi
