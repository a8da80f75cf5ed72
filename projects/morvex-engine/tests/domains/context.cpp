/*
 * Checks how the context reads terms and folds them. The first test takes numbers, infinity, calls
 * and symbols apart, and asks about a term that doesn't exist. The second shows that each fold
 * leaves a result in the session and stops when the budget is spent.
 */
#include "morvex-engine/src/domains/context.hpp"

#include <gtest/gtest.h>

#include "../support/term_text.hpp"
#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-numeric/src/value/complex.hpp"

namespace morvex_engine {
namespace {

TEST(DomainExecutionContext, takes_terms_apart) {
  Session session;
  const DomainExecutionContext context(session);
  // Only exact whole numbers that fit into 64 bits give an integer: 9223372036854775808 is one too
  // large, and 2.0 isn't exact.
  const struct {
    const char* text;
    std::optional<int64_t> integer;
    bool infinite = false;
  } rows[] = {
      {"7", 7},
      {"-9223372036854775808", INT64_MIN},
      {"9223372036854775808", std::nullopt},
      {"1/2", std::nullopt},
      {"2.0", std::nullopt},
      {"Pi", std::nullopt},
      {"Infinity", std::nullopt, true},
      {"{1}", std::nullopt},
  };
  for (const auto& [text, integer, infinite] : rows) {
    const TermId term = read_term(session, text);
    EXPECT_EQ(context.int_exp(term), integer) << text;
    EXPECT_EQ(context.is_positive_infinity_term(term), infinite) << text;
    EXPECT_EQ(context.number_of(term).has_value(), session.terms.number(term) != nullptr) << text;
  }
  // A plain symbol that is merely named Infinity isn't the infinite value.
  EXPECT_FALSE(context.is_positive_infinity_term(session.terms.push(session.terms.symbols.intern("Infinity"))));
  // 4/2 keeps its denominator when it was written as a fraction
  const TermId whole = session.terms.push(morvex_numeric::NumericValue(morvex_numeric::Rational(2)));
  EXPECT_EQ(context.int_exp(whole), 2);

  const auto call = context.application_head(read_term(session, "f[1, x]"));
  ASSERT_TRUE(call);
  EXPECT_EQ(call->arguments.size(), 2u);
  EXPECT_FALSE(context.application_head(context.symbol("x")));

  const uint32_t symbols = session.terms.size();
  // x is already stored from reading f[1, x], so asking for it again must return the same term and
  // add none.
  EXPECT_EQ(context.symbol("x"), context.symbol("x"));
  EXPECT_EQ(session.terms.size(), symbols);

  // One past the last term. Every question about it has to come back empty instead of reading
  // beyond the store.
  const TermId end(session.terms.size());
  EXPECT_TRUE(context.shape(TermId(end.value - 1)));
  EXPECT_FALSE(context.shape(end) || context.application_head(end) || context.number_of(end) || context.int_exp(end));
  EXPECT_FALSE(context.is_positive_infinity_term(end));
}

TEST(DomainExecutionContext, folding_is_a_request_that_leaves_its_result_and_spends_the_budget) {
  Session session;
  const DomainExecutionContext context(session);
  const TermId sum = read_term(session, "Add[1, 2]");
  for (size_t folds = 1; folds <= 2; ++folds) {
    EXPECT_EQ(context.fold_term(sum).value(), read_term(session, "3"));
    // The second fold of the same sum leaves a result of its own.
    EXPECT_EQ(session.results.size(), folds);
  }
  // The control is set after the context was made, so the fold has to look it up in the session
  // when it runs. With nothing left to spend it fails and leaves no third result.
  session.control = SharedExecutionControl::new_root();
  *session.control->budget = 0;
  const auto spent = context.fold_term(sum);
  ASSERT_FALSE(spent);
  EXPECT_EQ(session.results.size(), 2u);
}

}  // namespace
}  // namespace morvex_engine
