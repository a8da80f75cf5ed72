// The first step of a plan: whatever the request names must exist, and polynomials are named by their canonical form.
#pragma once

#include "morvex-engine/src/domains/dispatch.hpp"
#include "morvex-engine/src/names.hpp"

namespace morvex_engine {

class Session;

// The request itself where nothing has to be replaced.
Result<DomainRequest> normalize_domain_request(Session& session, const DomainRequest& request);

// Whether the matrices that a request names by reference exist. `stage` is the step that asks.
Result<void> check_matrix_operands(Session& session, const linear_algebra::LinearAlgebraRequest& request,
                                   std::string_view stage);

}  // namespace morvex_engine
