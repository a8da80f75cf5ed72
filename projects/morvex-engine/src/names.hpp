// The names of other packages that the whole engine uses without their namespace.
#pragma once

#include "base/src/try.hpp"
#include "morvex-types/src/diagnostic.hpp"
#include "morvex-types/src/ids.hpp"
#include "morvex-types/src/pattern_ids.hpp"
#include "morvex-types/src/result.hpp"

namespace morvex_engine {

using morvex_types::CompiledRuleId;
using morvex_types::Diagnostic;
using morvex_types::DiagnosticCode;
using morvex_types::DispatchTableId;
using morvex_types::ExtensionOperatorId;
using morvex_types::MatrixRef;
using morvex_types::Result;
using morvex_types::ResultId;
using morvex_types::Severity;
using morvex_types::SymbolId;
using morvex_types::TermId;
using morvex_types::ValueId;

}  // namespace morvex_engine
