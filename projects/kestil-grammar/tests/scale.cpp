/*
 * Follows a value from its column to its place in a panel: first the range of an axis, then the
 * position of a value within it, then whole rows turned into points. The tests are independent of
 * each other and build their scales and frames by hand. Numbers are compared exactly, without a
 * tolerance, so a change in the order of the arithmetic may show up here.
 */
#include "kestil-grammar/src/scale.hpp"

#include <gtest/gtest.h>

#include <cfloat>
#include <cmath>

#include "kestil-types/tests/failure_text.hpp"

namespace kestil_grammar {
namespace {

using kestil_data::ColumnTable;
using kestil_data::FloatColumn;
using kestil_scene::Point2;

// Within this namespace the name hides the log10 function of <cmath>.
constexpr auto linear = ScaleKind::Linear, log10 = ScaleKind::Log10;

TEST(Scale, Resolves) {
  // A bar of width 1 reaches 0.5 to each side, so each bar layer adds that much to both ends of
  // the x range: 1,2 becomes 0.5,2.5 with one layer and 0,3 with two.
  const LayerSpec line{.geom = GeomLine{}}, bars{.geom = GeomBar{1}};
  // A range without extent gets 1 added to its end, which changes nothing at 0x1p60, where the sum
  // rounds back. A spread of up to 16 DBL_EPSILON around 1 counts as no extent, but 1e-30 to 2e-30
  // is kept, so the measure is relative. Bars put 0 into a scale's domain and lose its reversal,
  // as 9,2 becomes 0,9; limits stay as given.
  const struct {
    const char* name;
    std::vector<double> values;
    std::string axis;
    std::vector<LayerSpec> layers;
    std::vector<ScaleSpec> scales;
    Limits limits;
    ResolvedScale expected;
  } cases[] = {
      {"data", {2, NAN, 1, INFINITY, 3}, "x", {line}, {}, {}, {1, 3, false}},
      {"one value", {5, 5}, "x", {line}, {}, {}, {5, 6, false}},
      {"one large value", {0x1p60}, "x", {line}, {}, {}, {0x1p60, 0x1p60, false}},
      {"small values", {1e-30, 2e-30}, "x", {line}, {}, {}, {1e-30, 2e-30, false}},
      {"only rounding", {1, 1 + 16 * DBL_EPSILON}, "x", {line}, {}, {}, {1, 2, false}},
      {"more than rounding", {1, 1 + 17 * DBL_EPSILON}, "x", {line}, {}, {}, {1, 1 + 17 * DBL_EPSILON, false}},
      {"bars widen x", {1, 2}, "x", {bars}, {}, {}, {0.5, 2.5, false}},
      {"and again", {1, 2}, "x", {bars, bars}, {}, {}, {0, 3, false}},
      {"bars stand on 0", {2, 4}, "y", {line, bars}, {}, {}, {0, 4, false}},
      {"or hang from it", {-3, -1}, "y", {bars}, {}, {}, {-3, 0, false}},
      {"bars without height", {0, 0}, "y", {bars}, {}, {}, {0, 1, false}},
      {"bars on a reversed domain", {1}, "y", {bars}, {{{{9, 2}}, "y", linear}}, {}, {0, 9, false}},
      {"the last scale counts", {1}, "x", {line}, {{{{1, 2}}, "x", log10}, {{{9, 3}}, "x", linear}}, {}, {9, 3, false}},
      {"limits over everything", {1}, "y", {bars}, {{{{1, 2}}, "y", linear}}, {{10, 5}}, {10, 5, false}},
      {"logarithmic", {1, 100}, "x", {line}, {{{}, "x", log10}}, {}, {1, 100, true}},
  };
  for (const auto& [name, values, axis, layers, scales, limits, expected] : cases) {
    const ColumnTable table{{FloatColumn{"v", values}}};
    // Both axes read the same column, so a case only has to name the axis it asks for.
    PlotSpec plot = PlotSpec(table).with_mapping({.x = "v", .y = "v"});
    plot.layers = layers;
    plot.scales = scales;
    EXPECT_EQ(resolve_scale(plot, table, axis, limits), expected) << name;
  }

  const ColumnTable empty{{FloatColumn{"v", {NAN, INFINITY}}}}, zero{{FloatColumn{"v", {0, 1}}}};
  // The range comes from the table that is passed in, not from the plot's own data, so one plot
  // serves for both failures.
  PlotSpec plot = PlotSpec(zero).with_mapping({.x = "v", .y = "v"}).with_layer(line);
  plot.scales = {{{}, "y", log10}};
  EXPECT_EQ(failure_text(resolve_scale(plot, empty, "x", {})), "kestil_empty_data x 域为空 aesthetic=x");
  EXPECT_EQ(failure_text(resolve_scale(plot, zero, "y", {})),
            "kestil_validation_failed y log10 domain 必须为正 aesthetic=y");
}

// Whatever the range, a value within it has a place between 0 and 1.
TEST(Scale, Positions) {
  // A range without extent, in the values or in their logarithms, gives 0 instead of a division by
  // 0. From -DBL_MAX to DBL_MAX the plain difference overflows to infinity, and the middle must
  // still come out as 0.5.
  const struct {
    ResolvedScale scale;
    double value, position;
  } cases[] = {
      {{1, 3, false}, 2, 0.5},
      {{1, 3, false}, 5, 2},
      {{3, 1, false}, 1, 1},
      {{1, 100, true}, 10, 0.5},
      {{0x1p60, 0x1p60 + 1, false}, 0x1p60, 0},  // 1 more is the same number
      {{1e10, 1e10 + 4e-6, true}, 1e10, 0},      // and so are the logarithms
      {{-DBL_MAX, DBL_MAX, false}, 0, 0.5},
      {{-DBL_MAX, DBL_MAX, false}, DBL_MAX, 1},
  };
  for (const auto& [scale, value, expected] : cases) EXPECT_EQ(position(value, scale), expected);
}

TEST(Scale, ProjectsPoints) {
  const ColumnTable table{{FloatColumn{"x", {1, NAN, 3, 2}}, FloatColumn{"y", {10, 1, 0, INFINITY}}}};
  const Mapping mapping{.x = "x", .y = "y"};
  Frame frame{{1, 3, false}, {0, 10, false}, {100, 200, 300, 600}, false};
  // Rows 2 and 4 each have a value that isn't finite. The row 1,10 is at the start of x and the
  // end of y, hence 100,600.
  EXPECT_EQ(project_xy_points(table, mapping, frame, 2), (std::vector<Point2>{{100, 600}, {300, 200}}));
  EXPECT_EQ(failure_text(project_xy_points(table, mapping, frame, 3)), "kestil_empty_data 至少需要 3 个有限点");
  frame.flip = true;
  // The same rows with the axes exchanged: 1,10 now lies at the right end and the bottom, 300,200.
  EXPECT_EQ(project_xy_points(table, mapping, frame, 2), (std::vector<Point2>{{300, 200}, {100, 600}}));
  frame.y = {1, 100, true};
  // The row 3,0 has no logarithm, and that is reported before the lack of points, though 9 are
  // asked for.
  EXPECT_EQ(failure_text(project_xy_points(table, mapping, frame, 9)),
            "kestil_validation_failed log10 scale 不能映射非正值");
}

}  // namespace
}  // namespace kestil_grammar
