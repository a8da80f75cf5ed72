// A term read as a polynomial in one unknown. Products are multiplied out, powers of sums aren't.
#pragma once

#include <cstdint>
#include <map>

#include "morvex-engine/src/domains/solve/reader.hpp"

namespace morvex_engine::solve {

// By power. A coefficient may be zero, and a number of any kind.
using CoefficientMap = std::map<uint32_t, NumericValue>;

Result<CoefficientMap> collect_coeffs(const Workspace& work, TermId term, SymbolId unknown);

}  // namespace morvex_engine::solve
