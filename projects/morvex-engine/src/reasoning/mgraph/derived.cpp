/*
 * Keeps what follows from claims that are proven exactly and hold outside any scope: classes of
 * equal terms, classes of residues for each modulus, proof edges and rewrite witnesses. make_room
 * has to be called with a claim before apply_verified_claim gets the same one, which then only
 * fills the room that was made.
 */
#include "morvex-engine/src/reasoning/mgraph/derived.hpp"

namespace morvex_engine {
namespace {

bool counts_everywhere(const VerifiedClaim& claim) { return !claim.scope && claim.guarantee == Guarantee::ProvenExact; }

ProofEdge::Justification justification_of(const EvidenceCertificate& certificate) {
  using enum ProofEdge::Justification;
  if (std::holds_alternative<evidence::CongruentApplications>(certificate)) return CongruentApplications;
  if (std::holds_alternative<evidence::TypedRewrite>(certificate)) return TypedRewrite;
  return StructuralEquality;
}

}  // namespace

template <class T>
T Classes<T>::root(T member) const {
  // A later link may hang an old root below another, so the search starts over from the newest
  // link after each step up. With the links 2 below 1 and then 1 below 5, root(2) goes to 1,
  // starts over and ends at 5.
  for (size_t index = links_.size(); index-- > 0;) {
    if (links_[index].child != member) continue;
    member = links_[index].parent;
    index = links_.size();
  }
  return member;
}

template <class T>
void Classes<T>::join(T a, T b) {
  const T parent = root(a), child = root(b);
  // Only a root gets a parent, and never one from its own class. So each member has at most one
  // link upwards and there is no cycle, without which root wouldn't end.
  if (parent != child) links_.push_back({child, parent});
}

// The member functions are defined in this file only, so each type in use has to be instantiated
// here.
template class Classes<TermId>;
template class Classes<uint64_t>;

void DerivedIndexes::make_room(const VerifiedClaim& claim) {
  if (!counts_everywhere(claim)) return;
  if (std::holds_alternative<proposition::Rewrite>(claim.proposition)) rewrite_witnesses.make_room();
  if (const auto* congruence = std::get_if<proposition::Congruence>(&claim.proposition)) {
    // The classes of a new modulus are created here, where an allocation may still throw. The same
    // lookup in apply_verified_claim then finds them.
    congruences[congruence->modulus].make_room();
  }
  if (std::holds_alternative<proposition::Equality>(claim.proposition)) {
    equalities.make_room();
    proof_edges.make_room();
  }
}

void DerivedIndexes::apply_verified_claim(const VerifiedClaim& claim) noexcept {
  if (!counts_everywhere(claim)) return;
  if (std::holds_alternative<proposition::Rewrite>(claim.proposition)) rewrite_witnesses.push_back({{}, {}, 10});
  if (const auto* congruence = std::get_if<proposition::Congruence>(&claim.proposition)) {
    congruences[congruence->modulus].join(congruence->a, congruence->b);
  }
  if (const auto* equality = std::get_if<proposition::Equality>(&claim.proposition)) {
    equalities.join(equality->lhs, equality->rhs);
    proof_edges.push_back({equality->lhs, equality->rhs, justification_of(claim.certificate)});
  }
}

}  // namespace morvex_engine
