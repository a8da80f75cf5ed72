/*
 * Gathers what a callback needs from Node-API, with room for three arguments: missing ones come as
 * undefined, extra ones are dropped.
 */
#include "bindings/zun-napi/src/node/callback.hpp"

namespace zun_napi::node {

Outcome<Call> Call::open(napi_env env, napi_callback_info info) {
  Call call{env, *TRY(Environment::of(env)), nullptr, {}};
  size_t count = call.arguments.size();
  TRY(check(napi_get_cb_info(env, info, &count, call.arguments.data(), &call.receiver, nullptr),
            "Failed to initialize napi function call."));
  return call;
}

}  // namespace zun_napi::node
