// How operations keep within the limits of a run.
#pragma once

#include <cstdint>
#include <optional>
#include <utility>

#include "morvex-engine/src/names.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"
#include "morvex-numeric/src/policy/context.hpp"

namespace morvex_engine {

class Session;
namespace linear_algebra {
class MatrixValue;
}

// Items of one list. To be compared with before anything is allocated; what would be longer stays unevaluated.
inline constexpr uint64_t max_list_items = 10'000'000;

// Takes steps from the budget of the running request. False: the budget is gone, and the run ends at its next
// instruction whatever the operation still answers. Without a budget this is always true.
bool spend(Session& session, uint64_t steps);

// A list, paid for with one step for each item, since lists are never freed. Fails when the budget is gone.
Result<TermId> new_list(Session& session, Children items);
// The same application around other arguments, or a list of these items; paid for in the same way.
Result<TermId> with_items(Session& session, TermId container, Children items);

// A stored matrix, paid for in the same way: matrices aren't freed either.
MatrixRef new_matrix(Session& session, linear_algebra::MatrixValue matrix);

// Arithmetic on long numbers is paid for by the time that it takes. False: the budget is gone, so don't begin.
bool spend_on_product(Session& session, const NumericValue& left, const NumericValue& right);  // a sum costs no more
bool spend_on_quotient(Session& session, const NumericValue& left, const NumericValue& right);
bool spend_on_power(Session& session, const NumericValue& base, const NumericValue& exponent);

// What a numeric kernel answered; nothing when it refused. A full heap is no refusal: it ends the whole request.
template <class T>
std::optional<T> unless_refused(Result<T> outcome) {
  if (outcome) return *std::move(outcome);
  if (outcome.error().code() == DiagnosticCode::NumericResourceLimit) {
    throw morvex_numeric::HeapExhausted(std::move(outcome).error());
  }
  return std::nullopt;
}

}  // namespace morvex_engine
