#include "morvex-engine/src/api/request.hpp"

#include <array>

#include "morvex-engine/src/api/request/control_plan.hpp"

namespace morvex_engine {

namespace {

using namespace std::string_view_literals;

constexpr std::array intents{"Term"sv, "Command"sv, "Control"sv, "Goal"sv};
constexpr std::array commands{"Define"sv, "DefineMatrix"sv, "RegisterRuleDispatch"sv, "ClearDefinition"sv};
constexpr std::array domains{"Calculus"sv,     "NumberTheory"sv, "Polynomial"sv,    "GroupTheory"sv,  "FieldTheory"sv,
                             "GaloisTheory"sv, "GraphTheory"sv,  "LinearAlgebra"sv, "Optimization"sv, "Solve"sv};
constexpr std::array plans{"Sequence"sv,       "Branch"sv,     "Cond"sv,       "LoopWhile"sv,  "CountedLoop"sv,
                           "Iterate"sv,        "Recover"sv,    "Reject"sv,     "LocalScope"sv, "LexicalScope"sv,
                           "DynamicScope"sv,   "Index"sv,      "StoreIndex"sv, "Match"sv,      "CollectMatches"sv,
                           "CollectRejects"sv, "EarlyReturn"sv};
static_assert(intents.size() == std::variant_size_v<MorvexRequest::Form>);
static_assert(commands.size() == std::variant_size_v<decltype(SessionCommand::form)>);
static_assert(domains.size() == std::variant_size_v<decltype(DomainRequest::value)>);
static_assert(plans.size() == std::variant_size_v<decltype(ControlPlan::form)>);

// A plan with its place in the queue of those that wait to be destroyed.
struct SharedPlan {
  ControlPlan plan;
  SharedPlan* next = nullptr;
};

// Destroys a plan that nobody holds any more. Its children come back here one by one; they only join the queue, so a
// plan of any depth goes without recursion, and without memory.
void release(SharedPlan* dropped) {
  thread_local SharedPlan* waiting = nullptr;
  thread_local bool busy = false;
  dropped->next = waiting;
  waiting = dropped;
  if (busy) return;
  busy = true;
  while (SharedPlan* next = waiting) {
    waiting = next->next;
    delete next;
  }
  busy = false;
}

}  // namespace

std::string_view ControlPlan::name() const { return plans[form.index()]; }

std::string_view SessionCommand::name() const { return commands[form.index()]; }

MorvexRequest::MorvexRequest(ControlPlan plan) {
  std::shared_ptr<SharedPlan> shared(new SharedPlan{std::move(plan)}, release);
  const ControlPlan* inner = &shared->plan;
  form_ = Plan(std::move(shared), inner);
}

std::string_view MorvexRequest::intent() const { return intents[form_.index()]; }

std::string_view MorvexRequest::name() const {
  switch (kind()) {
    case Kind::EvaluateTerm:
      return {};
    case Kind::SessionCommand:
      return std::get<SessionCommand>(form_).name();
    case Kind::RunControl:
      return std::get<Plan>(form_)->name();
    case Kind::Domain:
      return domains[std::get<DomainQuestion>(form_).request.value.index()];
  }
  return {};
}

}  // namespace morvex_engine
