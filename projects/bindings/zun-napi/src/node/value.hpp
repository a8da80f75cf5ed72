// Values of JavaScript as values of C++, and back.
//
// Reading may run JavaScript (getters, proxies), so everything is read before anything else is touched.
#pragma once

#include <node_api.h>

#include <cstdint>
#include <expected>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "bindings/zun-napi/src/options.hpp"
#include "zun-types/src/error.hpp"

namespace zun_napi::node {

// The message of a thrown error, and the status whose name is its `code`.
struct Failure {
  Failure(std::string message, napi_status status) : message(std::move(message)), status(status) {}
  Failure(zun_types::ZunError error) : message(std::move(error.message)) {}

  std::string message;
  napi_status status = napi_generic_failure;
};
template <class T>
using Outcome = std::expected<T, Failure>;

inline Outcome<void> check(napi_status status, const char* message) {
  if (status == napi_ok) return {};
  return std::unexpected(Failure(message, status));
}

// An exception of JavaScript that is pending already comes first.
void throw_error(napi_env env, const Failure& failure) noexcept;

// undefined and null are an absent value.
Outcome<void> read(napi_env env, napi_value value, std::string& text);
Outcome<void> read(napi_env env, napi_value value, std::optional<std::string>& text);
Outcome<void> read(napi_env env, napi_value value, std::vector<std::string>& texts);
Outcome<void> read(napi_env env, napi_value value, EvaluateOptions& options);

Outcome<napi_value> write(napi_env env, std::string_view text);
Outcome<napi_value> write(napi_env env, bool flag);
Outcome<napi_value> write(napi_env env, uint32_t number);
Outcome<napi_value> write(napi_env env, const std::vector<std::string>& texts);
Outcome<napi_value> write_undefined(napi_env env);
Outcome<napi_value> write_null(napi_env env);

}  // namespace zun_napi::node
