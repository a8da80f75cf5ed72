// The failure of parts that make no number of their kind.
#pragma once

#include "morvex-types/src/diagnostic.hpp"

namespace morvex_numeric {

inline morvex_types::Diagnostic domain_mismatch(const char* operation) {
  return morvex_types::Diagnostic(morvex_types::DiagnosticCode::NumericDomainMismatch)
      .detail("domain", "numeric")
      .detail("operation", operation);
}

}  // namespace morvex_numeric
