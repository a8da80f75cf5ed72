// What holds for both algorithms.
#include <gtest/gtest.h>

#include "morvex-engine/src/domains/polynomial/groebner/buchberger.hpp"
#include "morvex-engine/src/domains/polynomial/groebner/f4.hpp"
#include "morvex-engine/tests/domains/polynomial/groebner/plain.hpp"

namespace morvex_engine::polynomial::testing {
namespace {

// Both pointer types come from the Buchberger functions, so the F4 ones must keep matching
// signatures. A call through a pointer has no default arguments, so each call has to pass a meter.
struct Algorithm {
  GroebnerAlgorithm name;
  decltype(&compute_groebner_basis) compute;
  decltype(&resume_groebner_basis) resume;
};
constexpr Algorithm buchberger{GroebnerAlgorithm::Buchberger, compute_groebner_basis, resume_groebner_basis};
constexpr Algorithm f4{GroebnerAlgorithm::F4, compute_groebner_basis_f4, resume_groebner_basis_f4};

struct GroebnerComputations : ::testing::Test, Ideals {
  using Pairs = std::vector<std::pair<uint64_t, uint64_t>>;

  // Builds the state of a stopped run by hand. The pairs are indices into basis and aren't checked
  // here, so tests can pass bad ones.
  GroebnerFrontier frontier(Algorithm algorithm, RingId in, std::string_view basis, Pairs pairs) {
    GroebnerFrontier made;
    made.certificate.algorithm = algorithm.name;
    made.basis = list(in, basis);
    made.pending_pairs = std::move(pairs);
    made.ring = in;
    return made;
  }
};

TEST_F(GroebnerComputations, CertificatesSayWhatWasDone) {
  const RingId in = ring("Q", "xy");
  for (const Algorithm& algorithm : {buchberger, f4}) {
    GroebnerCertificate expected;
    // The zero generator isn't counted, which leaves 2 of the 3 given. One step adds x - y^2 and
    // makes the basis 3 long.
    expected.input_generator_count = 2, expected.basis_length = 3, expected.step_count = 1;
    expected.ring = in, expected.algorithm = algorithm.name;
    GroebnerComputation stopped = *algorithm.compute(list(in, "x^2 - y, 0, xy - 1"), rings, 1, no_limit, {});
    EXPECT_EQ(stopped.certificate, expected);
    EXPECT_FALSE(stopped.verification);

    // The finished basis x - y^2, y^3 - 1 has 2 elements. Steps go on counting over the resume: 1
    // before it and 2 after.
    expected.basis_length = 2, expected.step_count = 3, expected.verified = true;
    expected.mark_verified();
    GroebnerComputation complete = *algorithm.resume(std::move(stopped), rings, no_limit, no_limit, {});
    EXPECT_EQ(complete.certificate, expected);
    EXPECT_EQ(complete.verification, (GroebnerVerification{in, 1, true}));
    const GroebnerBasisValue value = GroebnerBasisValue::from_computation(std::move(complete));
    EXPECT_TRUE(value.is_proven() && value.ring == in && value.pending_pairs.empty() && !value.sugars);

    // A frontier can't bring its own proof, and a pair counts once.
    GroebnerFrontier forged = frontier(algorithm, in, "x^2 - y, xy - 1", {{1, 0}, {0, 1}});
    // This puts a verified certificate on unfinished work. With 0 steps allowed, the resume must
    // drop the proof, raise the generator count from 0 to 1 and merge {1, 0} and {0, 1} into one
    // pair, smaller index first.
    forged.certificate = expected;
    forged.certificate.input_generator_count = 0;
    stopped = *algorithm.resume(std::move(forged), rings, 0, no_limit, {});
    EXPECT_FALSE(stopped.certificate.is_verified());
    EXPECT_EQ(stopped.certificate.input_generator_count, 1u);
    EXPECT_EQ(stopped.pending_pairs, (Pairs{{0, 1}}));
  }
}

TEST_F(GroebnerComputations, RefuseWhatIsNoIdealOverAField) {
  const RingId in = ring("Q", "x");
  for (const Algorithm& algorithm : {buchberger, f4}) {
    const auto compute = [&](List generators) {
      return show(algorithm.compute(std::move(generators), rings, 9, 9, {}));
    };
    EXPECT_EQ(compute({}), "ideal_empty_generators");
    EXPECT_EQ(compute(list(in, "0, 0")), "groebner_zero_ideal");
    // Over Z even a zero ideal is refused for its ring, so the check for a field comes before the
    // one for zero.
    EXPECT_EQ(compute(list(ring("Z", "x"), "0")),
              algorithm.name == f4.name ? "groebner_f4_requires_field" : "groebner_requires_field");
    List mixed = list(in, "x, x");
    mixed[1].ring = ring("7", "x");
    EXPECT_EQ(compute(std::move(mixed)), "ideal_ring_mismatch");
    // 5000 generators would make 5000 * 4999 / 2 = 12497500 pairs.
    List too_many_pairs;
    for (int i = 0; i < 5000; ++i) too_many_pairs.push_back(read(in, "x"));
    EXPECT_EQ(compute(std::move(too_many_pairs)), "polynomial_too_large");
  }
}

TEST_F(GroebnerComputations, RefuseFrontiersThatLeadNowhere) {
  const RingId in = ring("Q", "xyz"), other = ring("7", "xyz");
  // Rows with several faults fix which check comes first: a foreign insertion is reported before
  // the pair {2, 2}, which joins an element to itself. Where pair 0-1 is missing, x^2 + y and xy
  // never yield y(x^2 + y) - x * xy = y^2, and x + y would be dropped for its leading x, losing y.
  // In the last row 7y is zero over 7 and 7x^2 + z is just z, so nothing is lost.
  const struct {
    RingId ring;
    const char* basis;
    Pairs pairs;
    const char *by_buchberger, *by_f4;
    std::optional<RingId> first_ring = {}, insertion_ring = {};
  } cases[]{
      {ring("Z", "x"), "", {}, "groebner_resume_requires_field", "groebner_f4_resume_requires_field"},
      {in, "", {}, "groebner_resume_empty_basis", "groebner_f4_resume_empty_basis"},
      {in, "x", {}, "groebner_resume_ring_mismatch", "groebner_f4_resume_ring_mismatch", other, other},
      {in,
       "x",
       {{2, 2}},
       "groebner_resume_insertion_ring_mismatch",
       "groebner_f4_resume_insertion_ring_mismatch",
       in,
       other},
      {in, "x, y, z", {{0, 1}, {2, 2}}, "groebner_resume_invalid_pair", "f4_resume_invalid_pair"},
      {in, "x", {}, "groebner_resume_no_pending_work", "groebner_f4_resume_no_pending_work"},
      {other, "x, 7y", {{0, 1}}, "zero_polynomial", "f4_pair_sugar_zero_poly"},
      // Pairs are missing: the result is no basis, or a basis of a smaller ideal.
      {in, "x^2 + y, xy, z", {{0, 2}}, "buchberger_post_verify", "f4_resume_post_verify"},
      {in, "x, x + y, z", {{0, 2}}, "buchberger_post_verify", "f4_resume_post_verify"},
      {other, "x, 7y, 7x^2 + z", {{0, 2}}, "x, z (0)", "x, z (0)"},
  };
  for (const Algorithm& algorithm : {buchberger, f4}) {
    for (const auto& each : cases) {
      GroebnerFrontier given = frontier(algorithm, each.ring, each.basis, each.pairs);
      if (each.first_ring) given.basis.front().ring = *each.first_ring;
      if (each.insertion_ring) given.insertion = read(*each.insertion_ring, "y");
      EXPECT_EQ(show(algorithm.resume(std::move(given), rings, 9, 9, {})),
                algorithm.name == f4.name ? each.by_f4 : each.by_buchberger);
    }
    const auto refused = algorithm.resume(frontier(algorithm, in, "x, y, z", {{5, 0}}), rings, 9, 9, {});
    EXPECT_TRUE(refused.error().to_string().contains("basis_len=3, domain=polynomial, i=5, j=0"));
  }
  // The basis is empty too, but the algorithm is checked first.
  EXPECT_EQ(show(f4.resume(frontier(buchberger, in, "", {}), rings, 9, 9, {})), "resume_f4_algorithm_mismatch");
}

TEST_F(GroebnerComputations, AllWaysLeadToOneReducedBasis) {
  Random source;
  size_t compared = 0;
  for (const RingId in : all_kinds_of_rings()) {
    const Plain plain(rings, in);
    for (int round = 0; round < 5; ++round) {
      const List generators = random_generators(in, source);
      std::optional<std::string> expected;
      for (const Algorithm& algorithm : {f4, buchberger}) {
        // no_limit finishes in one go, while 0 stops early and is raised by one for each resume
        // below.
        for (uint32_t limit : {no_limit, 0u}) {
          // One budget covers the first run and all its resumes.
          Budget budget{2500};
          auto result = algorithm.compute(clone(generators), rings, limit, limit, budget);
          while (result && result->status != GroebnerStatus::Complete) {
            // Limits are totals, so a resume with the old ones would stop at the same place and
            // the loop wouldn't end.
            ++limit;
            result = algorithm.resume(*std::move(result), rings, limit, limit, budget);
          }
          if (ran_out(result)) continue;
          ASSERT_TRUE(result) << show(result) << ": " << show(generators);
          // The bases may differ in scale and order, but the reduced basis of an ideal is unique
          // for a given monomial order, so its text can be compared.
          const std::string basis = show(plain.reduced(result->basis));
          // The first result only sets expected and isn't counted as a comparison.
          compared += expected.has_value();
          if (!expected) expected = basis;
          ASSERT_EQ(basis, *expected) << show(generators);
        }
      }
    }
  }
  EXPECT_GT(compared, 100u);
}

}  // namespace
}  // namespace morvex_engine::polynomial::testing
