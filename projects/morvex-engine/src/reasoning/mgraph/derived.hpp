// What follows from the exact claims: classes of equal terms and of congruent residues.
#pragma once

#include <cstdint>
#include <unordered_map>
#include <vector>

#include "morvex-engine/src/reasoning/mgraph/claim.hpp"

namespace morvex_engine {

// Classes as a forest: each pair hangs one class below another.
template <class T>
class Classes {
 public:
  struct Link {
    T child, parent;
    bool operator==(const Link&) const = default;
  };

  const std::vector<Link>& links() const { return links_; }
  T root(T member) const;
  // The class of b joins that of a.
  void join(T a, T b);

 private:
  std::vector<Link> links_;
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
  std::vector<ProofEdge> proof_edges;
  std::vector<RewriteWitness> rewrite_witnesses;
  std::unordered_map<uint64_t, Classes<uint64_t>> congruences;  // by modulus

  // Claims of a scope, and those that aren't proven, change nothing.
  void apply_verified_claim(const VerifiedClaim& claim);
};

}  // namespace morvex_engine
