// What the routines answer is tested with them, and on the road in reasoning/polynomial_road.cpp.
#include "morvex-engine/src/domains/polynomial/provider.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/diagnostics.hpp"
#include "polynomials.hpp"

namespace morvex_engine::polynomial {
namespace {

using namespace request;

// Fixture that adds a store with one known polynomial to the ring helpers. Order of declaration
// matters: the base class with its rings is built first, then store and q, and here needs all of
// them.
struct PolynomialProvider : ::testing::Test, testing::Polynomials {
  PolynomialObjectStore store;
  const RingId q = ring("Q", "x");
  const PolynomialRef here = store.intern(read(q, "x + 1"), rings);

  // Runs a request and returns its failure. An unexpected answer becomes a diagnostic with the
  // reason "answered", so the comparison fails with a readable text and no error is taken from a
  // success.
  Diagnostic failure(PolynomialRequest request, StepMeter meter = {}) {
    const PolynomialResult result = execute_polynomial_with_rings(request, rings, store, meter);
    return result ? Diagnostic(DiagnosticCode::TypeMismatch).detail("reason", "answered") : result.error();
  }
};

TEST_F(PolynomialProvider, TheFirstMissingOperandIsNamed) {
  // Neither reference is in the store. Where a request holds both, 7 comes first and must be the
  // one named; a valid operand in front of it, as in Div, must not stop the search.
  const PolynomialRef first{7}, second{8};
  const PolynomialRequest cases[]{
      {Normalize{first}},
      {Add{first, second}},
      {Div{here, first}},
      {Factor{first}},
      {Eliminate{{{here, first, second}}}},
      {ResumeGroebner{{here, first}, second, {}}},
      {ResumeGroebnerF4{{{}, first, {}}, {}, {}}},
      {request::ModularImage{first, q}},
      {ReconstructModular{first, q}},
      {CrtCombineModular{{first}, q, q}},
  };
  for (const PolynomialRequest& request : cases) {
    EXPECT_EQ(failure(request).to_string(),
              "MORVEX_UNSUPPORTED_OPERATION args={ref=7} details={domain=polynomial, reason=missing_polynomial_ref}")
        << request.value.index();
  }
}

TEST_F(PolynomialProvider, NothingCantBeResumed) {
  // The reference here can be resolved, so what is refused is the request with nothing to go on
  // from.
  EXPECT_EQ(word(failure({ResumeGroebner{{}, here, {}}})), "resume_groebner_empty_candidates");
  EXPECT_EQ(word(failure({ResumeGroebnerF4{}})), "resume_groebner_f4_empty_candidates");
}

TEST_F(PolynomialProvider, ALongPolynomialIsNotCopiedWithoutEnd) {
  PolynomialBuilder builder(q);
  builder.push_term(Integer::pow(*Integer::pow(2, 640), 1000).value(), {1});  // 80 kB
  // The request stays small because it repeats one reference, but a copy for each of the 10,000
  // would take about 800 MB.
  const std::vector<PolynomialRef> many(10'000, store.intern(builder.build(rings).value(), rings));
  EXPECT_EQ(word(failure({Groebner{{many, 1, 1}}})), "polynomial_too_large");
  // The budget is smaller than the number of references, and running out of it has to end the
  // request.
  std::optional<uint64_t> steps = 1000;
  EXPECT_EQ(failure({CrtCombineModular{many, q, q}}, StepMeter(steps)), budget_exceeded());
}

}  // namespace
}  // namespace morvex_engine::polynomial
