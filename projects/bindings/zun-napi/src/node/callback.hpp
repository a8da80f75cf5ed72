// Makes a Node-API callback of an ordinary function: {"d", callback<d>}, {"status", callback<&Expression::status>}.
//
// The callback reads the arguments, finds the native object when the function is a method, calls, and gives the result
// back or throws its failure. No exception of C++ gets past it. A free function whose first parameter is a session gets
// a new one there.
#pragma once

#include <array>
#include <optional>
#include <tuple>
#include <type_traits>
#include <utility>

#include "base/src/scope_guard.hpp"
#include "base/src/try.hpp"
#include "bindings/zun-napi/src/caught.hpp"
#include "bindings/zun-napi/src/node/environment.hpp"
#include "bindings/zun-napi/src/node/value.hpp"

namespace zun_napi::node {

struct Call {
  // Also a limit at compile time: `read_arguments` refuses a function that takes a fourth argument
  // from JavaScript.
  static constexpr size_t most_arguments = 3;

  napi_env env;
  Environment& environment;
  napi_value receiver;
  std::array<napi_value, most_arguments> arguments;  // undefined when they weren't given

  static Outcome<Call> open(napi_env env, napi_callback_info info);
};

// Null marks a type that isn't a class of handles. `Argument` chooses by it, and error messages
// print it.
template <class T>
constexpr const char* class_name = nullptr;
template <>
inline constexpr const char* class_name<Expression> = "Expression";
template <>
inline constexpr const char* class_name<HostSession> = "HostSession";

// A parameter as it is kept while the others are read.
template <class T>
struct Object {
  // Points into the record of the JavaScript object, which the running call keeps alive; the
  // content isn't copied.
  const T* content = nullptr;
  operator const T&() const { return *content; }
};
// A parameter `const Expression&` is kept as an Object, while `const std::string&` is kept as a
// std::string of its own.
template <class Parameter, class T = std::remove_cvref_t<Parameter>>
using Argument = std::conditional_t<class_name<T> != nullptr, Object<T>, T>;

// Fails when `this` is something else, as in `Expression.prototype.d.call({})`, where `unwrap`
// gives null.
template <class T>
Outcome<const T*> receiver(const Call& call) {
  const T* content = TRY(call.environment.unwrap<T>(call.receiver));
  if (content) return content;
  return std::unexpected(
      Failure(std::string("Failed to unwrap exclusive reference of `") + class_name<T> + "` type from napi value",
              napi_invalid_arg));
}

template <class T>
Outcome<void> read_argument(const Call& call, napi_value value, T& argument) {
  return read(call.env, value, argument);
}
// More specialized than the template above, so overload resolution takes this one for handles.
template <class T>
Outcome<void> read_argument(const Call& call, napi_value value, Object<T>& object) {
  object.content = TRY(call.environment.unwrap<T>(value));
  if (object.content) return {};
  return std::unexpected(
      Failure(std::string("Failed to recover `") + class_name<T> + "` type from napi value", napi_invalid_arg));
}

// In order, up to the first failure.
template <class... Parameters>
Outcome<std::tuple<Argument<Parameters>...>> read_arguments(const Call& call) {
  static_assert(sizeof...(Parameters) <= Call::most_arguments);
  std::tuple<Argument<Parameters>...> arguments;
  Outcome<void> outcome;
  // The fold over && stops at the first failure: if the first of three arguments is wrong, the
  // other two aren't read and no getter of theirs runs.
  [&]<size_t... i>(std::index_sequence<i...>) {
    (void)((outcome = read_argument(call, call.arguments[i], std::get<i>(arguments))).has_value() && ...);
  }
  (std::index_sequence_for<Parameters...>());
  if (!outcome) return std::unexpected(std::move(outcome).error());
  return arguments;
}

template <class T>
Outcome<napi_value> write_result(const Call& call, T result) {
  return write(call.env, std::move(result));
}
inline Outcome<napi_value> write_result(const Call& call, Expression result) {
  return call.environment.write(std::move(result));
}
template <class T>
Outcome<napi_value> write_result(const Call& call, std::optional<T> result) {
  return result ? write_result(call, *std::move(result)) : write_null(call.env);
}
// Peels off one layer and passes the value on: an outcome with an optional Expression goes through
// here, then the overload for optionals, then the one for Expression, which makes the object. An
// empty optional gives null, void gives undefined.
template <class T>
Outcome<napi_value> write_result(const Call& call, session::Outcome<T> outcome) {
  if (!outcome) return std::unexpected(Failure(std::move(outcome).error()));
  if constexpr (std::is_void_v<T>) {
    return write_undefined(call.env);
  } else {
    return write_result(call, *std::move(outcome));
  }
}

template <class Function>
struct Body;

template <class Result, class... Parameters>
struct Body<Result (*)(Parameters...)> {
  static Outcome<napi_value> run(const Call& call, Result (*function)(Parameters...)) {
    auto arguments = TRY(read_arguments<Parameters...>(call));
    return write_result(call, std::apply(function, std::move(arguments)));
  }
};

// More specialized than the body above, so a leading SharedSession parameter selects it.
// `callback<d>` thus reads three arguments from JavaScript, not four.
template <class Result, class... Parameters>
struct Body<Result (*)(SharedSession, Parameters...)> {
  static Outcome<napi_value> run(const Call& call, Result (*function)(SharedSession, Parameters...)) {
    // Read before a session is made, so a wrong argument costs none.
    auto arguments = TRY(read_arguments<Parameters...>(call));
    // This copy keeps the session alive until its report, even if the function has dropped its
    // own.
    const SharedSession session = call.environment.new_session();
    Result result = std::apply(function, std::tuple_cat(std::tuple(session), std::move(arguments)));
    call.environment.report_growth(session);  // also if it ends here: only reports make the collector go on
    return write_result(call, std::move(result));
  }
};

template <class Class, class Result, class... Parameters>
struct Body<Result (Class::*)(Parameters...) const> {
  static Outcome<napi_value> run(const Call& call, Result (Class::*method)(Parameters...) const) {
    auto arguments = TRY(read_arguments<Parameters...>(call));
    const Class* object = TRY(receiver<Class>(call));
    const auto invoke = [&](auto&... argument) { return (object->*method)(argument...); };
    // Runs when the scope ends, thus also after an exception, and after the result has been
    // written.
    const OnExit report([&] { call.environment.report_growth(object->session()); });
    return write_result(call, std::apply(invoke, arguments));
  }
};

// Null is returned once an exception has been set in JavaScript. Node.js raises it when the
// callback returns, so the null itself isn't seen.
template <class Run>
napi_value guarded(napi_env env, Run run) noexcept {
  try {
    Outcome<napi_value> outcome = run();
    if (outcome) return *outcome;
    throw_error(env, outcome.error());
  } catch (...) {
    throw_error(env, Failure(caught_text(), napi_generic_failure));
  }
  return nullptr;
}

// The function is a template argument, so each one gets a plain function pointer of its own, and
// Node-API needs no data pointer to find it.
template <auto function>
napi_value callback(napi_env env, napi_callback_info info) noexcept {
  return guarded(env, [&]() -> Outcome<napi_value> {
    return Body<decltype(function)>::run(TRY(Call::open(env, info)), function);
  });
}

}  // namespace zun_napi::node
