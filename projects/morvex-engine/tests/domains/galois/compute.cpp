/*
 * Checks that questions about field extensions are answered from proven properties only, and that
 * a Galois group is built and registered once. Tests place extensions in a field table, ask about
 * them by id, and compare the answer as text. A group answer also fills the table of maps and the
 * table of groups, so the tests count the entries there to see what a request left behind.
 */
#include "morvex-engine/src/domains/galois/compute.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/tests/domains/algebra/fields.hpp"

namespace morvex_engine::galois {
namespace {

using algebra::FieldExtension;
using algebra::refusal;
using algebra::said;
using Property = algebra::PropertyState<bool>;
using Request = GaloisRequest;

const Property yes{Property::Proven{{"test"}, true}}, no{Property::Proven{{"test"}, false}};
// Holds the value true without a proof, so code that looks only at the value would wrongly accept
// it.
const Property unproven{Property::OptionalValue{true}};

struct GaloisRequests : testing::Test {
  // The degree isn't matched to the field in the last slot, which lets tests ask for degrees such
  // as 0 or UINT32_MAX. The 42 is a label that ask expects back in the answer.
  ExtensionId place(uint32_t degree, const Property& separable = yes, const Property& normal = yes) {
    return fields.place_extension(
        {FieldExtension::Kind::FiniteFieldPolynomial, degree, separable, normal, 42, sixteen});
  }
  std::string ask(const Request& request, std::optional<uint64_t> steps = {}) {
    const GaloisResult result = execute_galois_with_tables(request, fields, groups, StepMeter(steps));
    if (!result) return refusal(result);
    if (const auto* flag = std::get_if<bool>(&*result)) return *flag ? "yes" : "no";
    const auto& answer = std::get<GaloisGroup>(*result);
    EXPECT_EQ(answer.extension, request.extension());
    EXPECT_EQ(answer.label, 42u);
    const auto* group = groups.permutation_spec(answer.group.group);
    // at(0) throws if a group has no generator, so even the trivial group must list one.
    return "order " + said(group->chain.order()) + " by " + said(group->generators.at(0).images);
  }

  algebra::FieldTable fields;
  algebra::GroupTable groups;
  // Initialized from fields, which therefore has to be declared above it.
  const algebra::FieldId sixteen = fields.place_polynomial_basis(algebra::finite_field(2, "1 1 0 0 1"));
};

TEST_F(GaloisRequests, OnlyWhatIsProvenIsAnsweredAndRefusalsRegisterNothing) {
  // Ids follow the order of placement from 0: galois is 0, inseparable 1, skew 2, open 3, other 4
  // and infinite 5. The refusals below quote these numbers, so a new extension must not be placed
  // between them. Nothing is placed at 30.
  const ExtensionId galois = place(4), inseparable = place(4, no, unproven), skew = place(4, yes, no);
  const ExtensionId open = place(4, unproven, yes), nobody(30);
  const ExtensionId other = fields.place_extension({FieldExtension::Kind::Other, 4, yes, yes, 0, sixteen});
  const ExtensionId infinite =
      fields.place_extension({FieldExtension::Kind::FiniteFieldPolynomial, 1, yes, yes, 0, fields.rationals()});
  const std::string refused = "! UNSUPPORTED_OPERATION galois ", unsupported = " extension_not_finite_field_polynomial";
  // One property proven false settles IsGalois, even if the other is unproven; a yes needs both
  // proven. For groups, degree 10,000 is refused for its size, while 5000 passes that check and
  // then runs out of the million steps.
  const struct {
    Request request;
    std::string want;
  } cases[] = {
      {{Request::IsGalois{galois}}, "yes"},
      {{Request::IsGalois{inseparable}}, "no"},
      {{Request::IsGalois{skew}}, "no"},
      {{Request::IsGalois{open}}, refused + "3" + unsupported},
      {{Request::IsExtensionSeparable{skew}}, "yes"},
      {{Request::IsExtensionNormal{open}}, "yes"},
      {{Request::IsExtensionNormal{inseparable}}, refused + "1" + unsupported},
      {{Request::IsExtensionNormal{nobody}}, "! FIELD_EXTENSION_INVALID galois 30 unknown_extension"},
      {{Request::GaloisGroupOfExtension{nobody}}, "! FIELD_EXTENSION_INVALID galois 30 unknown_extension"},
      {{Request::GaloisGroupOfExtension{other}}, refused + "4" + unsupported},
      {{Request::GaloisGroupOfExtension{infinite}}, refused + "5" + unsupported},
      {{Request::GaloisGroupOfExtension{place(10'000)}}, "! NUMERIC_RESOURCE_LIMIT group chain_too_large"},
      {{Request::GaloisGroupOfExtension{place(UINT32_MAX)}}, "! NUMERIC_RESOURCE_LIMIT group chain_too_large"},
      {{Request::GaloisGroupOfExtension{place(5000)}}, "! out of steps"},
      {{Request::IsPolynomialSeparable{}}, refused + "is_polynomial_separable"},
      {{Request::GaloisGroupOfPolynomial{}}, refused + "galois_group_of_polynomial"},
      {{Request::FixedField{galois, 0}}, refused + "fixed_field"},
  };
  for (size_t row = 0; const auto& [request, want] : cases) {
    SCOPED_TRACE(row++);
    EXPECT_EQ(ask(request, 1'000'000), want);
  }
  // Neither the refusals nor the yes and no answers may add maps or groups, including the request
  // that ran out of steps.
  EXPECT_EQ(fields.maps().size(), 0u);
  EXPECT_EQ(groups.group_count(), 0u);
}

TEST_F(GaloisRequests, TheGroupIsCyclicAndRegisteredOnce) {
  const Request request{Request::GaloisGroupOfExtension{place(4)}};
  // The second run must reuse the group and the four maps. The generator sends each position to
  // the next and the last to 0, so it has order 4.
  for (int run = 0; run < 2; ++run) {
    EXPECT_EQ(ask(request), "order 4 by [1 2 3 0]");
    EXPECT_EQ(groups.group_count(), 1u);
    // Stops the test here if maps are missing, since the lookup of id 3 below is dereferenced.
    ASSERT_EQ(fields.maps().size(), 4u);
  }
  EXPECT_EQ(fields.maps().automorphism(algebra::AutomorphismId(3))->power, 3u);
  EXPECT_EQ(ask({Request::GaloisGroupOfExtension{place(1)}}), "order 1 by [0]");
  // Degree 0 still gives a group of order 1, whose generator moves no points.
  EXPECT_EQ(ask({Request::GaloisGroupOfExtension{place(0)}}), "order 1 by []");
}

}  // namespace
}  // namespace morvex_engine::galois
