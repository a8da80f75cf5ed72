/*
 * Checks the three outcomes of try_plot_svg on terms pushed into one session: an SVG text, an
 * error, or success with nothing in it.
 */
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
  const auto picture = try_plot_svg(session, push_extension(session, "Plot", {x, range}));
  EXPECT_TRUE(picture && *picture && (*picture)->starts_with("<?xml"));
  // Swapped bounds, from 0.5 down to 0, must be an error and not just a missing picture. The range
  // is an extension named List here, so that spelling has to count as a range too.
  const TermId backwards = push_extension(session, "Plot", {x, push_extension(session, "List", {x, half, zero})});
  EXPECT_TRUE(try_plot_svg(session, backwards).error().message.starts_with("MORVEX_SAMPLING_DOMAIN_INVALID"));

  // Each of these must succeed without a picture: terms that are no call of Plot, an id that was
  // not pushed, a wrong number of arguments, or a range with unfit parts or head.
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
    const auto none = try_plot_svg(session, term);
    EXPECT_TRUE(none && !*none) << term;
  }
}

}  // namespace
}  // namespace zun_dialect_mathematica
