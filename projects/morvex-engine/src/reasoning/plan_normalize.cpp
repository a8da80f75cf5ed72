/*
 * Checks that what a domain request names is present in the session's tables, and gives back the
 * request to carry on with. normalize_domain_request switches on the domain and sends the payload
 * to the check for it; the first missing identifier ends the step with a stage failure that
 * carries its number. Only the polynomial branch can give back a different request, and it interns
 * canonical forms in the session's polynomial store on the way. check_matrix_operands is used by
 * the selecting step as well, so it takes the name of the stage from its caller.
 */
#include "morvex-engine/src/reasoning/plan_normalize.hpp"

#include <unordered_map>
#include <vector>

#include "morvex-engine/src/diagnostics.hpp"
#include "morvex-engine/src/domains/calculus/request.hpp"
#include "morvex-engine/src/domains/field/request.hpp"
#include "morvex-engine/src/domains/galois/request.hpp"
#include "morvex-engine/src/domains/group/request.hpp"
#include "morvex-engine/src/domains/linear_algebra/request.hpp"
#include "morvex-engine/src/domains/polynomial/provider.hpp"
#include "morvex-engine/src/reasoning/state.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

using calculus::CalculusRequest;
using polynomial::PolynomialRef;
using polynomial::PolynomialRequest;

constexpr std::string_view normalize_stage = "plan_normalize";

// The terms that a request names, in the order in which they are tested.
std::vector<TermId> terms_of(const CalculusRequest& request) {
  std::vector<TermId> terms;
  const auto add = [&](const std::vector<TermId>& more) { terms.insert(terms.end(), more.begin(), more.end()); };
  // Each `requires` asks whether the question type has such a member, so one generic lambda serves
  // all question types. The tests are independent: a type with both `term` and `point` adds two
  // terms, in that order. A new question type that keeps its terms under another name still
  // compiles, but its terms go unchecked until a line is added here.
  std::visit(
      [&](const auto& question) {
        if constexpr (requires { question.term; }) add({question.term});
        if constexpr (requires { question.terms; }) add(question.terms);
        if constexpr (requires { question.components; }) add(question.components);
        // Tests that a TermId can be made from the point, not just that there is one. The point of
        // a limit is a variant, fails this test and is handled after the visit.
        if constexpr (requires { TermId{question.point}; }) add({question.point});
        // Only `lower` is tested, so a type that has it must have `upper` too, or this doesn't
        // compile.
        if constexpr (requires { question.lower; }) add({question.lower, question.upper});
        if constexpr (requires { question.equation; }) {
          add({question.equation});
          if (question.initial) add({question.initial->first, question.initial->second});
        }
      },
      request.value);
  // Only a finite point holds a term. A limit at any other kind of point adds nothing here.
  if (const auto* limit = std::get_if<calculus::request::Limit>(&request.value)) {
    if (const auto* point = std::get_if<calculus::FinitePoint>(&limit->point)) add({point->term});
  }
  return terms;
}

// Stops at the first term that the store lacks: of the terms 4, 9 and 12 with 9 and 12 missing,
// the failure names 9 alone.
Result<void> check_terms(const Session& session, const CalculusRequest& request) {
  for (TermId term : terms_of(request)) {
    if (!session.terms.contains(term)) return stage_failure(normalize_stage, "missing_term_id").arg("term", term.value);
  }
  return {};
}

// The polynomial under the reference of its canonical form, so that equal ones are the same to all that follows.
Result<PolynomialRef> coerce_polynomial_ref(Session& session, PolynomialRef ref) {
  DomainState& domains = session.domains();
  Result<polynomial::CanonicalPolynomial> found = domains.polynomials.resolve_owning(ref);
  if (!found) return stage_failure(normalize_stage, "missing_polynomial_ref").arg("ref", ref.value);
  Result<polynomial::CanonicalPolynomial> canonical =
      canonicalize_polynomial(*std::move(found), domains.rings, session.meter());
  if (!canonical) {
    // A failure that is_passing_failure picks out goes up unchanged, with its own code. Any other
    // is wrapped as a failure of this step and keeps the inner code only as a detail.
    if (polynomial::is_passing_failure(canonical.error())) return canonical.error();
    return stage_failure(normalize_stage, "polynomial_canonicalize_failed")
        .detail("inner", as_str(canonical.error().code()));
  }
  return domains.polynomials.intern(*std::move(canonical), domains.rings);
}

// Works in two passes: the first maps every reference to its canonical one and may fail, the
// second rewrites a copy. If a request names 7, 9 and 7, and the canonical form of 9 is stored as
// 4, the map is 7 to 7 and 9 to 4, and the copy names 7, 4 and 7.
Result<DomainRequest> normalize_polynomial(Session& session, const DomainRequest& request) {
  const auto& asked = *std::get<std::shared_ptr<const PolynomialRequest>>(request.value);
  std::unordered_map<uint64_t, PolynomialRef> coerced;  // each once, however often it is named
  for (PolynomialRef ref : refs_from_request(asked)) {
    // The test must come first, because the arguments of emplace are evaluated before it looks for
    // the key; without it a repeated reference would be canonicalized again.
    if (!coerced.contains(ref.value)) coerced.emplace(ref.value, TRY(coerce_polynomial_ref(session, ref)));
  }
  PolynomialRequest canonical = asked;
  // Relies on visit_refs reaching no reference that refs_from_request left out; at() throws for
  // one that isn't in the map.
  visit_refs(canonical, [&](PolynomialRef& ref) { ref = coerced.at(ref.value); });
  // The payload is shared and const, so a change needs a new one. It is allocated only if at least
  // one reference differs.
  if (canonical == asked) return request;
  return DomainRequest{std::make_shared<const PolynomialRequest>(std::move(canonical))};
}

// Only these kinds are looked at. What the others name is left to the provider, which refuses it in its answer.
Result<void> check_identifiers(const algebra::GroupTable& groups, const group::GroupRequest& request) {
  return std::visit(
      [&](const auto& question) -> Result<void> {
        // The second test is an else, so for a question with both members only the group is looked
        // up.
        if constexpr (requires { question.group; }) {
          if (!groups.group_record(question.group)) {
            return stage_failure(normalize_stage, "missing_group_id").arg("group", question.group.value);
          }
        } else if constexpr (requires { question.subgroup; }) {
          if (!groups.subgroup_record(question.subgroup)) {
            return stage_failure(normalize_stage, "missing_subgroup_id").arg("subgroup", question.subgroup.value);
          }
        }
        return {};
      },
      request.value);
}

Result<void> check_identifiers(const algebra::FieldTable& fields, const field::FieldRequest& request) {
  const auto* asked = std::get_if<field::FieldRequest::Record>(&request.value);
  if (!asked || fields.field_record(asked->field)) return {};
  return stage_failure(normalize_stage, "missing_field_id").arg("field", asked->field.value);
}

Result<void> check_identifiers(const algebra::FieldTable& fields, const galois::GaloisRequest& request) {
  // A request without an extension gives an empty value and passes.
  const auto extension = request.extension();
  if (!extension || fields.extension(*extension)) return {};
  return stage_failure(normalize_stage, "missing_extension_id").arg("extension", extension->value);
}

}  // namespace

// The parameter hides the constant of the same name in this file, so a failure carries the stage
// that the caller passed.
Result<void> check_matrix_operands(Session& session, const linear_algebra::LinearAlgebraRequest& request,
                                   std::string_view normalize_stage) {
  for (const linear_algebra::MatrixOperand& operand : request.used_operands()) {
    // An operand that is still a name passes here. Names are resolved only when the matrix
    // provider runs.
    const MatrixRef* matrix = std::get_if<MatrixRef>(&operand.value);
    if (matrix && !session.matrices().contains(*matrix)) {
      return stage_failure(normalize_stage, "missing_matrix_ref").arg("ref", matrix->value);
    }
  }
  return {};
}

// Each case may only ask for the payload type of its own domain, since std::get throws if the
// variant holds another.
Result<DomainRequest> normalize_domain_request(Session& session, const DomainRequest& request) {
  switch (request.domain()) {
    case Domain::Calculus:
      TRY(check_terms(session, *std::get<std::shared_ptr<const CalculusRequest>>(request.value)));
      return request;
    case Domain::Polynomial:
      return normalize_polynomial(session, request);
    case Domain::LinearAlgebra:
      TRY(check_matrix_operands(session,
                                *std::get<std::shared_ptr<const linear_algebra::LinearAlgebraRequest>>(request.value),
                                normalize_stage));
      return request;
    case Domain::Group:
      TRY(check_identifiers(session.domains().groups,
                            *std::get<std::shared_ptr<const group::GroupRequest>>(request.value)));
      return request;
    case Domain::Field:
      TRY(check_identifiers(session.domains().rings.fields(),
                            *std::get<std::shared_ptr<const field::FieldRequest>>(request.value)));
      return request;
    case Domain::Galois:
      TRY(check_identifiers(session.domains().rings.fields(),
                            *std::get<std::shared_ptr<const galois::GaloisRequest>>(request.value)));
      return request;
    // A domain added later lands here too, without a compiler warning about a missing case.
    default:  // nothing to check
      return request;
  }
}

}  // namespace morvex_engine
