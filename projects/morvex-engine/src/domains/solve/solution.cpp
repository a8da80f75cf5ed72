/*
 * Turns a coverage status into its enumerator's name by using its value as an index into a fixed
 * table.
 */
#include "morvex-engine/src/domains/solve/solution.hpp"

#include <array>

namespace morvex_engine::solve {

std::string_view as_str(CoverageStatus coverage) {
  using namespace std::string_view_literals;
  static constexpr std::array names{"Complete"sv,        "CompleteUnderAssumptions"sv,
                                    "CertifiedSubset"sv, "CertifiedSuperset"sv,
                                    "LocalOnly"sv,       "Probable"sv,
                                    "ResourceLimited"sv, "Unsupported"sv,
                                    "Invalid"sv};
  // Ties the table's length to the last enumerator, so one added before Invalid without a name
  // stops the build.
  static_assert(names.size() == static_cast<size_t>(CoverageStatus::Invalid) + 1);
  return names[static_cast<size_t>(coverage)];
}

}  // namespace morvex_engine::solve
