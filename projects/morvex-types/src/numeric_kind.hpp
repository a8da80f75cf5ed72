// What number kinds refer to outside themselves.
#pragma once

#include "morvex-types/src/ids.hpp"

namespace morvex_types {

// A modulus in a modulus table.
MORVEX_ID(ModulusId);

}  // namespace morvex_types
