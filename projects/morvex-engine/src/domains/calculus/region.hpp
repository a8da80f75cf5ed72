// The regions in which a transform can hold, as conditions on its variable. All of them are known ones.
#pragma once

#include "morvex-engine/src/domains/calculus/value.hpp"
#include "morvex-engine/src/domains/calculus/workspace.hpp"

namespace morvex_engine::calculus {

RegionOfConvergence entire_plane(const Workspace& work, SymbolId s);
RegionOfConvergence real_line(const Workspace& work, SymbolId w);
// The half plane to the right of the bound, and what lies outside the circle of that radius.
RegionOfConvergence re_s_greater(const Workspace& work, SymbolId s, TermId bound);
RegionOfConvergence abs_z_greater(const Workspace& work, SymbolId z, TermId radius);

}  // namespace morvex_engine::calculus
