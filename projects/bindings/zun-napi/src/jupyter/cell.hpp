// What a notebook's cell answers: Wolfram-language text evaluated in the notebook's session, or drawn.
#pragma once

#include <expected>
#include <string>
#include <string_view>
#include <variant>

#include "bindings/zun-napi/src/session_front.hpp"

namespace zun_napi::jupyter {

struct Text {
  std::string text;  // the simplified result, with a remark if it may lack solutions; empty for an empty cell
};
struct Svg {
  std::string svg;
  std::string text;  // the plot expression itself
};
using CellOutput = std::variant<Text, Svg>;

// Every failure is a text, exhausted memory too; the next cell can be evaluated after it.
std::expected<CellOutput, std::string> evaluate_mathematica(session::Session& front, std::string_view code);

}  // namespace zun_napi::jupyter
