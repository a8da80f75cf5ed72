// The numbers that number theory computes with, under their short names.
#pragma once

#include "morvex-engine/src/names.hpp"
#include "morvex-numeric/src/value/modular.hpp"

namespace morvex_engine::number_theory {

using morvex_numeric::Integer;
using morvex_numeric::ModularValue;
using morvex_numeric::Modulus;

}  // namespace morvex_engine::number_theory
