/*
 * Compiles whole plots and compares the scenes with expected text. `outline` compiles a plot and
 * writes its nodes from the root down, or gives the failure instead, so that drawn and refused
 * plots are tested alike. The tests go from one flat panel over facets and marks that can't be
 * drawn to plots in space, graphs and trees. Several of them change one plot step by step, so
 * later expectations depend on the settings made before.
 */
#include "kestil-grammar/src/compile.hpp"

#include <gtest/gtest.h>

#include <cmath>

#include "base/src/number_text.hpp"
#include "kestil-grammar/src/compile_graph.hpp"
#include "kestil-types/tests/failure_text.hpp"

namespace kestil_grammar {
namespace {

using namespace kestil_data;
using namespace kestil_scene;

// Each point brings its own leading space, so the text can follow a colon directly. The binding
// takes anything with two parts, which lets pairs such as an axis domain be written like points.
std::string text_of(const auto& points) {
  std::string text;
  for (const auto& [x, y] : points) text += " " + plain_text(x) + "," + plain_text(y);
  return text;
}

// A scene as a list of its nodes in drawing order, without colours: "[ line 1: 48,36 624,464 ]" for a group.
struct Outline {
  const SceneArena& arena;

  std::string operator()(const Group& group) const {
    std::string text = "[";
    // Children are handles, so each is looked up in the arena before the same visitor writes it.
    for (const auto child : group.children) text += " " + std::visit(*this, arena.get(child)->kind);
    return text + " ]";
  }
  std::string operator()(const Polyline& line) const {
    return "line " + plain_text(line.width) + ":" + text_of(line.points);
  }
  std::string operator()(const Points& points) const {
    return "points " + plain_text(points.radius) + ":" + text_of(points.points);
  }
  std::string operator()(const MeshNode& mesh) const { return "mesh:" + text_of(mesh.vertices); }
  std::string operator()(const Mesh3& mesh) const {
    // The key is read without a test, so a surface or cloud has to have one. Only the number of
    // indices is written, not the geometry.
    return "surface " + std::to_string(*mesh.key) + ": " + std::to_string(mesh.indices.size());
  }
  std::string operator()(const Points3& points) const {
    return "cloud " + std::to_string(*points.key) + ": " + std::to_string(points.points.size());
  }
  std::string operator()(const Text& text) const { return text.text + ":" + text_of(std::vector{text.position}); }
  // Reads as domain, starting point and length: "x-axis 5: 0,10 48,36 576" has 5 ticks, runs from
  // 0 to 10, starts at 48,36 and is 576 long.
  std::string operator()(const Axis& axis) const {
    return std::string(axis.horizontal ? "x" : "y") + "-axis " + std::to_string(axis.ticks) + ":" +
           text_of(std::vector{axis.domain, std::pair(axis.x, axis.y)}) + " " + plain_text(axis.length);
  }
};

std::string outline(const PlotSpec& plot, const Viewport& viewport = {{}, 640, 480}) {
  const auto scene = compile_plot(plot, viewport);
  return scene ? std::visit(Outline{scene->arena}, scene->arena.get(scene->root)->kind) : failure_text(scene);
}

TEST(Compile, LinePlot) {
  const ColumnTable table{{FloatColumn{"x", {0, 5, 10}}, FloatColumn{"y", {-1, 3, 1}}}};
  PlotSpec plot = PlotSpec(table).with_mapping({.x = "x", .y = "y"}).with_layer({.geom = GeomLine{}});
  const Scene scene = compile_plot(plot, {{}, 640, 480}).value();
  EXPECT_TRUE(std::holds_alternative<std::monostate>(scene.camera));
  // The panel spans 48 to 624 across and 36 to 464 upwards. The y value 1 lies halfway between -1
  // and 3, so it lands at 36 + 428 / 2 = 250.
  EXPECT_EQ(outline(plot), "[ [ x-axis 5: 0,10 48,36 576 y-axis 5: -1,3 48,36 428 line 1: 48,36 336,464 624,250 ] ]");
  // Along the bottom edge.
  plot.data = ColumnTable{{FloatColumn{"x", {0, 5, 10}}, FloatColumn{"y", {3, 3, 3}}}};
  // All y values are 3, so the range is widened to 3,4 and the line lies at its start.
  EXPECT_EQ(outline(plot), "[ [ x-axis 5: 0,10 48,36 576 y-axis 5: 3,4 48,36 428 line 1: 48,36 336,36 624,36 ] ]");
  // No x limits, reversed y limits, and flipped: the horizontal axis now shows y from 3 to 1, and
  // the vertical one x from 0 to 10. Every y is 3, so the line climbs the left edge.
  plot.coord = Cartesian2d{{}, {{3, 1}}, true};
  EXPECT_EQ(outline(plot, {{{0, 0, 0, 0}}, 100, 100}),
            "[ [ x-axis 5: 3,1 0,0 100 y-axis 5: 0,10 0,0 100 line 1: 0,0 0,50 0,100 ] ]");
}

TEST(Compile, PanelsAndMarks) {
  const ColumnTable table{
      {FloatColumn{"x", {1, 1, 2}}, FloatColumn{"y", {2, 1, 4}}, StringColumn{"s", {"b", "a", "b"}}}};
  PlotSpec plot = PlotSpec(table).with_mapping({.x = "x", .y = "y", .label = "s"});
  plot.theme.margins = {0, 0, 0, 0};
  plot.theme.panel_spacing = 20;
  plot.theme.panel_background = {1, 1, 1, 1};
  // With 20 between them, two panels share a width of 220 as 100 each. "b" gets the first one
  // because its row comes first, not by its name.
  plot.facet = {{}, "s"};
  // Bars of width 1 at x 1 and 2 stretch the x axis to 0.5,2.5, so the first covers 0 to 50 of its
  // panel. The point layer replaces only y: its row with x 2 lands at 75,50, as 2 is half of the y
  // range 0,4.
  plot.layers = {{.geom = GeomBar{1}}, {.geom = GeomText{}}, {.mapping = {.y = "x"}, .geom = GeomPoint{2}}};
  // Both panels have the axes of the whole plot, and bars touch where they meet.
  EXPECT_EQ(outline(plot, {{}, 220, 100}),
            "[ [ mesh: 0,0 100,0 100,100 0,100 b: 2,88 x-axis 5: 0.5,2.5 0,0 100 y-axis 5: 0,4 0,0 100"
            " mesh: 0,0 50,0 50,50 0,50 mesh: 50,0 100,0 100,100 50,100 b: 25,50 b: 75,100 points 2: 25,25 75,50 ]"
            " [ mesh: 120,0 220,0 220,100 120,100 a: 122,88 x-axis 5: 0.5,2.5 120,0 100 y-axis 5: 0,4 120,0 100"
            " mesh: 120,0 170,0 170,25 120,25 a: 145,25 points 2: 145,25 ] ]");
  // Panel "b" has two rows and could be drawn, but "a" has one, and that fails the whole plot.
  plot.layers = {{.geom = GeomLine{}}};
  EXPECT_EQ(outline(plot), "kestil_empty_data 至少需要 2 个有限点");  // in the second panel
}

TEST(Compile, RefusesMarks) {
  // "y" leaves one finite point for two rows, which a text layer refuses; "none" has no finite
  // value to take a range from.
  const ColumnTable table{{FloatColumn{"x", {1, 2}}, FloatColumn{"y", {2, NAN}}, FloatColumn{"none", {NAN, NAN}}}};
  // These plots pass validation and fail only once ranges or marks are worked out. The bars on
  // "none" are given a y domain, which gets them past the empty range to the lack of bars. In the
  // last case a bar of width 2 at x 1 reaches down to 0, which a logarithmic x axis can't show.
  const auto flat = [&](Geom geom, const char* y, std::vector<ScaleSpec> scales = {}) {
    PlotSpec plot = PlotSpec(table).with_mapping({.x = "x", .y = y}).with_layer({.geom = std::move(geom)});
    plot.scales = std::move(scales);
    return plot;
  };
  const std::pair<PlotSpec, std::string> cases[] = {
      {flat(GeomText{.text = "t"}, "y"), "kestil_column_length_mismatch 文本标签与坐标行数不一致"},
      {flat(GeomLine{}, "none"), "kestil_empty_data y 域为空 aesthetic=y"},
      {flat(GeomBar{}, "none", {{{{0, 1}}, "y"}}), "kestil_empty_data 没有可绘制的柱"},
      {flat(GeomBar{2}, "x", {{{{1, 10}}, "x", ScaleKind::Log10}}),
       "kestil_validation_failed log10 scale 不能映射非正值"},
  };
  for (const auto& [plot, failure] : cases) EXPECT_EQ(outline(plot), failure);
}

TEST(Compile, InSpace) {
  const ColumnTable table{{FloatColumn{"x", {1, 2, 3}}, FloatColumn{"z", {2, NAN, 1}}}};
  PlotSpec plot = PlotSpec(table).with_mapping({.x = "x", .y = "x", .z = "z"});
  const Perspective camera{{0, 0, 9}, {0, 0, 0}, {0, 1, 0}, 45, 1, 20};
  plot.coord = Cartesian3d{camera};
  plot.layers = {{.geom = GeomPoint3d{}}, {.geom = GeomPoint3d{}}};
  // The row with NAN in z is dropped, leaving 2 of 3. Two equal layers still give two clouds, told
  // apart by their keys.
  EXPECT_EQ(outline(plot), "[ cloud 0: 2 cloud 1: 2 ]");
  EXPECT_EQ(std::get<Perspective>(compile_plot(plot, {{}, 640, 480})->camera).eye, camera.eye);
  // Now y and z both read the column whose only value is NAN, so no point is left.
  plot.mapping.y = "z";
  plot.data = ColumnTable{{FloatColumn{"x", {1}}, FloatColumn{"z", {NAN}}}};
  EXPECT_EQ(outline(plot), "kestil_empty_data 没有可绘制的三维点");
  plot.data = GridData{{0, 1}, {0, 1}, {1, 2, 3, 4}};
  plot.layers = {{.geom = GeomSurface{}}};
  // One cell of 2×2 samples makes two triangles, hence 6 indices. The mapping still names columns
  // that a grid doesn't have; a surface doesn't use it.
  EXPECT_EQ(outline(plot), "[ surface 0: 6 ]");
}

TEST(Compile, GraphsAndTrees) {
  PlotSpec plot(GraphData{{{"a"}, {"b"}}, {{"a", "b"}, {"b", "b"}}});
  plot.coord = GraphSpace{kestil_layout::GridLayout()};
  plot.layers = {{.geom = GeomNode{3}}, {.geom = GeomEdge{2}}};
  // Two nodes give ceil(sqrt(2)) = 2 columns and one row. With a margin of 36 the cells are 284
  // wide, so the centres lie at 36 + 142 = 178 and 178 + 284 = 462. The edge from "b" to itself
  // stays as a line of no length.
  EXPECT_EQ(outline(plot), "[ points 3: 178,240 462,240 line 2: 178,240 462,240 line 2: 462,240 462,240 ]");
  EXPECT_EQ(outline(plot, {{{4, 2, 99, 99}}, 616, 416}),  // a margin of 8
            "[ points 3: 158,208 458,208 line 2: 158,208 458,208 line 2: 458,208 458,208 ]");
  // Validation doesn't look into the layout, so this failure comes from the layout itself and is
  // passed on unchanged.
  plot.coord = GraphSpace{kestil_layout::ForceLayout{0}};
  EXPECT_EQ(outline(plot), "kestil_validation_failed force 迭代次数不能为 0");

  plot.data = TreeData{"a", {{"a"}, {"b", "a"}}};
  plot.coord = TreeSpace{};
  plot.layers = {{.geom = GeomTreeEdge{1}}, {.geom = GeomTreeNode{1}}};
  // The edge comes first because its layer does. The two levels are 204 high each, which puts the
  // root at 342, above its child at 138.
  EXPECT_EQ(outline(plot), "[ line 1: 320,342 320,138 points 1: 320,342 320,138 ]");

  plot.layers.push_back({.geom = GeomLine{}});
  // Called directly, without validate_plot before it, so the refusal of the foreign layer has to
  // come from scene_from_layout itself.
  EXPECT_EQ(failure_text(scene_from_layout(plot, {}, 640, 480)),
            "kestil_unsupported_spec 图/树坐标系仅支持 node/edge 或 tree_node/tree_edge layer=2");
}

}  // namespace
}  // namespace kestil_grammar
