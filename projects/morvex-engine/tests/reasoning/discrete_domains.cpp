// Number theory, groups, fields, Galois theory, graphs and optimisation on the road of a domain question.
#include <gtest/gtest.h>

#include "morvex-engine/src/api/engine.hpp"
#include "morvex-engine/src/domains/field/result.hpp"
#include "morvex-engine/src/domains/galois/compute.hpp"
#include "morvex-engine/src/domains/graph_theory/result.hpp"
#include "morvex-engine/src/domains/group/result.hpp"
#include "morvex-engine/src/domains/number_theory/result.hpp"
#include "morvex-engine/src/domains/optimization/result.hpp"
#include "morvex-engine/src/reasoning/from_domain.hpp"
#include "morvex-engine/src/reasoning/plan_normalize.hpp"
#include "morvex-engine/src/reasoning/plan_select.hpp"
#include "morvex-engine/src/reasoning/semantic_entry.hpp"
#include "morvex-engine/src/reasoning/state.hpp"
#include "morvex-engine/src/reasoning/verify_replay.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/tests/domains/algebra/fields.hpp"
#include "morvex-engine/tests/domains/algebra/permutations.hpp"

namespace morvex_engine {
namespace {

using algebra::given;
using algebra::refusal;
using algebra::said;
using algebra::symmetric;
using field::FieldResult;
using galois::GaloisResult;
using graph_theory::GraphTheoryResult;
using group::GroupResult;
using morvex_numeric::Integer;
using number_theory::NumberTheoryResult;
using number_theory::NumberTheoryStatus;
using optimization::OptimizationResult;
using namespace morvex_types;
namespace numbers = number_theory::request;
using Numbers = number_theory::NumberTheoryRequest;
using Groups = group::GroupRequest;
using Fields = field::FieldRequest;
using Galois = galois::GaloisRequest;
using Graphs = graph_theory::GraphTheoryRequest;
using Optimization = optimization::OptimizationRequest;

template <class Request>
DomainRequest ask(Request request) {
  return {std::make_shared<const Request>(std::move(request))};
}
template <class Answer>
DomainResult result(Answer answer) {
  return {std::make_shared<const Answer>(std::move(answer))};
}

DomainRequest ask_group(const algebra::Perms& generators, uint32_t degree) {
  return ask(Groups{Groups::RegisterPermutationGroup{given(generators), degree}});
}
// Group and presentation are fixed at 0, so the element makes sense only where the first
// registered group is meant. The images are not checked here.
group::GroupElement in_first_group(std::vector<uint32_t> images) {
  return {group::Permutation{std::move(images)}, 0, GroupId(0), GroupPresentationId(0)};
}
// Uses one number for both the field and its presentation, so it fits only fields whose two
// numbers agree.
field::FieldElement residue(int value, uint32_t field) {
  return {field::Residue{value}, FieldId(field), FieldPresentationId(field)};
}

// Field 0, as extension 0.
void place_field_of_sixteen(Session& session) {
  using Property = algebra::PropertyState<bool>;
  const Property yes{Property::Proven{{"test"}, true}};
  algebra::FieldTable& fields = session.domains().rings.fields();
  // A polynomial of degree 4 over two elements gives 2^4 = 16 elements. On a new session this
  // takes field 0, so the prime field asked for later becomes field 1. The extension is placed
  // last because it names the field.
  const FieldId sixteen = fields.place_polynomial_basis(algebra::finite_field(2, "1 1 0 0 1"));
  fields.place_extension({algebra::FieldExtension::Kind::FiniteFieldPolynomial, 4, yes, yes, 0, sixteen});
}

// Turns an answer of one of the six domains into a short text for the tables. It is used as a
// visitor: the template at the end takes the shared pointer from the variant and hands its content
// to the overload for that domain. The session is needed where an answer holds only an id, as with
// the order of a Galois group.
struct Text {
  Session& session;

  // The diagnostic is asked for first, since a refused answer has no value to show. What is
  // neither a number, a factorization nor a probable prime becomes "other".
  std::string operator()(const NumberTheoryResult& answer) const {
    if (answer.diagnostic()) return "refused";
    if (const auto* number = answer.get_if<Integer>()) return said(*number);
    if (const auto* factors = answer.get_if<number_theory::Factorization>())
      return "residual " + said(factors->residual);
    const auto* primality = answer.get_if<number_theory::PrimalityOutcome>();
    return primality && primality->verdict() == number_theory::PrimalityVerdict::ProbablePrime ? "probable" : "other";
  }
  // After the records and maps, only a group element given as a permutation is expected; another
  // kind of answer would make `std::get` throw.
  std::string operator()(const GroupResult& answer) const {
    if (!answer) return refusal(answer);
    if (const auto* record = std::get_if<group::GroupRecord>(&*answer)) {
      return "group " + said(record->group.value) + " of order " + said(*record->order);
    }
    if (const auto* record = std::get_if<group::SubgroupRecord>(&*answer)) return "subgroup " + said(record->id.value);
    if (std::holds_alternative<AlgebraMapId>(*answer)) return "a map";
    return said(std::get<group::Permutation>(std::get<group::GroupElement>(*answer).repr).images);
  }
  std::string operator()(const FieldResult& answer) const {
    if (!answer) return refusal(answer);
    if (const auto* record = std::get_if<field::FieldRecord>(&*answer)) return "field " + said(record->field.value);
    return said(std::get<field::Residue>(std::get<field::FieldElement>(*answer).repr).value);
  }
  std::string operator()(const GaloisResult& answer) const {
    if (!answer) return refusal(answer);
    return "order " + said(session.domains().groups.order(std::get<galois::GaloisGroup>(*answer).group.group));
  }
  // Expects a reachable target and a shortest path tree as certificate, whose count of examined
  // edges joins the text.
  std::string operator()(const GraphTheoryResult& answer) const {
    using graph_theory::answer::ShortestPath;
    if (!answer) return refusal(answer);
    const auto& found = std::get<ShortestPath::Reachable>(std::get<ShortestPath>(*answer).value);
    const uint64_t examined = std::get<graph_theory::ShortestPathTree>(*found.property.certificate).edges_examined;
    return testing::PrintToString(found.path) + " of " + std::to_string(found.distance) + " after " +
           std::to_string(examined);
  }
  // Reads the diagnostic without asking whether there is one, so only refused optimization answers
  // may come here.
  std::string operator()(const OptimizationResult& answer) const { return said(*answer.diagnostic()); }

  template <class Answer>
  std::string operator()(const std::shared_ptr<Answer>& answer) const {
    if constexpr (requires { (*this)(*answer); }) return (*this)(*answer);
    return "of another domain";
  }
};

std::string grade(const ResultRecord& record) {
  std::string text = std::string(to_string(record.details().provider.value().kind)) + " " +
                     std::string(to_string(record.status)) + " " + std::string(to_string(record.coverage));
  return text + std::string(record.details().diagnostics.size(), '!');
}

struct RoadRow {
  DomainRequest request;
  std::string answer, record;
};

// The questions of one session, after `place_field_of_sixteen`. A "!" stands for each diagnostic of the record.
std::vector<RoadRow> questions() {
  // The order of the rows matters, because ids count up within a domain and later rows name them:
  // the homomorphism needs groups 0 and 1, the quotient needs subgroup 0. A new row in the middle
  // can shift the numbers behind it. Asking for the same group again gives group 0 once more,
  // whereas the same subgroup gets a new id.
  const std::string group = "Group Candidate Partial", field = "Field Candidate Partial";
  // Two double swaps, which generate a group of 4 inside the group of 24. The quotient therefore
  // has 24 / 4 = 6 elements, and a projected element comes back as a permutation of 6 points.
  const auto klein = ask(Groups{Groups::Subgroup{{{{1, 0, 3, 2}}, {{2, 3, 0, 1}}}, GroupId(0)}});
  // The best way from 0 to 4 is 9 + 2 + 9 = 20 by 2 and 5. Its last edge is listed as 4 to 5, so
  // edges count both ways. The 16 examined edges match those at 0, 1, 2, 5 and 3, which are 3 + 3
  // + 4 + 3 + 3, with the two at 4 left out.
  const graph_theory::GraphQuery towns{
      .graph = {{{0, 1, 7}, {0, 2, 9}, {0, 5, 14}, {1, 2, 10}, {1, 3, 15}, {2, 3, 11}, {2, 5, 2}, {3, 4, 6}, {4, 5, 9}},
                true},
      .weighted = true};
  // The number 15 has 4 bits, so a limit of 3 gives ResourceLimited while 64 gives Partial. The
  // inverse of 2 modulo an odd prime p is (p + 1) / 2, here 9223372036854775779. Refusals such as
  // that of group 70 are still stored, with a record and a diagnostic.
  return {
      {ask(Numbers{numbers::Gcd{84, -36}}), "12", "NumberTheory Exact Full"},
      {ask(Numbers{numbers::Primality{*Integer::parse("18446744073709551629")}}), "probable",
       "NumberTheory Probable Partial"},
      {ask(Numbers{numbers::Factor{15, {.max_bits = 64}}}), "residual 15", "NumberTheory Partial Partial"},
      {ask(Numbers{numbers::Factor{15, {.max_bits = 3}}}), "residual 15", "NumberTheory ResourceLimited Partial"},
      {ask(Numbers{numbers::PerfectPower{10}}), "10", "NumberTheory Unknown Unknown"},
      {ask(Numbers{numbers::Factor{0, {}}}), "refused", "NumberTheory Invalid Unsupported!"},
      {ask(Numbers{numbers::Algebraic{}}), "refused", "NumberTheory Unknown Unsupported!"},

      {ask_group(symmetric(4), 4), "group 0 of order 24", group},
      {ask_group(symmetric(3), 3), "group 1 of order 6", group},
      {ask_group(symmetric(4), 4), "group 0 of order 24", group},
      {ask(Groups{Groups::Homomorphism{{{{2, 1, 0}}, {{0, 2, 1}}}, GroupId(0), GroupId(1)}}), "a map", group},
      {ask(Groups{Groups::ApplyHomomorphism{in_first_group({2, 0, 1, 3}), AlgebraMapId(0)}}), "[1 2 0]", group},
      {klein, "subgroup 0", group},
      {klein, "subgroup 2", group},  // the replay took 1
      {ask(Groups{Groups::Quotient{SubgroupId(0)}}), "group 3 of order 6", group},
      {ask(Groups{Groups::ProjectQuotient{in_first_group({2, 1, 3, 0}), SubgroupId(0)}}), "[4 5 1 0 3 2]", group},
      {ask(Groups{Groups::Subgroup{{}, GroupId(70)}}), "! UNSUPPORTED_OPERATION group 70 unknown_group",
       "Group Unknown Unsupported!"},

      {ask(Fields{Fields::PrimeField{*Integer::parse("18446744073709551557")}}), "field 1", field},
      {ask(Fields{Fields::Inverse{residue(2, 1)}}), "9223372036854775779", field},
      {ask(Fields{Fields::Inverse{residue(2, 7)}}), "! UNSUPPORTED_OPERATION field 7 unknown_field",
       "Field Unknown Unsupported!"},

      {ask(Galois{Galois::GaloisGroupOfExtension{ExtensionId(0)}}), "order 4", "Galois Candidate Partial"},
      {ask(Galois{Galois::IsPolynomialSeparable{}}), "! UNSUPPORTED_OPERATION galois is_polynomial_separable",
       "Galois Unknown Unsupported!"},

      {ask(Graphs{Graphs::ShortestPath{towns, 0, 4}}), "{ 0, 2, 5, 4 } of 20 after 16",
       "GraphTheory Candidate Partial"},
      {ask(Graphs{Graphs::Bipartite{{{{{0, UINT64_MAX}}}}}}), "! NUMERIC_RESOURCE_LIMIT graph_theory Bipartite",
       "GraphTheory Unknown Unsupported!"},

      {ask(Optimization{Optimization::SolveProblem{}}),
       "! UNSUPPORTED_OPERATION optimization bootstrap_contract_only solve", "Optimization Unknown Unsupported!"},
  };
}

// The answer of the road without the machine around it, within so many steps.
std::string answer_within(Session& session, const DomainRequest& request, uint64_t steps) {
  // A fresh control is set so that its budget can be replaced by `steps`, and removed afterwards
  // so that the limit does not reach later calls. The tables of the session stay, so calls build
  // on one another.
  session.control = SharedExecutionControl::new_root();
  *session.control->budget = steps;
  const Result<SemanticOutcome> outcome = execute_domain_goal(session, request);
  session.control.reset();
  // A refusal becomes text as well. A success must be of the kind `Answered`, or `std::get`
  // throws.
  return outcome ? std::visit(Text{session}, std::get<Answered>(*outcome).result.value) : refusal(outcome);
}

TEST(DiscreteDomains, answer_through_the_whole_road) {
  Session session;
  // Group 7 is refused while the request is normalized, so the engine stores no result. This
  // differs from the refusals in the table, which get a record.
  const DomainRequest unknown = ask(Groups{Groups::Order{GroupId(7)}});
  EXPECT_EQ(answer_within(session, unknown, 1000), "! UNSUPPORTED_OPERATION plan_normalize missing_group_id");
  EXPECT_FALSE(MorvexEngine::execute_request(session, DomainQuestion{unknown}));
  EXPECT_EQ(session.results.size(), 0u);

  place_field_of_sixteen(session);
  for (const auto& [request, answer, graded] : questions()) {
    SCOPED_TRACE(answer);
    // What the engine stored is read back in two steps: the record by the returned id, then the
    // domain answer by the value id in the record. The assertion on the id comes first, as the
    // rest needs it.
    const Result<ResultId> id = MorvexEngine::execute_request(session, DomainQuestion{request});
    ASSERT_EQ(refusal(id), "none");
    const ResultRecord& record = *session.results.get(*id);
    const auto& stored = std::get<std::unique_ptr<DomainResult>>(*session.values.find(record.value().value()));
    EXPECT_EQ(std::visit(Text{session}, stored->value), answer);
    EXPECT_EQ(grade(record), graded);
    EXPECT_FALSE(record.symbolic());
  }
  EXPECT_TRUE(session.domains().claims.relations.records().empty());
}

// In the first run or in the second: it is never taken for a mismatch or a refusal.
TEST(DiscreteDomains, wherever_the_steps_end_there_is_the_right_answer_or_none) {
  const std::vector<RoadRow> rows = questions();
  for (size_t row = 0; row < rows.size(); ++row) {
    std::string answer = "! out of steps";
    // The budget grows 0, 1, 2, 4, 7, 11 and so on until a try does more than run out. That first
    // other answer must be the right one, so a run cut short may not turn into a wrong answer or
    // another error. The upper bound keeps the loop finite when no budget is enough.
    for (uint64_t steps = 0; answer == "! out of steps" && steps < 100'000; steps += 1 + steps / 2) {
      Session session;
      place_field_of_sixteen(session);
      // Ids depend on what ran before, so each try starts with a new session and repeats the
      // earlier rows of the same domain with ample steps. Rows of other domains are not needed for
      // the ids named here.
      for (size_t before = 0; before < row; ++before) {
        if (rows[before].request.domain() == rows[row].request.domain()) {
          answer_within(session, rows[before].request, 100'000);
        }
      }
      answer = answer_within(session, rows[row].request, steps);
      // With no steps at all nothing may be answered, so each question must charge at least one.
      EXPECT_TRUE(steps > 0 || answer == "! out of steps") << row;
    }
    EXPECT_EQ(answer, rows[row].answer);
  }
}

TEST(DiscreteDomains, what_is_too_large_leaves_the_tables_as_they_were) {
  constexpr uint64_t steps = 1'000'000;
  Session session;
  Random random;
  // The ids follow the order of registration in the loop below: degree 20 first, then 3, then 2.
  // The trivial subgroup of the first has 20! cosets, about 2.4 * 10^18, which makes its quotient
  // too large.
  const GroupId s20(0), s3(1), s2(2);
  for (uint32_t degree : {20, 3, 2}) answer_within(session, ask_group(symmetric(degree), degree), steps);
  ASSERT_EQ(answer_within(session, ask(Groups{Groups::Subgroup{{}, s20}}), steps), "subgroup 0");
  // 2^216091 - 1 is prime, and its test would take hours.
  const Integer power = Integer::mul(*Integer::pow_u32(*Integer::pow_u32(2, 5000), 43), *Integer::pow_u32(2, 1091));
  const std::string too_large = "! NUMERIC_RESOURCE_LIMIT group ", out_of_steps = "! out of steps";
  // Some rows meet a size limit, others use up the steps. The failed relation is neither: a turn
  // of three points and the identity generate 3 elements, and the symmetric group on 20 points has
  // no quotient of that order.
  const std::pair<DomainRequest, std::string> rows[] = {
      {ask_group({algebra::shuffled(random, 1000), algebra::shuffled(random, 1000)}, 1000), out_of_steps},
      {ask_group({algebra::rotation(100'000)}, 100'000), too_large + "chain_too_large"},
      {ask_group({}, UINT32_MAX), too_large + "chain_too_large"},
      {ask(Groups{Groups::Quotient{SubgroupId(0)}}), too_large + "quotient_too_large"},
      {ask(Groups{Groups::Homomorphism{{{{1, 0}}, {{1, 0}}}, s20, s2}}), out_of_steps},
      {ask(Groups{Groups::Homomorphism{{{{1, 2, 0}}, {{0, 1, 2}}}, s20, s3}}),
       "! GROUP_ELEMENT_INVALID group homomorphism_relation_failed"},
      {ask(Fields{Fields::PrimeField{Integer::sub(power, 1)}}), out_of_steps},
  };
  const DomainState& domains = session.domains();
  // Counts groups, subgroups, maps and fields. The counts are taken once after the setup and must
  // be the same after each row, so a refused question may not leave an entry behind that shifts
  // later ids.
  const auto sizes = [&] {
    return std::tuple(domains.groups.group_count(), domains.groups.subgroup_count(), domains.groups.maps().size(),
                      domains.rings.fields().size());
  };
  const auto before = sizes();
  for (const auto& [request, answer] : rows) {
    EXPECT_EQ(answer_within(session, request, steps), answer);
    EXPECT_EQ(sizes(), before) << answer;
  }
}

TEST(DiscreteDomains, large_groups_fit_the_steps_of_a_request_twice) {
  Random random(7);
  // Each inner list is one session, whose ids start at 0 again. The second builds a quotient with
  // 7! = 5040 cosets. The third maps a group of 9! = 362880 elements onto two, which can only be
  // the sign. The answer and its replay must both fit one request.
  const std::vector<DomainRequest> sessions[] = {
      {ask_group({algebra::shuffled(random, 50), algebra::shuffled(random, 50)}, 50)},
      {ask_group(symmetric(7), 7), ask(Groups{Groups::Subgroup{{}, GroupId(0)}}),
       ask(Groups{Groups::Quotient{SubgroupId(0)}})},
      {ask_group(symmetric(9), 9), ask_group(symmetric(2), 2),
       ask(Groups{Groups::Homomorphism{{{{0, 1}}, {{1, 0}}}, GroupId(0), GroupId(1)}})},
  };
  for (const auto& requests : sessions) {
    Session session;
    for (const DomainRequest& request : requests) {
      const Result<ResultId> id = MorvexEngine::execute_request(session, DomainQuestion{request});
      ASSERT_EQ(refusal(id), "none");
      EXPECT_EQ(grade(*session.results.get(*id)), "Group Candidate Partial");
    }
  }
}

TEST(DiscreteDomains, identifiers_must_exist_and_each_domain_has_its_representation) {
  const auto missing = [](const std::string& what) {
    return "MORVEX_UNSUPPORTED_OPERATION args={" + what + "=7} details={domain=plan_normalize, reason=missing_" + what +
           "_id}";
  };
  // Each row gives either the error for an id that is not in the session or the name of the chosen
  // representation. Field 0 and extension 0 exist here, but no group does. An id inside a group
  // element is not checked at this stage: the inverse in group 0 still gets its representation.
  // Nor is the 7 of the polynomial row.
  const std::pair<DomainRequest, std::string> rows[] = {
      {ask(Groups{Groups::Order{GroupId(7)}}), missing("group")},
      {ask(Groups{Groups::IsAbelian{GroupId(7)}}), missing("group")},
      {ask(Groups{Groups::IsNormal{SubgroupId(7)}}), missing("subgroup")},
      {ask(Groups{Groups::Quotient{SubgroupId(7)}}), missing("subgroup")},
      {ask(Groups{Groups::ProjectQuotient{in_first_group({}), SubgroupId(7)}}), missing("subgroup")},
      {ask(Groups{Groups::Inverse{in_first_group({})}}), "permutation_presentation"},
      {ask(Fields{Fields::Record{FieldId(7)}}), missing("field")},
      {ask(Fields{Fields::Record{FieldId(0)}}), "field_presentation"},
      {ask(Galois{Galois::IsGalois{ExtensionId(7)}}), missing("extension")},
      {ask(Galois{Galois::FixedField{ExtensionId(7), 0}}), missing("extension")},
      {ask(Galois{Galois::GaloisGroupOfPolynomial{7, {}}}), "extension_presentation"},
      {ask(Numbers{}), "integer_numeric"},
      {ask(Graphs{}), "graph_object"},
      {ask(Optimization{}), "optimization_problem"},
  };
  Session session;
  place_field_of_sixteen(session);
  for (const auto& [request, want] : rows) {
    const Result<DomainRequest> checked = normalize_domain_request(session, request);
    EXPECT_EQ(
        checked ? std::string(select_domain_representation(session, *checked).value()) : checked.error().to_string(),
        want);
  }
}

TEST(DiscreteDomains, a_replay_that_differs_is_named) {
  Session session;
  algebra::GroupTable& table = session.domains().groups;
  const GroupId s2 = table.permutation_group(2, given({algebra::rotation(2)})).value();
  // Registers the map in the table, so the comparison has real entries to look up. Equal images
  // must match; the swap {1, 0} against the identity {0, 1} must not.
  const auto map = [&](std::vector<uint32_t> image) {
    const std::vector<group::Permutation> images{{std::move(image)}};
    return result(GroupResult(table.homomorphism_from_generator_images(s2, s2, images).value()));
  };
  // The id also serves as the map id. The rows show that both may differ in a replay, while parent
  // and group must agree.
  const auto subgroup = [](uint32_t id, uint32_t parent, uint32_t group) {
    return result(
        GroupResult(group::SubgroupRecord{SubgroupId(id), GroupId(parent), GroupId(group), AlgebraMapId(id)}));
  };
  // `other` is an extra detail: it changes the diagnostic but neither its reason nor its
  // operation.
  const auto failure = [](const char* reason, const char* operation, int other = 0) {
    return Diagnostic(DiagnosticCode::DomainError)
        .detail("reason", reason)
        .detail("operation", operation)
        .detail("other", other);
  };
  const Diagnostic first = failure("a", "x"), alike = failure("a", "x", 1), other_reason = failure("b", "x"),
                   other_operation = failure("a", "y");
  const auto number = [](int value, NumberTheoryStatus status = NumberTheoryStatus::Exact) {
    return result(NumberTheoryResult{status, number_theory::NumberTheoryValue{Integer(value)}});
  };
  const auto no_number = [](const Diagnostic& why, NumberTheoryStatus status = NumberTheoryStatus::Failed) {
    return result(NumberTheoryResult{status, why});
  };
  // Both graphs are empty and differ only in the identity of their snapshot, which is enough for a
  // mismatch.
  const auto components = [](uint64_t identity) {
    return result(execute_graph_theory(Graphs{Graphs::ConnectedComponents{{.graph = {}, .snapshot = {identity}}}}));
  };
  const auto optimum = [](uint8_t outcome) {
    return result(OptimizationResult{OptimizationResult::Answer{outcome, ResultStatus::Exact}});
  };
  const auto refused = [](const Diagnostic& why) {
    return result(OptimizationResult{OptimizationResult::Refused{why}});
  };

  // An empty word means that the replay is accepted. A stored answer of another domain is a kind
  // mismatch, whatever it holds. Refusals are compared with differing strictness: number theory
  // and graphs look only at the reason, whereas groups, fields, Galois theory and optimization
  // also want the same operation. The extra detail is ignored for groups and optimization.
  const struct {
    DomainResult stored, replayed;
    std::string word;
  } rows[] = {
      {number(1), number(1), ""},
      {optimum(0), number(1), "number_theory_result_kind_mismatch"},
      {number(1), number(1, NumberTheoryStatus::Probable), "number_theory_result_shape_mismatch"},
      {no_number(first), no_number(first, NumberTheoryStatus::InvalidInput), "number_theory_result_shape_mismatch"},
      {no_number(first), no_number(other_operation), ""},
      {no_number(first), no_number(other_reason), "number_theory_error_reason_mismatch"},
      {number(1), number(2), "number_theory_recompute_mismatch"},

      {components(1), components(1), ""},
      {number(1), components(1), "graph_theory_result_kind_mismatch"},
      {components(1), result(GraphTheoryResult(first)), "graph_theory_result_shape_mismatch"},
      {result(GraphTheoryResult(first)), result(GraphTheoryResult(other_operation)), ""},
      {result(GraphTheoryResult(first)), result(GraphTheoryResult(other_reason)), "graph_theory_error_reason_mismatch"},
      {components(1), components(2), "graph_theory_recompute_mismatch"},

      {optimum(1), optimum(1), ""},
      {number(1), optimum(1), "optimization_result_kind_mismatch"},
      {refused(first), refused(alike), ""},
      {refused(first), refused(other_operation), "optimization_error_reason_mismatch"},
      {refused(first), result(OptimizationResult{OptimizationResult::Failed{first}}),
       "optimization_recompute_mismatch"},
      {optimum(1), refused(first), "optimization_recompute_mismatch"},
      {optimum(1), optimum(2), "optimization_recompute_mismatch"},

      {number(1), result(GroupResult(true)), "group_theory_result_kind_mismatch"},
      {result(GroupResult(first)), result(GroupResult(true)), "group_theory_result_shape_mismatch"},
      {result(GroupResult(first)), result(GroupResult(alike)), ""},
      {result(GroupResult(first)), result(GroupResult(other_reason)), "group_theory_error_reason_mismatch"},
      {result(GroupResult(first)), result(GroupResult(other_operation)), "group_theory_error_reason_mismatch"},
      {result(GroupResult(true)), result(GroupResult(false)), "group_theory_recompute_mismatch"},
      {subgroup(0, 1, 2), subgroup(1, 1, 2), ""},
      {subgroup(0, 1, 2), subgroup(1, 3, 2), "group_theory_recompute_mismatch"},
      {subgroup(0, 1, 2), subgroup(1, 1, 3), "group_theory_recompute_mismatch"},
      {map({1, 0}), map({1, 0}), ""},
      {map({1, 0}), map({0, 1}), "group_theory_recompute_mismatch"},

      {number(1), result(FieldResult(first)), "field_theory_result_kind_mismatch"},
      {result(FieldResult(residue(1, 0))), result(FieldResult(first)), "field_theory_result_shape_mismatch"},
      {result(FieldResult(first)), result(FieldResult(other_operation)), "field_theory_error_reason_mismatch"},
      {result(FieldResult(residue(1, 0))), result(FieldResult(residue(1, 1))), "field_theory_recompute_mismatch"},

      {number(1), result(GaloisResult(true)), "galois_theory_result_kind_mismatch"},
      {result(GaloisResult(true)), result(GaloisResult(first)), "galois_theory_result_shape_mismatch"},
      {result(GaloisResult(first)), result(GaloisResult(other_operation)), "galois_theory_error_reason_mismatch"},
      {result(GaloisResult(true)), result(GaloisResult(false)), "galois_theory_recompute_mismatch"},
  };
  // One blank request for each domain is enough, as the replaced provider ignores its content.
  const DomainRequest requests[] = {ask(Numbers{}), ask(Groups{}), ask(Fields{}),
                                    ask(Galois{}),  ask(Graphs{}), ask(Optimization{})};
  Providers providers;
  session.domains().providers = &providers;
  for (size_t number = 0; const auto& row : rows) {
    SCOPED_TRACE(number++);
    // Taken from the replayed answer, so in the kind mismatch rows the request belongs to another
    // domain than the stored answer. The provider must not run then, which the check inside it
    // enforces.
    const Domain domain = row.replayed.domain();
    providers[domain] = [&](Session&, const DomainRequest&) {
      EXPECT_EQ(row.stored.domain(), domain) << "nothing runs for an answer of another domain";
      return row.replayed;
    };
    const DomainRequest& request = *std::ranges::find(requests, domain, &DomainRequest::domain);
    EXPECT_EQ(refusal(verify_recompute_domain_result(session, request, row.stored)),
              row.word.empty() ? "none" : "! UNSUPPORTED_OPERATION plan_exec " + row.word);
  }
}

TEST(DiscreteDomains, an_answer_of_optimization_brings_its_own_status) {
  using enum ResultStatus;
  // The status must arrive unchanged, and the coverage follows from it: Candidate gives Partial,
  // for example, and Invalid gives Unknown. The outcome is 0 throughout, so only the status
  // varies.
  const std::pair<std::vector<ResultStatus>, ResultCoverage> rows[] = {
      {{Verified, Exact, Approximate}, ResultCoverage::Full},
      {{Conditional, Probable, Candidate, Partial, ResourceLimited}, ResultCoverage::Partial},
      {{Unknown, Invalid}, ResultCoverage::Unknown},
  };
  Session session;
  for (const auto& [statuses, coverage] : rows) {
    for (ResultStatus status : statuses) {
      const ResultRecord record =
          computation_from_domain(session, result(OptimizationResult{OptimizationResult::Answer{0, status}}));
      EXPECT_EQ(std::tuple(record.status, record.coverage), std::tuple(status, coverage));
    }
  }
}

}  // namespace
}  // namespace morvex_engine
