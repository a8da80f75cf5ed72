/*
 * Answers a group request by dispatching on the alternative its variant holds. Requests that
 * register a group, subgroup or map are picked out first by the entry point with a mutable table;
 * the rest go to the read-only one, where a visitor asks the table or the element functions. A
 * failure on the way ends the request and becomes its answer.
 */
#include "morvex-engine/src/domains/group/result.hpp"

#include "morvex-engine/src/domains/group/canonical.hpp"

namespace morvex_engine::group {
namespace {

using Request = GroupRequest;

Diagnostic unsupported(std::string_view operation) {
  return algebra::group_failure(DiagnosticCode::UnsupportedOperation, operation);
}

// A group is abelian exactly when its generators commute pairwise, so its elements need not be
// listed. With fewer than two distinct generators no pair is tested and the answer is true.
Result<bool> generators_commute(const algebra::PermutationGroupSpec& group, StepMeter meter) {
  TRY(algebra::spend_on_products(meter, group.generators.size(), group.degree()));
  // Equal generators commute, so dropping repeats only saves pairs: a, a, b, c leave 3 instead of
  // 6.
  const std::vector<RawPerm> generators = algebra::dedupe_perms(group.generators);
  for (size_t i = 0; i < generators.size(); ++i) {
    for (size_t j = i + 1; j < generators.size(); ++j) {
      // Both products are paid for before they are made, so a spent budget ends the loop here.
      TRY(algebra::spend_on_products(meter, 2, group.degree()));
      const RawPerm &a = generators[i], &b = generators[j];
      if (RawPerm::compose(a, b) != RawPerm::compose(b, a)) return false;
    }
  }
  return true;
}

struct Reader {
  const GroupTable& table;
  StepMeter meter;

  GroupResult operator()(const Request::Order& request) const { return TRY(table.order(request.group)); }
  GroupResult operator()(const Request::Multiply& request) const {
    return TRY(multiply_group_elements(table, request.left, request.right, meter));
  }
  GroupResult operator()(const Request::Inverse& request) const {
    return TRY(inverse_group_element(table, request.element, meter));
  }
  GroupResult operator()(const Request::IsAbelian& request) const {
    const auto* group = table.permutation_spec(request.group);
    if (!group) return unsupported("is_abelian");
    return TRY(generators_commute(*group, meter));
  }
  GroupResult operator()(const Request::IsNormal& request) const {
    return TRY(table.is_normal_subgroup(request.subgroup, meter));
  }
  GroupResult operator()(const Request::ApplyHomomorphism& request) const {
    return TRY(apply_group_homomorphism(table, request.map, request.element, meter));
  }
  GroupResult operator()(const Request::ProjectQuotient& request) const {
    return TRY(project_quotient_element(table, request.subgroup, request.element, meter));
  }
  // Overload resolution prefers the exact overloads above, so this gets only the requests without
  // one. An alternative newly added to the variant would compile and be refused here too.
  GroupResult operator()(const auto&) const { return unsupported("register_requires_mutable_table"); }
};

}  // namespace

GroupResult execute_group_with_table_mut(const GroupRequest& request, GroupTable& table, StepMeter meter) {
  if (const auto* given = std::get_if<Request::RegisterPermutationGroup>(&request.value)) {
    const GroupId group = TRY(table.permutation_group(given->degree, given->generators, meter));
    return TRY(table.group_record(group));
  }
  if (const auto* given = std::get_if<Request::Subgroup>(&request.value)) {
    const SubgroupId subgroup = TRY(table.subgroup_from_generators(given->parent, given->generators, meter));
    return TRY(table.subgroup_record(subgroup));
  }
  if (const auto* given = std::get_if<Request::Quotient>(&request.value)) {
    const GroupId quotient = TRY(table.quotient_group(given->subgroup, meter));
    return TRY(table.group_record(quotient));
  }
  if (const auto* given = std::get_if<Request::Homomorphism>(&request.value)) {
    return TRY(table.homomorphism_from_generator_images(given->source, given->target, given->images, meter));
  }
  // RegisterAbstract has no branch above, so it ends in the visitor's refusal even with a mutable
  // table.
  return execute_group_with_table(request, table, meter);
}

GroupResult execute_group_with_table(const GroupRequest& request, const GroupTable& table, StepMeter meter) {
  return std::visit(Reader{table, meter}, request.value);
}

}  // namespace morvex_engine::group
