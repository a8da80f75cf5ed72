/*
 * Tests the store of verified claims: committing files each claim as a numbered record, and
 * find_accepted returns the earliest record whose key begins with the given arguments, subject to
 * definitions and scope. Claims proven without a scope also feed derived indexes of equality
 * classes, congruences and rewrite witnesses. The expected fact numbers are commit positions
 * counted from 0, so the order of commits in a test matters. The last test makes commits fail for
 * want of memory to check that nothing is left half filed.
 */
#include "morvex-engine/src/reasoning/mgraph/core.hpp"

#include <gtest/gtest.h>

#include <new>

#include "../../support/scarce_memory.hpp"

namespace morvex_engine {
namespace {

using enum PredicateId;
using Arguments = std::vector<ClaimArgument>;

VerifiedClaim claim_of(Proposition proposition, std::optional<uint32_t> scope = {}) {
  return {.proposition = std::move(proposition), .scope = scope, .guarantee = Guarantee::ProvenExact};
}
VerifiedClaim derivative(uint32_t term, uint32_t result = 7) {
  return claim_of(
      proposition::CalculusRelation{CalculusRelationKind::DerivativeOf, TermId(term), SymbolId(4), 9, TermId(result)});
}
// Mirrors derivative(), whose symbol 4 and number 9 are repeated here. The result is left out
// because it is not part of the key.
Arguments asked(uint64_t term) {
  return {{term, ArgumentSort::Calculus}, {4, ArgumentSort::Calculus}, {9, ArgumentSort::Calculus}};
}
// The index of the fact, or -1.
int find(const SemanticCore& core, PredicateId predicate, const Arguments& arguments,
         std::optional<uint64_t> definitions = {}, uint32_t scope = 0) {
  const auto fact = core.find_accepted({scope}, predicate, arguments, definitions);
  return fact ? static_cast<int>(fact->index) : -1;
}

TEST(FindAccepted, TakesTheEarliestFactThatBeginsWithTheArguments) {
  SemanticCore core;
  core.commit(derivative(3));
  core.commit(derivative(3));
  core.commit(derivative(5));
  core.commit(claim_of(proposition::Rewrite{{}, 3}));
  core.commit(claim_of(proposition::Congruence{10, 3, 13}));
  core.commit(claim_of(proposition::Equality{TermId(1), TermId(2)}));
  ASSERT_EQ(core.relations.records().size(), 6u);

  const ClaimArgument other_sort{3, ArgumentSort::Term};
  // Adds the result 7, which the fact does hold, yet the search fails since the key ends after
  // three arguments.
  Arguments too_many = asked(3);
  too_many.push_back({7, ArgumentSort::Calculus});
  const std::tuple<PredicateId, Arguments, int> cases[]{
      {DerivativeOf, asked(3), 0},
      {DerivativeOf, asked(5), 2},
      {DerivativeOf, {}, 0},
      {DerivativeOf, {asked(5)[0], asked(5)[1]}, 2},
      {DerivativeOf, {other_sort}, -1},
      {DerivativeOf, too_many, -1},
      {IntegralOf, asked(3), -1},
      {Rewrite, {{3, ArgumentSort::Polynomial}}, 3},
      {Rewrite, {{3, ArgumentSort::Polynomial}, {3, ArgumentSort::Polynomial}}, -1},
      {Congruence, {{3, ArgumentSort::Residue}, {13, ArgumentSort::Residue}, {10, ArgumentSort::Residue}}, 4},
      {Equality, {}, 5},
      {Equality, {{1, ArgumentSort::Term}}, -1},
  };
  for (const auto& [predicate, arguments, fact] : cases) {
    EXPECT_EQ(find(core, predicate, arguments), fact) << static_cast<int>(predicate) << " " << arguments.size();
  }
}

TEST(FindAccepted, KnowsUnderWhichDefinitionsAFactWasFound) {
  SemanticCore core;
  core.commit(derivative(3), FoundUnder::never());
  core.commit(derivative(3), FoundUnder::definitions(20));
  core.commit(derivative(3), FoundUnder::definitions(24));
  core.commit(derivative(3), FoundUnder::definitions(20));
  core.commit(derivative(5), FoundUnder::definitions(20));
  core.commit(derivative(5), FoundUnder::any());
  // Columns are the term, the definitions asked for and the fact. For term 3 under definitions 20,
  // fact 0 is passed over as marked never, and fact 1 comes before fact 3. Without definitions
  // only a fact marked any can answer, so term 3 finds nothing and term 5 finds fact 5.
  const std::tuple<uint64_t, std::optional<uint64_t>, int> cases[]{
      {3, 20, 1}, {3, 24, 2}, {3, 28, -1}, {3, {}, -1}, {5, 20, 4}, {5, 24, 5}, {5, {}, 5},
  };
  for (const auto& [term, definitions, fact] : cases) {
    EXPECT_EQ(find(core, DerivativeOf, asked(term), definitions), fact) << term << " " << definitions.value_or(0);
    EXPECT_EQ(find(core, DerivativeOf, {asked(term)[0]}, definitions), fact) << term << " " << definitions.value_or(0);
  }
}

TEST(FindAccepted, GoesOnIntoJoinedScopes) {
  SemanticCore core;
  VerifiedClaim local = derivative(3);
  // A claim's scope 0 is not the root: the fact is found when searching from scope 1 and not from
  // scope 0.
  local.scope = 0;
  core.commit(local);
  EXPECT_EQ(find(core, DerivativeOf, asked(3)), -1);
  EXPECT_EQ(find(core, DerivativeOf, asked(3), {}, 1), 0);

  const ScopeRef root{0}, middle{5}, inner{1};
  // The way from root to inner takes two steps, past a loop between root and middle that the
  // search must not follow forever.
  core.scope_edges = {{root, middle}, {middle, root}, {middle, inner}};
  EXPECT_EQ(find(core, DerivativeOf, asked(3)), 0);
  // One Separate edge hides the fact again, although the joining edges are still there.
  core.scope_edges.push_back({inner, root, ScopeEdge::Kind::Separate});
  EXPECT_EQ(find(core, DerivativeOf, asked(3)), -1);
}

TEST(DerivedIndexes, JoinWhatIsProvenEverywhere) {
  const TermId a(1), b(2), c(3), d(4);
  SemanticCore core;
  const auto commit_equality = [&](TermId lhs, TermId rhs, EvidenceCertificate certificate) {
    VerifiedClaim claim = claim_of(proposition::Equality{lhs, rhs});
    claim.certificate = std::move(certificate);
    core.commit(std::move(claim));
  };
  commit_equality(a, b, evidence::StructuralEquality{});
  commit_equality(c, d, evidence::CongruentApplications{});
  commit_equality(b, d, evidence::TypedRewrite{});
  commit_equality(a, c, evidence::StructuralEquality{});  // known already
  commit_equality(TermId(9), TermId(9), evidence::StructuralEquality{});
  core.commit(claim_of(proposition::Equality{a, TermId(8)}, 0));
  VerifiedClaim guess = claim_of(proposition::Equality{a, TermId(8)});
  guess.guarantee = Guarantee::Candidate;
  core.commit(guess);

  const DerivedIndexes& derived = core.derived;
  using Link = Classes<TermId>::Link;
  const std::vector<Link> links(derived.equalities.links().begin(), derived.equalities.links().end());
  // Links run from the root that gives way to the one that stays. Joining b and d links their
  // roots, c to a, so the later equality of a and c adds no link.
  EXPECT_EQ(links, (std::vector<Link>{{b, a}, {d, c}, {c, a}}));
  for (TermId term : {a, b, c, d}) EXPECT_EQ(derived.equalities.root(term), a);
  // More edges than links: an edge is kept even for an equality that joins nothing new.
  ASSERT_EQ(derived.proof_edges.size(), 5u);
  EXPECT_EQ(derived.proof_edges[1], (ProofEdge{c, d, ProofEdge::Justification::CongruentApplications}));
  EXPECT_EQ(derived.proof_edges[2], (ProofEdge{b, d, ProofEdge::Justification::TypedRewrite}));

  core.commit(claim_of(proposition::Congruence{10, 3, 13}));
  core.commit(claim_of(proposition::Congruence{7, 3, 3}));
  EXPECT_EQ(derived.congruences.at(10).root(13), 3u);
  // A residue equal to itself creates the entry for modulus 7 but no link in it; at() would throw
  // if the entry were absent.
  EXPECT_TRUE(derived.congruences.at(7).links().empty());

  core.commit(claim_of(proposition::Rewrite{}));
  ASSERT_EQ(derived.rewrite_witnesses.size(), 1u);
  EXPECT_EQ(derived.rewrite_witnesses[0].code, 10u);
}

TEST(SemanticCore, FilesAClaimWholeOrNotAtAll) {
  const Proposition propositions[]{derivative(3).proposition, proposition::Rewrite{{}, 3},
                                   proposition::Congruence{10, 3, 13}, proposition::Equality{TermId(1), TermId(2)}};
  for (const Proposition& proposition : propositions) {
    // One core serves all rounds, so anything a failed commit left behind would be seen in the
    // checks that follow.
    SemanticCore core;
    size_t failures = 0;
    for (;; ++failures) {
      // Built anew each round, since commit is given the claim by move, and before memory is made
      // scarce, so that a failure comes from commit.
      VerifiedClaim claim = claim_of(proposition);
      try {
        ScarceMemory scarce(failures);
        core.commit(std::move(claim));
        break;
      } catch (const std::bad_alloc&) {
      }
      ASSERT_TRUE(core.relations.records().empty());
      ASSERT_TRUE(core.derived.equalities.links().empty() && core.derived.rewrite_witnesses.empty());
      for (PredicateId predicate : {DerivativeOf, Rewrite, Congruence, Equality}) {
        ASSERT_EQ(find(core, predicate, {}), -1);
        ASSERT_EQ(find(core, predicate, RelationKey::of(claim_of(proposition)).arguments), -1);
      }
    }
    // At least three rounds must fail, which shows that commit was interrupted at several points.
    EXPECT_GT(failures, 2u);
    const RelationKey key = RelationKey::of(claim_of(proposition));
    // Fact 0 shows that the failed rounds used up no number.
    EXPECT_EQ(find(core, key.predicate, key.arguments), 0);
  }
}

}  // namespace
}  // namespace morvex_engine
