// Real: a machine double or an exact Decimal. A machine double never counts as exact and never equals a Decimal.
#pragma once

#include <string>
#include <variant>

#include "morvex-numeric/src/representation/decimal.hpp"

namespace morvex_numeric {

using Real = std::variant<double, Decimal>;

Real clone(const Real& value);
Result<Real> try_clone_in(const Real& value, NumericContext& context);
// "Machine(1.5)", "Decimal(Decimal { … })"
std::string structural_text(const Real& value);

}  // namespace morvex_numeric
