// The door through which a running request reaches the mathematical domains.
#pragma once

#include <optional>
#include <string_view>
#include <variant>

#include "morvex-engine/src/domains/claim_refs.hpp"
#include "morvex-engine/src/domains/dispatch.hpp"
#include "morvex-engine/src/names.hpp"

namespace morvex_engine {

class Session;

struct AlreadyKnown {  // an accepted claim settles the question, and nothing was computed
  FactId fact;
};
struct Answered {
  DomainResult result;
  std::optional<FactId> fact = std::nullopt;  // that this very run committed
};
struct NeedObject {
  std::string_view object_kind;
};
struct NeedConversion {
  std::string_view source, target;
};
struct Inconclusive {
  std::string_view missing;  // the domain that isn't there, in lower case; empty for any other cause
};
using SemanticOutcome = std::variant<AlreadyKnown, Answered, NeedObject, NeedConversion, Inconclusive>;

Result<SemanticOutcome> execute_domain_goal(Session& session, const DomainRequest& request);
// The fact that says what the outcome says about its question, if there is one.
std::optional<FactId> fact_of(const SemanticOutcome& outcome);
Result<DomainResult> domain_result_from_semantic_outcome(Session& session, SemanticOutcome outcome);

}  // namespace morvex_engine
