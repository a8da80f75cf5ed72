// What is refused first in each coordinate space.
#include "kestil-grammar/src/validate.hpp"

#include <gtest/gtest.h>

#include <cmath>

#include "kestil-types/tests/failure_text.hpp"

namespace kestil_grammar {
namespace {

using namespace kestil_data;

// Shared by all cases, which copy it into their plots. There is no column "t", so that name stands
// for an unknown one.
const ColumnTable table{{FloatColumn{"x", {1, 2}}, FloatColumn{"y", {3, 4}}, StringColumn{"s", {"a", "b"}}}};
const GridData grid{{0, 1}, {0, 1}, {1, 2, 3, 4}};
// One node without edges is enough to be valid.
const GraphData graph{{{"a"}}, {}};
const TreeData tree{"a", {{"a"}}};
// Every plot starts with this mapping, so a case only states where it differs.
const Mapping xy{.x = "x", .y = "y"};
// `with_data` is refused only when the layers are walked. Used next to another fault, it shows
// that the other one is found first: if the order changed, the message would be the one about
// layer data.
const LayerSpec line{.geom = GeomLine{}}, with_data{.data = "other", .geom = GeomLine{}};

PlotSpec plot_of(PlotData data, CoordSpace coord, std::vector<LayerSpec> layers, auto&& change) {
  PlotSpec plot = PlotSpec(std::move(data)).with_mapping(xy);
  plot.coord = std::move(coord);
  plot.layers = std::move(layers);
  // Runs last, so it can replace anything set above, including the mapping.
  change(plot);
  return plot;
}
// A separate overload, because the type of an `auto` parameter can't be deduced from a default
// argument.
PlotSpec plot_of(PlotData data, CoordSpace coord, std::vector<LayerSpec> layers) {
  return plot_of(std::move(data), std::move(coord), std::move(layers), [](PlotSpec&) {});
}

TEST(Validate, InThePlane) {
  // The pack holds no change or one; without any, the call goes to the overload with three
  // parameters.
  const auto flat = [](std::vector<LayerSpec> layers, auto&&... change) {
    return plot_of(table, Cartesian2d{}, std::move(layers), change...);
  };
  // Each plot stands beside the text of its failure, "none" where it is accepted. The cases follow
  // the order of the checks, and many carry a second fault that must stay unreported: the empty
  // grid has the wrong kind of data too, but the absence of layers is noticed first. Parameters
  // such as layer=1 are part of the text, so the reported position is tested as well.
  const std::pair<PlotSpec, std::string> cases[] = {
      {flat({line}), "none"},
      {plot_of(GridData{}, Cartesian2d{}, {}), "kestil_invalid_layer 至少需要一个图层"},
      {plot_of(graph, Cartesian2d{}, {with_data}), "kestil_unsupported_spec 二维图需要 ColumnTable"},
      {plot_of(ColumnTable{{FloatColumn{"x", {1}}, FloatColumn{"y", {1, 2}}}}, Cartesian2d{}, {with_data}),
       "kestil_column_length_mismatch 列 `y` 长度不一致 column=y"},
      {flat({with_data},
            [](PlotSpec& plot) {
              // A domain that merely touches 0 is refused, as both ends have to be above it.
              plot.scales = {{{{0, 10}}, "x", ScaleKind::Log10}};
            }),
       "kestil_validation_failed log10 scale 的 domain 必须为正 aesthetic=x"},
      {flat({line},
            [](PlotSpec& plot) {
              // The first scale has no domain to check. In the second, NAN compares false with 0
              // and so isn't refused at this stage.
              plot.scales = {{{}, "x", ScaleKind::Log10}, {{{NAN, 1}}, "y", ScaleKind::Log10}};
            }),
       "none"},
      {flat({with_data},
            [](PlotSpec& plot) {
              // Leaves ncol unset, so only the column can be at fault: "x" holds numbers, and
              // panels are made from strings.
              plot.facet = {{}, "x"};
            }),
       "kestil_validation_failed 列 `x` 不是字符串列 column=x"},
      {flat({with_data},
            [](PlotSpec& plot) {
              // The column is a good one here, because it is checked before ncol and would hide
              // the 0.
              plot.facet = {0, "s"};
            }),
       "kestil_validation_failed facet ncol 不能为 0"},
      {flat({line, with_data}), "kestil_unsupported_spec 尚未支持层级覆盖数据 layer=1"},
      {flat({line}, [](PlotSpec& plot) { plot.mapping = {.y = "y"}; }),
       "kestil_missing_mapping geom_line 需要 x mapping layer=0 aesthetic=x"},
      {flat({{.geom = GeomPoint{}}}, [](PlotSpec& plot) { plot.mapping = {.x = "x"}; }),
       "kestil_missing_mapping geom_point 需要 y mapping layer=0 aesthetic=y"},
      {flat({{.mapping = {.y = "s"}, .geom = GeomLine{}}}), "kestil_validation_failed 列 `s` 不是浮点列 column=s"},
      {flat({{.mapping = {.y = "t"}, .geom = GeomBar{}}}), "kestil_unknown_column 未知列 `t` column=t"},
      {flat({{.geom = GeomText{}}}),
       "kestil_missing_mapping geom_text 需要 label mapping 或常量 text layer=0 aesthetic=label"},
      {flat({{.geom = GeomText{.text = "here"}}, {.mapping = {.label = "s"}, .geom = GeomText{}}}), "none"},
      {flat({{.mapping = {.label = "x"}, .geom = GeomText{.text = "here"}}}),
       "kestil_validation_failed 列 `x` 不是字符串列 column=x"},
      {flat({line, {.geom = GeomSurface{}}}), "kestil_unsupported_spec 三维 geom 需要 cartesian3d layer=1"},
      {flat({{.geom = GeomTreeEdge{}}}), "kestil_unsupported_spec 图/树 geom 需要对应坐标系 layer=0"},
      // A logarithmic scale forbids bars even where a later one replaces it.
      {flat({{.geom = GeomBar{}}},
            [](PlotSpec& plot) {
              plot.scales = {{{}, "y", ScaleKind::Log10}, {{}, "y"}};
            }),
       "kestil_unsupported_spec geom_bar 暂不支持 log10 y scale layer=0"},
  };
  for (const auto& [plot, failure] : cases) EXPECT_EQ(failure_text(validate_plot(plot)), failure);
}

TEST(Validate, InSpace) {
  // In space a facet is refused before its column is looked up, so it doesn't matter that a grid
  // has no column "s".
  const auto with_facet = [](PlotSpec& plot) { plot.facet = {{}, "s"}; };
  const LayerSpec surface{.geom = GeomSurface{}}, points{.geom = GeomPoint3d{}};
  // The data is judged by the layer that needs it. That is why a grid passes its surface at layer
  // 0 and fails at the points of layer 1, and why an empty grid is found only through its surface.
  // Points get x and y from the shared mapping, so z is the first channel they lack.
  const std::pair<PlotSpec, std::string> cases[] = {
      {plot_of(grid, Cartesian3d{}, {surface, surface}), "none"},
      {plot_of(grid, Cartesian3d{}, {with_data}, with_facet), "kestil_unsupported_spec 三维图暂不支持分面"},
      {plot_of(grid, Cartesian3d{}, {surface, with_data}), "kestil_unsupported_spec 尚未支持层级覆盖数据 layer=1"},
      {plot_of(table, Cartesian3d{}, {surface}), "kestil_unsupported_spec geom_surface 需要 GridData layer=0"},
      {plot_of(GridData{}, Cartesian3d{}, {surface}), "kestil_validation_failed GridData 至少需要 2×2 采样"},
      {plot_of(grid, Cartesian3d{}, {surface, points}),
       "kestil_unsupported_spec geom_point3d 需要 ColumnTable layer=1"},
      {plot_of(table, Cartesian3d{}, {points}),
       "kestil_missing_mapping geom_point3d 需要 z mapping layer=0 aesthetic=z"},
      {plot_of(table, Cartesian3d{}, {{.mapping = {.z = "s"}, .geom = GeomPoint3d{}}}),
       "kestil_validation_failed 列 `s` 不是浮点列 column=s"},
      {plot_of(table, Cartesian3d{}, {line}), "kestil_unsupported_spec 三维坐标系仅支持 surface / point3d layer=0"},
  };
  for (const auto& [plot, failure] : cases) EXPECT_EQ(failure_text(validate_plot(plot)), failure);
}

TEST(Validate, GraphsAndTrees) {
  // In these spaces the data is validated before the facet, and the facet is refused before the
  // layers. The empty graph and the empty tree carry all three faults and must report the data;
  // the same facet on valid data is reported ahead of the unfit line layer.
  const auto with_facet = [](PlotSpec& plot) { plot.facet = {{}, "s"}; };
  const LayerSpec nodes{.geom = GeomNode{}}, edges{.geom = GeomEdge{}};
  // Tree marks are types of their own: a graph refuses them, and a tree refuses the marks of a
  // graph, although both draw nodes and edges.
  const LayerSpec tree_nodes{.geom = GeomTreeNode{}}, tree_edges{.geom = GeomTreeEdge{}};
  // The accepted cases use no columns, though the shared mapping names x and y, which neither
  // graph nor tree has.
  const std::pair<PlotSpec, std::string> cases[] = {
      {plot_of(graph, GraphSpace{}, {nodes, edges}), "none"},
      {plot_of(tree, GraphSpace{}, {line}), "kestil_unsupported_spec graph-space 需要 GraphData"},
      {plot_of(GraphData{}, GraphSpace{}, {line}, with_facet), "kestil_empty_data 图没有节点"},
      {plot_of(graph, GraphSpace{}, {line}, with_facet), "kestil_unsupported_spec 图布局暂不支持分面"},
      {plot_of(graph, GraphSpace{}, {nodes, with_data}), "kestil_unsupported_spec 尚未支持层级覆盖数据 layer=1"},
      {plot_of(graph, GraphSpace{}, {nodes, tree_nodes}),
       "kestil_unsupported_spec graph-space 仅支持 geom_node / geom_edge layer=1"},
      {plot_of(tree, TreeSpace{}, {tree_nodes, tree_edges}), "none"},
      {plot_of(graph, TreeSpace{}, {line}), "kestil_unsupported_spec tree-space 需要 TreeData"},
      {plot_of(TreeData{}, TreeSpace{}, {line}, with_facet), "kestil_empty_data 树没有节点"},
      {plot_of(tree, TreeSpace{}, {line}, with_facet), "kestil_unsupported_spec 树布局暂不支持分面"},
      {plot_of(tree, TreeSpace{}, {edges}),
       "kestil_unsupported_spec tree-space 仅支持 geom_tree_node / geom_tree_edge layer=0"},
  };
  for (const auto& [plot, failure] : cases) EXPECT_EQ(failure_text(validate_plot(plot)), failure);
}

}  // namespace
}  // namespace kestil_grammar
