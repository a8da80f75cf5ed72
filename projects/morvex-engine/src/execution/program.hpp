// The two stages before a request is compiled, each with a fingerprint, so that the compiler can tell whether what it
// got belongs together.
//
// The program holds what the request carries; the plan says what kind of work it is.
#pragma once

#include <cstdint>
#include <optional>
#include <string_view>

#include "morvex-engine/src/api/request.hpp"
#include "morvex-engine/src/names.hpp"

namespace morvex_engine {

class Session;

enum class PlanIntent : uint8_t { Term, Control, Command, Goal };
std::string_view to_string(PlanIntent intent);

struct RequestProgram {
  std::optional<uint64_t> domain;  // position among the session's pending domain requests
  std::optional<TermId> term;
  std::optional<SessionCommand> command;
  MorvexRequest::Plan control;  // null when absent
  std::string_view intent;      // "Term", "Goal", "Control" or "Command"
  std::string_view detail;      // the name of the command, plan or domain; empty for a term
  uint64_t request_fingerprint = 0;
};

struct RequestPlan {
  uint64_t request_fingerprint = 0;
  uint64_t plan_fingerprint = 0;
  PlanIntent intent = PlanIntent::Term;
  bool provider_required = false;
};

// Equal in every run for equal arguments. The payload of a command, plan or domain request doesn't count.
uint64_t request_stage_fingerprint(std::string_view intent, std::optional<TermId> term, std::string_view detail);

// The program without its payload, except for a term.
RequestProgram canonicalize_request(const MorvexRequest& request);
// The whole program. A domain request goes to the session's pending ones, each time anew.
RequestProgram prepare_request_program(Session& session, const MorvexRequest& request);
RequestPlan plan_from_request(const RequestProgram& program);

// Whether plan, program and request belong together.
Result<void> verify_request_plan_chain(const MorvexRequest& request, const RequestProgram& program,
                                       const RequestPlan& plan);

}  // namespace morvex_engine
