/*
 * Answers field requests through two entries. The one with a mutable table deals itself with the
 * requests that may register a field and passes the rest on to the read-only one, where `Reader`
 * has an overload for each alternative. Arithmetic goes to the functions for field elements along
 * with the step meter, and failures come back as the result.
 */
#include "morvex-engine/src/domains/field/result.hpp"

#include "morvex-engine/src/domains/field/canonical.hpp"

namespace morvex_engine::field {
namespace {

using Request = FieldRequest;

Diagnostic unsupported(std::string_view operation) {
  return algebra::field_failure(DiagnosticCode::UnsupportedOperation, operation);
}

struct Reader {
  const FieldTable& table;
  StepMeter meter;

  // Refused even if the table already has this field, since no lookup is made here.
  FieldResult operator()(const Request::PrimeField&) const { return unsupported("prime_field_requires_mutable_table"); }
  FieldResult operator()(const Request::Rationals&) const {
    // Without a mutable table the rationals can only be found, not added, so they must have been
    // registered before.
    const auto field = table.find({algebra::FieldInternKey::Rationals{}});
    if (!field) return unsupported("rationals_requires_mutable_table");
    return TRY(table.field_record(*field));
  }
  FieldResult operator()(const Request::Add& sum) const {
    return TRY(add_field_elements(table, sum.left, sum.right, meter));
  }
  FieldResult operator()(const Request::Mul& product) const {
    return TRY(mul_field_elements(table, product.left, product.right, meter));
  }
  FieldResult operator()(const Request::Inverse& inverse) const {
    return TRY(inv_field_element(table, inverse.element, meter));
  }
  FieldResult operator()(const Request::Record& record) const { return TRY(table.field_record(record.field)); }
};

}  // namespace

FieldResult execute_field_with_table_mut(const FieldRequest& request, FieldTable& table, StepMeter meter) {
  if (const auto* prime = std::get_if<Request::PrimeField>(&request.value)) {
    const FieldId field = TRY(table.prime_field(prime->modulus.clone(), meter));
    return TRY(table.field_record(field));
  }
  // Caught before the call below, because `Reader` would refuse the rationals in a table that
  // doesn't have them yet.
  if (std::holds_alternative<Request::Rationals>(request.value)) return TRY(table.field_record(table.rationals()));
  return execute_field_with_table(request, table, meter);
}

FieldResult execute_field_with_table(const FieldRequest& request, const FieldTable& table, StepMeter meter) {
  return std::visit(Reader{table, meter}, request.value);
}

}  // namespace morvex_engine::field
