// Control forms that take more than one step: short-circuit logic, loops, tables and scopes.
//
// Each gives nothing for arguments that it can't use; the call is then evaluated as typed, or, if it is a loop,
// rejected.
#pragma once

#include <optional>
#include <span>

#include "dialects/zun-dialect-mathematica/src/lower/lowering.hpp"

namespace zun_dialect_mathematica {

// The value of the last argument counts only when the others leave it open.
morvex_engine::MorvexRequest lower_short_circuit_and(Lowering& in, std::span<const WolframForm> arguments);
morvex_engine::MorvexRequest lower_short_circuit_or(Lowering& in, std::span<const WolframForm> arguments);

std::optional<morvex_engine::MorvexRequest> lower_do(Lowering& in, const WolframForm& body,
                                                     const WolframForm& iterator);
morvex_engine::MorvexRequest lower_table(Lowering& in, const WolframForm& body, const WolframForm& iterator);

// Whether the call is a With, Block or Module that declares something other than x or x = value. Without that local its
// body would read the name outside.
bool has_misfit_local(const WolframForm& call);
std::optional<morvex_engine::MorvexRequest> lower_with(Lowering& in, const WolframForm& declarations,
                                                       const WolframForm& body);
std::optional<morvex_engine::MorvexRequest> lower_block(Lowering& in, const WolframForm& declarations,
                                                        const WolframForm& body);
std::optional<morvex_engine::MorvexRequest> lower_module(Lowering& in, const WolframForm& declarations,
                                                         const WolframForm& body);

// An If as the value becomes a choice between definitions.
morvex_engine::MorvexRequest lower_define_initializer(Lowering& in, morvex_engine::SymbolId symbol,
                                                      const WolframForm& value, morvex_engine::BindingOrigin origin);
// A list of rows is bound as a matrix.
std::optional<morvex_engine::MorvexRequest> lower_define_matrix(morvex_engine::Session& session,
                                                                morvex_engine::SymbolId symbol,
                                                                const WolframForm& value,
                                                                morvex_engine::BindingOrigin origin);

}  // namespace zun_dialect_mathematica
