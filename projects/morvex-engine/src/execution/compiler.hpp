// The way from a request to a program of the register machine.
#pragma once

#include <memory>
#include <span>

#include "morvex-engine/src/execution/compiled_request.hpp"
#include "morvex-engine/src/execution/ir/verify.hpp"
#include "morvex-engine/src/execution/program.hpp"
#include "morvex-engine/src/names.hpp"

namespace morvex_engine {

class Session;
struct RequestRule;

struct ExecutionCompiler {
  // The session may get new stored values and pending domain requests; a failure leaves them there.
  static Result<execution::ir::VerifiedModule> lower_module(Session& session, const MorvexRequest& request,
                                                            const RequestProgram& program, const RequestPlan& plan);
};

// The evaluation of a term. It depends on the term alone, so the session keeps what was compiled.
Result<std::shared_ptr<const CompiledRequest>> compile_term(Session& session, TermId term);

// The request of a rule, with places for the values of its parameters.
Result<std::shared_ptr<const CompiledRequest>> compile_rule(Session& session, const RequestRule& rule,
                                                            std::span<const SymbolId> parameters);

}  // namespace morvex_engine
