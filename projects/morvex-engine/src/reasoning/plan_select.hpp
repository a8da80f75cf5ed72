// The second step of a plan: in which representation the domain computes.
#pragma once

#include <string_view>

#include "morvex-engine/src/domains/dispatch.hpp"
#include "morvex-engine/src/names.hpp"

namespace morvex_engine {

class Session;

// Its name, once everything that the domain will read is there.
Result<std::string_view> select_domain_representation(Session& session, const DomainRequest& request);

}  // namespace morvex_engine
