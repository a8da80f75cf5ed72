// What follows from the proven claims: classes of equal terms and of congruent residues.
#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "base/src/stable_vector.hpp"
#include "morvex-engine/src/reasoning/mgraph/claim.hpp"

namespace morvex_engine {

// Classes as a forest: each link hangs a root below another member.
template <class T>
class Classes {
 public:
  struct Link {
    T child, parent;
    bool operator==(const Link&) const = default;
  };

  const StableVector<Link>& links() const { return links_; }
  T root(T member) const;
  void make_room() { links_.make_room(); }
  // The class of b joins that of a.
  void join(T a, T b);

 private:
  StableVector<Link> links_;
};

struct ProofEdge {
  enum class Justification : uint8_t { StructuralEquality, CongruentApplications, TypedRewrite };
  TermId lhs, rhs;
  Justification justification = Justification::StructuralEquality;
  bool operator==(const ProofEdge&) const = default;
};

struct RewriteWitness {
  std::vector<uint32_t> left, right;
  uint32_t code = 0;
  bool operator==(const RewriteWitness&) const = default;
};

struct DerivedIndexes {
  Classes<TermId> equalities;
  StableVector<ProofEdge> proof_edges;
  StableVector<RewriteWitness> rewrite_witnesses;
  std::unordered_map<uint64_t, Classes<uint64_t>> congruences;  // by modulus

  // A claim that holds only in a scope, or that isn't proven, changes nothing. The memory for any other is found by
  // `make_room`, so that `apply` can't fail.
  void make_room(const VerifiedClaim& claim);
  void apply_verified_claim(const VerifiedClaim& claim) noexcept;
};

}  // namespace morvex_engine
