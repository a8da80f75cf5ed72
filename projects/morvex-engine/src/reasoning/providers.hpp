// The table of providers: who answers the questions of each domain. A new domain adds its line to it.
#pragma once

#include <array>
#include <functional>

#include "morvex-engine/src/domains/dispatch.hpp"

namespace morvex_engine {

class Session;

// A provider's own failure is part of its answer.
using DomainProvider = std::function<DomainResult(Session&, const DomainRequest&)>;

struct Providers {
  std::array<DomainProvider, std::variant_size_v<decltype(DomainRequest::value)>> direct;  // by domain; empty: nobody
  // Answers polynomial questions too, but remembers what it has answered. For the provider step of a plan only.
  DomainProvider remembering_polynomial;

  const DomainProvider& operator[](Domain domain) const { return direct[static_cast<size_t>(domain)]; }
  DomainProvider& operator[](Domain domain) { return direct[static_cast<size_t>(domain)]; }
};

const Providers& standard_providers();

// Asks the session's provider of that domain, which must be there. The answer is of the same domain.
DomainResult call_domain_provider(Session& session, const DomainRequest& request);

}  // namespace morvex_engine
