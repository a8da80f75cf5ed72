/*
 * Follows questions from a session to the provider of their domain and back as results. The tests
 * go from questions in script text to requests built by hand, and then to calls whose tables don't
 * fit together. They cover what is stored when there is no answer, when an ordinary term is used
 * instead of the matrix request, and which error names a missing provider or payload.
 */
#include "morvex-engine/src/execution/provider.hpp"

#include <gtest/gtest.h>

#include "../../support/script.hpp"
#include "../../support/term_text.hpp"
#include "morvex-engine/src/domains/calculus/request.hpp"
#include "morvex-engine/src/domains/linear_algebra/request.hpp"
#include "morvex-engine/src/execution/execution_host/execution_host.hpp"
#include "morvex-engine/src/reasoning/state.hpp"

namespace morvex_engine {
namespace {

using linear_algebra::LinearAlgebraRequest;
using linear_algebra::MatrixOperation;

// Operands stand side by side after the head, as names or as written matrices. z has no value, so
// its question comes back as a plain call.
TEST(Provider, answers_questions_about_matrices) {
  const std::pair<const char*, const char*> rows[] = {
      {"m = {{1, 2}, {3, 4}}; ?Transpose m", "{{1, 3}, {2, 4}}"},
      {"?Dot {{2}} {{3}}", "6"},
      {"v = {1, 2}; ?Dot v {{1}, {2}}", "5"},
      {"?Det z", "Det[z]"},
      {"?Dot z {{3}}", "Dot[z, {{3}}]"},
  };
  for (const auto& [text, answer] : rows) EXPECT_EQ(Script().run(text), answer) << text;
}

TEST(Provider, an_unanswered_question_says_so) {
  Script script;
  // Gives a reference into the session's results, so the script must outlive it.
  const auto record = [&](const DomainQuestion& question) -> const ResultRecord& {
    return *script.session.results.get(execute_ir_request(script.session, question).value());
  };
  const SymbolId m = script.session.terms.symbols.intern("m");
  const auto ask = [&](LinearAlgebraRequest request) {
    return DomainQuestion{{std::make_shared<const LinearAlgebraRequest>(std::move(request))}};
  };
  // m has no value yet, which is what makes this question unanswerable; it is bound only further
  // down. The true chooses column-major order, as the printed term shows.
  const ResultRecord& residual = record(ask({MatrixOperation::Reshape, {m, {}}, true, 3, 2}));
  EXPECT_EQ(write_term(script.session, residual.symbolic().value()), "ReshapeColumnMajor[m, 3, 2]");
  EXPECT_EQ(residual.status, ResultStatus::Unknown);
  EXPECT_EQ(residual.coverage, ResultCoverage::Unsupported);
  EXPECT_EQ(residual.label, ResultLabel::CallProvider);
  EXPECT_TRUE(residual.details().origin_id);

  // Refused for any other reason it has no term at all.
  script.run("m = {{1, 2, 3}}");
  // m is now 1 by 3 and has no determinant, because it isn't square.
  EXPECT_FALSE(record(ask({MatrixOperation::Det, {m, {}}})).symbolic());
}

// The question carries a matrix request, the ordinary term {x, y} and a flag. Only with the flag
// set and both names bound to matrices does the request answer: 1*3 and 2*4 give {3, 8}. One
// matrix beside an unbound name, or two numbers, fall back to evaluating {x, y}.
TEST(Provider, the_ordinary_form_counts_unless_the_operands_are_matrices) {
  const struct {
    const char *before, *answer;
    bool fits = true;
  } rows[] = {
      {"Null", "{x, y}"},
      {"x = {{1, 2}}; y = {{3, 4}}", "{3, 8}"},
      {"x = {{1, 2}}", "{{{1, 2}}, y}"},
      {"x = 2; y = 3", "{2, 3}"},  // numbers are none
      {"x = {{1, 2}}; y = {{3, 4}}", "{{{1, 2}}, {{3, 4}}}", false},
  };
  for (const auto& [before, answer, fits] : rows) {
    Script script;
    script.run(before);
    const auto name = [&](const char* text) { return script.session.terms.symbols.intern(text); };
    const DomainRequest request{std::make_shared<const LinearAlgebraRequest>(
        LinearAlgebraRequest{MatrixOperation::DotTimes, {name("x"), name("y")}})};
    EXPECT_EQ(script.run(DomainQuestion{request, read_term(script.session, "{x, y}"), fits}), answer) << before;
  }
}

TEST(Provider, a_domain_that_isnt_there_is_named) {
  Script script;
  const Providers nobody;
  // The session holds just a pointer to the empty table, so the table must stay alive until the
  // run is over.
  script.session.domains().providers = &nobody;
  const DomainQuestion question{{std::make_shared<const calculus::CalculusRequest>()}};
  EXPECT_EQ(script.run(question),
            "! UNSUPPORTED_OPERATION details={cause=inconclusive, domain=semantic_entry, missing=calculus, "
            "reason=vm_backend_failed_no_fallback}");
}

// Each call breaks a different rule. Call 0 has id 1 instead of its own index, call 1 has the
// right id but no request set, call 2 points to request 9 where there is none, and index 3 lies
// beyond the three calls.
TEST(Provider, malformed_calls_are_refused) {
  Session session;
  CompiledRequest request;
  request.provider_calls.resize(3);
  request.provider_calls[0].id = request.provider_calls[1].id = 1;
  request.provider_calls[2].id = 2;
  request.provider_calls[2].request = 9;
  ExecutionHost host(session, request);
  const char* reasons[] = {"provider_call_id_mismatch", "provider_payload_unbound", "provider_payload_missing",
                           "missing_provider_call"};
  for (uint32_t call = 0; call < 4; ++call)
    EXPECT_EQ(host.call_provider(call, {}).error().details().at("reason"), reasons[call]);
}

}  // namespace
}  // namespace morvex_engine
