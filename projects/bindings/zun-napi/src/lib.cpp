// The module's entry point: Node.js calls it once for every thread that loads the module.
#include <node_api.h>

namespace {

constexpr char version_text[] = "0.0.10";

napi_value version(napi_env env, napi_callback_info) {
  napi_value text = nullptr;
  napi_create_string_utf8(env, version_text, sizeof version_text - 1, &text);
  return text;
}

}  // namespace

NAPI_MODULE_INIT() {
  napi_value function = nullptr;
  if (napi_create_function(env, "version", NAPI_AUTO_LENGTH, version, nullptr, &function) != napi_ok ||
      napi_set_named_property(env, exports, "version", function) != napi_ok) {
    return nullptr;
  }
  return exports;
}
