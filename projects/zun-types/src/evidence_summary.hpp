// The line by which a result's evidence is shown. Callers compare these texts as they stand.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace zun_types {

// "TrustedKernelSummary provider=<provider> <summary>"
std::string trusted_kernel_evidence_summary(std::string_view provider, std::string_view summary);
// "AdmittedRelation fact=7"
std::string admitted_relation_evidence_summary(std::uint64_t fact);

}  // namespace zun_types
