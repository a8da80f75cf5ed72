// The dialects by name, and source text in them.
#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <variant>

#include "bindings/zun-napi/src/session_front.hpp"
#include "dialects/zun-dialect-mathematica/src/form.hpp"
#include "dialects/zun-dialect-matlab/src/form.hpp"

namespace zun_napi {

// SimpleMath can be chosen, but whatever would read text in it refuses.
enum class Dialect : uint8_t { SimpleMath, Mathematica, Matlab };
std::string_view display_name(Dialect dialect);  // "simple-math", "mathematica", "matlab"

// While it lives, the session computes as this dialect does.
class DialectMode {
 public:
  DialectMode(session::Session& session, Dialect dialect) {
    if (dialect == Dialect::Matlab) matlab_.emplace(session.engine());
  }

 private:
  std::optional<session::MatlabMode> matlab_;
};

// Source text that was parsed and not evaluated.
using HeldForm = std::variant<zun_dialect_matlab::MatlabForm, zun_dialect_mathematica::WolframForm>;

session::Outcome<Dialect> dialect_from_str(const std::optional<std::string>& name);
session::Outcome<HeldForm> parse_held(std::string_view source, Dialect dialect);
// Whether the text is a name that can have a value in this dialect. Where no text is read, any is one.
bool is_name(std::string_view text, Dialect dialect);
session::Outcome<zun_types::EvalOutcome> evaluate_source(session::Session& session, std::string_view source,
                                                         Dialect dialect);

}  // namespace zun_napi
