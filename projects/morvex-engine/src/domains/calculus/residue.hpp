// Residues: N/D' at a simple zero of a denominator, else a coefficient of the Laurent series.
#pragma once

#include "morvex-engine/src/domains/calculus/value.hpp"
#include "morvex-engine/src/domains/calculus/workspace.hpp"

namespace morvex_engine::calculus {

// Without a series it fails with SeriesRemainderUnknown, and the echo stands in the place of the residue.
Result<CalculusResult<value::Residue>> residue_checked(Workspace& work, const request::Residue& asked);

// Residue[f, {x, a}]
TermId residue_echo(const Workspace& work, const request::Residue& asked);

}  // namespace morvex_engine::calculus
