// The Galois provider. A request that is asked again gets the same answer and registers nothing new.
#pragma once

#include "morvex-engine/src/domains/algebra/field_table.hpp"
#include "morvex-engine/src/domains/algebra/group_table.hpp"
#include "morvex-engine/src/domains/galois/request.hpp"
#include "morvex-engine/src/domains/galois/result.hpp"

namespace morvex_engine::galois {

GaloisResult execute_galois_with_tables(const GaloisRequest& request, algebra::FieldTable& fields,
                                        algebra::GroupTable& groups, StepMeter meter = {});

}  // namespace morvex_engine::galois
