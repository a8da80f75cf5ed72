// What isn't built yet, refusing.
#include <nlohmann/json.hpp>

#include "bindings/zun-napi/src/json.hpp"
#include "bindings/zun-napi/src/jupyter/mod.hpp"

namespace zun_napi {
namespace {

// Joins the subject and a fixed ending, as in `json: not built yet`; the functions below ignore
// their arguments.
std::unexpected<std::string> refusal(const char* what) {
  return std::unexpected(std::string(what) + ": not built yet");
}

}  // namespace

std::expected<json::Value, std::string> json::read(std::string_view) { return refusal("json"); }
std::expected<std::string, std::string> json::write(const Value&) { return refusal("json"); }
std::expected<json::TermId, std::string> json::json_to_term(morvex_engine::Session&, const Value&) {
  return refusal("json");
}
std::expected<json::Value, std::string> json::term_to_json(const morvex_ir::TermStore&, TermId) {
  return refusal("json");
}
// The function of the same name in module.cpp turns this string into a ZunError, so a program gets
// an exception saying `notebook kernel: not built yet`.
std::expected<void, std::string> jupyter::run_jupyter_kernel(const std::string&) { return refusal("notebook kernel"); }

}  // namespace zun_napi
