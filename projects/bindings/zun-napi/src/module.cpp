// The module: what a JavaScript program sees. Node.js calls the entry point once for every thread that loads it.
#include "bindings/zun-napi/src/jupyter/kernel.hpp"
#include "bindings/zun-napi/src/node/callback.hpp"

namespace zun_napi {
namespace {

using node::Call;
using node::callback;
using node::check;
using node::Environment;
using node::Failure;

// The functions exported from here fail with a ZunError, which `write_result` turns into a
// node::Failure. The entry points below talk to Node-API themselves and use node::Outcome instead.
template <class T>
using Outcome = session::Outcome<T>;

// Every call works in a session of its own, which lives as long as the handles that come from it.

std::string version() { return "0.0.10"; }

// The dialect and the strategy are checked before the source is evaluated, so a wrong option costs
// no computation.
Outcome<Expression> evaluate(SharedSession session, const std::string& source,
                             const std::optional<std::string>& dialect, const EvaluateOptions& options) {
  const Dialect chosen = TRY(dialect_from_str(dialect));
  const bool simplify = TRY(asks_to_simplify(options));
  // Has to come before the next line, which moves `session` away and leaves it empty.
  auto outcome = TRY(evaluate_source(*session, source, chosen));
  return Expression::from_outcome(std::move(session), chosen, std::move(outcome), simplify);
}

Outcome<Expression> simplify(SharedSession session, const std::string& source,
                             const std::optional<std::string>& dialect) {
  // `asks_to_simplify` answers true to this strategy, so this is `evaluate` with the last argument
  // of `from_outcome` set.
  return evaluate(std::move(session), source, dialect, {.strategy = "simplify"});
}

Outcome<Expression> d(SharedSession session, const std::string& source, const std::string& variable,
                      const std::optional<std::string>& dialect) {
  return TRY(Expression::parse(std::move(session), source, dialect)).d(variable);
}

// Serves two names: the function `expression` and the static method `Expression.parse`.
Outcome<Expression> expression(SharedSession session, const std::string& source,
                               const std::optional<std::string>& dialect) {
  return Expression::parse(std::move(session), source, dialect);
}

Outcome<std::string> plot_svg(SharedSession session, const std::string& source,
                              const std::optional<std::string>& dialect) {
  return TRY(Expression::parse(std::move(session), source, dialect)).plot_svg();
}

Outcome<void> run_jupyter_kernel(const std::string& connection_file) {
  // The qualified name matters: without `jupyter::` this function would call itself. The failure
  // is a bare string, so it is put into a ZunError to fit the other functions.
  auto outcome = jupyter::run_jupyter_kernel(connection_file);
  if (!outcome) return std::unexpected(zun_types::ZunError{std::move(outcome).error(), {}});
  return {};
}

// `makes_object` is true only while Environment::write creates an instance, so `new Expression()`
// in a program ends in this error. The object is returned bare, and `write` wraps the content
// afterwards.
node::Outcome<napi_value> construct_expression(const Call& call) {
  if (call.environment.makes_object()) return call.receiver;
  return std::unexpected(Failure("Class contains no `constructor`, can not new it!", napi_generic_failure));
}

// Wrapping comes last, once the rest has succeeded, so a wrong dialect leaves no record behind.
// The growth is reported earlier because the wrapping moves `made` away.
node::Outcome<napi_value> construct_host_session(const Call& call) {
  const auto [dialect] = TRY(node::read_arguments<std::optional<std::string>>(call));
  HostSession made = TRY(HostSession::make(call.environment.new_session(), dialect));
  call.environment.report_growth(made.session());
  TRY(call.environment.wrap(call.receiver, std::move(made)));
  return call.receiver;
}

template <node::Outcome<napi_value> (*construct)(const Call&)>
napi_value constructor(napi_env env, napi_callback_info info) noexcept {
  return node::guarded(env, [&]() -> node::Outcome<napi_value> {
    napi_value target = nullptr;
    TRY(check(napi_get_new_target(env, info, &target), "Failed to initialize napi function call."));
    // Without `new` there is no target. HostSession would then be wrapped into whatever `this`
    // happened to be, so the call is refused here; `construct_expression` refuses by itself.
    if (!target && construct == construct_host_session) {
      return std::unexpected(
          Failure("Class constructor HostSession cannot be invoked without 'new'", napi_generic_failure));
    }
    return construct(TRY(Call::open(env, info)));
  });
}

// Writable, enumerable and configurable, like a property made by assignment. `parse` below has
// napi_static alone and is none of the three.
constexpr napi_property_attributes open_property = napi_default_jsproperty;
// A function in the third slot makes a method; `getter` puts it in the fourth, so that reading the
// property calls it.
constexpr napi_property_descriptor method(const char* name, napi_callback function) {
  return {name, nullptr, function, nullptr, nullptr, nullptr, open_property, nullptr};
}
constexpr napi_property_descriptor getter(const char* name, napi_callback function) {
  return {name, nullptr, nullptr, function, nullptr, nullptr, open_property, nullptr};
}

// `name` is what programs see; `native_name` appears only in the error message of `fill`.
struct Function {
  const char* name;
  const char* native_name;
  napi_callback function;
};
constexpr Function functions[] = {
    {"d", "d", callback<d>},
    {"version", "version", callback<version>},
    {"evaluate", "evaluate", callback<evaluate>},
    {"plotSvg", "plot_svg", callback<plot_svg>},
    {"simplify", "simplify", callback<simplify>},
    {"expression", "expression", callback<expression>},
    {"runJupyterKernel", "run_jupyter_kernel", callback<run_jupyter_kernel>},
};

constexpr napi_property_descriptor host_session_properties[] = {
    method("bindJson", callback<&HostSession::bind_json>),
    method("clearDefinitions", callback<&HostSession::clear_definitions>),
    method("evaluateDefinition", callback<&HostSession::evaluate_definition>),
    method("invoke", callback<&HostSession::invoke>),
    method("termToJson", callback<&HostSession::term_to_json>),
};

// A getter is read without parentheses, as in `e.status`, and a method is called, as in
// `e.toString()`. Either way `callback` checks that `this` is an Expression made by this module.
constexpr napi_property_descriptor expression_properties[] = {
    getter("conditions", callback<&Expression::conditions>),
    getter("coverage", callback<&Expression::coverage>),
    method("d", callback<&Expression::d>),
    getter("derivedFrom", callback<&Expression::derived_from>),
    getter("diagnostics", callback<&Expression::diagnostics>),
    getter("dialect", callback<&Expression::dialect>),
    method("evaluate", callback<&Expression::evaluate>),
    getter("evidence", callback<&Expression::evidence>),
    method("isEqual", callback<&Expression::is_equal>),
    {"parse", nullptr, callback<expression>, nullptr, nullptr, nullptr, napi_static, nullptr},
    method("plotSvg", callback<&Expression::plot_svg>),
    getter("provider", callback<&Expression::provider>),
    method("simplify", callback<&Expression::simplify>),
    getter("status", callback<&Expression::status>),
    method("toMatlab", callback<&Expression::to_matlab>),
    method("toString", callback<&Expression::to_string>),
    method("toWolfram", callback<&Expression::to_wolfram>),
};

template <size_t count>
node::Outcome<napi_value> define_class(napi_env env, napi_value exports, const char* name, napi_callback construct,
                                       const napi_property_descriptor (&properties)[count]) {
  napi_value defined = nullptr;
  TRY(check(napi_define_class(env, name, NAPI_AUTO_LENGTH, construct, nullptr, count, properties, &defined),
            "Failed to define a class"));
  TRY(check(napi_set_named_property(env, exports, name, defined), "Failed to export a class"));
  return defined;
}

// The environment comes first, because the callbacks look it up through Environment::of when they
// run. The class Expression is kept last, yet in time: no program can call anything before
// `exports` is returned.
node::Outcome<napi_value> fill(napi_env env, napi_value exports) {
  Environment* environment = TRY(Environment::make(env));
  for (const auto& [name, native_name, function] : functions) {
    napi_value made = nullptr;
    napi_status status = napi_create_function(env, name, NAPI_AUTO_LENGTH, function, nullptr, &made);
    // Skipped if the function wasn't made, so the single check below covers both steps and reports
    // the first status that failed.
    if (status == napi_ok) status = napi_set_named_property(env, exports, name, made);
    if (status != napi_ok) {
      return std::unexpected(Failure(std::string("Failed to register function `") + native_name + "`", status));
    }
  }
  TRY(define_class(env, exports, "HostSession", constructor<construct_host_session>, host_session_properties));
  TRY(environment->set_expression_class(
      TRY(define_class(env, exports, "Expression", constructor<construct_expression>, expression_properties))));
  return exports;
}

}  // namespace
}  // namespace zun_napi

// The macro supplies `env` and `exports`. A failure in `fill` becomes an exception, so loading the
// module throws.
NAPI_MODULE_INIT() {
  return zun_napi::node::guarded(env, [&] { return zun_napi::fill(env, exports); });
}
