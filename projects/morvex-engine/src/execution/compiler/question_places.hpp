// The places of a question to a domain that hold terms or names.
//
// Only calculus and solving are known here; the other domains are asked with values that mention no names.
#pragma once

#include <functional>

#include "morvex-engine/src/domains/dispatch.hpp"
#include "morvex-engine/src/names.hpp"

namespace morvex_engine::execution::compiler {

// The request with each term and each name replaced by the answer given for it. Where a name is asked for, only a
// symbol can stand.
DomainRequest rebuild(const DomainRequest& request, const std::function<TermId(TermId)>& term,
                      const std::function<SymbolId(SymbolId)>& name);

}  // namespace morvex_engine::execution::compiler
