/*
 * Checks the keys under which polynomial requests are cached. The fixture interns a few
 * polynomials in one store, and key() turns a question about them into a key or an error. The
 * tests cover fixed fingerprints, which questions share a key, whether equality sees past an equal
 * fingerprint, and which error wins when a question has several faults.
 */
#include "morvex-engine/src/domains/polynomial/cache_key.hpp"

#include <gtest/gtest.h>

#include <set>

#include "polynomials.hpp"

namespace morvex_engine::polynomial {
namespace {

using namespace request;
using Question = decltype(PolynomialRequest::value);

struct CacheKey : ::testing::Test, testing::Polynomials {
  PolynomialObjectStore store;
  const RingId q = rings.intern(CoefficientDomain::rational(), {SymbolId(7)}, MonomialOrder::lex()).value();
  const RingId z = ring("Z", "x"), nowhere{99};
  // Members are initialized in the order written and square() uses store and rings, so store and
  // the ring ids must stay above these refs. lost is stored under a ring id that rings doesn't
  // know, and gone has no polynomial behind it.
  const PolynomialRef a = square(3, q), b = square(4, q), foreign = square(3, z), lost = square(3, nowhere), gone{50};

  PolynomialRef square(Integer coefficient, RingId in) {
    CanonicalPolynomial polynomial{{}, in};
    polynomial.terms.push_back({std::move(coefficient), {2}});
    return store.intern(std::move(polynomial), rings);
  }
  Result<PolynomialCacheKey> key(Question question) { return cache_key_for_request({question}, rings, store); }
};

TEST_F(CacheKey, FingerprintsAreFixed) {
  EXPECT_EQ(request_fingerprint(key(Normalize{a}).value()), 0xcf2f1d3f19ae835a);
  const ResumeGroebner stopped{{a, b}, a, {{0, 1}, {1, 2}}, 100, 50, 3, 4};
  // The number alone doesn't tell requests apart: an absent and an empty F4 list give the same
  // one, and so do ModularImage and ReconstructModular with the same ring.
  const std::pair<Question, uint64_t> cases[]{
      {Mul{a, b}, 0},
      {Eliminate{{{a}, 100, 50}}, 0x98f2ee1622eaf6ce},
      {stopped, 0xd462784762e87888},
      {ResumeGroebnerF4{stopped, {{5, 6}}, 7}, 0xd607db99d5f20c03},
      {ResumeGroebnerF4{stopped, {}, {}}, 0x05037480af7e717c},
      {ResumeGroebnerF4{stopped, std::vector<uint32_t>(), {}}, 0x05037480af7e717c},
      {request::ModularImage{foreign, q}, 0xaafde52b54bef5db},
      {ReconstructModular{foreign, q}, 0xaafde52b54bef5db},
      {CrtCombineModular{{a, b}, q, q}, 0x09c74de2d2c3d194},
  };
  for (const auto& [question, limits] : cases) {
    EXPECT_EQ(key(question).value().limits_fingerprint, limits) << question.index();
  }
}

TEST_F(CacheKey, OnlyTheSameQuestionHasTheSameKey) {
  const auto resume = [](std::vector<PolynomialRef> basis, std::optional<PolynomialRef> insertion = {}) {
    return ResumeGroebner{std::move(basis), insertion, {}};
  };
  // Questions in one row must share a key, and different rows must differ. Groebner, GroebnerF4
  // and Eliminate ignore the order of generators, but Add, Mul and a resumed basis don't share
  // that freedom here or aren't granted it. CRT images a and b may swap, while a and foreign, from
  // different rings, may not.
  const std::vector<Question> classes[]{
      {Normalize{a}, Normalize{square(3, q)}},
      // These two have one fingerprint by content.
      {Normalize{square(*Integer::parse("15135175020637752977"), q)}},
      {Normalize{square(*Integer::parse("6002613680595541519"), q)}},
      {Add{a, b}},
      {Add{b, a}},
      {Mul{a, b}},
      {Groebner{{{a, b}}}, Groebner{{{b, a}}}},
      {Groebner{{{a}}}},
      {Groebner{{{a, a}}}},
      {GroebnerF4{{{a, b}}}, GroebnerF4{{{b, a}}}},
      {Eliminate{{{a, b}}}, Eliminate{{{b, a}}}},
      {resume({a, b})},
      {resume({b, a})},
      {resume({a}, b)},
      {resume({a}, a)},
      {ResumeGroebnerF4{resume({a, b}), {}, {}}},
      {request::ModularImage{a, z}},
      {ReconstructModular{a, z}},
      {CrtCombineModular{{a, b}, z, q}, CrtCombineModular{{b, a}, z, q}},
      {CrtCombineModular{{a, b}, z, z}},
      {CrtCombineModular{{a, foreign}, z, q}},
      {CrtCombineModular{{foreign, a}, z, q}},
  };
  std::set<uint64_t> seen;
  for (const auto& same : classes) {
    const PolynomialCacheKey first = key(same.front()).value(), last = key(same.back()).value();
    EXPECT_TRUE(seen.insert(request_fingerprint(first)).second) << &same - classes;
    EXPECT_EQ(first, last) << &same - classes;
    // request_order keeps the order as asked: Groebner of {a, b} and of {b, a} have equal keys but
    // different request_order, so key equality must leave it out.
    EXPECT_EQ(first.request_order == last.request_order, same.front() == same.back()) << &same - classes;
  }
}

TEST_F(CacheKey, ParametersWithOneFingerprintStayApart) {
  const std::pair<Question, Question> cases[]{
      {Groebner{{{a}, 100, 50}}, Groebner{{{a}, 50, 100}}},
      {ResumeGroebner{{a, b}, {}, {{0, 1}}}, ResumeGroebner{{a, b}, {}, {}}},
      {ReconstructModular{a, z}, ReconstructModular{a, q}},
  };
  for (const auto& [first, second] : cases) {
    PolynomialCacheKey forged = key(second).value();
    // This fakes a collision: limits 100, 50 and 50, 100 now carry one number, and the keys must
    // still differ by the parameters themselves.
    forged.limits_fingerprint = key(first)->limits_fingerprint;
    EXPECT_NE(forged, key(first).value()) << first.index();
  }
}

TEST_F(CacheKey, Refusals) {
  // Questions with several faults fix the order of the checks. Add{lost, gone} reports the missing
  // ref before the unknown ring. For CRT the number of images comes first, then the integer ring,
  // the target ring and last the rings of the images.
  const std::pair<Question, const char*> cases[]{
      {Div{gone, a}, "cache_key_unsupported"},
      {Gcd{a, b}, "cache_key_unsupported"},
      {Factor{a}, "cache_key_unsupported"},
      {Add{lost, gone}, "missing_polynomial_ref"},
      {Add{lost, a}, "cache_key_ring_mismatch"},
      {Mul{lost, lost}, "cache_key_unknown_ring"},
      {Groebner{}, "cache_key_empty_generators"},
      {Groebner{{{lost, a}}}, "cache_key_unknown_ring"},
      {GroebnerF4{{{a, b, foreign}}}, "cache_key_ring_mismatch"},
      {ResumeGroebner{{}, gone, {}}, "missing_polynomial_ref"},
      {ResumeGroebner{{}, a, {}}, "cache_key_empty_resume_candidates"},
      {ResumeGroebner{{a}, foreign, {}}, "cache_key_ring_mismatch"},
      {request::ModularImage{lost, nowhere}, "cache_key_unknown_image_ring"},
      {ReconstructModular{lost, nowhere}, "cache_key_unknown_target_ring"},
      {CrtCombineModular{{a}, nowhere, nowhere}, "cache_key_crt_combine_too_few_images"},
      {CrtCombineModular{{a, lost}, nowhere, nowhere}, "cache_key_unknown_integer_ring"},
      {CrtCombineModular{{a, lost}, z, nowhere}, "cache_key_unknown_target_ring"},
      {CrtCombineModular{{a, lost}, z, q}, "cache_key_unknown_ring"},
  };
  for (const auto& [question, expected] : cases) {
    const auto found = key(question);
    EXPECT_EQ(found ? "a key" : word(found.error()), expected) << question.index();
  }
}

}  // namespace
}  // namespace morvex_engine::polynomial
