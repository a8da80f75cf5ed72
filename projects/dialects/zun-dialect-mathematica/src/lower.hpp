// Between forms and what the engine works with. Nothing here evaluates anything, and nothing fails but for memory or
// stack, which throws std::bad_alloc.
#pragma once

#include "dialects/zun-dialect-mathematica/src/form.hpp"
#include "morvex-engine/src/api/request.hpp"

namespace morvex_engine {
class Session;
}

namespace zun_dialect_mathematica {

// The request that a typed form stands for: its term to evaluate, or a command, a control plan, a domain question.
morvex_engine::MorvexRequest lower_request(morvex_engine::Session& session, const WolframForm& form);
// The form as a term of the session.
morvex_engine::TermId lower_wexpr(morvex_engine::Session& session, const WolframForm& form);
// Whether the form can have a value. I, E, Pi, Infinity, True, False and Null always mean themselves.
bool is_name(const WolframForm& form);

// A result's term as a form. What the term shares, the form shares too.
WolframForm wexpr_from_session(morvex_engine::Session& session, morvex_engine::TermId term);

}  // namespace zun_dialect_mathematica
