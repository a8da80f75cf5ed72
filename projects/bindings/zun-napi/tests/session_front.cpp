/*
 * Runs sessions through their C++ interface: text or a form goes in, a ResultId comes back, and
 * terms, texts and links are then asked for by that id. The tests check that MATLAB switches last
 * no longer than the run that needs them, and that a stored record gives fixed texts while an id
 * without a term gives an error. They also check that a result made from another one names its
 * source, and that sessions in several threads agree. Each test makes its own sessions, so no
 * state passes from one test to the next.
 */
#include "bindings/zun-napi/src/session_front.hpp"

#include <gtest/gtest.h>

#include <array>
#include <thread>

#include "dialects/zun-dialect-matlab/src/form.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"

namespace zun_napi::session {
namespace {

using morvex_engine::ProviderKind;
using morvex_engine::ResultCoverage;
using morvex_engine::ResultLabel;
using morvex_engine::ResultRecord;
using morvex_engine::ResultStatus;

// Goes the whole way from text to text: evaluate, project the result to a term, print the term. A
// failed evaluation comes back as its message behind "! ", so errors can be compared like values.
// A result without a term is not expected here.
std::string answer(Session& session, std::string_view source) {
  const auto outcome = session.evaluate_mathematica(source);
  if (!outcome) return "! " + outcome.error().message;
  return session.render_as_wolfram(session.try_project_symbolic(outcome->result).value());
}

TEST(Session, MatlabModeEndsWithItsGuard) {
  Session session;
  // Reads the switches at each call, so it shows the engine as it is at that moment.
  const auto flags = [&] {
    return std::array{session.engine().matlab_numeric_mode, session.engine().matrix_surface_mode};
  };
  EXPECT_EQ(answer(session, "0^0"), "Indeterminate");
  {
    // The mode holds until the end of this block. The same input, 0^0, answers differently inside
    // and outside, which makes the switch visible.
    const MatlabMode mode(session.engine());
    EXPECT_EQ(answer(session, "0^0"), "1");
    // The guard has to restore the mode after a failed parse as well, so one happens while it is
    // alive.
    EXPECT_EQ(answer(session, "1/0 + "), "! mathematica(ast): error node");
  }
  EXPECT_EQ(answer(session, "0^0"), "Indeterminate");
  // The test holds no guard here. Whatever evaluate_matlab switches on has to be off again
  // although the text breaks off after the power sign.
  EXPECT_FALSE(session.evaluate_matlab("0^"));
  EXPECT_EQ(flags(), (std::array{false, false}));
  // However the run ends.
  EXPECT_FALSE(session.evaluate_matlab("error('no')"));
  EXPECT_TRUE(session.simplify_matlab_form(MatlabForm::symbol("x")));
  EXPECT_EQ(flags(), (std::array{false, false}));
}

TEST(Session, WhatIsKnownAboutAResult) {
  Session session;
  // The record is filled by hand rather than by an evaluation, so each field is known and there is
  // no term behind it.
  ResultRecord record(ResultLabel::DomainGoal, ResultStatus::Conditional, ResultCoverage::Partial);
  record.edit_details() = {
      .conditions = {{morvex_types::ConditionKind::NonNegative, 3, 0, true}},
      .diagnostics = {morvex_types::Diagnostic(morvex_types::DiagnosticCode::PrecisionLoss).arg("bits", 53)},
      .evidence = {morvex_engine::AdmittedRelation{7},
                   morvex_engine::TrustedKernelSummary{ProviderKind::Calculus, "rule=chain"}},
      .provider = morvex_engine::ProviderStamp{ProviderKind::LinearAlgebra, 1},
      .derived_from = std::nullopt,
      .origin_id = std::nullopt,
  };
  // The second id is one past the id just given out, so no record belongs to it.
  const ResultId known = session.engine().results.insert(std::move(record)), unknown(known.value + 1);
  using Texts = std::vector<std::string>;
  EXPECT_EQ(session.project_provider(known), "LinearAlgebra@v1");
  EXPECT_EQ(session.project_evidence(known),
            (Texts{"AdmittedRelation fact=7", "TrustedKernelSummary provider=Calculus rule=chain"}));
  // Only the kind and the last field of the condition reach the text; the 3 and the 0 don't
  // appear.
  EXPECT_EQ(session.project_conditions(known), Texts{"NonNegative resolved=true"});
  EXPECT_EQ(session.project_diagnostics(known), Texts{"MORVEX_PRECISION_LOSS args={bits=53}"});
  // An unknown id is no error for these four: the provider is absent and the lists are empty.
  EXPECT_EQ(session.project_provider(unknown), std::nullopt);
  for (const auto& texts :
       {session.project_evidence(unknown), session.project_conditions(unknown), session.project_diagnostics(unknown)}) {
    EXPECT_EQ(texts, Texts());
  }

  // Neither has a term, so nothing comes from them.
  const std::pair<ResultId, std::string> rows[] = {
      {known, "result has no symbolic Term projection (status=Conditional, coverage=Partial)"},
      {unknown, "unknown ResultId"},
  };
  // Simplifying and differentiating need the term first, so they have to pass on the very error
  // that the projection gives.
  for (const auto& [result, message] : rows) {
    const ZunError error{message, {}};
    EXPECT_EQ(session.try_project_symbolic(result).error(), error);
    EXPECT_EQ(session.simplify_result(result).error(), error);
    EXPECT_EQ(session.differentiate_result(result, "x").error(), error);
  }
  // The record put in by hand is still the only one, so the failed calls stored nothing.
  EXPECT_EQ(session.engine().results.size(), 1u);
}

TEST(Session, LinksOnlyWhatComesFromAResult) {
  Session session;
  const EvalOutcome sum = session.evaluate_mathematica("x + x").value();
  // The id is compared with itself, so this checks the status and the coverage only.
  EXPECT_EQ(sum, (EvalOutcome{"Exact", "Full", sum.result}));
  const ResultId simplified = session.simplify_result(sum.result).value().result;
  EXPECT_EQ(session.derived_from(simplified), sum.result);
  EXPECT_EQ(session.derived_from(sum.result), std::nullopt);
  const TermId term = session.try_project_symbolic(sum.result).value();
  // The term is the one behind the sum, but a bare term doesn't say which result it came from, so
  // no link is made.
  EXPECT_EQ(session.derived_from(session.simplify_outcome(term).value().result), std::nullopt);
}

// Sessions of different threads share nothing that can be written; the thread sanitizer watches.
TEST(Session, ThreadsWorkSideBySide) {
  // The strings outlive the threads, which are joined at the end of the inner block. Reading the
  // answers after it can't race with the writing.
  std::array<std::string, 4> answers;
  {
    std::array<std::jthread, 4> threads;
    for (size_t i = 0; i < threads.size(); ++i) {
      // Each thread gets a reference to its own string, so no two of them write to the same one.
      threads[i] = std::jthread([&text = answers[i]] {
        Session session;
        // The determinant is 3n - 2, so f[n] is n^2 + 3n - 2. That gives 2, 8 and 16 for 1, 2 and
        // 3, and f[3^200] - 9^200 is 3^201 - 2.
        answer(session, "f[n_] := n^2 + Det[{{n, 1}, {2, 3}}]");
        for (int n = 0; n < 30; ++n) text = answer(session, "f[3^200] - 9^200 + x - x");
        text += answer(session, "Table[f[k], {k, 1, 3}]") + answer(session, "Integrate[x, x]");
      });
    }
  }
  Session session;
  answer(session, "f[n_] := n^2 + Det[{{n, 1}, {2, 3}}]");
  for (const std::string& text : answers) EXPECT_EQ(text, answers[0]);
  // The integral at the end is compared between the threads only, so its printed form may change
  // without breaking this line.
  EXPECT_TRUE(answers[0].starts_with(answer(session, "3^201 - 2") + "{2, 8, 16}")) << answers[0];
}

}  // namespace
}  // namespace zun_napi::session
