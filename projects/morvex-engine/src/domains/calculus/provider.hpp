// The one entry of calculus: it picks the operation for the kind of question.
#pragma once

#include <cstdint>
#include <unordered_map>

#include "morvex-engine/src/domains/calculus/value.hpp"

namespace morvex_engine {

class Session;

namespace calculus {

// Every failure is an answer, with an echo as its value. Series go into the store, and a term that holds without
// conditions is noted in `answers` under the identity of the request.
CalculusResult<CalculusValue> execute_calculus(Session& session, const CalculusRequest& request,
                                               SeriesObjectStore& series,
                                               std::unordered_map<uint64_t, TermId>& answers);

}  // namespace calculus
}  // namespace morvex_engine
