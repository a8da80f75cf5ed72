/*
 * Turns a request into a program and the program into a plan, and checks that the three agree. The
 * request's intent, term and name are hashed into a fingerprint, which the plan copies and hashes
 * again with its own fields. A payload is added after the first hash and doesn't change it. The
 * check at the end compares fingerprints, then intents, then payloads.
 */
#include "morvex-engine/src/execution/program.hpp"

#include <array>
#include <utility>

#include "base/src/hash.hpp"
#include "morvex-engine/src/api/request/control_plan.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {

namespace {

using namespace std::string_view_literals;

constexpr uint64_t tag = 0x4d52565544554d50;  // "MRVUDUMP"
// Hashed right after the tag, so that the two stages start from different input.
enum Stage : uint64_t { request_stage, plan_stage };

Diagnostic stage_mismatch(std::string_view reason) {
  return Diagnostic(DiagnosticCode::UnsupportedOperation)
      .detail("component", "ExecutionCompiler")
      .detail("reason", reason);
}

}  // namespace

std::string_view to_string(PlanIntent intent) {
  // In the order of the enumerators, which serve as positions: Goal is 3 and gives the fourth
  // name.
  static constexpr std::array names{"Term"sv, "Control"sv, "Command"sv, "Goal"sv};
  return names[std::to_underlying(intent)];
}

uint64_t request_stage_fingerprint(std::string_view intent, std::optional<TermId> term, std::string_view detail) {
  SipHash13 hash;
  // The 0xff marks where the text ends, so its last bytes can't be taken for the next field. The
  // flag before the term keeps a missing term apart from the term with number 0.
  hash.u64(tag).u64(request_stage).bytes(intent).u8(0xff).u64(term.has_value());
  if (term) hash.u32(term->value);
  hash.u64(!detail.empty());
  if (!detail.empty()) hash.bytes(detail).u8(0xff);
  return hash.finish();
}

RequestProgram canonicalize_request(const MorvexRequest& request) {
  RequestProgram program;
  if (const auto* evaluated = std::get_if<EvaluateTerm>(&request.form())) program.term = evaluated->term;
  program.intent = request.intent();
  program.detail = request.name();
  program.request_fingerprint = request_stage_fingerprint(program.intent, program.term, program.detail);
  return program;
}

RequestProgram prepare_request_program(Session& session, const MorvexRequest& request) {
  RequestProgram program = canonicalize_request(request);
  switch (request.kind()) {
    case MorvexRequest::Kind::EvaluateTerm:
      break;
    case MorvexRequest::Kind::SessionCommand:
      program.command = std::get<SessionCommand>(request.form());
      break;
    case MorvexRequest::Kind::RunControl:
      program.control = std::get<MorvexRequest::Plan>(request.form());
      break;
    case MorvexRequest::Kind::Domain:
      // The size before the push is the position of the new question: with two pending, it gets 2
      // and the list grows to three.
      program.domain = session.questions.size();
      session.questions.push_back(std::get<DomainQuestion>(request.form()));
      break;
  }
  return program;
}

RequestPlan plan_from_request(const RequestProgram& program) {
  RequestPlan plan;
  plan.request_fingerprint = program.request_fingerprint;
  // Term isn't tried, as it is the default. An unknown intent therefore also becomes Term, and
  // `verify_request_plan_chain` then refuses it because the names differ.
  for (const PlanIntent intent : {PlanIntent::Control, PlanIntent::Command, PlanIntent::Goal}) {
    if (program.intent == to_string(intent)) plan.intent = intent;
  }
  plan.provider_required = plan.intent == PlanIntent::Goal;
  plan.plan_fingerprint = SipHash13()
                              .u64(tag)
                              .u64(plan_stage)
                              .u64(plan.request_fingerprint)
                              .u64(std::to_underlying(plan.intent))
                              .u8(plan.provider_required)
                              .finish();
  return plan;
}

Result<void> verify_request_plan_chain(const MorvexRequest& request, const RequestProgram& program,
                                       const RequestPlan& plan) {
  if (plan.request_fingerprint != program.request_fingerprint)
    return stage_mismatch("plan_request_fingerprint_mismatch");
  const std::string_view expected = to_string(plan.intent);
  // Must come before the payloads: `std::get` below throws if the request holds something other
  // than a term.
  if (program.intent != expected || request.intent() != expected) {
    return stage_mismatch("plan_intent_kind_mismatch")
        .detail("expected", expected)
        .detail("request_prog", program.intent)
        .detail("request", request.intent());
  }
  switch (plan.intent) {
    case PlanIntent::Term:
      // A program without a term fails here too, since an empty optional equals no term.
      if (program.term != std::get<EvaluateTerm>(request.form()).term) {
        return stage_mismatch("request_term_index_payload_mismatch");
      }
      break;
    case PlanIntent::Control:
      // A program straight from `canonicalize_request` fails here, as it carries no control plan.
      if (!program.control) return stage_mismatch("request_control_payload_missing");
      break;
    case PlanIntent::Command:
      if (!program.command) return stage_mismatch("request_command_payload_missing");
      break;
    case PlanIntent::Goal:
      if (!program.domain) return stage_mismatch("request_domain_payload_missing");
      break;
  }
  return {};
}

}  // namespace morvex_engine
