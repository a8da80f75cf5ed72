// The three names of a function: the one that is typed and printed ("det"), the surface name that is the head of its
// forms ("Det"), and the operator of its terms. A surface name without an operator is an extension head. The ways back
// aren't inverse: "Re" gives the operator whose surface name is "RealPart".
//
// A name that comes back is a constant, the argument itself, or one that the session keeps.
#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "morvex-ir/src/context.hpp"

namespace zun_dialect_matlab {

// From the typed name to the surface name, and from that to the printed one. Other names stay as they are.
std::string_view map_matlab_head(std::string_view name);
std::string_view head_matlab_name(std::string_view surface_name);
// Whether name(...) is read as a call whatever its arguments look like.
bool is_known_call_head(std::string_view surface_name);
// The extension head of a user's function. It is its name, unless built-in terms have that as their head: a function
// Norm must not be called for norm(v). head_matlab_name gives the name back.
std::string user_function_head(std::string_view name);

std::optional<morvex_ir::SemanticOperator> surface_to_semantic(std::string_view surface_name);
std::string_view semantic_to_surface(morvex_ir::SemanticOperator semantic);

// Nothing for a term that is no application, and for a head that the session has no name for.
std::optional<std::string_view> application_surface_name(const morvex_ir::TermContext& session, morvex_ir::TermId term);
morvex_ir::TermId push_matlab_call(morvex_ir::TermContext& session, std::string_view surface_name,
                                   morvex_ir::Children arguments);

}  // namespace zun_dialect_matlab
