// Control forms that take more than one step: short-circuit logic, loops, tables and scopes.
//
// Each gives nothing for arguments that it can't use; the call is then evaluated as typed.
#pragma once

#include <optional>
#include <span>

#include "dialects/zun-dialect-mathematica/src/form.hpp"
#include "morvex-engine/src/api/request.hpp"

namespace morvex_engine {
class Session;
}

namespace zun_dialect_mathematica {

morvex_engine::MorvexRequest evaluate(morvex_engine::TermId term);
morvex_engine::MorvexRequest branch(morvex_engine::TermId condition, morvex_engine::MorvexRequest then,
                                    std::optional<morvex_engine::MorvexRequest> otherwise = std::nullopt);
morvex_engine::MorvexRequest sequence(std::vector<morvex_engine::MorvexRequest> items);

// The value of the last argument counts only when the others leave it open.
morvex_engine::MorvexRequest lower_short_circuit_and(morvex_engine::Session& session,
                                                     std::span<const WolframForm> arguments);
morvex_engine::MorvexRequest lower_short_circuit_or(morvex_engine::Session& session,
                                                    std::span<const WolframForm> arguments);

std::optional<morvex_engine::MorvexRequest> lower_do(morvex_engine::Session& session, const WolframForm& body,
                                                     const WolframForm& iterator);
morvex_engine::MorvexRequest lower_table(morvex_engine::Session& session, const WolframForm& body,
                                         const WolframForm& iterator);

std::optional<morvex_engine::MorvexRequest> lower_with(morvex_engine::Session& session, const WolframForm& declarations,
                                                       const WolframForm& body);
std::optional<morvex_engine::MorvexRequest> lower_block(morvex_engine::Session& session,
                                                        const WolframForm& declarations, const WolframForm& body);
std::optional<morvex_engine::MorvexRequest> lower_module(morvex_engine::Session& session,
                                                         const WolframForm& declarations, const WolframForm& body);

// An If as the value becomes a choice between definitions.
morvex_engine::MorvexRequest lower_define_initializer(morvex_engine::Session& session, morvex_engine::SymbolId symbol,
                                                      const WolframForm& value, morvex_engine::BindingOrigin origin);
// A list of rows is bound as a matrix.
std::optional<morvex_engine::MorvexRequest> lower_define_matrix(morvex_engine::Session& session,
                                                                morvex_engine::SymbolId symbol,
                                                                const WolframForm& value,
                                                                morvex_engine::BindingOrigin origin);

}  // namespace zun_dialect_mathematica
