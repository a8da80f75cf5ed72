/*
 * Turns a request, a term or the request of a rule into a module, and the latter two further into
 * a program for the machine. Each way lowers into the entry block first and then finishes the
 * lowering, which gives the module. Programs are marked with the session's matrix_surface_mode and
 * paid for from its meter. Those of terms are kept in the session for the next use, while those of
 * rules carry the places that depend on their parameters.
 */
#include <unordered_map>

#include "morvex-engine/src/execution/compiler.hpp"
#include "morvex-engine/src/execution/compiler/bind_request.hpp"
#include "morvex-engine/src/execution/compiler/lowering.hpp"
#include "morvex-engine/src/execution/compiler/parameters.hpp"
#include "morvex-engine/src/execution/vm_codegen/lower.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {

using namespace execution::compiler;

namespace {

// The builder never hands this number out, and the block that bears it has to be the first one
// added.
constexpr BlockId entry{0};

// Table and Sum come with a new term for each value, and a loop with a new function in each pass. Should the budget end
// here, the program doesn't get far.
void pay_for(Session& session, const CompiledRequest& request) {
  // A program of 10 instructions costs 28.
  session.meter().spend(8 + 2 * request.program.instructions.size());
}

// Which constant each register is loaded from, and the instructions that register a rule depending on a parameter.
Result<std::shared_ptr<const RuleParameters>> locate(const Session& session, const CompiledRequest& request,
                                                     RuleParameters parameters, Names names) {
  const auto& code = request.program.instructions;
  std::unordered_map<uint32_t, uint32_t> constants;
  for (uint32_t at = 0; at < code.size(); ++at) {
    if (code[at].opcode == morvex_vm::Opcode::LoadConst) constants[code[at].destination] = code[at].a;
    if (code[at].opcode == morvex_vm::Opcode::RegisterCompiledRule &&
        TRY(mentions(session, CompiledRuleId(code[at].b), names))) {
      parameters.rules.push_back(at);
    }
  }
  // Until now the place holds a register; from here on it holds the constant loaded there. If
  // register 7 is loaded from constant 3, a 7 becomes a 3. Each such register needs a LoadConst,
  // since at throws for a missing key.
  for (auto& place : parameters.terms) place.constant = constants.at(place.constant);
  for (auto& place : parameters.patterns) place.constant = constants.at(place.constant);
  for (const auto& call : request.provider_calls) {
    if (mentions(session, session.questions[*call.request], names)) parameters.provider_calls.push_back(call.id);
  }
  // Null means that no place in the program depends on a parameter.
  if (parameters.empty()) return nullptr;
  return std::make_shared<const RuleParameters>(std::move(parameters));
}

}  // namespace

Result<VerifiedModule> ExecutionCompiler::lower_module(Session& session, const MorvexRequest& request,
                                                       const RequestProgram& program, const RequestPlan& plan) {
  // Checked before the switch, which then dereferences just the one member that the intent names.
  TRY(verify_request_plan_chain(request, program, plan));
  RequestLowering lowering(session);
  switch (plan.intent) {
    case PlanIntent::Term:
      TRY(lowering.lower_term(entry, *program.term));
      break;
    case PlanIntent::Control:
      TRY(lowering.lower_control(entry, *program.control));
      break;
    case PlanIntent::Command:
      TRY(lowering.lower_command(entry, *program.command));
      break;
    case PlanIntent::Goal:
      if (!plan.provider_required) return refuse("plan_provider_required_false");
      lowering.lower_provider_call(entry, *program.domain);
      break;
  }
  return std::move(lowering).finish();
}

Result<std::shared_ptr<const CompiledRequest>> compile_term(Session& session, TermId term) {
  const auto known = session.compiled_terms.find(term);
  // The mode is part of the match: a program made under another one isn't returned, and the term
  // is compiled again. A hit returns before pay_for, so only a new compilation costs something.
  if (known && known->matrix_surface_mode == session.matrix_surface_mode) return known;
  RequestLowering lowering(session);
  TRY(lowering.lower_term(entry, term));
  const VerifiedModule module = TRY(std::move(lowering).finish());
  auto compiled =
      std::make_shared<CompiledRequest>(TRY(execution::vm_codegen::generate_program(session.terms, module)));
  compiled->matrix_surface_mode = session.matrix_surface_mode;
  pay_for(session, *compiled);
  session.compiled_terms.insert(term, compiled, compiled->program.instructions.size());
  return std::shared_ptr<const CompiledRequest>(std::move(compiled));
}

Result<std::shared_ptr<const CompiledRequest>> compile_rule(Session& session, const RequestRule& rule,
                                                            Names parameters) {
  // A parameter that the request writes becomes a variable of the call, which starts with the argument.
  BindingMap variables;
  for (SymbolId name : TRY(written_names(session, *rule.request, parameters))) {
    variables.insert(name, session.terms.push(name));
  }
  // When no parameter is written, the request is lowered as it stands, without a pass through
  // bind_request.
  const MorvexRequest request =
      variables.empty() ? *rule.request : TRY(bind_request(session, *rule.request, variables));

  RequestLowering lowering(session, parameters);
  TRY(lowering.lower_request(entry, request));
  // Has to be taken out before finish, which consumes the lowering.
  RuleParameters places = std::move(lowering.captures());
  const VerifiedModule module = TRY(std::move(lowering).finish());
  CompiledRequest compiled = TRY(execution::vm_codegen::generate_program(session.terms, module));
  compiled.matrix_surface_mode = session.matrix_surface_mode;
  pay_for(session, compiled);
  // Possible only now, because registers and instruction positions are looked up in the generated
  // program.
  compiled.parameters = TRY(locate(session, compiled, std::move(places), parameters));
  return std::make_shared<const CompiledRequest>(std::move(compiled));
}

}  // namespace morvex_engine
