/*
 * Renders hand-made curves without a session, so that only the choice of points and the drawing
 * are tested.
 */
#include "zun-adapter-kestil/src/plot_1d.hpp"

#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>

namespace zun_adapter_kestil {
namespace {

using morvex_engine::plot::SampledCurve;

// One line goes through what is valid, across what isn't.
TEST(LinePlot, JoinsTheValidPoints) {
  SampledCurve curve{{{0, 1, true}, {1, NAN, false}, {2, 3, true}, {3, 2, true}, {4, NAN, false}}, {1, 3, 4}};
  const std::string picture = render_line_svg(curve).value();
  // The x values 0, 2 and 3 spread over 48 to 624, which puts 2 at 432. Larger y values lie
  // higher: 3 at 16, 1 at 444.
  EXPECT_NE(picture.find(R"(points="48.000,444.000 432.000,16.000 624.000,230.000"/>)"), std::string::npos) << picture;
  EXPECT_EQ(std::ranges::count(picture, '\n'), 17);

  // Leaves one valid point and one invalid, too few for a line.
  curve.points.resize(2);
  EXPECT_EQ(std::get<std::string>(render_line_svg(curve).error().value), "KESTIL_EMPTY_DATA");
}

}  // namespace
}  // namespace zun_adapter_kestil
