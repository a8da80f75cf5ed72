/*
 * Runs calls against one kept session in the dialect chosen in make(). Source text takes the way
 * through evaluate_source(), while JSON is made into a term and defined in the engine directly.
 * The methods are const although they change definitions, because these live in the shared
 * session, where other handles of it meet them too.
 */
#include "bindings/zun-napi/src/host_session.hpp"

#include <nlohmann/json.hpp>

#include "base/src/try.hpp"
#include "bindings/zun-napi/src/json.hpp"
#include "morvex-engine/src/api/engine.hpp"

namespace zun_napi {

using zun_types::ZunError;

template <class T>
using Outcome = session::Outcome<T>;

namespace {

// "f" with "1" and "x" gives f[1, x], or f(1, x) in MATLAB; without arguments the brackets stay,
// as in f[].
std::string call_text(std::string_view name, const std::vector<std::string>& arguments, Dialect dialect) {
  const bool matlab = dialect == Dialect::Matlab;
  std::string text(name);
  text += matlab ? '(' : '[';
  for (const std::string& argument : arguments) {
    // Compares addresses and not texts, so that a later argument equal to the first still gets its
    // comma.
    if (&argument != arguments.data()) text += ", ";
    text += argument;
  }
  text += matlab ? ')' : ']';
  return text;
}

}  // namespace

Outcome<HostSession> HostSession::make(SharedSession session, const std::optional<std::string>& dialect) {
  return HostSession(std::move(session), TRY(dialect_from_str(dialect)));
}

Outcome<void> HostSession::evaluate_definition(const std::string& source, const EvaluateOptions& options) const {
  // Comes first, so that bad options are refused before the source can define anything.
  const bool simplify = TRY(asks_to_simplify(options));
  const auto outcome = TRY(evaluate_source(*session_, source, dialect_));
  const DialectMode mode(*session_, dialect_);
  // The simplified result is dropped and only a failure reaches the caller, at a point where the
  // source has already been evaluated.
  if (simplify) TRY(session_->simplify_result(outcome.result));
  return {};
}

Outcome<Expression> HostSession::invoke(const std::string& name, const std::vector<std::string>& arguments,
                                        const EvaluateOptions& options) const {
  const bool simplify = TRY(asks_to_simplify(options));
  auto outcome = TRY(evaluate_source(*session_, call_text(name, arguments, dialect_), dialect_));
  return Expression::from_outcome(session_, dialect_, std::move(outcome), simplify);
}

Outcome<void> HostSession::bind_json(const std::string& name, const std::string& text) const {
  using morvex_engine::SessionCommand;
  using morvex_engine::command::Define;
  // Whatever reads the name would compute without the value.
  if (!is_name(name, dialect_)) return zun_types::refusal("the name can't have a value: " + name);
  // Reading and converting are finished before Define runs, so a failure in either leaves an
  // earlier value of the name in force.
  const auto value = json::read(text);
  if (!value) return zun_types::refusal("invalid harness json: " + value.error());
  morvex_engine::Session& engine = session_->engine();
  const auto term = json::json_to_term(engine, *value);
  if (!term) return zun_types::refusal(term.error());
  const Define define{.symbol = engine.terms.symbols.intern(name), .value = *term, .delayed = true};
  const auto result = morvex_engine::MorvexEngine::execute_request(engine, SessionCommand{define});
  if (!result) return std::unexpected(ZunError::from_diagnostic(result.error()));
  return {};
}

Outcome<std::string> HostSession::term_to_json(const Expression& expression) const {
  const session::TermId term = TRY(expression.materialize_root());
  // The engine has to be the expression's own and not this handle's, because the term's id only
  // has a meaning in the store it came from.
  morvex_engine::Session& engine = expression.session()->engine();
  const auto value = json::term_to_json(engine.terms, engine.as_written(term));
  if (!value) return zun_types::refusal(value.error());
  auto text = json::write(*value);
  if (!text) return zun_types::refusal("term_to_json encode: " + text.error());
  return *std::move(text);
}

Outcome<void> HostSession::clear_definitions() const {
  // Takes effect for everything that shares the session, not just for this handle.
  session_->engine().clear_definitions();
  return {};
}

}  // namespace zun_napi
