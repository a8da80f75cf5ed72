#include "morvex-engine/src/plot/numeric_value.hpp"

#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/terms/machine_value.hpp"

namespace morvex_engine::plot {

std::optional<double> numeric_value(const Session& session, TermId term) {
  const auto found = MachineValues(session.terms).of(term);
  return found ? std::optional(found->value) : std::nullopt;
}

}  // namespace morvex_engine::plot
