/*
 * Builds the evidence lines by plain joining. Nothing is escaped or trimmed, so an empty summary
 * leaves a space at the end.
 */
#include "zun-types/src/evidence_summary.hpp"

namespace zun_types {

std::string trusted_kernel_evidence_summary(std::string_view provider, std::string_view summary) {
  return std::string("TrustedKernelSummary provider=").append(provider).append(" ").append(summary);
}

std::string admitted_relation_evidence_summary(std::uint64_t fact) {
  return "AdmittedRelation fact=" + std::to_string(fact);
}

}  // namespace zun_types
