/*
 * Joins the name of the condition's kind with its resolved flag; nothing else is shown.
 */
#include "zun-types/src/condition_summary.hpp"

namespace zun_types {

std::string condition_summary(const morvex_types::Condition& condition) {
  return std::string(as_str(condition.kind)) + " resolved=" + (condition.resolved ? "true" : "false");
}

}  // namespace zun_types
