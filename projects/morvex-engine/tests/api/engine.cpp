// How a C++ program asks the engine a question and reads the answer.
#include "morvex-engine/src/api/engine.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/domains/number_theory/result.hpp"
#include "morvex-engine/src/runtime/session.hpp"

namespace morvex_engine {
namespace {

TEST(MorvexEngine, answers_a_question_of_number_theory) {
  using namespace number_theory;
  Session session;

  // A request of one domain travels in an envelope that fits all of them.
  const DomainRequest gcd{std::make_shared<const NumberTheoryRequest>(NumberTheoryRequest{request::Gcd{84, -36}})};
  const Result<ResultId> result = MorvexEngine::execute_request(session, DomainQuestion{gcd});
  ASSERT_TRUE(result) << result.error();

  // The record says how sure the answer is. Had the domain refused, the reason would be in `details().diagnostics`.
  const ResultRecord& record = *session.results.get(*result);
  ASSERT_EQ(record.status, ResultStatus::Exact);
  EXPECT_EQ(record.coverage, ResultCoverage::Full);

  // The answer itself is one of the session's values, again in an envelope.
  const DomainResult& envelope = *std::get<std::unique_ptr<DomainResult>>(*session.values.find(*record.value()));
  const NumberTheoryResult& answer = *std::get<std::shared_ptr<const NumberTheoryResult>>(envelope.value);
  EXPECT_EQ(answer.get_if<Integer>()->to_decimal_string(), "12");
}

}  // namespace
}  // namespace morvex_engine
