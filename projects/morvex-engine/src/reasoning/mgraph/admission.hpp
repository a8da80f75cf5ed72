// Which answers become claims: only those whose evidence stands up to a second look.
#pragma once

#include <cstdint>
#include <expected>
#include <memory>
#include <optional>
#include <span>

#include "morvex-engine/src/domains/calculus/request.hpp"
#include "morvex-engine/src/domains/polynomial/cache_key.hpp"
#include "morvex-engine/src/domains/polynomial/value.hpp"
#include "morvex-engine/src/names.hpp"
#include "morvex-engine/src/reasoning/egraph/rewrite.hpp"
#include "morvex-engine/src/reasoning/mgraph/claim.hpp"
#include "morvex-engine/src/reasoning/mgraph/core.hpp"

namespace morvex_engine {

class Session;

struct AdmissionPolicy {
  bool allow_placeholder = false;
  Guarantee required = Guarantee::ProvenExact;
};

enum class AdmissionRejectReason : uint8_t {
  Placeholder,
  GroebnerIncomplete,
  ProbableResult,
  NotExact,
  InsufficientGuarantee,
  MalformedRelation,
  EvidenceMismatch,
};

struct Rejection {
  AdmissionRejectReason reason;
  Guarantee guarantee;                                       // what the evidence came to
  std::optional<Diagnostic> passing_failure = std::nullopt;  // that kept the evidence from being looked at
  bool operator==(const Rejection&) const = default;
};
using Admission = std::expected<VerifiedClaim, Rejection>;

// Whether `result` is what the provider answers to this request. Asks it again, unless the session still has the answer
// that it noted; that note is used up.
Admission verify_calculus(Session& session, const std::shared_ptr<const calculus::CalculusRequest>& request,
                          CalculusRelationKind relation, TermId result);

// Without rings no Groebner basis is believed.
Admission verify_polynomial(const polynomial::PolynomialCacheKey& key, const polynomial::PolynomialResult& result,
                            AdmissionPolicy policy, const polynomial::RingTable* rings, StepMeter meter = {});

// What evidence about terms is checked against; what isn't there proves nothing.
struct EvidenceContext {
  morvex_ir::TermStore* terms = nullptr;
  const Classes<TermId>* equalities = nullptr;
  std::span<const TypedRewriteRule> rules = {};
};
Admission verify_in(VerifiedClaim claim, AdmissionPolicy policy, const EvidenceContext& context);

// Whether the certificate speaks of the same thing as the claim.
bool certificate_replays_proposition(const VerifiedClaim& claim, bool allow_placeholder);

// Remembers what the request came to, and files it as a claim when it is proven. A passing failure, be it the result or
// met by the second look, is returned, and nothing is remembered.
Result<void> commit_polynomial(SemanticCore& core, const polynomial::PolynomialCacheKey& key,
                               std::shared_ptr<const polynomial::PolynomialResult> result,
                               const polynomial::RingTable& rings, AdmissionPolicy policy = {}, StepMeter meter = {});

}  // namespace morvex_engine
