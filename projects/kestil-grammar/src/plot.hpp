// What a plot shows, as plain data: set the fields directly, or build it up:
//
//   PlotSpec(table).with_mapping({.x = "t", .y = "height"}).with_layer({.geom = GeomLine{2}})
#pragma once

#include <optional>
#include <string>
#include <utility>
#include <variant>
#include <vector>

#include "kestil-data/src/graph.hpp"
#include "kestil-data/src/grid.hpp"
#include "kestil-data/src/table.hpp"
#include "kestil-data/src/tree.hpp"
#include "kestil-grammar/src/layer.hpp"
#include "kestil-grammar/src/mapping.hpp"
#include "kestil-layout/src/graph_layout.hpp"
#include "kestil-layout/src/panel.hpp"
#include "kestil-layout/src/tree_layout.hpp"
#include "kestil-scene/src/camera.hpp"
#include "kestil-types/src/color.hpp"

namespace kestil_grammar {

using PlotData =
    std::variant<kestil_data::ColumnTable, kestil_data::GridData, kestil_data::GraphData, kestil_data::TreeData>;

using Limits = std::optional<std::pair<double, double>>;  // the values at the start and at the end of an axis

struct Cartesian2d {
  Limits x_limits = {}, y_limits = {};  // over what scales and data say
  bool flip = false;                    // x runs upward, y to the right
};

struct Cartesian3d {
  std::variant<kestil_scene::Perspective, kestil_scene::Orthographic> camera;
};

using GraphLayoutKind = std::variant<kestil_layout::CircularLayout, kestil_layout::GridLayout,
                                     kestil_layout::LayeredLayout, kestil_layout::ForceLayout>;
struct GraphSpace {
  GraphLayoutKind layout;
};

using TreeLayoutKind = std::variant<kestil_layout::TidyTreeLayout, kestil_layout::RadialTreeLayout>;
struct TreeSpace {
  TreeLayoutKind layout;
};

using CoordSpace = std::variant<Cartesian2d, Cartesian3d, GraphSpace, TreeSpace>;

enum class ScaleKind : std::uint8_t { Linear, Log10 };

struct ScaleSpec {
  Limits domain = {};     // without one, that of the data
  std::string aesthetic;  // "x" or "y"; the last scale of a name counts
  ScaleKind kind = ScaleKind::Linear;
};

// One panel for each value of a column of texts.
struct FacetSpec {
  std::optional<std::size_t> ncol = {};
  std::string column;
};

struct Theme {
  kestil_layout::Margins margins = {48, 36, 16, 16};
  kestil_types::Color background = {1, 1, 1, 1};  // carried; the document is white
  kestil_types::Color foreground = {0, 0, 0, 1};  // of all marks and texts
  kestil_types::Color axis_color = {0, 0, 0, 1};
  double panel_spacing = 8;
  float font_size = 10;  // of the panels' labels
  std::optional<kestil_types::Color> panel_background = {};
};

struct PlotSpec {
  PlotData data;
  CoordSpace coord = Cartesian2d{};
  std::vector<LayerSpec> layers = {};  // later ones over earlier ones
  std::vector<ScaleSpec> scales = {{.aesthetic = "x"}, {.aesthetic = "y"}};
  Mapping mapping = {};
  std::optional<FacetSpec> facet = {};
  Theme theme = {};

  explicit PlotSpec(PlotData data) : data(std::move(data)) {}

  PlotSpec with_layer(LayerSpec layer) && {
    layers.push_back(std::move(layer));
    return std::move(*this);
  }
  PlotSpec with_mapping(Mapping other) && {
    mapping = std::move(other);
    return std::move(*this);
  }
};

}  // namespace kestil_grammar
