// From forms to requests, rule by rule.
#pragma once

#include <optional>

#include "dialects/zun-dialect-mathematica/src/form.hpp"
#include "morvex-engine/src/api/request.hpp"

namespace morvex_engine {
class Session;
}

namespace zun_dialect_mathematica {

// What the heads that are more than functions make of a call: commands, control plans and questions to domains. Nothing
// for every other form, and for one whose arguments the head can't use: it is evaluated like any term.
std::optional<morvex_engine::MorvexRequest> lower_by_rule(morvex_engine::Session& session, const WolframForm& form);

// The part of these rules that asks domains: calculus, equations, matrices.
std::optional<morvex_engine::MorvexRequest> lower_domain_question(morvex_engine::Session& session,
                                                                  const WolframForm& call);

}  // namespace zun_dialect_mathematica
