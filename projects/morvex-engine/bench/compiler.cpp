// Whether the compiler's work grows with the request and no faster.
#include "morvex-engine/src/execution/compiler.hpp"

#include "base/src/measure.hpp"
#include "morvex-engine/src/api/request/control_plan.hpp"
#include "morvex-engine/src/execution/vm_codegen/lower.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"

namespace {

using namespace morvex_engine;

// Times the whole way from a request to its generated program: preparation, lowering to a module,
// then code generation. The program isn't run, and the request's own terms are made before the
// clock starts.
double compile(Session& session, const MorvexRequest& request) {
  return median_time([&] {
    const RequestProgram program = prepare_request_program(session, request);
    const auto module = ExecutionCompiler::lower_module(session, request, program, plan_from_request(program)).value();
    keep(execution::vm_codegen::generate_program(session.terms, module).value());
  });
}

std::vector<TermId> applications(Session& session, int64_t count) {
  std::vector<TermId> made;
  const TermId x = push_symbol_name(session, "x");
  // The second argument counts up, so that no two applications are the same term.
  for (int64_t at = 0; at < count; ++at) made.push_back(push_extension(session, "f", {x, push_int(session, at)}));
  return made;
}

double list(Session& session, int64_t count) {
  // The applications are the items of one list, hence a single request with one large term.
  return compile(session, EvaluateTerm{push_list(session, applications(session, count))});
}

double sequence(Session& session, int64_t count) {
  // Here each application is a step of its own, so it is the number of requests within the plan
  // that grows.
  control::Sequence steps;
  for (TermId term : applications(session, count)) steps.items.push_back(EvaluateTerm{term});
  return compile(session, ControlPlan{std::move(steps)});
}

}  // namespace

int main() {
  Session session;
  // Ten times the applications give a ratio of 10 if the work is linear and 100 if it is
  // quadratic; 20 lies between.
  print_ratio("compiling a list of 50,000 applications / of 5,000", list(session, 50'000) / list(session, 5'000), 20);
  print_ratio("compiling a sequence of 50,000 applications / of 5,000",
              sequence(session, 50'000) / sequence(session, 5'000), 20);
}
