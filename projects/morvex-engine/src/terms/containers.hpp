// Which terms have items: lists, and applications that are what they seem to be.
#pragma once

#include <optional>

#include "morvex-engine/src/terms/outcome.hpp"

namespace morvex_engine {

class Session;

// An unevaluated operation that would answer a list, or an embedded request, which may answer one.
bool is_unknown_list(const Session& session, TermId term);
// Items of a list or arguments of an application. None for an atom and for an unknown list.
std::optional<Terms> container_items(const Session& session, TermId term);

}  // namespace morvex_engine
