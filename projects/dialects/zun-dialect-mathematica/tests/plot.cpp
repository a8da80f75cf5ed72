#include "dialects/zun-dialect-mathematica/src/plot.hpp"

#include <gtest/gtest.h>

#include "morvex-engine/src/runtime/session.hpp"
#include "morvex-engine/src/runtime/values/arena.hpp"

namespace zun_dialect_mathematica {
namespace {

using namespace morvex_engine;

TEST(Plot, OnlyCurvesOverARange) {
  Session session;
  const TermId x = push_symbol_name(session, "x"), zero = push_int(session, 0);
  const TermId half = push_number(session, 0.5), range = push_list(session, {x, zero, half});
  const TermId drawn[] = {
      push_extension(session, "Plot", {x, range}),
      push_extension(session, "Plot", {x, push_extension(session, "List", {x, half, zero})}),
  };
  for (const TermId term : drawn) {
    const auto picture = try_plot_svg(session, term);
    ASSERT_FALSE(picture);
    EXPECT_EQ(picture.error().message, "plot: drawing is not built yet");
  }
  const TermId others[] = {
      x,
      range,
      TermId(4000000),
      push_extension(session, "Plot", {x}),
      push_extension(session, "Plot", {x, range, x}),
      push_extension(session, "Curve", {x, range}),
      push_extension(session, "Plot", {x, push_list(session, {x, zero})}),
      push_extension(session, "Plot", {x, push_list(session, {half, zero, half})}),
      push_extension(session, "Plot", {x, push_list(session, {x, zero, x})}),
      push_extension(session, "Plot", {x, push_extension(session, "Set", {x, zero, half})}),
  };
  for (const TermId term : others) {
    const auto picture = try_plot_svg(session, term);
    EXPECT_TRUE(picture && !*picture) << term;
  }
}

}  // namespace
}  // namespace zun_dialect_mathematica
