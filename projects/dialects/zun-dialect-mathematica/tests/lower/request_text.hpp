// Requests written down, so that a table can say what a text asks for. A term is written as it is evaluated, with i for
// the number I:
//
//   If[c, 1, x = 2]    Branch[c, 1, Define[x, 2]]
//   Dot[x, y]          Dot[x, y | Dot[x, y]]
#pragma once

#include <string>

#include "morvex-engine/src/runtime/session.hpp"

namespace zun_dialect_mathematica {

std::string request_text(morvex_engine::Session& session, const morvex_engine::MorvexRequest& request);
std::string term_text(morvex_engine::Session& session, morvex_engine::TermId term);

}  // namespace zun_dialect_mathematica
