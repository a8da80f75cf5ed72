/*
 * Copies and prints a number that is either a Decimal or a double; only the copying of a Decimal
 * can be refused.
 */
#include "morvex-numeric/src/value/real.hpp"

#include "base/src/number_text.hpp"

namespace morvex_numeric {

Real clone(const Real& value) {
  if (const auto* decimal = std::get_if<Decimal>(&value)) return decimal->clone();
  return std::get<double>(value);
}

Result<Real> try_clone_in(const Real& value, NumericContext& context) {
  if (const auto* decimal = std::get_if<Decimal>(&value)) return Real(TRY(decimal->try_clone_in(context)));
  return Real(std::get<double>(value));
}

std::string structural_text(const Real& value) {
  if (const auto* decimal = std::get_if<Decimal>(&value)) return "Decimal(" + decimal->structural_text() + ")";
  // The leading `::` skips this namespace, where a double would also fit the Real parameter and
  // could call this function again.
  return "Machine(" + ::structural_text(std::get<double>(value)) + ")";
}

}  // namespace morvex_numeric
