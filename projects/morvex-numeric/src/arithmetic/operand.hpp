// Operand: one side of generic arithmetic as it is looked at, without a copy: an exact number where it lies, or a
// double. It must not outlive the NumericValue.
#pragma once

#include <optional>

#include "morvex-numeric/src/value/number.hpp"

namespace morvex_numeric::kernel_number {

struct Operand {
  const Integer* integer = nullptr;
  const Rational* rational = nullptr;
  double machine = 0;

  bool is_machine() const { return !integer && !rational; }
  // An exact number whose parts are below 2^63.
  bool is_short() const {
    return integer ? integer->one_limb() && integer->pair().low() >> 63 == 0 : rational && rational->is_short();
  }
  Result<double> to_f64() const;                 // without error, or refused
  std::optional<double> to_f64_rounded() const;  // none when that is infinite
  Result<Rational> to_rational(NumericContext& context) const;
};

// Refuses kinds other than integers, fractions and reals, and decimals that have no double near them.
Result<Operand> look(const NumericValue& value);

}  // namespace morvex_numeric::kernel_number
