// How the polynomial domain says no.
#pragma once

#include <string_view>

#include "morvex-engine/src/names.hpp"

namespace morvex_engine::polynomial {

using morvex_types::RingId;

Diagnostic refusal(DiagnosticCode code);  // names the domain alone
Diagnostic refusal(DiagnosticCode code, std::string_view operation);
Diagnostic ring_unknown(RingId ring);

}  // namespace morvex_engine::polynomial
